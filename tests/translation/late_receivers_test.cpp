// Text that is redacted while a receiver is away or late must no longer reach it.

#include <random>
#include <regex>
#include <thread>

#include <gmock/gmock.h>

#include "core/files/files.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/editing/text_edit.h"
#include "document/files/saving.h"
#include "document/model/redaction.h"
#include "document/notes/redacted_strokes.h"
#include "realtime/output_choices.h"
#include "realtime/output_fixture.h"
#include "realtime/scripts/script_captions.h"
#include "realtime/viewer_screen.h"
#include "support/random_runs.h"
#include "translation/receiver.h"
#include "translation/road.h"

namespace quorvex {
namespace {

using namespace std::string_view_literals;

/// Matches the secret words. No other text has two of these letters in a row.
constexpr const char* kSecret = "[qxz]{2}";

constexpr std::string_view kDictionary = R"(
    STKPWHR = {Q}
    -FRPBLGTS = {A}
    KAT = cat
    TKOG = dog
    -FPLT = {.}
    SKWR = zqxz
    SKWR/TKOG = qxzqx
    SKWR/TKOG/-G = qxzqxing
    -G = {^ing}
    * = {DELETE}
    RO = {/?RDO}
    RF = {/?RDF}
)";

/// Another reporter's, who parts the same strokes otherwise.
constexpr std::string_view kOtherDictionary = R"(
    STKPWHR = {Q}
    -FRPBLGTS = {A}
    KAT = kitten
    KAT/SKWR = xqxq
    TKOG = hound
    -FPLT = {.}
    SKWR = \zzxx\qqzz
    SKWR/TKOG/KAT = xxqq
    SKWR/SKWR = five hundred zxzx
    -G = {^ing}
    * = {DELETE}
    RO = {/?RDO}
    RF = {/?RDF}
)";

/// All output types that send text over a connection. Those that write files or keys are tested
/// below.
constexpr int kTypes[] = {kOutLaw,  kOutLA, kOutLiveNote, kOutCaseView, kOutCC, kOutSR,
                          kOutAnsi, kOutDW, kOutTT,       kOutLC,       kOutCO};

class LateReceivers : public testing::Test {
 protected:
  LateReceivers() {
    road.host.live_outputs = &outputs;
    outputs.host().open_modem = [this](const OutputSettings& settings) {
      return std::make_unique<TestLink>(receivers.at(settings.device_id));
    };
    outputs.host().type_elsewhere = [this](std::string_view, std::u16string_view text) {
      typed += WStringToStdString(text);
    };
    auto& layout = road.document().EditHeader().layout;
    layout.redact = 1;
    layout.redact_char = '*';
  }
  ~LateReceivers() override { road.End(); }

  /// Adds an output that shows its text in the CART window.
  void AddReader(OutputSettings settings) {
    reader.Connect(road.user);
    reader.receiver = {};
    outputs.host().open_cart_window = reader.outputs()->host().open_cart_window;
    settings.output_type = kOutCART;
    outputs.CreateOutput(settings);
  }

  TestReceiver& Add(OutputSettings settings) {
    settings.connection_type = kFirstModem;
    settings.device_id = static_cast<int>(receivers.size());
    outputs.CreateOutput(settings);
    return *receivers.emplace_back(std::make_shared<TestReceiver>());
  }

  void PassTime(std::chrono::milliseconds time) {
    for (; time > 0ms; time -= 100ms) {
      road.Wait(100ms);
      outputs.Pump();
    }
  }
  void Write(std::string_view strokes) {
    road.Write(strokes);
    PassTime(100ms);
  }

  /// Redacts each paragraph as a user would, from its first to its last secret word. Some words are
  /// corrected before.
  void SealAll(std::mt19937& random) {
    CEngDoc& document = road.document();
    for (CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
      const auto is_secret = [at](int index) {
        return std::u16string_view(u"qxzQXZ").find(at->GetCharAt(index)) != std::u16string::npos;
      };
      int first = at->text().SkipCodes(0);
      while (first < at->GetTextLength() && !is_secret(first)) first = at->text().NextText(first);
      if (first == at->GetTextLength()) continue;
      if (random() % 3 == 0) {
        int length = 0;
        while (is_secret(first + length)) ++length;
        CDocHandle word(document, *at, first);
        ReplaceWithTypedText(word, length, u"xxqzzq", kPlainText);
      }
      int last = at->text().PreviousText(at->GetTextLength());
      while (!is_secret(last)) last = at->text().PreviousText(last);
      RedactText({document, *at, first}, {document, *at, last + 1});
    }
  }

  /// Redacts each secret word by itself.
  void SealWords() { SealWords(road.document()); }
  static void SealWords(CEngDoc& document) {
    for (CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
      for (int i = 0; i < at->GetTextLength(); ++i) {
        const bool is_secret = u"qxzQXZ"sv.find(at->GetCharAt(i)) != std::u16string::npos;
        if (!is_secret || at->GetRunAttributesAt(i).type == kRedactedText) continue;
        int end = i;
        while (u"qxzQXZ"sv.find(at->GetCharAt(end)) != std::u16string::npos) ++end;
        RedactText({document, *at, i}, {document, *at, end});
      }
    }
  }

  /// Deletes each secret word with the blank in front of it.
  void DeleteWords() {
    const std::regex secret(" ?[a-z]*[qxz]{2}[a-z]*", std::regex::icase);
    CEngDoc& document = road.document();
    for (CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
      std::smatch word;
      for (std::string text = WStringToStdString(at->GetPlainText());
           std::regex_search(text, word, secret); text = WStringToStdString(at->GetPlainText())) {
        CDocHandle start(document, *at);
        start.SkipToTextChar();
        start.MoveChars(static_cast<int>(word.position()));
        DeleteChars(start, static_cast<int>(word.length()));
      }
    }
  }

  static std::u16string ShownText(const CEngDoc& document) {
    std::u16string text;
    for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
      text += GetShownText(document, *at) + u'\n';
    }
    return text;
  }

  /// The letters in the bytes of an output, without the control codes of line 21 and the parity of
  /// teletext.
  static std::string ReadLetters(int type, std::string bytes) {
    if (type == kOutCC) bytes = std::regex_replace(bytes, std::regex("[\x10-\x17][^]"), "");
    if (type == kOutTT) {
      for (char& c : bytes) c &= 0x7F;
    }
    return ToLowerCase(bytes);
  }

  Road road{kDictionary};
  std::vector<std::shared_ptr<TestReceiver>> receivers;
  ReceiverHost reader;
  std::string typed;
  RealtimeOutputs outputs{road.user};
};

TEST_F(LateReceivers, GetNothingThatWasRedactedMeanwhile) {
  constexpr const char* kWritten[] = {"KAT",
                                      "TKOG",
                                      "-FPLT",
                                      "SKWR",
                                      "SKWR TKOG",
                                      "-G",
                                      "SKWR KAT",
                                      "STKPWHR",
                                      "-FRPBLGTS",
                                      "KAT SKWR KAT",
                                      "SKWR SKWR",
                                      "SKWR * SKWR KAT",
                                      "SKWR KAT * * SKWR TKOG",
                                      "RO SKWR KAT RF",
                                      "SKWR TKOG -G"};
  for (const unsigned seed : KnownAndRandomSeeds({31000806}, 8)) {
    if (HasFailure()) break;
    std::mt19937 random(seed);
    const auto below = [&random](int limit) { return static_cast<int>(random() % limit); };
    road.StartAgain();
    road.document().EditHeader().layout.redact = 1;
    road.document().EditHeader().layout.redact_char = '*';
    while (!outputs.empty()) outputs.Remove(0);
    receivers.clear();
    OutputSettings settings;
    for (const int type : kTypes) {
      settings.output_type = type;
      settings.apply_edits = below(2);
      settings.allow_backspaces = below(2);
      settings.all_caps = below(2);
      settings.force_margins = below(2);
      settings.right_margin = 30;
      settings.flush_word_delay = 300 * below(3);
      settings.maximum_wpm = below(3) == 0 ? 120 : 0;
      settings.total_rows = 3;
      settings.starting_row = 5;
      Add(settings);
    }
    AddReader(settings);
    const bool deletes = below(2) == 0;
    std::string log;
    for (int round = 0; round < 4; ++round) {
      for (int step = below(12); step >= 0; --step) {
        TestReceiver& receiver = *receivers[below(std::ssize(receivers))];
        receiver.reachable = below(3) != 0;
        if (!receiver.reachable) {
          const std::size_t lost = below(std::ssize(receiver.received) + 1) % 20;
          receiver.lost = receiver.received.substr(receiver.received.size() - lost);
          receiver.received.resize(receiver.received.size() - lost);
        }
        const std::string strokes = kWritten[below(std::size(kWritten))];
        // What strokes take back leaves with its backspaces.
        const bool takes_back = std::regex_search(strokes, std::regex("\\*|-G"));
        if (deletes && takes_back) continue;
        log += ' ' + strokes;
        Write(strokes);
        if (below(5) == 0) PassTime(1s);
      }
      Write("KAT KAT");  // no secret word waits for more strokes
      deletes ? DeleteWords() : SealAll(random);
      log += deletes ? " DELETE" : " SEAL";
      for (const auto& receiver : receivers) receiver->Take();
      if (below(2) == 0) Write("KAT");
      for (const auto& receiver : receivers) receiver->reachable = true;
      Write("TKOG KAT -FPLT STKPWHR KAT");
      PassTime(15s);
      for (std::size_t i = 0; i < receivers.size(); ++i) {
        const std::string text = ReadLetters(kTypes[i], receivers[i]->Take());
        // Those that send rows keep what was deleted while output was on.
        if (deletes && (outputs[static_cast<int>(i)].ShowsCaptions() || kTypes[i] == kOutDW))
          continue;
        EXPECT_FALSE(std::regex_search(text, std::regex(kSecret)))
            << "seed " << seed << " type " << kTypes[i] << log << "\n"
            << text << "\n"
            << road.Text();
      }
      for (const std::string& line : reader.receiver.Page()) {
        if (deletes) break;
        EXPECT_FALSE(std::regex_search(ToLowerCase(line), std::regex(kSecret)))
            << "seed " << seed << log << "\n"
            << line;
      }
      if (HasFailure()) break;
    }
    road.End();
  }
}

/// Notes that are translated again hold no mark of what was redacted by hand. The new transcript is
/// stored and opened again before, as after a crash.
TEST_F(LateReceivers, GetNothingThatWasRedactedInTheLastTranslation) {
  constexpr const char* kWritten[] = {"KAT",
                                      "TKOG",
                                      "-FPLT",
                                      "SKWR",
                                      "SKWR TKOG",
                                      "STKPWHR",
                                      "KAT -G",
                                      "-FRPBLGTS",
                                      "RO SKWR RF",
                                      "SKWR SKWR",
                                      "SKWR * SKWR",
                                      "KAT * TKOG",
                                      "KAT TKOG * * TKOG",
                                      "SKWR KAT TKOG * * * SKWR KAT TKOG"};
  for (const unsigned seed : RandomSeeds(8)) {
    if (HasFailure()) break;
    std::mt19937 random(seed);
    road.StartAgain();
    while (!outputs.empty()) outputs.Remove(0);
    const bool has_typed = seed % 2 != 0;
    std::string log;
    for (int step = 0; step < 40; ++step) {
      const std::string strokes = kWritten[random() % std::size(kWritten)];
      log += ' ' + strokes;
      road.Write(strokes);
      if (has_typed && step == 20) road.End();  // it goes on in another sitting
    }
    road.End();
    has_typed ? SealAll(random) : SealWords();
    road.document().EditHeader().layout.redact = 1;
    const std::u16string shown = ShownText(road.document());
    RedactedStrokes redacted(road.document());
    redacted.Follow(road.document());
    EXPECT_TRUE(redacted.AreIn(*road.registry.notes.Open(road.notes_path())));

    std::filesystem::rename(road.notes_path(), road.folder / "kept.not");
    road.StartAgain();
    std::filesystem::rename(road.folder / "kept.not", road.notes_path());
    road.document().EditHeader().layout.redact = 1;
    redacted.KeepIn(road.document());
    ASSERT_TRUE(road.document().Get<Saving>().Finish(false));
    road.OpenAgain();
    receivers.clear();
    Add({.output_type = kOutAnsi});
    road.Begin(TranslationMode::kVirtualRealtime);
    while (road.session() != nullptr) PassTime(100ms);
    const std::string received = receivers[0]->Take();
    EXPECT_GT(received.size(), 50U);
    EXPECT_FALSE(std::regex_search(received, std::regex(kSecret))) << seed << log;
    if (!has_typed) {
      EXPECT_EQ(ShownText(road.document()), shown) << seed << log;
    }
    EXPECT_EQ(road.document().GetInfoString(DocInfoKey::kRedactedStrokes), u"");

    Road other(kOtherDictionary);
    std::filesystem::copy_file(road.notes_path(), other.notes_path());
    redacted.KeepIn(other.document());
    other.Begin(TranslationMode::kQuickTran);
    const std::string text = ToLowerCase(WStringToStdString(ShownText(other.document())));
    EXPECT_GT(text.size(), 50U);
    EXPECT_FALSE(std::regex_search(text, std::regex(kSecret))) << seed << log << '\n' << text;
  }
}

/// Two receivers of each kind, one of which is away now and then. It gets what the other one gets,
/// but for the secret words and the marks that stand at them.
TEST_F(LateReceivers, GetEveryOpenWordOnce) {
  constexpr int kRunning[] = {kOutLaw, kOutLA, kOutLiveNote, kOutCaseView, kOutAnsi};
  constexpr const char* kWritten[] = {
      "KAT",        "TKOG",           "-FPLT",          "SKWR",     "STKPWHR",
      "-FRPBLGTS",  "KAT TKOG * KAT", "KAT SKWR * KAT", "KAT SKWR", "KAT TKOG KAT * *",
      "KAT KAT KAT"};
  for (const unsigned seed : RandomSeeds(8)) {
    if (HasFailure()) break;
    std::mt19937 random(seed);
    const auto below = [&random](int limit) { return static_cast<int>(random() % limit); };
    road.StartAgain();
    road.document().EditHeader().layout.redact = 1;
    while (!outputs.empty()) outputs.Remove(0);
    receivers.clear();
    for (const int type : kRunning) {
      OutputSettings settings{.output_type = type};
      settings.allow_backspaces = true;
      settings.force_margins = below(2);
      settings.right_margin = 30;
      Add(settings);
      Add(settings);
    }
    const bool deletes = below(2) == 0;
    std::string log;
    for (int step = 0; step < 40; ++step) {
      TestReceiver& late = *receivers[2 * below(std::size(kRunning)) + 1];
      late.reachable = below(2) != 0;
      if (!late.reachable) {
        const std::size_t lost = below(std::ssize(late.received) + 1) % 20;
        late.lost += late.received.substr(late.received.size() - lost);
        late.received.resize(late.received.size() - lost);
      }
      const std::string strokes = kWritten[below(std::size(kWritten))];
      log += ' ' + strokes;
      Write(strokes);
      if (below(6) == 0) {
        deletes ? DeleteWords() : SealWords();
        log += deletes ? " DELETE" : " SEAL";
      }
    }
    for (const auto& receiver : receivers) receiver->reachable = true;
    Write("KAT -FPLT");
    PassTime(5s);
    const auto open_letters = [](int type, std::string received) {
      if (type == kOutLaw)
        received = std::regex_replace(received,
                                      std::regex("\x02"
                                                 "D\x03"),
                                      "\b");
      std::string text;
      for (const char c : received) {
        c == (type == kOutLA ? '^' : '\b') ? text.pop_back() : text.push_back(c);
      }
      return std::regex_replace(text, std::regex("[qxzQXZ* .?]"), "");
    };
    for (std::size_t i = 0; i < std::size(kRunning); ++i) {
      EXPECT_EQ(open_letters(kRunning[i], receivers[2 * i + 1]->received),
                open_letters(kRunning[i], receivers[2 * i]->received))
          << "seed " << seed << " type " << kRunning[i] << log;
    }
    road.End();
  }
}

/// A number or a word goes on in the next sitting. A terminal keeps its beginning, and gets all of
/// it once more.
TEST_F(LateReceivers, GetTheWholeWordThatABreakHasCut) {
  road.Define("TEPB = ten\nTHOU = thousand\nTPEUF = fifteen\nRE = {re^}\nKPA = {&a}");
  for (const auto& [first, second, text, sent] : std::vector<std::array<const char*, 4>>{
           {"KAT TEPB", "THOU KAT", "Cat 10,000 cat", "10,000 cat"},
           {"KAT RE", "TPEUF KAT", "Cat re15 cat", "re15 cat"},
           {"KAT KPA", "TPEUF KAT", "Cat a15 cat", "a15 cat"},
           {"KAT TEPB", "KAT", "Cat ten cat", "cat"}}) {
    SCOPED_TRACE(text);
    road.StartAgain();
    while (!outputs.empty()) outputs.Remove(0);
    receivers.clear();
    const TestReceiver& viewer = Add({.output_type = kOutLaw});
    const TestReceiver& terminal = Add({.output_type = kOutAnsi});
    Write(first);
    PassTime(2s);
    road.End();
    Write(second);
    PassTime(2s);
    road.End();
    PassTime(1s);
    EXPECT_EQ(road.Text(), text);
    ViewerScreen screen;
    screen.Take(viewer.received);
    EXPECT_THAT(screen.Text(), testing::ElementsAre(testing::EndsWith(text)));
    EXPECT_THAT(terminal.received, testing::HasSubstr(std::string("\n") + sent));
  }
}

/// Nobody can tell what a viewer's program had not read when it died, or what a modem still had.
TEST_F(LateReceivers, GetBackWhatWentDownWithTheirProgram) {
  constexpr const char* kWritten[] = {"KAT",     "TKOG",      "KAT TKOG", "-FPLT",
                                      "STKPWHR", "-FRPBLGTS", "KAT *",    "TKOG KAT TKOG KAT"};
  for (const unsigned seed : RandomSeeds(8)) {
    std::mt19937 random(seed);
    road.StartAgain();
    while (!outputs.empty()) outputs.Remove(0);
    receivers.clear();
    TestReceiver& lasting = Add({.output_type = kOutLaw});
    TestReceiver& dying = Add({.output_type = kOutLaw});
    std::string log;
    Write("STKPWHR KAT");
    PassTime(2s);
    std::vector<std::size_t> read{dying.received.size()};
    for (int step = 0; step < 40; ++step) {
      const std::string strokes = kWritten[random() % std::size(kWritten)];
      log += ' ' + strokes;
      Write(strokes);
      if (random() % 3 == 0) PassTime(1s);
      read.push_back(dying.received.size());
      if (std::exchange(dying.reachable, random() % 5 != 0) && !dying.reachable) {
        read.resize(read.size() - random() % std::min<std::size_t>(read.size(), 6));
        dying.received.resize(read.back());
        log += " DIES";
      }
    }
    Write("KAT");
    dying.reachable = true;
    Write("-FPLT STKPWHR KAT");
    PassTime(15s);
    ViewerScreen whole;
    whole.Take(lasting.received);
    ViewerScreen screen;
    screen.Take(dying.received);
    EXPECT_EQ(screen.Text(), whole.Text()) << "seed " << seed << log;
    road.End();
  }
}

/// An attorney has taken another computer, whose screen is empty.
TEST_F(LateReceivers, GetTheLastMinutesAtAnotherAddress) {
  TestReceiver& left = Add({.output_type = kOutLaw});
  TestReceiver& taken = *receivers.emplace_back(std::make_shared<TestReceiver>());
  Write("STKPWHR KAT TKOG");
  road.session()->SwitchOutput(outputs[0], false);
  Write("-FRPBLGTS SKWR");
  road.session()->SwitchOutput(outputs[0], true);
  Write("STKPWHR KAT -FRPBLGTS TKOG");
  PassTime(5s);
  left.reachable = false;
  Write("KAT");
  PassTime(5s);
  OutputSettings settings = outputs[0].settings();
  settings.device_id = 1;
  ChangeOutput(outputs, 0, settings, &road.document());
  Write("STKPWHR TKOG");
  PassTime(15s);
  ViewerScreen screen;
  screen.Take(taken.received);
  EXPECT_THAT(screen.Text(), testing::ElementsAre("     Q    Cat dog?", "     Q    Cat?",
                                                  "     A    Dog cat.", "     Q    Dog"));
}

TEST_F(LateReceivers, GetTheWholeDayInASessionThatGoesOn) {
  const auto device = std::make_shared<TestReceiver>();
  outputs.host().is_service_connected = [] { return true; };
  outputs.host().open_session = [&](const OutputSession&) {
    return std::make_unique<TestLink>(device);
  };
  outputs.CreateOutput({.output_type = kOutLaw, .connection_type = kSession});
  Write("STKPWHR KAT TKOG -FRPBLGTS TKOG STKPWHR TKOG TKOG");
  road.End();
  PassTime(15s);
  device->Take();             // by somebody else
  device->reachable = false;  // until the reporter has named the session
  Write("-FRPBLGTS");
  device->reachable = true;
  Write("KAT");
  PassTime(15s);
  ViewerScreen screen;
  screen.Take(device->received);
  EXPECT_THAT(screen.Text(), testing::ElementsAre("     Q    Cat dog?", "     A    Dog.",
                                                  "     Q    Dog dog?", "     A    Cat"));
}

/// A lecture goes on for minutes without a new paragraph.
TEST_F(LateReceivers, GetCorrectionsInALongSpeech) {
  const TestReceiver& viewer = Add({.output_type = kOutLaw, .apply_edits = true});
  Write("STKPWHR KAT TKOG");
  CDocHandle word(road.document());
  word.MoveToParagraphStart();
  InsertTypedText(word, u"My ", kTypedText);
  for (int i = 0; i < 8; ++i) {
    Write("KAT");
    PassTime(2s);
  }
  ViewerScreen screen;
  screen.Take(viewer.received);
  EXPECT_THAT(screen.Text().front(), testing::StartsWith("     Q    My "));
}

/// The question for the session came while people spoke, and was cancelled.
TEST_F(LateReceivers, GetTheWholeDayOnceTheirSessionIsEntered) {
  outputs.host().is_service_connected = [] { return true; };
  const auto refused = std::make_shared<TestReceiver>();
  const auto entered = std::make_shared<TestReceiver>();
  refused->is_refused = true;
  refused->reachable = false;
  outputs.host().open_session = [&, next = refused](const OutputSession&) mutable {
    return std::make_unique<TestLink>(std::exchange(next, entered));
  };
  outputs.CreateOutput({.output_type = kOutLaw, .connection_type = kSession});
  Write("STKPWHR KAT TKOG -FRPBLGTS TKOG");
  PassTime(5s);
  entered->reachable = false;  // until she has answered
  ChangeOutput(outputs, 0, outputs[0].settings(), &road.document());
  Write("KAT");
  entered->reachable = true;
  Write("TKOG");
  PassTime(15s);
  ASSERT_EQ(outputs.size(), 1);
  ViewerScreen screen;
  screen.Take(entered->received);
  EXPECT_THAT(screen.Text(), testing::ElementsAre("     Q    Cat dog?", "     A    Dog cat dog"));
}

/// The reporter was offline when realtime began. Later she changes the outputs, or confirms them as
/// they are: whoever joins the session gets the day, and the others what is said from then on.
TEST_F(LateReceivers, BeginWhenThereIsAConnection) {
  Add({.output_type = kOutLaw});
  for (const int type : {kOutLaw, kOutLaw, kOutAnsi, kOutCC}) {
    Add({.output_type = type});
    OutputSettings settings = outputs[outputs.size() - 1].settings();
    settings.connection_type = kSession;
    outputs.Remove(outputs.size() - 1);
    outputs.CreateOutput(settings);
  }
  Write("-FRPBLGTS TKOG STKPWHR KAT");
  PassTime(5s);
  road.session()->SetSendingOutput(false);
  Write("SKWR");
  road.session()->SetSendingOutput(true);
  Write("KAT");
  PassTime(5s);
  EXPECT_THAT(outputs.DescribeTrouble(), testing::HasSubstr("ANSI: No connection"));
  outputs.host().is_service_connected = [] { return true; };
  outputs.host().open_session = [this](const OutputSession&) {
    return std::make_unique<TestLink>(receivers[1]);
  };
  receivers[1]->reachable = false;  // until she has named the session
  for (int i = 1; i < outputs.size(); ++i) {
    OutputSettings settings = outputs[i].settings();
    if (i > 1) settings.connection_type = kFirstModem;
    ChangeOutput(outputs, i, settings, &road.document());
  }
  Write("TKOG");
  receivers[1]->reachable = true;
  Write("-FRPBLGTS KAT");
  PassTime(5s);
  CDocHandle first(road.document());
  InsertTypedText(first, u"My ", kTypedText);
  Write("STKPWHR KAT");
  PassTime(15s);
  EXPECT_EQ(outputs.DescribeTrouble(), "");
  const auto read = [this](int output) {
    ViewerScreen screen;
    screen.Take(receivers[output]->received);
    return JoinStrings(screen.Text(), '|');
  };
  const std::string all = "     A    My Dog.|     Q    Cat cat dog?|     A    Cat.|     Q    Cat";
  EXPECT_EQ(read(0), all);
  EXPECT_EQ(read(1), all);
  EXPECT_EQ(read(2), "     Q    dog?|     A    Cat.|     Q    Cat");
  EXPECT_EQ(receivers[3]->received, "\r\n     Q    dog?\r\n     A    Cat.\r\n     Q    Cat");
  EXPECT_THAT(receivers[4]->received, testing::ContainsRegex("Q    dog[^Q]*A    Cat"));
}

/// Others like it stay, on screens that are read as they are and on rows that are sent again.
TEST_F(LateReceivers, LoseTheVeryWordThatWasRedacted) {
  AddReader({});
  OutputSettings rows{.output_type = kOutTT};
  rows.total_rows = 3;
  TestReceiver& teletext = Add(rows);
  rows.output_type = kOutCO;
  TestReceiver& generator = Add(rows);

  Write("STKPWHR KAT TKOG KAT TKOG * KAT -FRPBLGTS KAT TKOG KAT STKPWHR KAT KAT");
  teletext.reachable = generator.reachable = false;
  Write("KAT");
  ChangeOutput(outputs, 0, {.output_type = kOutCART, .all_caps = 1, .login_name = "Mary"},
               &road.document());
  CParagraph& answer = *road.document().GetFirstParagraph().Next();
  ASSERT_EQ(answer.GetPlainText(), u"Cat dog cat.");
  const int cat = answer.text().SkipCodes(0);
  RedactText({road.document(), answer, cat}, {road.document(), answer, cat + 3});
  PassTime(2s);
  teletext.Take();
  generator.Take();
  teletext.reachable = generator.reachable = true;
  PassTime(15s);
  EXPECT_THAT(reader.receiver.Page(),
              testing::ElementsAre("     Q    Cat dog cat cat?", "     A        dog cat.",
                                   "     Q    Cat cat", "CAT"));
  const auto words = [](int type, TestReceiver& receiver) {
    return std::regex_replace(ReadLetters(type, receiver.Take()), std::regex("(cat|dog)|[^]"),
                              "$1");
  };
  EXPECT_EQ(words(kOutTT, teletext), "catdogcatcatdogcatcatcatcat");
  EXPECT_EQ(words(kOutCO, generator), "catdogcatcatdogcatcatcatcat");
}

TEST_F(LateReceivers, LoseTheMarkOfARedactedSentence) {
  AddReader({});
  Write("KAT SKWR -FPLT KAT");
  CParagraph& paragraph = road.document().GetFirstParagraph();
  const int start = static_cast<int>(paragraph.GetText().find(u"zqxz"));
  const int end = static_cast<int>(paragraph.GetText().find(u'.')) + 1;
  RedactText({road.document(), paragraph, start}, {road.document(), paragraph, end});
  PassTime(2s);
  EXPECT_THAT(reader.receiver.Page(), testing::ElementsAre("Cat        Cat"));
}

TEST_F(LateReceivers, GetTheDashBehindARedactedWord) {
  road.Define("TK-RB = {--}");
  TestReceiver& terminal = Add({.output_type = kOutAnsi});
  Write("KAT SKWR KAT");
  SealWords();
  Write("* TK-RB KAT");
  PassTime(2s);
  EXPECT_THAT(terminal.received, testing::HasSubstr(" -- cat"));
}

/// An encoder that has been reached gets its rows again, once it has changed its mode.
TEST_F(LateReceivers, GetNoRowAgainWithARedactedWord) {
  TestReceiver& encoder = Add({.output_type = kOutCC});
  const auto get_again = [&](std::string_view strokes) {
    Write(strokes);
    PassTime(1s);
    encoder.reachable = false;
    PassTime(5s);
    encoder.Take();
    encoder.reachable = true;
    PassTime(200ms);
    SealWords();
    PassTime(5s);
    return ReadLetters(kOutCC, encoder.Take());
  };
  EXPECT_THAT(get_again("KAT SKWR KAT KAT"), testing::HasSubstr("cat      cat"));
  // The row above can't be erased: what comes again stays there.
  EXPECT_THAT(get_again("STKPWHR KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT SKWR KAT KAT "
                        "* * * SKWR KAT KAT"),
              testing::Not(testing::ContainsRegex(kSecret)));
}

TEST_F(LateReceivers, LoseTheRedactedWordWhateverWasTypedBesideIt) {
  TestReceiver& terminal = Add({.output_type = kOutAnsi});
  terminal.reachable = false;
  Write("KAT SKWR KAT TKOG KAT KAT");
  CParagraph& paragraph = road.document().GetFirstParagraph();
  for (const std::u16string_view word : {u"zqxz", u"cat dog"}) {
    CDocHandle at(road.document(), paragraph);
    at.MoveChars(static_cast<int>(paragraph.GetPlainText().find(word)));
    InsertTypedText(at, "old ", kPlainText);
  }
  SealWords();
  terminal.reachable = true;
  PassTime(2s);
  EXPECT_EQ(terminal.received, "Cat      cat dog cat cat");
}

/// Where nothing can be erased, it comes behind the word whose place it takes.
TEST_F(LateReceivers, LoseTheRedactedWordThatBeginsAParagraph) {
  TestReceiver& terminal =
      Add({.output_type = kOutAnsi, .allow_backspaces = 0, .force_margins = 1});
  Write("KAT STKPWHR -FPLT SKWR KAT");
  PassTime(1s);
  EXPECT_THAT(terminal.Take(), testing::EndsWith("Zqxz"));
  terminal.reachable = false;
  Write("* TKOG KAT KAT");
  SealWords();
  terminal.reachable = true;
  PassTime(2s);
  EXPECT_EQ(terminal.Take(), "       cat cat");
}

/// Receivers still show what has been redacted since, and not the marks.
TEST_F(LateReceivers, KeepOpenWordsWhenRedactedOnesAreTakenBack) {
  TestReceiver& terminal = Add({.output_type = kOutAnsi});
  Write("RO SKWR RF KAT TKOG KAT SKWR SKWR");
  PassTime(2s);
  SealWords();
  terminal.Take();
  Write("*");
  PassTime(2s);
  EXPECT_EQ(terminal.Take(), Erased(5));
}

/// A session gives its whole text to everybody who joins it.
TEST_F(LateReceivers, WhoJoinLaterGetNothingThatWasRedactedBefore) {
  TestReceiver& session = Add({.output_type = kOutAnsi});
  session.keeps_copy = true;
  Write("KAT SKWR KAT");
  for (int i = 0; i < 120; ++i) Write("KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT");
  Write("SKWR KAT");
  EXPECT_THAT(session.copy, testing::StartsWith("Cat zqxz cat cat"));
  SealWords();
  PassTime(2s);
  EXPECT_THAT(session.copy, testing::StartsWith("Cat      cat cat"));
  EXPECT_THAT(session.copy, testing::EndsWith("cat      cat"));
}

/// They get it in the middle of the text, which must go on where it was.
TEST_F(LateReceivers, WhoJoinLaterMissNoRecordThatWasRedacted) {
  TestReceiver& session = Add({.output_type = kOutLaw});
  session.keeps_copy = true;
  for (const std::size_t length : {1, 300}) {
    Write("KAT SKWR");
    PassTime(2s);
    const CDocHandle start(road.document());
    CDocHandle end(start);
    end.MoveToDocumentEnd();
    outputs.BroadcastRecord(std::string(length, 'z'), OutputEvent::kBlock, {{start, end}});
    Write("KAT");
  }
  PassTime(2s);
  const std::size_t length = session.copy.size();
  SealWords();
  PassTime(2s);
  EXPECT_EQ(session.copy.size(), length);
  EXPECT_THAT(session.copy, testing::Not(testing::HasSubstr("z")));
  ViewerScreen viewer;
  viewer.Take(session.copy);
  EXPECT_THAT(viewer.Text(), testing::ElementsAre("Cat      cat cat      cat"));
}

/// A script, by itself and put on record, and live text that is sent as whole captions.
TEST_F(LateReceivers, GetNoCaptionWithARedactedWord) {
  for (const CaptionMode style : {kRollUp, kPopOn}) {
    for (const std::string_view way : {"script", "record", "live"}) {
      road.StartAgain();
      const auto script = road.registry.transcripts.Open(road.folder / "script.qvx");
      CDocHandle at(*script);
      InsertText(at, "Dog zqxz cat qxzqx dog.");
      at.MoveToParagraphStart();
      for (CEngDoc* document : {script.get(), &road.document()}) {
        document->EditHeader().layout.redact = 1;
      }
      while (!outputs.empty()) outputs.Remove(0);
      receivers.clear();
      for (const int type : {kOutAnsi, kOutCC, kOutTT}) {
        Add({.output_type = type, .starting_row = 5, .total_rows = 3, .caption_mode = style});
      }
      Write("KAT -FPLT");
      PassTime(5s);
      for (const auto& receiver : receivers) {
        receiver->Take();
        receiver->reachable = false;
      }
      if (way == "live") {
        Write("STKPWHR TKOG SKWR KAT SKWR TKOG TKOG -FPLT STKPWHR KAT");
      } else {
        road.session()->MakeWayForScript();
        std::vector<ScriptLine> lines = ScriptLine::Read(at, true);
        for (ScriptLine& line : lines) {
          if (way == "record") line.on_record = road.session()->WriteScriptLine(line);
        }
        ScriptCaptions(outputs).SendCaption(lines, style);
      }
      PassTime(5s);
      SealWords(way == "script" ? *script : road.document());
      for (const auto& receiver : receivers) receiver->reachable = true;
      PassTime(5s);
      for (int i = 0; i < outputs.size(); ++i) {
        const std::string text = ReadLetters(outputs[i].type(), receivers[i]->Take());
        EXPECT_THAT(text, testing::ContainsRegex("dog +cat +dog"))
            << way << ' ' << style << ' ' << outputs[i].type();
      }
      road.End();
    }
  }
}

/// What waits leaves as the transcript reads then: for a receiver that is away, one whose words
/// keep their distance, and one that gets the rest when the job is over.
TEST_F(LateReceivers, GetWhatStandsThereWhenItLeaves) {
  struct Edit {
    const char16_t* old_text;
    const char16_t* new_text;
    const char* received;
  };
  constexpr Edit kEdits[] = {
      {u"", u"", "cat dog cat pig dog kit. cat"},
      {u"pig ", u"", "cat dog cat dog kit. cat"},
      {u"pig", u"dog", "cat dog cat dog dog kit. cat"},
      {u"pig", u"horse", "cat dog cat horse dog kit. cat"},
      {u"cat pig dog kit", u"cow", "cat dog cow. cat"},
      {u" pig dog kit", u"", "cat dog cat. cat"},
  };
  road.Define("KEUT = kit\nPEUG = pig");
  for (const auto& [old_text, new_text, received] : kEdits) {
    for (const std::string_view way : {"away", "slow", "off", "over"}) {
      SCOPED_TRACE(std::string(way) + ": " + received);
      road.StartAgain();
      while (!outputs.empty()) outputs.Remove(0);
      receivers.clear();
      for (const int type : {kOutAnsi, kOutLA, kOutLiveNote, kOutLaw, kOutLC}) {
        OutputSettings settings{.output_type = type, .apply_edits = 0};
        if (way == "slow") settings.maximum_wpm = 60;
        Add(settings);
      }
      Write("KAT");
      PassTime(2s);
      for (const auto& receiver : receivers) receiver->reachable = way == "slow";
      Write("TKOG KAT PEUG TKOG KEUT -FPLT KAT");
      if (way == "off") road.session()->SetSendingOutput(false);
      if (way == "over") road.End();
      CParagraph& paragraph = road.document().GetFirstParagraph();
      const std::u16string text = ToLowerW(paragraph.GetPlainText());
      CDocHandle at(road.document(), paragraph);
      at.SkipToTextChar();
      at.MoveChars(static_cast<int>(text.find(old_text, *old_text ? text.find(u"dog ") : 0)));
      ReplaceWithTypedText(at, static_cast<int>(std::u16string_view(old_text).size()), new_text,
                           kTypedText);
      for (const auto& receiver : receivers) receiver->reachable = true;
      PassTime(15s);
      for (int i = 0; i < outputs.size(); ++i) {
        std::string shown = ToLowerCase(receivers[i]->received);
        shown = std::regex_replace(shown, std::regex("\x02[^\x03]*\x03| +"), " ");
        EXPECT_THAT(shown, testing::HasSubstr(received)) << outputs[i].type();
      }
      road.End();
    }
  }
}

TEST_F(LateReceivers, GetTheLastRowsOfASignAsTheyReadWhenItIsBack) {
  TestReceiver& sign = Add({.output_type = kOutLC, .total_rows = 3});
  Write("KAT");
  PassTime(2s);
  sign.reachable = false;
  for (int i = 0; i < 9; ++i) Write("STKPWHR KAT -FRPBLGTS TKOG");
  Write("SKWR KAT TKOG");
  PassTime(4s);
  DeleteWords();
  PassTime(4s);
  sign.Take();
  sign.reachable = true;
  PassTime(5s);
  EXPECT_THAT(ToLowerCase(sign.Take()),
              testing::MatchesRegex("\r *a +dog\\.\r *q +cat\\?\r *a +dog cat dog"));
}

/// The rows that are shown to whoever comes back have no word that was deleted off the record.
/// Captions get nothing at all then: a colleague may write there already.
TEST_F(LateReceivers, GetNoCaptionWithAWordThatWasDeletedInABreak) {
  for (const int type : {kOutCC, kOutTT, kOutCO, kOutDW}) {
    Add({.output_type = type, .starting_row = 5, .total_rows = 3});
  }
  Write("KAT -FPLT");
  PassTime(5s);
  for (const auto& receiver : receivers) receiver->reachable = false;
  Write("TKOG SKWR KAT");
  PassTime(3s);
  road.session()->SetSendingOutput(false);
  DeleteWords();
  PassTime(1s);
  for (const auto& receiver : receivers) receiver->reachable = true;
  PassTime(5s);
  for (int i = 0; i < outputs.size(); ++i) {
    const std::string text = ReadLetters(outputs[i].type(), receivers[i]->Take());
    EXPECT_EQ(text.find("dog") == text.npos, outputs[i].ShowsCaptions()) << outputs[i].type();
    EXPECT_THAT(text, testing::Not(testing::ContainsRegex(kSecret))) << outputs[i].type();
  }
}

/// Neither does the last word get lost from sight that waits behind others.
TEST_F(LateReceivers, GetNoWordThatWasRedactedAndThenDeleted) {
  TestReceiver& slow = Add({.output_type = kOutAnsi, .flush_word_delay = 300, .maximum_wpm = 60});
  slow.reachable = false;
  Write("KAT TKOG SKWR");
  PassTime(2s);
  SealWords();
  PassTime(2s);
  CDocHandle word(road.document());
  word.SkipToTextChar();
  word.MoveChars(8);
  ASSERT_EQ(word.GetTextType(), kRedactedText);
  EraseChars(word, 4);
  slow.reachable = true;
  Write("TKOG KAT KAT");
  PassTime(15s);
  EXPECT_THAT(ReadLetters(kOutAnsi, slow.Take()),
              testing::Not(testing::ContainsRegex("[qxz][qxz]")));
}

TEST_F(LateReceivers, OfFilesAndKeysGetNothingEither) {
  const std::filesystem::path share = road.folder / "share";
  outputs.CreateOutput(
      {.output_type = kOutAnsi, .connection_type = kSharedFile, .address = share / "x.txt"});
  OutputSettings rows{.output_type = kOutInc, .address = road.folder / "x"};
  rows.total_rows = 3;
  outputs.CreateOutput(rows);
  OutputSettings keys{.output_type = kOutKey};
  keys.maximum_wpm = 60;
  outputs.CreateOutput(keys);
  const auto wait_for = [this](const std::filesystem::path& file, std::string_view text) {
    std::string held;
    for (int i = 0; i < 5000 && held.find(text) == held.npos; ++i) {
      std::this_thread::sleep_for(1ms);
      PassTime(100ms);
      (void)ReadWholeFile(file, held);
    }
    EXPECT_THAT(held, testing::HasSubstr(text));
    return held;
  };

  Write("KAT TKOG KAT SKWR KAT KAT");
  wait_for(road.folder / "CC.txt", "zqxz cat");
  std::mt19937 random(1);
  SealAll(random);
  std::filesystem::create_directory(share);
  EXPECT_THAT(wait_for(outputs[0].GetSharedFile(), "Cat dog cat      cat"),
              testing::Not(testing::ContainsRegex("[qxz][qxz]")));
  EXPECT_THAT(wait_for(road.folder / "CC.txt", "Cat dog cat      cat"),
              testing::Not(testing::ContainsRegex("[qxz][qxz]")));
  PassTime(10s);
  EXPECT_THAT(typed, testing::StartsWith("Cat dog cat      cat"));
}

}  // namespace
}  // namespace quorvex
