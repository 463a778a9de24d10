// Any two outputs beside each other: what one of them needs changes nothing that the other shows.

#include <random>
#include <regex>
#include <set>

#include <gmock/gmock.h>

#include "core/files/files.h"
#include "core/numbers/number_reader.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/eng_doc.h"
#include "document/model/paragraph_label.h"
#include "realtime/output_choices.h"
#include "realtime/output_fixture.h"
#include "realtime/shown_lines.h"
#include "support/random_runs.h"
#include "translation/road.h"

namespace quorvex {
namespace {

struct Kind {
  int type;
  int caption_mode = kRollUp;
};
constexpr Kind kKinds[] = {{kOutLaw}, {kOutLA}, {kOutLiveNote},   {kOutCC}, {kOutSR}, {kOutAnsi},
                           {kOutDW},  {kOutTT}, {kOutTT, kPopOn}, {kOutLC}, {kOutCO}};

/// The number of a word stands in letters between two "q", and no two are the same.
std::string MakeWord(int number) {
  std::string word = "q";
  for (int rest = number + 16; rest > 0; rest /= 16) word += static_cast<char>('a' + rest % 16);
  return word.append(static_cast<std::size_t>(number * 7 % 5), 'a') + 'q';
}

std::vector<std::string> FindWords(const std::string& text) {
  std::vector<std::string> words;
  for (std::string rest = ToLowerCase(text); !rest.empty();) {
    const std::size_t end =
        std::min(rest.find_first_not_of("abcdefghijklmnop", 1), rest.size() - 1);
    const bool is_word = rest[0] == 'q' && end > 0 && rest[end] == 'q';
    const std::string word = rest.substr(0, end + 1);
    // One that can't be erased comes again with what joins it when that has no room on its row.
    const bool is_joined = rest.find_first_not_of(" \n", end + 1) == end + 1;
    const bool comes_again = is_joined && !words.empty() && words.back() == word;
    if (is_word && !comes_again) words.push_back(word);
    rest.erase(0, is_word ? end + 1 : 1);
  }
  return words;
}

/// Words between which a receiver shows no blank.
std::vector<std::string> FindJoinedWords(const std::string& text) {
  static const std::regex kJoined("[a-z]*[a-z.,?]q[a-p]+q");
  const std::string letters = ToLowerCase(text);
  std::vector<std::string> joined;
  for (std::sregex_iterator at(letters.begin(), letters.end(), kJoined), end; at != end; ++at) {
    joined.push_back(at->str());
  }
  return joined;
}

/// The letters of a text and the digits of its numbers without zeros, written out or not: "33" for
/// "3:30" and "three thirty", "52" for "50 two".
std::string ReadAloud(const std::string& text) {
  std::string letters = ToLowerCase(text), read;
  for (char& c : letters) {
    if (!IsLetter(c) && !IsDigitChar(c)) c = ' ';
  }
  for (const std::string& word : SplitString(letters, ' ')) {
    const BigNumber value = ValueOfWords(word);
    read += value > 0 ? DigitsOf(value) : word;
  }
  std::erase(read, '0');
  return read;
}

struct WebReader : LessonSink {
  void OnText(std::string_view text) override { received += text; }
  void OnStroke(std::string_view) override {}
  /// What he reads, without the times of its pieces.
  std::string Read() {
    return std::regex_replace(std::exchange(received, {}), std::regex("[-0-9]+T[0-9:.]+\n|\n|<br>"),
                              " ");
  }

  std::string received;
};

class OutputPairs : public testing::Test {
 protected:
  OutputPairs() {
    road.host.live_outputs = &outputs;
    outputs.host().open_modem = [this](const OutputSettings& settings) {
      return std::make_unique<TestLink>(receivers.at(settings.device_id));
    };
    road.user.settings.translation.word_buffer = 0;
  }
  ~OutputPairs() override { road.End(); }

  void Begin(
      const std::vector<Kind>& kinds,
      const std::function<void(OutputSettings&)>& change = [](auto&) {}) {
    road.StartAgain();
    road.clock.SetTimeOfDay(9, 0);
    while (!outputs.empty()) outputs.Remove(0);
    receivers.clear();
    for (const Kind& kind : kinds) {
      OutputSettings settings;
      ChooseOutputType(settings, kind.type);
      settings.caption_mode = kind.caption_mode;
      settings.connection_type = kFirstModem;
      settings.device_id = static_cast<int>(receivers.size());
      change(settings);
      receivers.push_back(std::make_shared<TestReceiver>());
      receivers.back()->can_answer = true;
      outputs.CreateOutput(settings);
    }
    ASSERT_TRUE(road.Begin());
  }
  void Write(const std::vector<std::string>& entries, std::chrono::milliseconds pause = 200ms) {
    road.WriteEntries(entries);
    Wait(pause);
  }
  void Wait(std::chrono::milliseconds time) {
    for (; time > 0ms; time -= 100ms) {
      road.Wait(100ms);
      outputs.Pump();
    }
  }
  void End() {
    road.End();
    outputs.Close();
    Wait(20s);
  }
  std::vector<std::string> ReadWords(int output) {
    return FindWords(
        JoinStrings(ReadShownLines(outputs[output].settings(), receivers[output]->received), '\n'));
  }
  std::vector<std::string> ReadNamesAndWords(int output) {
    std::string shown =
        JoinStrings(ReadShownLines(outputs[output].settings(), receivers[output]->received), ' ');
    std::erase_if(shown, [](char c) { return IsOneOf(c, ".?|"); });
    std::vector<std::string> words = SplitString(ToLowerCase(shown), ' ');
    std::erase(words, "");
    return words;
  }

  Road road;
  std::vector<std::shared_ptr<TestReceiver>> receivers;
  RealtimeOutputs outputs{road.user};
};

TEST_F(OutputPairs, ShowEveryWordOnceAndNoneThatWasWrittenOffTheAir) {
  for (const unsigned seed : KnownAndRandomSeeds({7271, 20282, 31000340}, 60)) {
    if (HasFailure()) break;
    std::mt19937 random(seed);
    const Kind kinds[] = {kKinds[random() % std::size(kKinds)],
                          kKinds[random() % std::size(kKinds)]};
    road.user.settings.translation.word_buffer = random() % 3 == 0 ? 3 : 0;
    Begin({kinds[0], kinds[1]});
    std::vector<std::string> expected[2], log;
    bool is_on = true;
    bool is_second_on = true;
    for (int i = 0; i < 80; ++i) {
      static constexpr const char* kOthers[] = {"{Q}", "{A}", "{.}", "{,}", "{^ingly}"};
      if (random() % 30 == 0) {
        road.session()->SetSendingOutput(is_on = !is_on);
        log.emplace_back(is_on ? "ON" : "OFF");
      }
      if (!outputs[1].ShowsWholeCaptions() && random() % 20 == 0) {
        road.session()->SwitchOutput(outputs[1], is_second_on = !is_second_on);
        log.emplace_back(is_second_on ? "SECOND-ON" : "SECOND-OFF");
      }
      if (random() % 25 == 0) {
        const int number = static_cast<int>(random() % 2);
        OutputSettings changed = outputs[number].settings();
        changed.all_caps = !changed.all_caps;
        if (outputs[number].ShowsCaptions()) changed.login_name += "x";  // begins them anew
        log.push_back("CHANGED-" + std::to_string(number));
        ChangeOutput(outputs, number, changed, &road.document());
      }
      if (random() % 25 == 0) {
        const int top_row = 2 + static_cast<int>(random() % 10);
        outputs.BroadcastToOutputs(CaptionRowsText(top_row, 3), OutputEvent::kCaptionRows);
        log.emplace_back("MOVED");
      }
      log.emplace_back(random() % 5 == 0 ? kOthers[random() % 5] : MakeWord(i));
      const bool is_word = is_on && log.back().starts_with('q');
      if (is_word) expected[0].push_back(log.back());
      if (is_word && is_second_on) expected[1].push_back(log.back());
      // After a longer pause nothing waits for its ending any more.
      Write({log.back()}, random() % 6 == 0 ? 3s : 200ms);
    }
    road.session()->SetSendingOutput(true);
    End();
    for (int i = 0; i < 2; ++i) {
      EXPECT_EQ(JoinStrings(ReadWords(i), ' '), JoinStrings(expected[i], ' '))
          << seed << ": " << i << " of " << kinds[0].type << " and " << kinds[1].type << '\n'
          << JoinStrings(log, ' ');
      const auto lines = ReadShownLines(outputs[i].settings(), receivers[i]->received);
      EXPECT_THAT(FindJoinedWords(JoinStrings(lines, '\n')), testing::IsEmpty())
          << seed << ": " << i << " of " << kinds[0].type << " and " << kinds[1].type << '\n'
          << JoinStrings(log, ' ');
      if (!outputs[i].ShowsCaptions()) continue;
      EXPECT_EQ(std::ranges::count(lines, "."), 0) << seed << ": " << kinds[i].type << '\n'
                                                   << JoinStrings(log, ' ');
    }
  }
}

/// A later word may write a number otherwise: "three thirty" is "3:30" in the afternoon. Who can't
/// erase keeps what he has of it.
TEST_F(OutputPairs, ShowEveryNumberOnceHoweverItIsWrittenInTheEnd) {
  std::vector<std::vector<std::string>> sentences;
  for (const char* const file : {"/numbers/english.txt", "/numbers/spoken.txt"}) {
    std::string data;
    ASSERT_TRUE(ReadWholeFile(std::string(TEST_DATA) + file, data));
    for (const std::string& line : SplitString(data, '\n')) {
      const auto equals = line.find(" = ");
      // A word that gets an ending comes whole once more.
      const bool is_left_out = line.starts_with("//") || equals == line.npos ||
                               line.find('[') != line.npos || line.find("{^s}") != line.npos;
      if (is_left_out) continue;
      sentences.push_back(SplitString(line.substr(0, equals), ' '));
    }
  }
  for (const unsigned seed : KnownAndRandomSeeds({}, 40)) {
    std::mt19937 random(seed);
    const Kind kind = random() % 2 ? Kind{kOutCC} : kKinds[random() % std::size(kKinds)];
    const bool can_erase = random() % 2;
    Begin({{kOutLaw}, kind},
          [&](OutputSettings& settings) { settings.allow_backspaces &= can_erase; });
    const bool pauses = random() % 2;
    for (int i = 0; i < 12; ++i) {
      Write({i % 2 ? "{A}" : "{Q}"});
      for (const std::string& entry : sentences[random() % sentences.size()]) {
        Write({entry}, pauses && random() % 4 == 0 ? 3s : 100ms * (1 + random() % 4));
      }
      Write({"{.}"});
    }
    End();
    const auto shown = ReadShownLines(outputs[1].settings(), receivers[1]->received);
    EXPECT_EQ(ReadAloud(JoinStrings(shown, ' ')), ReadAloud(road.Text()))
        << seed << ": " << kind.type << (can_erase ? "" : " without backspaces") << '\n'
        << JoinStrings(shown, '\n') << '\n'
        << road.Text();
  }
}

TEST_F(OutputPairs, ShowTheSameWhicheverOfThemComesFirst) {
  const auto write_and_read = [this](int output) {
    Write({"{Q}", "qaq", "{?}{A}qbq{.}{Q}"}, 3s);
    road.session()->SetSendingOutput(false);
    Write({"*", "*"}, 3s);
    road.session()->SetSendingOutput(true);
    Write({"qcq", "{?}"}, 3s);
    End();
    auto lines = ReadShownLines(outputs[output].settings(), receivers[output]->received);
    std::erase_if(lines, [](const std::string& line) { return TrimBlanks(line).empty(); });
    return lines;
  };
  for (const Kind& kind : kKinds) {
    for (const Kind& other : {Kind{kOutCC}, Kind{kOutLaw}}) {
      Begin({kind, other});
      const std::vector<std::string> shown = write_and_read(0);
      Begin({other, kind});
      EXPECT_EQ(write_and_read(1), shown) << kind.type << " behind " << other.type;
    }
  }
}

TEST_F(OutputPairs, OneInOtherSettingsKeepsWordsApartBetweenWhichItHasMissedALinesEnd) {
  for (const int type : {kOutCC, kOutTT}) {
    Begin({{kOutAnsi}, {type}});
    std::vector<std::string> expected;
    for (int i = 0; i < 12; ++i) {
      const bool is_missed = i == 6 || i == 7;
      if (i == 6 || i == 8) road.session()->SwitchOutput(outputs[1], !is_missed);
      if (!is_missed) expected.push_back(MakeWord(i));
      Write({MakeWord(i)}, 0ms);
      if (i < 9) continue;
      OutputSettings changed = outputs[1].settings();
      changed.login_name += 'x';
      ChangeOutput(outputs, 1, changed, &road.document());
    }
    End();
    EXPECT_EQ(ReadWords(1), expected) << type;
  }
}

/// The captioner clears the screen for a sidebar. A colleague may have it when she stops there, or
/// writes along.
TEST_F(OutputPairs, AreBlankedAlsoWhileNoWordsGoOut) {
  for (const int word_buffer : {0, 3}) {
    road.user.settings.translation.word_buffer = word_buffer;
    Begin({{kOutCC}, {kOutAnsi}});
    Write({"{Q}", "qaq", "qbq", "qcq", "qdq", "qeq"}, 3s);
    road.session()->SetSendingOutput(false);
    Wait(3s);
    receivers[0]->Take();
    Write({"{/?CCB}"}, 3s);
    EXPECT_EQ(receivers[0]->Take(), "\x14\x2C") << word_buffer;
    Write({"{/?CCB}", "qfq", "{/?CCB}", "qgq"}, 3s);
    EXPECT_EQ(receivers[0]->Take(), "") << word_buffer;
    End();
    if (word_buffer > 0) continue;  // words that were still held back have gone out
    EXPECT_THAT(receivers[0]->Take(), testing::Not(testing::HasSubstr("\x14\x2C")));
    EXPECT_TRUE(receivers[1]->received.ends_with("\r\n"));  // for the next job's first word
  }
}

/// Whoever rests hasn't written since, but her words have long left the screen.
TEST_F(OutputPairs, ARestingCaptionerBlanksNoRowsOfAColleague) {
  Begin({{kOutCC}});
  Write({"{Q}", "qaq"}, 3s);
  road.session()->SetSendingOutput(false);
  Wait(40s);
  receivers[0]->Take();
  Write({"{/?CCB}"}, 3s);
  EXPECT_EQ(receivers[0]->Take(), "");
}

/// She has blanked it, and goes off at once. His first word comes with the next second.
TEST_F(OutputPairs, ABlankScreenIsAColleaguesSoon) {
  Begin({{kOutCC}});
  Write({"{Q}", "qaq", "qbq"}, 3s);
  Write({"qcq", "qdq", "qeq", "{/?CCB}"}, 200ms);
  road.session()->SetSendingOutput(false);
  Wait(800ms);
  EXPECT_THAT(receivers[0]->received, testing::EndsWith("\x14\x2C"));
}

/// While she rests, she chooses her rows for the next turn in the control panel.
TEST_F(OutputPairs, GetNewRowsWithTheNextWord) {
  for (const int type : {kOutCC, kOutTT, kOutCO}) {
    Begin({{type}});
    Write({"{Q}", "qaq"}, 3s);
    road.session()->SetSendingOutput(false);
    Wait(3s);
    receivers[0]->Take();
    outputs.BroadcastToOutputs(CaptionRowsText(1, 2), OutputEvent::kCaptionRows);
    Wait(3s);
    EXPECT_EQ(receivers[0]->Take(), "") << type;
    road.session()->SetSendingOutput(true);
    Write({"qbq"}, 3s);
    EXPECT_EQ(outputs[0].screen().top_row(), 1) << type;
    End();
  }
}

TEST_F(OutputPairs, ABlankScreenGetsNoWordsThatWereHeldBack) {
  road.user.settings.translation.word_buffer = 3;
  Begin({{kOutCC}});
  Write({"{Q}", "qaq", "qbq", "qcq", "qdq", "qeq"}, 3s);
  Write({"{/?CCB}"}, 2s);  // a stroke alone waits for the next one
  EXPECT_THAT(ReadWords(0), testing::ElementsAre("qaq", "qbq", "qcq", "qdq", "qeq"));
  EXPECT_FALSE(receivers[0]->received.ends_with("\x14\x2C")) << "they can't have been read yet";
  Wait(3s);
  EXPECT_TRUE(receivers[0]->received.ends_with("\x14\x2C"));
}

/// The transcript goes on in a new paragraph, and the sentence still gets its mark.
TEST_F(OutputPairs, ABlankScreenLeavesTheMarkToTheSentence) {
  const std::pair<std::vector<std::string>, const char*> cases[] = {
      {{"{.}", "qbq"}, "Q Qaq. | Qbq"},
      {{"{?}", "qbq"}, "Q Qaq? | Qbq"},
      {{"{A}", "qbq"}, "Q Qaq? | A Qbq"},
  };
  for (const auto& [entries, text] : cases) {
    Begin({{kOutCC}});
    Write({"{Q}", "qaq"}, 3s);
    Write({"{/?CCB}"}, 3s);
    Write(entries, 3s);
    End();
    EXPECT_EQ(road.Text(), text);
  }
}

/// What a receiver shows in the end is what it would have got, had the text been right from the
/// start.
TEST_F(OutputPairs, ShowNoTraceOfWhatWasTakenBack) {
  static constexpr const char* kOthers[] = {"{Q}", "{A}", "{.}", "{?}", "{,}", "{^ingly}", "{--}"};
  for (const unsigned seed : KnownAndRandomSeeds({31000213, 31000414}, 60)) {
    if (HasFailure()) break;
    std::mt19937 random(seed);
    static constexpr Kind kThatGoBack[] = {{kOutLaw}, {kOutTT}, {kOutCO}};
    const Kind kind = kThatGoBack[random() % std::size(kThatGoBack)];
    const auto pause = random() % 2 == 0 ? 2s : 200ms;
    const auto choose = [margins = kind.type != kOutLaw && random() % 2 == 0,
                         delay = random() % 3](OutputSettings& settings) {
      settings.allow_backspaces = 1;
      settings.force_margins = margins;
      settings.flush_word_delay = 500 * delay;
    };
    std::vector<std::string> right, log;
    const auto read = [&] {
      Write({MakeWord(99)});
      End();
      std::vector<std::string> lines =
          ReadShownLines(outputs[0].settings(), receivers[0]->received);
      // A line with a mark alone loses it, unless the mark had the time to leave.
      static const std::regex kLoneMark("^ *([QA]?) *[.?,]? *$");
      for (std::string& line : lines) line = TrimBlanks(std::regex_replace(line, kLoneMark, "$1"));
      std::erase(lines, "");
      if (!outputs[0].ShowsCaptions()) return JoinStrings(lines, '\n');
      // Where rows end depends on how fast endings have come, and only the last ones can be seen.
      constexpr std::size_t kSeen = 60;
      std::string text = JoinStrings(lines, ' ');
      ReplaceAll(text, "  ", " ");
      return text.substr(text.size() - std::min(text.size(), kSeen));
    };
    Begin({kind}, choose);
    for (int i = 0; i < 40; ++i) {
      const bool takes_back = !right.empty() && random() % 4 == 0;
      log.emplace_back(takes_back          ? "*"
                       : random() % 4 == 0 ? kOthers[random() % std::size(kOthers)]
                                           : MakeWord(i));
      if (takes_back) right.pop_back();
      if (!takes_back) right.push_back(log.back());
      Write({log.back()}, pause);
    }
    const std::string shown = read();
    Begin({kind}, choose);
    for (const std::string& entry : right) Write({entry}, pause);
    EXPECT_EQ(shown, read()) << seed << ": " << kind.type << ' ' << kind.caption_mode << ' '
                             << outputs[0].settings().force_margins << ' '
                             << outputs[0].settings().flush_word_delay << '\n'
                             << JoinStrings(log, ' ');
  }
}

/// Two captioners take turns on one encoder. Whatever the one who rests does meanwhile, and her
/// line, it gets her words below her colleague's, and nothing else.
TEST_F(OutputPairs, OneThatIsOffLeavesTheRowsOfAColleagueAlone) {
  for (const unsigned seed : KnownAndRandomSeeds({500125}, 30)) {
    std::mt19937 random(seed);
    const auto pick = [&random](int count) { return static_cast<int>(random() % count); };
    road.user.settings.translation.word_buffer = pick(2) ? 3 : 0;
    Begin({{kOutCC}}, [&](OutputSettings& settings) {
      settings.mode = settings.hangup_mode = kBlockMode;
      settings.allow_backspaces = pick(2);
    });
    TestReceiver& encoder = *receivers[0];
    encoder.can_answer = false;
    std::vector<std::string> expected, log;
    int number = 0;
    const auto rest = [&] {
      switch (pick(6)) {
        case 0:
          log.emplace_back("AWAY");
          encoder.reachable = false;
          Wait(pick(2) ? 1s : 5s);
          encoder.reachable = true;
          return;
        case 1:
          log.emplace_back("AGAIN");
          road.End();
          Wait(pick(2) ? 1s : 15s);
          ASSERT_TRUE(road.Begin());
          return road.session()->SetSendingOutput(false);
        default:
          static constexpr const char* kEntries[] = {"{Q}", "{A}", "{.}", "*", "*"};
          log.emplace_back(pick(2) ? kEntries[pick(5)] : MakeWord(++number));
          return Write({log.back()});
      }
    };
    for (int turn = 0; turn < 5; ++turn) {
      log.emplace_back("HIS");
      encoder.received += "\x14\x26\x14\x2D\x14\x60";
      const auto pause = turn == 0 || pick(2) ? 1500ms : 300ms;
      for (int i = turn == 0 ? 3 : 1 + pick(3); i > 0; --i) {
        expected.push_back(MakeWord(++number));
        encoder.received += expected.back().substr(0, 2);
        Wait(pause);
        turn == 0 && i == 3 ? road.session()->SetSendingOutput(false) : rest();
        Wait(pause);
        encoder.received += expected.back().substr(2) + ' ';
      }
      log.emplace_back("HERS");
      road.session()->SetSendingOutput(true);
      if (turn == 0 || pick(2)) Write({pick(2) ? "{Q}" : "{A}"});
      const std::string first = MakeWord(number + 1);
      for (int i = 1 + pick(6); i > 0; --i) {
        expected.push_back(MakeWord(++number));
        log.push_back(expected.back());
        Write({log.back()}, pick(4) ? 200ms : 3s);
      }
      Wait(1s);
      road.session()->SetSendingOutput(false);
      Wait(1s);
      const auto rows = ReadShownLines(outputs[0].settings(), encoder.received);
      const std::string shown = ToLowerCase(JoinStrings(rows, '|'));
      const CEngDoc& document = road.document();
      const bool is_named = FindSpeech(document, document.GetLastParagraph()) != nullptr;
      EXPECT_THAT(shown, testing::ContainsRegex((is_named ? "[|][qa] +" : "[|]") + first))
          << seed << '\n'
          << JoinStrings(log, ' ');
    }
    EXPECT_EQ(JoinStrings(ReadWords(0), ' '), JoinStrings(expected, ' ')) << seed << '\n'
                                                                          << JoinStrings(log, ' ');
    if (HasFailure()) break;
  }
}

/// She is on a little too early, and he goes off a little too late.
TEST_F(OutputPairs, TwoCaptionersWhoOverlapShareNoRow) {
  for (const auto first_word : {0ms, 1000ms, 3000ms}) {
    Begin({{kOutCC}}, [](auto& settings) { settings.mode = kBlockMode; });
    TestReceiver& encoder = *receivers[0];
    encoder.can_answer = false;
    Write({"{Q}", "qaq", "{.}"}, 3s);
    road.session()->SetSendingOutput(false);
    Wait(3s);
    encoder.received += "\x14\x26\x14\x2D\x14\x60qbbbbbq qbbbbbq";
    road.session()->SetSendingOutput(true);
    Wait(first_word);
    Write({"{A}", "qcq"}, 300ms);
    encoder.received += " qdddq";
    Write({"qeq", "qfq"}, 300ms);
    encoder.received += " qggq";
    Write({"qhhhhhhq", "qiiiiiiq", "{.}"}, 3s);
    End();
    const auto rows = ReadShownLines(outputs[0].settings(), encoder.received);
    EXPECT_THAT(ToLowerCase(JoinStrings(rows, '|')),
                testing::ContainsRegex("[|]qbbbbbq qbbbbbq qdddq qggq[|]a +qcq qeq qfq"))
        << first_word.count();
  }
}

/// Captioners correct the speed or the port on air, while words wait for their turn.
TEST_F(OutputPairs, OneInOtherSettingsGoesOnWithTheWordsThatWait) {
  std::vector<std::string> expected;
  for (int i = 0; i < 14; ++i) expected.push_back(MakeWord(i));
  enum Change { kSpeed, kWindow, kPort };
  for (const Kind& kind : kKinds) {
    for (const Change change : {kSpeed, kWindow, kPort}) {
      Begin({kind}, [](auto& settings) { settings.maximum_wpm = 60; });
      std::vector<std::string> entries{expected.begin(), expected.begin() + 12};
      entries.insert(entries.begin() + 5, {"{.}", "{A}"});
      Write(entries, 2s);
      OutputSettings changed = outputs[0].settings();
      changed.maximum_wpm = 240;
      changed.starting_row += change == kWindow ? -5 : 0;
      if (change == kPort) changed.device_id = static_cast<int>(receivers.size());
      if (change == kPort) receivers.push_back(std::make_shared<TestReceiver>());
      ChangeOutput(outputs, 0, changed, &road.document());
      Write({expected.begin() + 12, expected.end()});
      End();
      Wait(10s);
      // A viewer's new screen gets the last minutes whole.
      const bool is_new_screen = change == kPort && outputs[0].TakesRefreshes();
      std::vector<std::string> words;
      for (const auto& receiver : receivers) {
        if (is_new_screen && receiver != receivers.back()) continue;
        const auto lines = ReadShownLines(changed, receiver->received);
        for (const std::string& word : FindWords(JoinStrings(lines, '\n'))) words.push_back(word);
      }
      EXPECT_EQ(JoinStrings(words, ' '), JoinStrings(expected, ' '))
          << kind.type << ' ' << kind.caption_mode << ' ' << change;
    }
  }
}

TEST_F(OutputPairs, ACaptionThatWaitsForTheNextOneIsShownWhenNoneComes) {
  for (const int moved_by : {0, -5}) {
    Begin({{kOutTT, kPopOn}}, [](OutputSettings& settings) { settings.pre_send = 1; });
    Write({"{Q}", "qaq", "qbq", "{.}", "{A}", "qcq", "{.}"}, 3s);
    OutputSettings changed = outputs[0].settings();
    changed.starting_row += moved_by;
    if (moved_by != 0) ChangeOutput(outputs, 0, changed, &road.document());
    Write({"{Q}", "qdq", "{.}"});
    End();
    EXPECT_THAT(ReadWords(0), testing::ElementsAre("qaq", "qbq", "qcq", "qdq")) << moved_by;
  }
}

TEST_F(OutputPairs, CaptionsInTheOtherStyleGoOnWithTheSentence) {
  for (const int style : {kPopOn, kRollUp}) {
    Begin({{kOutTT, style}});
    Write({"{Q}", "qaq", "qbq"}, 3s);
    const OutputSettings before = outputs[0].settings();
    OutputSettings changed = before;
    changed.caption_mode = style == kPopOn ? kRollUp : kPopOn;
    changed.device_id = 1;
    receivers.push_back(std::make_shared<TestReceiver>());
    ChangeOutput(outputs, 0, changed, &road.document());
    Write({"qcq", "qdq", "{.}"}, 3s);
    End();
    std::string shown;
    for (const OutputSettings& settings : {before, changed}) {
      const std::string& bytes = receivers[static_cast<std::size_t>(settings.device_id)]->received;
      shown += JoinStrings(ReadShownLines(settings, bytes), '\n') + '\n';
    }
    EXPECT_THAT(FindWords(shown), testing::ElementsAre("qaq", "qbq", "qcq", "qdq")) << style;
  }
}

TEST_F(OutputPairs, CaptionsInOtherSettingsGoOnWithTheSentence) {
  for (const int type : {kOutCC, kOutTT, kOutCO}) {
    for (const auto& [ending, shown] : {std::pair("{.}", ""), {"{^ingly}", "qbqingly +"}}) {
      Begin({{type}});
      Write({"{Q}", "qaq", "qbq"}, 8s);
      OutputSettings changed = outputs[0].settings();
      changed.starting_row -= 5;
      ChangeOutput(outputs, 0, changed, &road.document());
      Write({ending, "qcq"}, 8s);
      EXPECT_THAT(ToLowerCase(JoinStrings(ReadShownLines(changed, receivers[0]->received), '|')),
                  testing::ContainsRegex("qbq[| ]+" + std::string(shown) + "qcq"))
          << type;
      End();
    }
  }
}

TEST_F(OutputPairs, OneThatIsSwitchedOffGetsWhatWasWrittenBefore) {
  for (const Kind& kind : kKinds) {
    for (const int word_buffer : {0, 3}) {
      road.user.settings.translation.word_buffer = word_buffer;
      Begin({{kOutAnsi}, kind});
      Write({"{Q}", "qaq", "qbq"});
      road.session()->SwitchOutput(outputs[1], false);
      Write({"qcq", "{.}", "{A}", "qdq", "qeq", "qfq", "qgq"});
      road.session()->SwitchOutput(outputs[1], true);
      Write({"qhq", "qiq"});
      End();
      EXPECT_EQ(ReadWords(0).size(), 9U);
      EXPECT_THAT(ReadWords(1), testing::ElementsAre("qaq", "qbq", "qhq", "qiq"))
          << kind.type << ' ' << kind.caption_mode << ' ' << word_buffer;
    }
  }
}

/// A colleague may go on there at once, while she writes on for another channel.
TEST_F(OutputPairs, OneThatIsSwitchedOffHasItsLastWordBeforeAColleagueGoesOn) {
  for (const Kind& kind : {Kind{kOutCC}, Kind{kOutTT}, Kind{kOutCO}, Kind{kOutLC}}) {
    for (const auto& [alone, writes_on] :
         {std::pair(false, false), {false, true}, {true, false}, {true, true}}) {
      Begin({{kOutCC}, kind}, [](OutputSettings& settings) { settings.mode = kBlockMode; });
      receivers[1]->can_answer = false;
      Wait(10s);
      Write({"{Q}", "qaq", "qbq", "qcq"});
      alone ? road.session()->SwitchOutput(outputs[1], false)
            : road.session()->SetSendingOutput(false);
      if (writes_on) Write({"qdq"}, 0ms);
      Wait(200ms);
      EXPECT_THAT(ReadWords(1), testing::ElementsAre("qaq", "qbq", "qcq"))
          << kind.type << alone << writes_on;
      End();
    }
  }
}

/// Whoever has begun where a receiver got nothing goes on in a new paragraph, which has no label.
TEST_F(OutputPairs, EachShowsWhoGoesOnThoughHeHasBegunWhereItGotNothing) {
  for (const Kind& kind : kKinds) {
    for (const bool is_off_alone : {false, true}) {
      const auto turn = [&](bool on) {
        is_off_alone ? road.session()->SwitchOutput(outputs[1], on)
                     : road.session()->SetSendingOutput(on);
      };
      Begin({{kOutAnsi}, kind});
      Write({"{Q}", "qaq", "{?}"}, 3s);
      turn(false);
      Write({"{A}", "qbq", "{.}", "{N}", "qcq", "{.}"}, 3s);
      turn(true);
      Write({"{N}", "qdq", "{.}", "{N}", "qeq", "{.}", "{Q}", "qfq", "{?}"}, 3s);
      turn(false);
      Write({"{A}", "qgq", "{.}"}, 3s);
      turn(true);
      Write({"{N}", "qhq", "qiq", "*", "*", "*", "{N}", "qjq", "{.}"}, 12s);
      End();
      EXPECT_THAT(ReadNamesAndWords(1),
                  testing::ElementsAre("q", "qaq", "a", "qdq", "qeq", "q", "qfq", "a", "qjq"))
          << kind.type << ' ' << kind.caption_mode << ' ' << is_off_alone;
    }
  }
}

/// Their readers have missed a caption and its name, or had half a word before a break.
TEST_F(OutputPairs, PopOnCaptionsNameWhoeverGoesOnAndRepeatHisWord) {
  Begin({{kOutLaw}, {kOutTT, kPopOn}});
  Write({"{Q}", "qaq", "{?}"}, 12s);
  receivers[1]->reachable = false;
  Write({"{A}", "qbq", "{.}", "{N}", "qcq", "{.}"}, 20s);
  receivers[1]->reachable = true;
  Wait(12s);
  Write({"{N}", "qdq"}, 3s);
  End();
  ASSERT_TRUE(road.Begin());
  Write({"{^s}", "qeq", "{.}"}, 12s);
  End();
  EXPECT_THAT(ReadNamesAndWords(1),
              testing::ElementsAre("q", "qaq", "a", "qcq", "a", "qdqs", "qeq"));
}

TEST_F(OutputPairs, OneThatIsSwitchedOnAgainIsToldNothingOfWhatItHasMissed) {
  for (const Kind& first : {Kind{kOutAnsi}, Kind{kOutTT, kPopOn}}) {
    Begin({first, {kOutAnsi}, {kOutCC}});
    Write({"{Q}", "qaq", "qbq"}, 3s);
    for (const int i : {1, 2}) road.session()->SwitchOutput(outputs[i], false);
    Write({"qcq", "qdq"}, 3s);
    for (const int i : {1, 2}) road.session()->SwitchOutput(outputs[i], true);
    if (first.type == kOutAnsi) Write({"*"});
    // The line ends before the words that were missed.
    Write({"qeq", "qfq", "qgq", "qhq", "qiq", "qjq", "qkq"});
    End();
    for (const int i : {1, 2}) {
      EXPECT_THAT(ReadWords(i), testing::ElementsAre("qaq", "qbq", "qeq", "qfq", "qgq", "qhq",
                                                     "qiq", "qjq", "qkq"))
          << first.type << ' ' << i;
    }
  }
}

TEST_F(OutputPairs, PopOnCaptionsRepeatNoWordsWhereNothingCanBeErased) {
  for (const int type : {kOutAnsi, kOutLiveNote, kOutDW, kOutLC}) {
    for (const int delay : {0, 2000}) {
      for (const bool margins : {false, true}) {
        Begin({{kOutTT, kPopOn}, {type}}, [&](OutputSettings& settings) {
          if (settings.output_type != type) return;
          settings.allow_backspaces = 0;
          settings.force_margins = margins;
          settings.flush_word_delay = delay;
        });
        std::vector<std::string> expected;
        for (int i = 0; i < 40; ++i) {
          expected.push_back(MakeWord(i));
          Write({expected.back()}, i % 9 == 0 ? 3s : 200ms);
          if (i % 6 == 5) Write({"{.}"});
        }
        End();
        EXPECT_EQ(JoinStrings(ReadWords(1), ' '), JoinStrings(expected, ' '))
            << type << ' ' << delay << ' ' << margins;
      }
    }
  }
}

/// A mark may move its word to the next line of the page when the first output can't take it back
/// any more. The others then show the old line, too.
TEST_F(OutputPairs, AWordThatItsMarkMovesLateComesOnceAndWhole) {
  for (int columns = 40; columns < 70; ++columns) {
    Begin({{kOutTT, kPopOn}, {kOutCC}, {kOutCO}});
    std::vector<std::string> expected;
    int left = columns;
    for (char letter = 'a'; left > 12; ++letter, left -= 8) {
      expected.push_back("qaaaa" + std::string(1, letter) + 'q');
    }
    expected.push_back('q' + std::string(left - 2, 'p') + 'q');
    Write(expected, 3s);
    Write({"{.}"}, 3s);
    for (const char* word : {"qbbbbbbbq", "qcccccccq", "qdddddddq", "qeeeeeeeq", "qfffffffq"}) {
      expected.emplace_back(word);
      Write({word});
    }
    End();
    for (const int i : {1, 2}) EXPECT_EQ(ReadWords(i), expected) << i << ' ' << columns;
  }
}

/// The next speaker brings the mark, for which the last line of the page may have no room.
TEST_F(OutputPairs, AWordThatMovesBehindARestIsRepeatedToNobody) {
  WebReader web;
  for (const Kind kind : {Kind{kOutCC}, {kOutTT}, {kOutTT, kPopOn}, {kOutCO}, {kOutGoogle}}) {
    for (const bool is_alone : {false, true}) {
      for (const char* const last : {"qcccccccq", "qccccccccq", "qcccccccccq"}) {
        Begin({kind});
        if (kind.type == kOutGoogle) outputs[0].SetLessonSink(&web);
        const auto turn = [&](bool on) {
          is_alone ? road.session()->SwitchOutput(outputs[0], on)
                   : road.session()->SetSendingOutput(on);
        };
        Write({"{Q}", "qaaaaaaaaaaaaaaaaaaaaaaaaaq", "qbbbbbbbbbq", last}, 3s);
        turn(false);
        Wait(3s);
        turn(true);
        Write({"{A}", "qdq"}, 3s);
        End();
        if (kind.type == kOutGoogle) {
          receivers[0]->received = web.Read();
          outputs[0].SetLessonSink(nullptr);
        }
        EXPECT_THAT(ReadNamesAndWords(0), testing::ElementsAre("q", "qaaaaaaaaaaaaaaaaaaaaaaaaaq",
                                                               "qbbbbbbbbbq", last, "a", "qdq"))
            << kind.type << ' ' << kind.caption_mode << ' ' << is_alone;
      }
    }
  }
}

/// Nobody is named in their first word then.
TEST_F(OutputPairs, ThatComeBackInSpeechWithoutALabelKeepItsWordsApart) {
  for (const char* const begin : {"qaq", "{Q}", "{P}"}) {
    Begin({{kOutCC}, {kOutTT}, {kOutAnsi}});
    Write({begin, "qbq", "qcq", "qdq"}, 3s);
    for (const auto& receiver : receivers) receiver->reachable = false;
    Write({"qeq", "qfq"}, 4s);
    for (const auto& receiver : receivers) receiver->reachable = true;
    Wait(1s);
    Write({"qgq", "qhq", "qiq"}, 1s);
    End();
    for (int i = 0; i < outputs.size(); ++i) {
      const auto lines = ReadShownLines(outputs[i].settings(), receivers[i]->received);
      EXPECT_THAT(FindJoinedWords(JoinStrings(lines, '\n')), testing::IsEmpty()) << begin << i;
      EXPECT_THAT(ReadWords(i), testing::IsSupersetOf({"qfq", "qgq", "qhq", "qiq"})) << begin << i;
    }
  }
}

TEST_F(OutputPairs, AWordThatIsTakenBackBehindOthersOffTheAirLeavesTheRowAboveAlone) {
  Begin({{kOutCC}});
  Write({"{Q}", "qaq", "qbq"}, 3s);
  road.session()->SetSendingOutput(false);
  Write({"{.}", "{A}", "qcq"}, 3s);
  road.session()->SetSendingOutput(true);
  Write({"qdq"});
  Write({"*", "qeq"});
  End();
  EXPECT_THAT(ReadWords(0), testing::ElementsAre("qaq", "qbq", "qeq"));
}

/// A colleague may have written on the same feed, and ended the sentence there.
TEST_F(OutputPairs, WebCaptionsBeginWithNoMarkOfWhatWasSaidBeforeAnOff) {
  WebReader web;
  for (const bool is_alone : {false, true}) {
    const auto turn = [&](bool on) {
      is_alone ? road.session()->SwitchOutput(outputs[1], on)
               : road.session()->SetSendingOutput(on);
    };
    for (const std::string next : {"{A}", "{.}"}) {
      Begin({{kOutAnsi}, {kOutGoogle}});
      outputs[1].SetLessonSink(&web);
      Write({"{Q}", "qaq"}, 3s);
      turn(false);
      Wait(3s);
      web.received.clear();
      turn(true);
      Write({next, "qbq"}, 3s);
      End();
      outputs[1].SetLessonSink(nullptr);
      const std::string name = next == "{A}" ? "A" : "Q";
      EXPECT_THAT(web.Read(), testing::MatchesRegex(" *" + name + " +Qbq.*"));
    }
  }
}

/// A colleague has the screen meanwhile, and what she had there nobody is to read twice.
TEST_F(OutputPairs, CaptionsOfTheNextTurnBringNoRowsOfTheLastOne) {
  for (const int type : {kOutCC, kOutTT, kOutCO}) {
    for (const std::string between : {"next job", "away", "late break"}) {
      for (const auto pause : {200ms, 700ms}) {
        SCOPED_TRACE(testing::Message() << type << between << pause.count());
        Begin({{type}});
        TestReceiver& encoder = *receivers[0];
        encoder.can_answer = false;
        Write({"{Q}", "qaq", "qbq", "{.}"}, 8s);
        encoder.is_stalled = between == "late break";
        if (encoder.is_stalled) Write({"qcq"}, 300ms);
        road.session()->SetSendingOutput(false);
        Wait(pause);
        if (between == "next job") {
          road.End();
          Wait(300ms);
          road.StartAgain();
          ASSERT_TRUE(road.Begin());
          road.session()->SetSendingOutput(false);
        }
        if (encoder.is_stalled) {
          encoder.reachable = encoder.is_stalled = false;
          Wait(1s);
          encoder.reachable = true;
        }
        encoder.Take();
        Wait(4s);
        EXPECT_THAT(ReadWords(0), testing::IsEmpty());
        encoder.reachable = between != "away";
        road.session()->SetSendingOutput(true);
        Write({"{A}", "qdq"}, 3s);
        encoder.reachable = true;
        Write({"qeq"}, 5s);
        EXPECT_THAT(ReadNamesAndWords(0), testing::ElementsAre("a", "qdq", "qeq"));
        End();
      }
    }
  }
}

/// Captioners take turns on it as on the encoder.
TEST_F(OutputPairs, ATextFeedBesideCaptionsGoesOnInALineBelowAColleague) {
  const std::vector<std::string> kOff = {"*", "*", "qcq"};
  for (const int type : {kOutAnsi, kOutLC}) {
    for (const std::string speaker : {"{S:THE COURT}", "{N}", "{Q}"}) {
      for (const std::string next : {"", "{A}"}) {
        for (const bool is_late : {false, true}) {
          SCOPED_TRACE(testing::Message() << type << speaker << next << is_late);
          Begin({{kOutCC}, {type}});
          Write({speaker, "qaq", "qbq"}, 3s);
          road.session()->SetSendingOutput(false);
          Wait(700ms);
          std::string& feed = receivers[1]->received;
          feed = "HIS WORDS";
          if (is_late) Write(kOff, 3s);
          EXPECT_EQ(feed, "HIS WORDS");
          road.session()->SetSendingOutput(true);
          if (!is_late) Write({"*"}, 300ms);
          if (!next.empty()) Write({next}, 300ms);
          Write({"qdq"}, 3s);
          const std::string name = !next.empty()      ? "a"
                                   : speaker == "{N}" ? ""
                                   : speaker == "{Q}" ? "q"
                                                      : "the court:";
          const auto lines = ReadShownLines(outputs[1].settings(), feed);
          EXPECT_THAT(ToLowerCase(JoinStrings(lines, '|')),
                      testing::MatchesRegex("his words[|]+ *" + name + " *qdq"));
          End();
        }
      }
    }
  }
  // The first words of a job follow his, too.
  Begin({{kOutCC}, {kOutAnsi}});
  Write({"qaq"}, 3s);
  EXPECT_THAT(receivers[1]->received, testing::StartsWith("\r\n"));
}

/// The next word may begin a line, while the name still waits for the first one.
TEST_F(OutputPairs, ThatAreSwitchedOnInMidSpeechShowWhoSpeaks) {
  WebReader web;
  for (const int type : {kOutGoogle, kOutCC, kOutTT}) {
    for (const int missed : {5, 6, 7}) {
      Begin({{kOutAnsi}, {type}});
      if (type == kOutGoogle) outputs[1].SetLessonSink(&web);
      Write({"{Q}", "qaq", "{?}", "{A}"}, 3s);
      road.session()->SwitchOutput(outputs[1], false);
      Write(std::vector<std::string>(missed, "qbbbbbq"), 3s);
      road.session()->SwitchOutput(outputs[1], true);
      Write({"qcq", "qdq", "{.}"}, 12s);
      End();
      if (type == kOutGoogle) {
        receivers[1]->received = web.Read();
        outputs[1].SetLessonSink(nullptr);
      }
      EXPECT_THAT(ReadNamesAndWords(1), testing::ElementsAre("q", "qaq", "a", "qcq", "qdq"))
          << type << ' ' << missed;
    }
  }
}

/// The mark of what was said before that would stand alone.
TEST_F(OutputPairs, CaptionsBehindARestOrABlankScreenBeginWithAnyMarkButALastOne) {
  const auto rest = [this] {
    road.session()->SetSendingOutput(false);
    Wait(3s);
    road.session()->SetSendingOutput(true);
  };
  for (const int type : {kOutCC, kOutTT, kOutCO}) {
    for (const bool is_blanked : {false, true}) {
      for (const std::string first : {"{N}>>", "{N}-", "{N}(", ">>", "{?}"}) {
        Begin({{type}});
        Write({"{N}", "qaq"}, 3s);
        is_blanked ? Write({"{/?CCB}"}, 3s) : rest();
        Write({first}, 3s);
        Write({"qbq"});
        End();
        const auto lines = ReadShownLines(outputs[0].settings(), receivers[0]->received);
        std::string shown = ToLowerCase(JoinStrings(lines, ' '));
        std::erase(shown, ' ');
        const std::string mark = first.substr(first.find('}') + 1);
        EXPECT_EQ(shown, "qaq" + mark + "qbq") << type << is_blanked;
      }
    }
  }
}

/// An opening mark belongs to the word behind it, and others to what was said off the air.
TEST_F(OutputPairs, BehindASidebarAWordBringsItsMarkAlong) {
  constexpr std::pair<const char*, const char*> kFirst[] = {
      {"{(}", "(qbq"}, {"{\"}", "\"qbq"}, {"{--}", "--qbq"}, {">>", ">>qbq"},
      {"{.}", "qbq"},  {"{^s}", "qbq"},   {"{^--^}", "qbq"},
  };
  for (const auto& [first, shown] : kFirst) {
    Begin({{kOutLaw}, {kOutAnsi}, {kOutCC}});
    Write({"{Q}", "qaq"});
    road.session()->SetSendingOutput(false);
    Write({"dog"});
    road.session()->SetSendingOutput(true);
    Write({first, "qbq"});
    End();
    for (int i = 0; i < 3; ++i) {
      std::string all = ToLowerCase(
          JoinStrings(ReadShownLines(outputs[i].settings(), receivers[i]->received), ' '));
      std::erase(all, ' ');
      EXPECT_EQ(all, std::string("qqaq") + shown) << first << i;
    }
  }
}

/// Its beginning stands above a colleague's rows.
TEST_F(OutputPairs, CaptionsBehindARestBeginWithNoEndingAlone) {
  for (const int type : {kOutCC, kOutTT, kOutCO}) {
    for (const auto& [word, whole] : {std::pair("walk", " walking qbq"), {"bake", " baking qbq"}}) {
      Begin({{type}});
      Write({"{Q}", "qaq", word}, 3s);
      road.session()->SetSendingOutput(false);
      Wait(3s);
      road.session()->SetSendingOutput(true);
      Write({"{^ing}", "qbq"}, 3s);
      End();
      const auto lines = ReadShownLines(outputs[0].settings(), receivers[0]->received);
      EXPECT_THAT(ToLowerCase(JoinStrings(lines, ' ')), testing::HasSubstr(whole)) << type;
    }
  }
}

/// ">>" says that somebody else speaks, whose name nobody knows.
TEST_F(OutputPairs, CaptionsBehindARestNameNobodyWhoIsFollowedByAnother) {
  for (const int type : {kOutCC, kOutTT, kOutCO}) {
    for (const std::string first : {"{N}>>", "{N}-", "{N}", "{N}\"{^}"}) {
      Begin({{type}});
      Write({"{S:THE COURT}", "qaq"}, 3s);
      road.session()->SetSendingOutput(false);
      Wait(3s);
      road.session()->SetSendingOutput(true);
      Write({first, "qbq", "qcq"}, 3s);
      End();
      const auto lines = ReadShownLines(outputs[0].settings(), receivers[0]->received);
      std::string shown = ToLowerCase(JoinStrings(lines, ' '));
      std::erase(shown, ' ');
      const std::string mark = first == "{N}\"{^}" ? "\"" : first.substr(3);
      const bool is_other = mark == ">>" || mark == "-";
      EXPECT_EQ(shown, "thecourt:qaq" + std::string(is_other ? "" : "thecourt:") + mark + "qbqqcq")
          << type;
    }
  }
}

/// Who takes turns at the captions may write on the same text feed.
TEST_F(OutputPairs, ATerminalBesideCaptionsTakesNothingBackBehindARest) {
  for (const int type : {kOutAnsi, kOutSR, kOutDW, kOutLC}) {
    Begin({{type}, {kOutCC}});
    const auto read = [&] {
      auto lines = ReadShownLines(outputs[0].settings(), receivers[0]->received);
      for (std::string& line : lines) line = ToLowerCase(TrimBlanks(line));
      std::erase(lines, "");
      return JoinStrings(lines, '|');
    };
    Write({"{N}", "qaq", "qbq", "qcq", "{.}"}, 3s);
    const std::string before = receivers[0]->received;
    road.session()->SetSendingOutput(false);
    Write({"*", "*", "qdq", "*"}, 1s);
    road.session()->SetSendingOutput(true);
    Wait(3s);
    EXPECT_EQ(receivers[0]->received, before) << type;
    // Her own words since then can be erased, but nothing before them.
    for (const int strokes : {2, 1}) {
      Write({"qeq"}, 3s);
      EXPECT_EQ(read(), "qaq qbq qcq.|qeq") << type;
      Write(std::vector<std::string>(strokes, "*"), 3s);
      EXPECT_EQ(read(), "qaq qbq qcq.") << type;
    }
    End();
  }
}

}  // namespace
}  // namespace quorvex
