// What those who read along have of a transcript on which two people work.

#include <algorithm>
#include <iterator>
#include <map>
#include <random>
#include <utility>

#include <gmock/gmock.h>

#include "command_ids.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/model/formats.h"
#include "document/model/paragraph_label.h"
#include "document/model/word_moves.h"
#include "editor/blocks/clipboard_block.h"
#include "editor/edit_commands.h"
#include "editor/edit_session.h"
#include "editor/typing/typed_text.h"
#include "realtime/output_choices.h"
#include "realtime/output_fixture.h"
#include "realtime/shown_lines.h"
#include "realtime/viewer_screen.h"
#include "session/peer/simulated_network.h"
#include "support/random_runs.h"
#include "translation/road.h"

namespace quorvex {
namespace {

/// A reporter and a scopist at work on a job that a viewer follows. No word is made twice.
class FollowedJob {
 public:
  explicit FollowedJob(unsigned seed) : random_(seed) {
    outputs_.host().open_modem = [this](const OutputSettings& output) {
      return std::make_unique<TestLink>(output.output_type == kOutLaw ? viewer_ : captions_);
    };
    outputs_.CreateOutput({.output_type = kOutLaw, .connection_type = kFirstModem});
    outputs_.CreateOutput(pop_on_);
    road.host.live_outputs = &outputs_;
    road.clock.SetTimeOfDay(9, 0);
    road.WriteEntries({"{Q}", MakeWord(), MakeWord(), "{?}", "{A}", MakeWord(), MakeWord()});
    road.session()->FlushPending();
    network.Add(road.user).Share(road.document());
    guest = &network.Add(road.user);
    guest->Join(copy_);
    network.Run(1s);
    for (CEngDoc* document : {&road.document(), &copy_}) {
      editors.push_back(std::make_unique<EditSession>(*document));
    }
  }
  ~FollowedJob() {
    editors.clear();
    road.End();
  }

  int Pick(int count) { return static_cast<int>(random_() % count); }

  std::string MakeWord() {
    std::string word = "w";
    for (int rest = ++made_; rest > 0; rest /= 20) word += "bcdfghjklmnprstvwxyz"[rest % 20];
    return word + "o";
  }

  int CountWords() const { return made_; }

  /// The translator runs in between, as in the program.
  void Pass(std::chrono::milliseconds time) {
    network.Run(time);
    road.Wait(0ms);
  }

  /// People speak, or nobody does.
  void GoOn() {
    constexpr const char* kBeginnings[] = {"{Q}", "{A}"};
    if (Pick(6) == 0) road.WriteEntries({Pick(2) ? "{.}" : "{?}", kBeginnings[Pick(2)]});
    if (Pick(3) == 0) road.WriteEntries({MakeWord()});
    Pass(std::chrono::milliseconds(10 * (1 + Pick(30))));
  }

  void DoSomething(EditSession& edit) {
    switch (Pick(8)) {
      case 0:
      case 1:
        GoToEnd(edit);
        Press(edit, Pick(3) ? cmd::kParentheticalStyle : cmd::kCenteredStyle);
        return Type(edit, "(" + MakeWord() + " " + MakeWord() + ".)");
      case 2:
        GoToEnd(edit);
        Press(edit, Pick(2) ? cmd::kQuestionStyle : cmd::kAnswerStyle);
        return Type(edit, MakeWord() + " " + MakeWord());
      case 3:
        GoSomewhere(edit);
        return Press(edit, Pick(2) ? cmd::kQuestionStyle : cmd::kParentheticalStyle);
      case 4:
        GoSomewhere(edit);
        return Press(edit, cmd::kJoinParagraph);
      case 5: {
        GoSomewhere(edit);
        for (int steps = Pick(5); steps >= 0; --steps) {
          RunEditCommand(edit, Pick(3) ? cmd::kBlockWordRight : cmd::kBlockDown);
        }
        ClipboardBlock block;
        const auto keep = [&](const ClipboardBlock& taken) {
          block = taken;
          return true;
        };
        Pick(2) ? static_cast<void>(CutBlock(edit, keep)) : CopyBlock(edit, keep);
        GoOn();
        GoSomewhere(edit);
        PasteBlock(edit, block);
        return GoOn();
      }
      case 6:
        GoSomewhere(edit);
        Press(edit, cmd::kDeleteWord);
        [[fallthrough]];
      default:
        GoSomewhere(edit);
        Type(edit, MakeWord() + " ");
    }
  }

  /// Somebody changes what was said last. What he deletes comes back, or gets others in its place.
  void WorkAtTheEnd(EditSession& edit) {
    GoToEnd(edit);
    const int deed = Pick(3);
    if (deed == 0) {
      for (int lines = 1 + Pick(4); lines > 0; --lines) RunEditCommand(edit, cmd::kBlockUp);
      Press(edit, cmd::kDelete);
    } else if (deed == 1) {
      for (int words = 1 + Pick(5); words > 0; --words) RunEditCommand(edit, cmd::kWordLeft);
      Press(edit, cmd::kDeleteWord);
    }
    for (int moments = Pick(20); moments > 0; --moments) GoOn();
    if (deed == 2) {
      Type(edit, " " + MakeWord() + " " + MakeWord());
    } else {
      Press(edit, cmd::kUndo);
    }
    GoToEnd(edit);
    for (int moments = Pick(20); moments > 0; --moments) GoOn();
  }

  void TypeAtTheEndTogether() {
    std::string texts[2];
    for (const int who : {0, 1}) {
      GoToEnd(*editors[who]);
      texts[who] = " " + MakeWord() + " " + MakeWord();
    }
    while (!texts[0].empty() || !texts[1].empty()) {
      const int who = texts[0].empty() || (!texts[1].empty() && Pick(2)) ? 1 : 0;
      TypeChar(*editors[who], ByteToWide(texts[who].front()));
      texts[who].erase(0, 1);
      if (Pick(5) == 0) road.WriteEntries({MakeWord()});
      Pass(std::chrono::milliseconds(10 * (1 + Pick(10))));
    }
    Pass(5s);
  }

  /// The words that the viewer has in the end, with the labels of their speakers.
  std::vector<std::string> ReadViewer() {
    road.WriteEntries({"{.}", "{Q}", MakeWord()});
    network.Run(5s);
    road.Wait(30s);
    editors.clear();
    road.End();
    outputs_.Pump();
    ViewerScreen screen;
    screen.Take(viewer_->Take());
    return FindWords(screen.Text());
  }
  std::vector<std::string> ReadCaptions() {
    for (int i = 0; i < 20; ++i) {
      road.Wait(500ms);
      outputs_.Pump();
    }
    return FindWords(ReadShownLines(pop_on_, captions_->received));
  }
  /// The same of the transcript. A label without words is that of whoever goes on below it.
  std::vector<std::string> ReadTranscript() const {
    const CEngDoc& document = road.document();
    const auto has_words = [&](const CParagraph& at) {
      return HoldsTestimony(document, at) && !at.GetPlainText().empty();
    };
    std::vector<std::string> lines;
    for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
      std::u16string line = at->GetPlainText();
      if (has_words(*at)) {
        const CParagraph* const speech = FindSpeech(document, *at, has_words);
        // Right above them it stands on a line of its own.
        const bool stands_alone = speech && speech->Next() == at && speech->air().IsKnown();
        const bool is_named = speech && (speech == at || !(has_words(*speech) || stands_alone));
        if (is_named) line = GetLabelText(document, *speech) + u' ' + line;
      }
      lines.push_back(WStringToStdString(line));
    }
    return FindWords(lines);
  }

  Road road;
  SimulatedNetwork network{road.clock};
  Station* guest = nullptr;
  std::vector<std::unique_ptr<EditSession>> editors;

 private:
  static std::vector<std::string> FindWords(const std::vector<std::string>& lines) {
    std::vector<std::string> words;
    for (std::string line : lines) {
      std::ranges::replace_if(
          line, [](char c) { return !IsLetter(ByteToWide(c)); }, ' ');
      if (line.size() - std::ranges::count(line, ' ') <= 1)
        continue;  // only the label of a speaker
      for (const std::string& word : SplitString(ToLowerCase(line), ' ')) {
        if (!word.empty()) words.push_back(word);
      }
    }
    return words;
  }

  static void GoToEnd(EditSession& edit) {
    edit.Move([&] { edit.cursor.MoveToDocumentEnd(); });
  }
  void GoSomewhere(EditSession& edit) {
    edit.Move([&] {
      CDocHandle at(edit.document());
      for (int i = Pick(edit.document().GetParagraphCount()); i > 0; --i) at.StepParagraph(true);
      at.SkipToTextChar();
      for (int i = Pick(4); i > 0; --i) MoveWord(at, true);
      edit.PlaceCursor(at);
    });
  }
  void Press(EditSession& edit, int command) {
    RunEditCommand(edit, command);
    GoOn();
  }
  void Type(EditSession& edit, const std::string& text) {
    for (const char letter : text) {
      TypeChar(edit, ByteToWide(letter));
      Pick(3) ? Pass(50ms) : GoOn();
    }
  }

  std::mt19937 random_;
  int made_ = 0;
  const OutputSettings pop_on_ = [] {
    OutputSettings captions;
    ChooseOutputType(captions, kOutTT);
    captions.caption_mode = kPopOn;
    captions.connection_type = kFirstModem;
    return captions;
  }();
  std::shared_ptr<TestReceiver> viewer_ = std::make_shared<TestReceiver>();
  std::shared_ptr<TestReceiver> captions_ = std::make_shared<TestReceiver>();
  RealtimeOutputs outputs_{road.user};
  CEngDoc copy_;
};

/// Strokes fall between their letters, and their words begin alike.
TEST(SharedViewer, HasWhatBothTypeAtTheEndInTheSameMoment) {
  // In the first four, both have the same text for a moment, with their first letters in another
  // order. In 31000003, the guest gets words on both sides of his own at once. In the last, the
  // host's word begins where he has just typed its first letter himself.
  const std::vector<unsigned> known{315, 1155, 2166, 73000395, 31000003, 73000322};
  for (const unsigned seed : KnownAndRandomSeeds(known, 102, 205)) {
    FollowedJob job(seed);
    job.network.longest_delay = std::chrono::milliseconds(job.Pick(400));
    job.TypeAtTheEndTogether();
    EXPECT_THAT(job.guest->notices, testing::IsEmpty()) << seed << ": " << job.road.Text();
    const std::vector<std::string> shown = job.ReadViewer();
    EXPECT_EQ(shown, job.ReadTranscript()) << seed << ": " << job.road.Text();
    EXPECT_EQ(std::ranges::count_if(shown, [](const std::string& word) { return word.size() > 1; }),
              job.CountWords())
        << seed << ": " << job.road.Text();
  }
}

TEST(SharedViewer, HasWhatTwoPeopleHaveMadeOfTheText) {
  // In the first, text is moved in front of all other; in the second, a guest begins a paragraph
  // above one that a stroke has begun. In the third, that has only its label; in the last, the
  // label above an aside becomes another one.
  for (const unsigned seed : KnownAndRandomSeeds({1156, 4976, 5037, 1554}, 40, 40)) {
    FollowedJob job(seed);
    job.network.longest_delay = std::chrono::milliseconds(job.Pick(400));
    for (int deeds = 3 + job.Pick(8); deeds > 0; --deeds) {
      job.DoSomething(*job.editors[job.Pick(3) ? 1 : 0]);
      if (job.Pick(3) == 0) job.Pass(2s);
    }
    const std::vector<std::string> shown = job.ReadViewer();
    EXPECT_EQ(shown, job.ReadTranscript()) << seed << ": " << job.road.Text();
  }
}

TEST(SharedViewer, HasCaptionsThatShowEveryWordOnce) {
  // In the first, a guest deletes a word and brings it back that he got while he was typing. In
  // 73000069 and 91000079, he deletes several of which he has only half the last one; in 74000145
  // and 93000387, paragraphs in which somebody has spoken since. In 74000236, he types in an answer
  // that has only got its mark meanwhile. In the last two, he deletes a passage in which, or in
  // front of which, the host has just brought words back.
  const std::vector<unsigned> known{11,       198,      1062,     73000069,  91000079,
                                    74000145, 93000387, 74000236, 640000288, 777000061};
  for (const unsigned seed : KnownAndRandomSeeds(known, 30, 20)) {
    FollowedJob job(seed);
    job.network.longest_delay = std::chrono::milliseconds(job.Pick(400));
    for (int deeds = 3 + job.Pick(8); deeds > 0; --deeds) {
      job.WorkAtTheEnd(*job.editors[job.Pick(3) ? 1 : 0]);
    }
    job.ReadViewer();
    std::map<std::string, int> shown;
    std::string faults;
    // A stroke may have parted what somebody was typing.
    const auto is_whole = [](const std::string& word) {
      return word.size() > 2 && word.starts_with('w') && word.ends_with('o');
    };
    for (const std::string& word : job.ReadCaptions()) {
      if (++shown[word] == 2 && is_whole(word)) faults += " twice:" + word;
    }
    for (const std::string& word : job.ReadTranscript()) {
      if (shown[word] == 0 && is_whole(word)) faults += " missing:" + word;
    }
    EXPECT_EQ(faults, "") << seed << ": " << job.road.Text();
  }
}

}  // namespace
}  // namespace quorvex
