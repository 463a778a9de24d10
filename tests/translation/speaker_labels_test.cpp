// Whoever speaks stands under his own name, in the text and for those who read along.

#include <algorithm>
#include <functional>
#include <map>
#include <random>

#include <gmock/gmock.h>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/text_edit.h"
#include "realtime/output_choices.h"
#include "realtime/output_fixture.h"
#include "realtime/scripts/script_captions.h"
#include "realtime/shown_lines.h"
#include "support/random_runs.h"
#include "translation/road.h"

namespace quorvex {
namespace {

using testing::ContainsRegex;
using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;

class SpeakerLabels : public testing::Test {
 protected:
  SpeakerLabels() {
    road.host.live_outputs = &outputs;
    outputs.host().open_modem = [this](const OutputSettings& settings) {
      return std::make_unique<TestLink>(receivers.at(settings.device_id));
    };
    for (const auto& [type, mode] : {std::pair(kOutLaw, kRollUp),
                                     {kOutAnsi, kRollUp},
                                     {kOutCC, kRollUp},
                                     {kOutTT, kRollUp},
                                     {kOutTT, kPopOn}}) {
      Add(type, [mode = mode](OutputSettings& settings) { settings.caption_mode = mode; });
    }
  }
  ~SpeakerLabels() override { road.End(); }

  void Add(int type, const std::function<void(OutputSettings&)>& change) {
    OutputSettings settings;
    ChooseOutputType(settings, type);
    settings.all_caps = 0;
    settings.connection_type = kFirstModem;
    settings.device_id = static_cast<int>(receivers.size());
    change(settings);
    receivers.push_back(std::make_shared<TestReceiver>());
    outputs.CreateOutput(settings);
  }

  void Write(const std::vector<std::string>& entries) {
    for (const std::string& entry : entries) {
      road.WriteEntries({entry});
      Wait(1s);
    }
    Wait(3s);
  }
  void Wait(std::chrono::milliseconds time) {
    for (; time > 0ms; time -= 100ms) {
      road.Wait(100ms);
      outputs.Pump();
    }
  }
  /// Sends a line of a script, as its window does.
  void SendScriptLine(const CDocHandle& at) {
    road.session()->MakeWayForScript();
    std::vector<ScriptLine> lines = ScriptLine::Read(at, false);
    for (ScriptLine& line : lines) line.on_record = road.session()->WriteScriptLine(line);
    ScriptCaptions(outputs).SendCaption(lines, kRollUp);
  }
  /// What each receiver shows, without blanks.
  std::vector<std::string> TakeShown() {
    std::vector<std::string> all;
    for (int i = 0; i < outputs.size(); ++i) {
      std::string& shown = all.emplace_back(
          JoinStrings(ReadShownLines(outputs[i].settings(), receivers[i]->Take()), '|'));
      std::erase(shown, ' ');
    }
    return all;
  }

  Road road;
  std::vector<std::shared_ptr<TestReceiver>> receivers;
  RealtimeOutputs outputs{road.user};
};

TEST_F(SpeakerLabels, StandAboveTheFirstWordsOfEachSpeech) {
  const struct {
    std::vector<std::string> entries;
    const char* text;
    const char* shown;
    const char* shown_as_captions;
  } cases[] = {
      {{"{S:MR. SMITH}", "{N}", "cat", "{.}", "{Q}", "so"},
       "A There. | MR. SMITH: | Cat. | Q So",
       "|MR.SMITH:|Cat.|QSo",
       "|MR.SMITH:Cat.|QSo"},
      {{"{S:MR. SMITH}", "{P}(pause.)", "{N}", "cat", "{.}", "{Q}", "so"},
       "A There. | MR. SMITH: | (pause.) | Cat. | Q So",
       "|MR.SMITH:|(pause.)|MR.SMITH:Cat.|QSo",
       "|(pause.)|MR.SMITH:Cat.|QSo"},
      {{"{Q}", "{N}", "cat", "{.}", "{A}", "so"},
       "A There. | Q Cat. | A So",
       "|AThere.|QCat.|ASo",
       "|AThere.|QCat.|ASo"},
      {{"{Q}", "{P}(pause.)", "{N}", "cat", "{.}", "{A}", "so"},
       "A There. | (pause.) | Q Cat. | A So",
       "|(pause.)|QCat.|ASo",
       "|(pause.)|QCat.|ASo"},
  };
  for (const auto& c : cases) {
    road.StartAgain();
    TakeShown();
    Write({"{Q}", "where", "{A}", "there"});
    Write(c.entries);
    EXPECT_THAT(road.Text(), EndsWith(c.text));
    road.End();
    Wait(1s);  // the last caption but one stands that long
    const std::vector<std::string> shown = TakeShown();
    for (int i = 0; i < outputs.size(); ++i) {
      const bool hides_lone_labels = outputs[i].type() == kOutCC || outputs[i].ShowsWholeCaptions();
      EXPECT_THAT(shown[i], HasSubstr(hides_lone_labels ? c.shown_as_captions : c.shown))
          << i << ": " << c.text;
    }
  }
}

/// The last line that receivers have is somebody else's.
TEST_F(SpeakerLabels, ComeAgainWhenAnotherJobWasInBetween) {
  for (const bool begins_paragraph : {false, true}) {
    road.StartAgain();
    Write({"{Q}", "where", "{A}", "there", "is"});
    road.End();
    std::filesystem::rename(road.notes_path(), road.folder / "first.not");
    const auto first = road.Exchange(nullptr);
    road.document().SetPath(road.folder / "other.qvx");
    Write({"{Q}", "who"});
    road.End();
    TakeShown();
    road.Exchange(first);
    std::filesystem::rename(road.folder / "first.not", road.notes_path());
    if (begins_paragraph) Write({"{N}"});
    Write({"cat", "{.}", "{Q}", "so"});
    road.End();
    const std::vector<std::string> shown = TakeShown();
    // Viewers get the whole paragraph again.
    for (const int i : {1, 2, 3}) {
      EXPECT_THAT(ToLowerCase(shown[i]), HasSubstr("acat.|qso")) << i << begins_paragraph;
    }
  }
}

/// The name of whoever has spoken for long has rolled out of the screen that it is shown again.
TEST_F(SpeakerLabels, ComeAgainOnAnEncoderThatIsReachedInMidSpeech) {
  for (const int type : {kOutCO, kOutLC, kOutSR, kOutDW}) Add(type, [](OutputSettings&) {});
  for (const bool returns : {true, false}) {
    road.StartAgain();
    TakeShown();
    for (const auto& receiver : receivers) receiver->reachable = returns;
    Write({"{Q}", "where", "{A}", "there"});
    for (int i = 0; i < 30; ++i) Write({"cat", "dog"});
    for (const auto& receiver : receivers) receiver->reachable = false;
    Write({"and"});
    Wait(10s);
    for (const auto& receiver : receivers) receiver->reachable = true;
    Write({"now", "then"});
    const std::vector<std::string> shown = TakeShown();
    for (const int i : {2, 3, 5}) {
      EXPECT_THAT(shown[i], ContainsRegex("A[catdog]+[|][catdog]+[|][catdog]+and[|]nowthen$"))
          << i << returns;
    }
    for (const int i : {6, 7, 8}) {  // those that were there before lack no row
      if (!returns) {
        EXPECT_THAT(shown[i], ContainsRegex("^[|]A([|][catdog]+)+andnowthen$")) << i;
      }
    }
    road.End();
    Wait(10s);
  }
}

/// It's shown again with the rows that it had, or with other ones behind the name.
TEST_F(SpeakerLabels, StandOnceInFrontOfAWholeCaptionThatIsShownAgain) {
  for (const int rows : {1, 3}) {
    Add(kOutTT, [rows](OutputSettings& settings) {
      settings.caption_mode = kPopOn;
      settings.total_rows = rows;
    });
    road.StartAgain();
    Write({"{S:MS. ROE}"});
    for (const char* const end : {"", "there"}) {
      for (int i = 0; i < 4; ++i) road.WriteEntries({"gentle", "place", "thin", "rate"});
      Write({end, "{.}"});
      Wait(10s);
      TestReceiver& inserter = *receivers.back();
      const auto read = [&] {
        return ReadShownLines(outputs[outputs.size() - 1].settings(), inserter.Take()).back();
      };
      const std::string before = read();
      inserter.reachable = false;
      Wait(5s);
      inserter.reachable = true;
      Wait(5s);
      const bool is_named = before.starts_with("MS. ROE:");
      EXPECT_EQ(read(), is_named ? before : "MS. ROE: " + before) << rows << end;
    }
    road.End();
  }
}

/// The code for the background takes a column of each row.
TEST_F(SpeakerLabels, TakeNoLetterFromAFullRowThatAnEncoderIsShownAgain) {
  Add(kOutCC, [](OutputSettings& settings) { settings.background = kCaptionBlue; });
  for (const char* const name : {"ROE", "ROHE", "ROSEN", "ROWLEY"}) {
    road.StartAgain();
    Write({std::string("{S:MS. ") + name + '}'});
    for (int i = 0; i < 16; ++i) Write({"cat", "dog"});
    receivers.back()->reachable = false;
    Write({"and"});
    Wait(10s);
    TakeShown();
    receivers.back()->reachable = true;
    Write({"now", "then"});
    EXPECT_THAT(TakeShown().back(), ContainsRegex("MS[.]RO[A-Z]*:(cat|dog)+[|](cat|dog)+[|]"));
    road.End();
    Wait(10s);
  }
}

/// One output after the other is switched off, and on again when somebody else has said so much.
TEST_F(SpeakerLabels, ComeWithTheFirstWordsBehindThoseThatAnOutputHasMissed) {
  for (const int missed : {1, 8, 14, 25}) {
    road.StartAgain();
    Write({"{Q}", "where", "is", "it"});
    for (int i = 0; i < outputs.size(); ++i) road.session()->SwitchOutput(outputs[i], false);
    Write({"{A}"});
    for (int i = 0; i < missed; ++i) Write({"there"});
    for (int i = 0; i < outputs.size(); ++i) road.session()->SwitchOutput(outputs[i], true);
    TakeShown();
    Write({"cat", "dog", "{Q}", "so"});
    std::vector<std::string> shown = TakeShown();
    for (const int i : {0, 1, 2, 3}) {
      std::erase(shown[i], '|');
      EXPECT_THAT(ToLowerCase(shown[i]), HasSubstr("acatdog")) << i << ' ' << missed;
    }
    road.End();
    Wait(10s);
  }
}

/// A terminal can't erase the rows above, also when text on the last one has come and gone.
TEST_F(SpeakerLabels, ComeAgainWhereDeleteStrokesHaveLeftAnothersRowAbove) {
  Write({"{Q}", "where", "{A}", "there", "{Q}", "who", "{A}", "*", "*", "*", "now"});
  Write({"*", "*", "*", "then"});
  road.End();
  Wait(1s);
  EXPECT_EQ(road.Text(), "Q Where then");
  EXPECT_THAT(TakeShown()[1], HasSubstr("AThere.|Qthen"));
}

/// The by-line has named the witness already.
TEST_F(SpeakerLabels, ALineThatNamesTheWitnessIsFollowedByTheAnswer) {
  road.user.settings.document.answer_by = true;
  road.user.settings.translation.answer_to_witness = true;
  Write({"{S:THE COURT}", "wait", "{S:THE WITNESS}", "{A}", "yes"});
  EXPECT_EQ(road.Text(), "THE COURT:  Wait. | BY THE WITNESS: | A Yes");
}

/// Who has said each word, as people read it: whoever was named last.
std::map<std::string, std::string> FindSpeakers(std::string text) {
  std::ranges::replace_if(
      text, [](char c) { return std::string_view("|.?\n").find(c) != std::string_view::npos; },
      ' ');
  std::map<std::string, std::string> speakers;
  std::string speaker;
  for (const std::string& token : SplitString(text, ' ')) {
    if (token == "Q" || token == "A" || token.ends_with(':')) speaker = token;
    if (token.starts_with('w') || token.starts_with('W')) speakers[ToLowerCase(token)] = speaker;
  }
  return speakers;
}

/// Whoever can't erase a name has it on the screen still, and so has an encoder whose rows have
/// rolled up.
TEST_F(SpeakerLabels, ComeAgainBehindAWrongOneThatWasTakenBack) {
  road.user.settings.translation.answer_to_witness = false;
  // Among these delete strokes reach the rows above a name that still waits for its first word. In
  // the last one that word has come, but is taken back before it goes out.
  const auto usual = RandomSeeds(40, 300);
  std::vector<unsigned> seeds(usual.begin(), usual.end());
  seeds.push_back(50'609);
  for (const unsigned seed : seeds) {
    if (HasFailure()) break;
    std::mt19937 random(seed);
    const auto pick = [&random](int count) { return static_cast<int>(random() % count); };
    road.StartAgain();
    while (!outputs.empty()) outputs.Remove(0);
    receivers.clear();
    for (const int type : {pick(2) == 0 ? kOutLaw : kOutAnsi, kOutCC, kOutCO, kOutAnsi}) {
      Add(type, [&](OutputSettings& settings) {
        if (outputs.empty()) return;
        settings.allow_backspaces = pick(2);
        if (type == kOutAnsi) settings.force_margins = pick(2);
        settings.flush_word_delay = 1000 * pick(3);
      });
    }
    Add(kOutTT, [](OutputSettings& settings) { settings.allow_backspaces = 0; });
    std::vector<std::string> right;
    std::string written;
    const auto write = [&](const std::string& entry, bool pauses) {
      written += entry + (pauses ? " . " : " ");
      road.WriteEntries({entry});
      Wait(pauses ? 3s : 200ms);
    };
    for (int i = 0; i < 40; ++i) {
      if (right.size() > 4 && pick(6) == 0) {
        Wait(3s);
        for (int count = 1 + pick(4); count > 0; --count, right.pop_back()) write("*", false);
        continue;
      }
      const bool may_change = right.empty() || right.back().front() == 'w';
      constexpr const char* kSpeakers[] = {"{Q}", "{A}", "{S:MR. SMITH}"};
      std::string word = "w";
      for (int rest = i + 20; rest > 0; rest /= 20) word += "bcdfghjklmnprstvwxyz"[rest % 20];
      right.push_back(may_change && (right.empty() || pick(3) == 0) ? kSpeakers[pick(3)]
                                                                    : word + 'o');
      write(right.back(), pick(6) == 0);
    }
    road.End();
    outputs.Close();
    Wait(20s);
    std::map<std::string, std::string> expected = FindSpeakers(road.Text());
    for (int i = 0; i < outputs.size(); ++i) {
      const std::string shown =
          JoinStrings(ReadShownLines(outputs[i].settings(), receivers[i]->Take()), '|');
      const auto speakers = FindSpeakers(shown);
      for (const auto& [word, name] : expected) {
        const auto found = speakers.find(word);
        EXPECT_EQ(found == speakers.end() ? "(missing)" : found->second, name)
            << seed << ": " << word << " on " << i << " (" << outputs[i].settings().allow_backspaces
            << outputs[i].settings().force_margins << outputs[i].settings().flush_word_delay
            << ")\n"
            << written << '\n'
            << road.Text() << '\n'
            << shown;
      }
    }
  }
}

/// The first word of a row went out when the next speaker began.
TEST_F(SpeakerLabels, LeaveAWordAboveThemToTheDeleteStrokes) {
  while (!outputs.empty()) outputs.Remove(0);
  receivers.clear();
  Add(kOutCO, [](OutputSettings& settings) {
    settings.allow_backspaces = 1;
    settings.flush_word_delay = 2000;
  });
  for (const char* const entry : {"{A}", "wfco", "wgco", "whco", "wjco", "wkco", "wlco", "{A}",
                                  "wnco", "", "*", "*", "*", "wrco"}) {
    if (*entry != 0) road.WriteEntries({entry});
    Wait(*entry != 0 ? 200ms : 3s);
  }
  road.End();
  Wait(20s);
  EXPECT_THAT(TakeShown().back(), HasSubstr("AWfcowgcowhcowjcowkco|wrco|"));
}

/// An output that can't erase shows the answer still. A name that only waits for its word is
/// another thing: it may have come again below, or be as long as that answer.
TEST_F(SpeakerLabels, ComeAgainBehindAnAnswerThatCantBeErased) {
  road.user.settings.translation.answer_to_witness = false;
  const std::vector<std::string> cases[] = {
      {"{Q}", "wgco", "{A}", "whco", "wjco", "", "*", "*", "*", "wlco", "", "*", "*", "*", "wkco"},
      {"{A}", "whco", "{N}", "wjco", "{A}", "", "*", "*", "wlco", "", "*", "*", "*", "*", "wkco"},
  };
  for (const std::vector<std::string>& entries : cases) {
    road.StartAgain();
    while (!outputs.empty()) outputs.Remove(0);
    receivers.clear();
    // The first one decides what delete strokes reach.
    for (const int type : {kOutLaw, kOutCC, kOutTT}) {
      Add(type, [type](OutputSettings& settings) {
        settings.allow_backspaces = type == kOutLaw;
        settings.flush_word_delay = 2000;
      });
    }
    Write({"{Q}", "wfco"});
    for (const std::string& entry : entries) {
      if (!entry.empty()) road.WriteEntries({entry});
      Wait(entry.empty() ? 3s : 200ms);
    }
    road.End();
    outputs.Close();
    Wait(20s);
    EXPECT_EQ(road.Text(), "Q Wfco wkco");
    const std::vector<std::string> shown = TakeShown();
    for (const int i : {1, 2}) EXPECT_THAT(shown[i], ContainsRegex("AWhco.*[|]Qwkco"));
  }
}

/// In the text, in one that is translated again, in parts of the job and on the receivers' screens.
TEST_F(SpeakerLabels, AreTheSameWhereverWordsAreRead) {
  road.user.settings.translation.answer_to_witness = false;
  road.user.settings.translation.division_interval = 15;
  for (const unsigned seed : RandomSeeds(15)) {
    std::mt19937 random(seed);
    const auto pick = [&random](int count) { return static_cast<int>(random() % count); };
    road.user.settings.translation.division_overlap = pick(2);
    road.StartAgain();
    std::filesystem::remove_all(road.user.ResolveFolder("DIVISION"));
    TakeShown();
    std::map<std::string, std::string> expected;
    std::string speaker, written;
    bool has_spoken = true, is_aside = false;
    const auto write = [&](const std::string& entry) {
      written += entry + ' ';
      road.WriteEntries({entry});
      Wait(300ms);
    };
    for (int i = 0; i < 40; ++i) {
      std::string word = "w";
      for (int rest = i + 20; rest > 0; rest /= 20) word += "bcdfghjklmnprstvwxyz"[rest % 20];
      word += 'o';
      if (has_spoken && (speaker.empty() || pick(4) == 0)) {
        constexpr std::pair<const char*, const char*> kSpeakers[] = {
            {"{Q}", "Q"}, {"{A}", "A"}, {"{S:MR. SMITH}", "SMITH:"}};
        const auto& [entry, name] = kSpeakers[pick(3)];
        write(entry);
        speaker = name;
        has_spoken = is_aside = false;
      } else if (is_aside || pick(5) == 0) {
        write("{N}");
        is_aside = false;
      } else if (pick(6) == 0) {
        write("{P}(un" + word + ".)");
        is_aside = true;
        continue;
      }
      if (pick(8) == 0) {
        Wait(5s);
        road.Wait(16min);
      }
      if (pick(3) == 0) continue;
      write(word);
      expected[word] = speaker;
      has_spoken = true;
    }
    Wait(5s);
    road.End();
    Wait(5s);
    EXPECT_EQ(FindSpeakers(road.Text()), expected) << seed << ' ' << written << road.Text();
    // Rows of teletext are told apart by what stands there, and labels stand on several.
    for (const int i : {0, 1, 2, 4}) {
      const std::string shown =
          JoinStrings(ReadShownLines(outputs[i].settings(), receivers[i]->Take()), '|');
      EXPECT_EQ(FindSpeakers(shown), expected) << seed << ' ' << i << ' ' << road.Text() << shown;
    }
    for (const auto& file :
         std::filesystem::directory_iterator(road.user.ResolveFolder("DIVISION"))) {
      if (file.path().extension() != ".qvx") continue;
      const auto own = road.Exchange(road.registry.transcripts.Open(file));
      const std::string part = road.Text();
      auto division = road.Exchange(own);
      road.registry.transcripts.Close(division);
      for (const auto& [word, name] : FindSpeakers(part)) {
        EXPECT_EQ(name, expected[word]) << seed << ' ' << word << ": " << part << road.Text();
      }
    }
    road.Retranslate();
    road.Begin();
    EXPECT_EQ(FindSpeakers(road.Text()), expected) << seed << ' ' << written << road.Text();
  }
}

/// A stroke has named him, and so does his script.
TEST_F(SpeakerLabels, StandOnceAboveTheLineOfAScript) {
  Add(kOutSR, [](OutputSettings& settings) { settings.force_margins = 1; });
  const auto script = road.registry.transcripts.Open(road.folder / "script.qvx");
  CDocHandle line(*script);
  InsertText(line, "Good evening.");
  ApplyFormat(line, kSpeakerFormat);
  SetSpeakerLabel(line, u"MR. SMITH");
  Write({"{Q}", "where", "{A}", "there", "{S:MR. SMITH}"});
  SendScriptLine(line);
  Wait(5s);
  Write({"so", "what"});
  road.End();
  Wait(5s);
  EXPECT_EQ(road.Text(), "Q Where? | A There. | MR. SMITH:  Good evening. | So what");
  for (const std::string& shown : TakeShown()) {
    EXPECT_THAT(shown, ContainsRegex("There[.][|]+MR.SMITH:Good[|]?evening"));
  }
}

/// The captioner may choose another format for what follows the line.
TEST_F(SpeakerLabels, StandAboveWordsThatGoOnInAnotherFormatBehindAScript) {
  const auto script = road.registry.transcripts.Open(road.folder / "script.qvx");
  CDocHandle line(*script);
  InsertText(line, "Sing.");
  Write({"{S:MS. LEE}", "where", "{S:MR. SMITH}"});
  SendScriptLine(line);
  road.session()->BeginParagraph(kFixedFormat);
  Write({"so", "what"});
  SendScriptLine(line);
  road.session()->BeginParagraph(kFixedFormat);
  Write({"then"});
  EXPECT_EQ(road.Text(), "MS. LEE:  Where. | Sing. | MR. SMITH:  So what | Sing. | Then");
}

/// Something may come between a speaker's name and his words: a script, a sound, another place on
/// the screen, or an empty one. Its receivers may also have been away.
TEST_F(SpeakerLabels, ComeBeforeHisWordsWhateverStandsBetween) {
  road.user.settings.translation.answer_to_witness = false;
  const auto script = road.registry.transcripts.Open(road.folder / "script.qvx");
  const auto send_script = [&](const std::string& text) {
    CDocHandle at(*script);
    InsertText(at, text);
    at.MoveToParagraphStart();
    SendScriptLine(at);
    at.GetParagraph().EraseText(0, at.GetParagraphLength());
  };
  for (const unsigned seed : RandomSeeds(30)) {
    std::mt19937 random(seed);
    const auto pick = [&random](int count) { return static_cast<int>(random() % count); };
    road.StartAgain();
    while (!outputs.empty()) outputs.Remove(0);
    receivers.clear();
    std::vector<int> types{kOutLaw, kOutAnsi, kOutCC, kOutTT, kOutCO, kOutLC, kOutSR};
    std::ranges::shuffle(types, random);  // the first one decides some things for all
    for (const int type : types) Add(type, [](OutputSettings&) {});
    std::map<std::string, std::string> expected;
    std::string written;
    const auto write = [&](const std::string& entry) {
      written += entry + ' ';
      const auto set_reachable = [&](bool is_reachable) {
        for (const auto& receiver : receivers) receiver->reachable = is_reachable;
        Wait(is_reachable ? 5s : 500ms);
      };
      // What is cleared while an encoder is away is never shown.
      if (pick(6) == 0 || entry == "{BLANK}" || entry == "{POS:2}") set_reachable(true);
      entry.starts_with("script") ? send_script(entry) : road.WriteEntries({entry});
      Wait(pick(3) == 0 ? 3s : 300ms);
      if (pick(20) == 0) set_reachable(false);
    };
    // Rows of teletext that look alike can't be told apart.
    auto make_new = [number = 20](std::string word) mutable {
      for (int rest = number++; rest > 0; rest /= 20) word += "bcdfghjklmnprstvwxyz"[rest % 20];
      return word + 'o';
    };
    for (int i = 0; i < 12; ++i) {
      const std::string other = make_new("m");
      const std::string name = std::vector<std::string>{"Q", "A", other + ':'}[pick(3)];
      write(name.size() == 1 ? '{' + name + '}' : "{S:" + other + '}');
      for (int count = pick(3); count > 0; --count) {
        write(std::vector<std::string>{"{POS:2}", "{BLANK}", make_new("script s"),
                                       "{N}[" + make_new("s") + "]{N}"}[pick(4)]);
      }
      for (int count = 1 + pick(3); count > 0; --count) {
        const std::string word = make_new("w");
        write(word);
        expected[word] = name;
      }
      write("{.}");
    }
    for (const auto& receiver : receivers) receiver->reachable = true;
    Wait(5s);
    road.End();
    Wait(5s);
    EXPECT_EQ(FindSpeakers(road.Text()), expected) << seed << ' ' << written << road.Text();
    for (int i = 0; i < outputs.size(); ++i) {
      const std::string shown =
          JoinStrings(ReadShownLines(outputs[i].settings(), receivers[i]->Take()), '|');
      const std::map<std::string, std::string> speakers = FindSpeakers(shown);
      std::map<std::string, std::string> wanted = expected;
      // Screens that were away are only shown their last rows.
      if (outputs[i].IsClearedAtEnd()) {
        std::erase_if(wanted, [&](const auto& word) { return !speakers.contains(word.first); });
      }
      EXPECT_EQ(speakers, wanted) << seed << ' ' << outputs[i].type() << ' ' << written << '\n'
                                  << road.Text() << '\n'
                                  << shown;
    }
  }
}

/// A captioner blanks the screen, moves it or sends a line of a script wherever a sentence is.
TEST_F(SpeakerLabels, LeaveEachWordToBeReadOnceWhateverStandsBehindIt) {
  road.user.settings.translation.answer_to_witness = false;
  const auto script = road.registry.transcripts.Open(road.folder / "script.qvx");
  for (const unsigned seed : KnownAndRandomSeeds({180, 293, 2304}, 40)) {
    if (HasFailure()) break;
    std::mt19937 random(seed);
    const auto pick = [&random](int count) { return static_cast<int>(random() % count); };
    road.StartAgain();
    while (!outputs.empty()) outputs.Remove(0);
    receivers.clear();
    std::vector<int> types{kOutCC, kOutTT, kOutCO, kOutLC};
    std::ranges::shuffle(types, random);  // the first one decides some things for all
    for (const int type : types) Add(type, [](OutputSettings&) {});
    std::vector<std::string> expected;
    std::string written, speaker;
    bool is_named = false;  // and hasn't spoken yet
    bool may_get_mark = false;
    const auto write = [&](const std::string& entry) {
      written += entry + ' ';
      if (entry[0] != 's') return road.WriteEntries({entry});
      CDocHandle at(*script);
      InsertText(at, entry);
      at.MoveToParagraphStart();
      SendScriptLine(at);
      at.GetParagraph().EraseText(0, at.GetParagraphLength());
    };
    for (int i = 0; i < 30; ++i) {
      std::string word;
      for (int rest = i + 20; rest > 0; rest /= 20) word += "bcdfghjklmnprstvwxyz"[rest % 20];
      word += 'o';
      for (int more = pick(8); more > 0; --more) word += "ba";
      const int kind = i == 0 ? 0 : is_named ? 1 + pick(9) : pick(20);
      if (kind == 0) {
        speaker = 'm' + word + ':';
        write("{S:m" + word + '}');
      } else if (kind < 5) {
        static constexpr const char* kBetween[] = {"{BLANK}", "{POS:2,3}", "{POS:12,3}",
                                                   "{.}",     "{?}",       "{,}"};
        const int which = pick(may_get_mark ? 6 : 3);
        write(kBetween[which]);
        may_get_mark &= which < 3;
      } else {
        const bool is_script = kind == 5;
        write((is_script ? 's' : 'w') + word);
        expected.push_back(is_script ? 's' + word : speaker + 'w' + word);
      }
      is_named = kind == 0 || (is_named && kind == 5);
      if (kind == 0 || kind > 4) may_get_mark = kind > 5;
      Wait(pick(3) == 0 ? 3s : 300ms);
    }
    Wait(5s);
    road.End();
    Wait(5s);
    EXPECT_THAT(road.Text(), Not(HasSubstr(" |  | "))) << seed << ' ' << written;
    for (int i = 0; i < outputs.size(); ++i) {
      const std::string shown =
          JoinStrings(ReadShownLines(outputs[i].settings(), receivers[i]->Take()), '|');
      std::string letters = ToLowerCase(shown), name;
      std::ranges::replace_if(
          letters, [](char c) { return IsOneOf(c, "|.,?"); }, ' ');
      std::vector<std::string> words;
      for (const std::string& token : SplitString(letters, ' ')) {
        if (token.ends_with(':')) name = token;
        // A script may begin below a name that was cleared.
        if (token.starts_with('w')) words.push_back(name + token);
        if (token.starts_with('s')) words.push_back(token);
      }
      const std::string told = std::to_string(seed) + ' ' + std::to_string(outputs[i].type()) +
                               ' ' + written + '\n' + road.Text() + '\n' + shown;
      EXPECT_EQ(JoinStrings(words, ' '), JoinStrings(expected, ' ')) << told;
      EXPECT_THAT(shown, testing::Not(ContainsRegex("(^|[|]) *[.,?]"))) << told;
      EXPECT_THAT(shown, testing::Not(ContainsRegex("m[a-z]+: *[|] *s"))) << told;
    }
  }
}

}  // namespace
}  // namespace quorvex
