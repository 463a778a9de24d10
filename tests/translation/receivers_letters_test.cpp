// Letters that the code page lacks, on the whole way from the transcript to its readers.

#include <random>

#include <gmock/gmock.h>

#include "core/text/code_page.h"
#include "core/text/surrogates.h"
#include "document/editing/text_edit.h"
#include "document/eng_doc.h"
#include "support/random_runs.h"
#include "translation/crash.h"

namespace quorvex {
namespace {

/// What a reader sees in one long line.
struct Screen {
  void Add(std::u16string_view added) {
    for (const char16_t c : added) c == u'\b' ? Erase() : text.push_back(c);
  }
  void Erase() {
    if (!text.empty()) text.resize(text.size() - (IsSecondHalf(text, text.size() - 1) ? 2 : 1));
  }

  std::u16string text;
};

class Window : public TextWindow {
 public:
  explicit Window(Screen& screen) : screen_(screen) {}
  void AddText(std::u16string_view text) override { screen_.Add(text); }
  void EraseChar() override { screen_.Erase(); }
  void EndLine() override { screen_.text += u'\n'; }
  void Clear() override {}
  void HideWord(const RedactedWord& word) override {
    quorvex::HideWord(std::vector{&screen_.text}, word);
  }

 private:
  Screen& screen_;
};

/// In UTF-8, so that messages can be read. No backspace reaches the mark of an earlier paragraph.
std::string WithoutBlanksAndMarks(std::u16string text) {
  std::erase_if(text, [](char16_t c) { return c <= u' ' || c == u'.' || c == u'?'; });
  return WideToUtf8(text);
}

class ReceiversLetters : public testing::Test {
 protected:
  ReceiversLetters() {
    road.host.live_outputs = &outputs;
    outputs.host().open_cart_window = [this] { return std::make_unique<Window>(window); };
    outputs.host().type_elsewhere = [this](std::string_view, std::u16string_view text) {
      other.Add(text);
    };
    outputs.KeepHeldWordsIn(held_words);
  }
  ~ReceiversLetters() override { road.End(); }

  void Pass(std::chrono::milliseconds time) {
    for (; time > 0ms; time -= 200ms) {
      road.Wait(200ms);
      outputs.Pump();
    }
  }
  void Write(std::string_view strokes) {
    road.Write(strokes);
    road.session()->FlushPending();
    Pass(200ms);
  }
  void Type(std::u16string_view text) {
    CDocHandle end(road.document());
    end.MoveToDocumentEnd();
    InsertTypedText(end, text, kTypedText);
  }
  std::string ReadTranscript() const {
    std::u16string text;
    for (CParagraph* at = &road.document().GetFirstParagraph(); at; at = at->Next()) {
      text += CDocHandle(road.document(), *at).GetLabelText() + at->GetPlainText();
    }
    return WithoutBlanksAndMarks(text);
  }

  Road road{"STKPWHR = {Q}\nTPH = {N}\nKAT = cat\nTKOG = dog\n-FPLT = {.}\n* = {DELETE}"};
  const std::filesystem::path held_words = road.folder / "held";
  Screen window, other;
  std::vector<std::shared_ptr<TestReceiver>> receivers;
  RealtimeOutputs outputs{road.user};
};

TEST_F(ReceiversLetters, AreTheTranscriptsOwnWhateverIsTakenBack) {
  static constexpr const char* kStrokes[] = {"KAT", "TKOG", "-FPLT", "TPH", "*", "*"};
  static constexpr const char16_t* kTyped[] = {u" π", u" ≥ 3,14", u" Łódź", u" „Dvořák“", u" Ωμέγα",
                                               u"ł",  u" ♪",      u" 😀",    u" 😁"};
  AddOutputs(outputs, receivers, {kOutCART, kOutKey});
  for (const unsigned seed : RandomSeeds(20)) {
    std::mt19937 random(seed);
    road.StartAgain();
    window = other = {};
    std::string log;
    road.Write("STKPWHR KAT");
    for (int i = 0; i < 30; ++i) {
      const bool types = random() % 3 == 0;
      const std::size_t number = random();
      const char* const stroke = kStrokes[number % std::size(kStrokes)];
      const std::u16string typed = kTyped[number % std::size(kTyped)];
      log += types ? WideToUtf8(typed) : std::string(" ") + stroke;
      types ? Type(typed) : road.Write(stroke);
      Pass(random() % 2 ? 200ms : 12s);
    }
    Pass(12s);
    road.Write("KAT");
    Pass(12s);
    EXPECT_EQ(WithoutBlanksAndMarks(window.text), ReadTranscript()) << seed << log;
    EXPECT_EQ(WithoutBlanksAndMarks(other.text), ReadTranscript()) << seed << log;
    if (HasFailure()) break;
  }
}

TEST_F(ReceiversLetters, AreTheNearestOfTheCodePageForOthersAndTheWriterIsToldWhatIsLost) {
  AddOutputs(outputs, receivers, {kOutAnsi, kOutCART, kOutRS});
  Write("STKPWHR KAT");
  Type(u" π ≥ Łódź 😀");
  Pass(12s);
  Write("KAT TKOG *");
  Pass(12s);
  EXPECT_THAT(NarrowToUtf8(ReadTerminal(receivers[0]->received)),
              testing::EndsWith("Cat ? ? Lódz ? cat"));
  EXPECT_THAT(WideToUtf8(window.text), testing::EndsWith("Cat π ≥ Łódź 😀 cat"));
  EXPECT_EQ(outputs[0].lost_letters(), u"π≥😀");
  EXPECT_EQ(outputs[1].lost_letters(), u"");
  EXPECT_EQ(outputs[2].lost_letters(), u"") << "it gets strokes";
}

/// At most so many words a minute leave.
TEST_F(ReceiversLetters, StayWhileWordsWaitAndOverACrash) {
  outputs.CreateOutput({.output_type = kOutCART, .maximum_wpm = 20});
  road.document().EditHeader().layout.redact = 1;
  Write("STKPWHR KAT KAT");
  Type(u" Łódź π");
  Write("TKOG");
  Pass(1s);
  CDocHandle word(road.document());
  word.MoveToDocumentEnd();
  word.MoveChars(-static_cast<int>(std::size(u"Łódź π dog") - 1));
  CDocHandle end(word);
  end.MoveChars(4);
  RedactText(word, end);
  Pass(5s);
  EXPECT_THAT(WideToUtf8(window.text), testing::EndsWith("Cat cat     ")) << "a blank a letter";
  const std::string logged = TakeLog(road);
  road.Crash();
  BeginOutputsAnew(outputs, held_words, {});
  outputs.host().open_cart_window = [this] { return std::make_unique<Window>(other); };
  LoadLog(road, logged);
  ASSERT_TRUE(road.Begin());
  Pass(20s);
  EXPECT_THAT(WideToUtf8(other.text), testing::EndsWith("Q    π dog"));
}

}  // namespace
}  // namespace quorvex
