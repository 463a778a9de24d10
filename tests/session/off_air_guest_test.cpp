// A scopist's edit of a shared job leaves each word on air or off as the reporter's own would.

#include <random>

#include <gmock/gmock.h>

#include "core/language/language_rules.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "document/editing/text_edit.h"
#include "document/model/word_moves.h"
#include "editor/blocks/clipboard_block.h"
#include "editor/dictionary/define_global.h"
#include "editor/dictionary/marked_entry.h"
#include "editor/edit_session.h"
#include "editor/keyboard.h"
#include "editor/typing/replacing.h"
#include "realtime/output_fixture.h"
#include "realtime/viewer_screen.h"
#include "session/peer/simulated_network.h"
#include "support/random_runs.h"
#include "translation/road.h"

namespace quorvex {
namespace {

/// What there is once somebody has pressed keys: the transcript, with brackets around what is off
/// air, and what a viewer has of it.
struct Picture {
  std::vector<std::string> transcript;
  std::vector<std::string> viewer;

  bool operator==(const Picture&) const = default;
};

std::ostream& operator<<(std::ostream& out, const Picture& picture) {
  return out << testing::PrintToString(picture.transcript) << '\n'
             << testing::PrintToString(picture.viewer);
}

std::string DescribeAir(const CParagraph& paragraph) {
  std::string line;
  bool is_off = false;
  for (int i = 0; i < paragraph.GetTextLength(); ++i) {
    if (!IsText(paragraph.GetText()[i])) continue;
    const bool is_blank = IsSpaceOrLockspace(paragraph.GetText()[i]);
    const bool was_off = is_off;
    if (!is_blank) is_off = paragraph.air().At(i) < AirMark::kOnAir;
    if (was_off != is_off) line += is_off ? '[' : ']';
    line += WStringToStdString(paragraph.GetText().substr(i, 1));
  }
  return line + (is_off ? "]" : "");
}

/// The words outside brackets, or those of a viewer's lines.
std::vector<std::string> FindWordsOnAir(const std::vector<std::string>& lines) {
  std::vector<std::string> words;
  for (const std::string& line : lines) {
    bool is_off = false;
    std::string word;
    for (const char letter : ToLowerCase(line) + ' ') {
      if (letter == '[' || letter == ']') is_off = letter == '[';
      if (IsLetter(static_cast<unsigned char>(letter))) {
        if (!is_off) word += letter;
      } else if (!word.empty()) {
        if (word != "q" && word != "a") words.push_back(word);
        word.clear();
      }
    }
  }
  return words;
}

class FollowedDesk {
 public:
  explicit FollowedDesk(bool is_guest, int output = kOutLaw, int held_words = 0) {
    // A word that no longer begins its sentence loses its capital.
    SetSpellChecker([](std::string_view) { return true; });
    outputs_.host().open_modem = [this](const OutputSettings&) {
      return std::make_unique<TestLink>(viewer_);
    };
    outputs_.CreateOutput({.output_type = output, .connection_type = kFirstModem});
    road_.host.live_outputs = &outputs_;
    road_.user.settings.edit.insert_mode = true;
    road_.user.settings.translation.word_buffer = held_words;
    road_.clock.SetTimeOfDay(9, 0);
    road_.WriteEntries(
        {"{Q}", "alpha", "bravo", "charlie", "{?}", "{A}", "delta", "echo", "golf", "{.}"});
    road_.session()->SetSendingOutput(false);
    road_.WriteEntries({"{Q}", "xab", "xeb", "xib", "{?}", "{A}", "xob", "xub", "xac", "{.}"});
    road_.session()->SetSendingOutput(true);
    road_.WriteEntries({"{Q}", "hotel", "india", "juliet", "{?}", "{A}", "kilo", "lima", "mike",
                        "{.}", "{Q}", "november"});
    road_.session()->FlushPending();
    network_.Add(road_.user).Share(road_.document());
    network_.Add(road_.user).Join(copy_);
    network_.Run(1s);
    edit_.emplace(is_guest ? copy_ : road_.document());
    edit_->cursor.MoveToDocumentStart();
    edit_->cursor.SkipToTextChar();
  }
  ~FollowedDesk() {
    edit_.reset();
    if (road_.session()) road_.End();
    SetSpellChecker({});
  }

  void Press(std::string_view keys) {
    while (!keys.empty()) {
      const std::size_t length = keys.front() == '<' ? keys.find('>') + 1 : 1;
      PressKeys(*edit_, keys.substr(0, length),
                [this](std::string_view name) { return PressOwnKey(name); });
      keys.remove_prefix(length);
      network_.Run(200ms);
    }
  }

  /// The reporter presses the other key while the letters are still on their way.
  void PressJustBefore(std::string_view key, std::string_view keys) {
    PressKeys(*edit_, keys, [this](std::string_view name) { return PressOwnKey(name); });
    PressOwnKey(key);
  }

  const std::string& GetReceived() const { return viewer_->received; }
  Picture Look() {
    Picture picture;
    const CEngDoc& document = road_.document();
    for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
      picture.transcript.push_back(DescribeAir(*at));
    }
    road_.session()->SetSendingOutput(true);
    road_.WriteEntries({"{Q}", "last", "{.}"});
    network_.Run(3s);
    road_.Wait(30s);
    edit_.reset();
    road_.End();
    outputs_.Pump();
    ViewerScreen screen;
    screen.Take(viewer_->received);
    picture.viewer = screen.Text();
    return picture;
  }

 private:
  bool PressOwnKey(std::string_view name) {
    const auto keep = [this](const ClipboardBlock& block) {
      clipboard_ = block;
      return true;
    };
    if (name == "Talk") {
      for (int i = 0; i < 110; ++i) {
        for (const char* const entry : {"papa", "*", "romeo"}) {
          road_.WriteEntries({entry});
          network_.Run(20ms);
        }
      }
    } else if (name.starts_with("Say ")) {
      road_.WriteEntries({std::string(name.substr(4))});
      road_.session()->FlushPending();
      network_.Run(200ms);
    } else if (name == "Wait") {
      road_.Wait(15s);
      outputs_.Pump();
    } else if (name == "On" || name == "Off") {
      road_.session()->SetSendingOutput(name == "On");
      if (name == "On") network_.Run(5s);  // what was on its way has come
    } else if (name == "Copy") {
      if (!edit_->block.IsEmpty()) CopyBlock(*edit_, keep);
    } else if (name == "Cut") {
      if (!edit_->block.IsEmpty()) CutBlock(*edit_, keep);
    } else if (name == "Paste") {
      PasteBlock(*edit_, clipboard_);
    } else if (name.starts_with("To ")) {
      const std::u16string word = StdStringToWString(name.substr(3));
      edit_->Move([&] {
        CDocHandle at(edit_->document());
        do {
          at.SkipToTextChar();
          if (ToLowerW(GetWordAt(at)) == word) return edit_->PlaceCursor(at);
        } while (at.MoveChars(1));
        // The host writes a guest's global, so his cursor may stand in front of its new paragraph.
        edit_->cursor.MoveToDocumentStart();
      });
    } else if (name.starts_with("By ")) {
      edit_->Change([&] {
        if (!IsOnWord(edit_->cursor)) return;
        CDocHandle at(edit_->cursor);
        ReplaceChars(at, static_cast<int>(GetWordAt(at).size()), StdStringToWString(name.substr(3)),
                     kTypedText);
      });
    } else if (name.starts_with("Global ")) {
      if (!MarkForGlobal(*edit_)) return true;
      DixEntry entry = GetBlockAsDictEntry(*edit_);
      entry.text = name.substr(7);
      DefineGlobal(*edit_, {.entry = entry, .all = true}, {});
    } else if (name == "Around") {
      // As a global does it, or whatever else changes many places at once.
      edit_->Change([&] {
        CDocHandle at(edit_->cursor);
        InsertTypedText(at, u"new ", kTypedText);
        MoveWord(at, true);
        InsertTypedText(at, u"more ", kTypedText);
      });
    } else {
      return false;
    }
    return true;
  }

  Road road_{"STKPWHR = {Q}"};
  SimulatedNetwork network_{road_.clock};
  std::shared_ptr<TestReceiver> viewer_ = std::make_shared<TestReceiver>();
  RealtimeOutputs outputs_{road_.user};
  CEngDoc copy_;
  std::optional<EditSession> edit_;
  ClipboardBlock clipboard_;
};

Picture PressAs(bool is_guest, std::string_view keys) {
  FollowedDesk desk(is_guest);
  desk.Press(keys);
  return desk.Look();
}

/// What somebody may do with words, while output is on or off.
std::string MakeKeys(std::mt19937& random) {
  const auto pick = [&random](std::initializer_list<const char*> keys) {
    return std::string(keys.begin()[random() % keys.size()]);
  };
  std::string keys;
  for (auto deeds = 1 + random() % 5; deeds > 0; --deeds) {
    if (random() % 4 == 0) keys += pick({"<On>", "<Off>"});
    if (random() % 3 == 0) keys += "<Wait>";
    const auto go = [&] {
      keys += pick({"<To alpha>", "<To bravo>", "<To charlie>", "<To delta>", "<To echo>",
                    "<To golf>", "<To xab>", "<To xeb>", "<To xib>", "<To xob>", "<To xub>",
                    "<To xac>", "<To hotel>", "<To india>", "<To kilo>", "<To lima>"});
    };
    const auto go_beside = [&] { keys += pick({"", "", "", "", "<Home>", "<End>"}); };
    go();
    if (random() % 2) go_beside();
    switch (random() % 7) {
      case 6:
        keys += pick({"<Global new words>", "<Global new words{.}>", "<Global {^}new>",
                      "<Global {A}new>", "<Global {Q}new{,}words>", "<Global new{N}words>"});
        break;
      case 0:
      case 1:
        keys += pick({"<MarkWord><Copy>", "<MarkWord><Cut>", "<MarkWord><MarkWord><Cut>",
                      "<MarkDown><Cut>", "<Home><MarkDown><Cut>"});
        if (random() % 4 == 0) keys += pick({"<On>", "<Off>"});
        if (random() % 3 == 0) keys += "<Wait>";
        go();
        go_beside();
        keys += pick({"<Paste>", "<Paste>", "<Paste>", "<Paste><Undo>"});
        break;
      case 2:
        keys += pick({"<DelWord>", "<DelWord><DelWord>", "<DelWord><Undo>", "<Del>", "<Bksp>"});
        break;
      case 3:
        keys += pick({"", "", "<DelWord>", "<MarkWord><MarkWord>"});
        if (random() % 3 == 0) keys += pick({"<On>", "<Off>"});
        keys += pick({"new ", "(new) ", "new words "});
        break;
      default:
        keys += pick({"<Flip>", "<Case>", "<Upper>", "<NewPgh>", "<Q>", "<A>", "<Join>", "<Undo>",
                      "<By other>", "<By other words>", "<NewPgh><Join>", "<Join><Undo>"});
    }
  }
  return keys;
}

TEST(OffAirGuest, DoesWhatTheReporterWouldDo) {
  for (const unsigned seed : KnownAndRandomSeeds({770061, 770244}, 30)) {
    std::mt19937 random(seed);
    const std::string keys = MakeKeys(random);
    const Picture own = PressAs(false, keys);
    EXPECT_EQ(PressAs(true, keys), own) << seed << ": " << keys;
    // Whatever was moved, the viewer has each word where it stands now, and once.
    std::vector<std::string> words = FindWordsOnAir(own.transcript);
    words.emplace_back("last");
    EXPECT_EQ(FindWordsOnAir(own.viewer), words) << seed << ": " << keys << '\n' << own;
  }
}

TEST(OffAirGuest, LeavesWordsOnAirOrOffAsTheReporterWould) {
  for (const std::string keys : {
           // Words off the record, while output is on.
           "<To xeb><MarkWord><Cut><To bravo><Paste>",
           "<To xeb><MarkWord><Copy><To bravo><Paste>",
           "<To xeb><MarkWord><Cut><To bravo><Paste><Undo><Undo>",
           "<To xeb><Flip>",
           "<To xab><MarkDown><Cut><To delta><Home><Paste>",
           "<To xab><Home><MarkDown><Cut><To kilo><Paste>",
           "<To xib><NewPgh><Join>",
           "<To xeb><Case>",
           "<To xeb><DelWord><Undo>",
           "<To xeb><By other>",
           "<To xib><Join><Undo>",
           "<To xab><Join><To xab><DelWord>new ",
           "<To xab><MarkDown><Cut><To alpha><Home><Paste>",
           "<To xeb><MarkWord><Copy><DelWord><To bravo><Paste>",
           "<To xeb><MarkWord><Cut><To bravo><Paste><To xeb><Around>",
           "<To xeb><MarkWord><Cut><Talk><To bravo><Paste>",
           "<To xeb><MarkWord><Cut><To bravo><Paste><To xeb><DelWord><Talk><Undo>",
           // The same word has been deleted elsewhere before.
           "<To bravo><By other><To xeb><By bravo>",
           "<To xeb><By other><To bravo><By xeb>",
           // No number reaches over a sidebar's border.
           "<Say five><Off><Say oscar><On><Say hundred><Say papa><To oscar><Global twenty>",
           "<Off><Say oscar><Say {.}><On><To november><End><Left> new more ",
           "<To xac><MarkWord><MarkWord><Off>new ",
           // He goes on typing at the words of a global.
           "<To xub><Global {Q}new{,}words>more ",
           "<To echo><Global {^}new><Off><DelWord>more ",
           // Words on the record, while it's off.
           "<Off><To alpha><Del><Undo>",
           "<Off><To bravo><MarkWord><Cut><To charlie><Paste>",
           "<Off><To bravo><MarkWord><Cut><To lima><Paste>",
           "<Off><To bravo><MarkWord><Copy><To lima><Paste>",
           "<To india><NewPgh><Join><Off><To india><MarkWord><Copy><To juliet><Paste>",
           "<Off><To bravo><Flip>",
           "<Off><To bravo><By other>",
           "<Off><To bravo><DelWord>other ",
           "<Off><To bravo><DelWord><Undo>",
           "<Off><To bravo><Case>",
           "<Off><To bravo><Global smyth><To smyth><Global john smith>",
           "<Off><To bravo><NewPgh><Join>",
           "<Off><To bravo><MarkWord><Cut><To lima><Paste><On><To bravo><By other>",
           "<Off><To delta><MarkDown><Cut><To kilo><Home><Paste>",
           "<Off><To bravo>new <On><To charlie>more ",
           "<Off><To echo><MarkWord><MarkWord><MarkWord>new words ",
           "<Off><To golf><MarkWord><Cut><To delta><DelWord><MarkWord><MarkWord>new words ",
           "<Off><To india>more <To hotel><MarkWord><MarkWord>new ",
           // Whoever comes back to a place replaces no more of what he has cut out there.
           "<To golf><Home><MarkDown><Cut><To alpha><Paste><To xab>(new) ",
           "<To golf><Home><MarkDown><Cut><To xab><Paste><To xab><DelWord>new ",
           // Behind an undone edit somebody types words of his own.
           "<Off><To bravo><MarkWord><Cut><To xac><Paste><Undo><To xac>(new) ",
           "<To xab><MarkWord><Cut><To echo><Paste><Undo><To echo>new ",
           // The mark of a hidden question is left at the end of an answer.
           "<To delta><End><MarkDown><Cut><To xob><Paste><Undo>",
           // The label of whoever spoke off the record, without his words.
           "<To xab><Home><MarkWord><Copy><To kilo><Home><Paste>new ",
           "<To echo><End><MarkWord><Cut><To kilo><Paste>new ",
           // The same when all of these have been deleted.
           "<To xob><DelWord><DelWord><DelWord><Del><Home><MarkDown><Copy><To "
           "kilo><Home><Paste>new ",
           "<To xob><DelWord><DelWord><DelWord><Del><Home><MarkDown><Cut><To "
           "kilo><Home><Paste>new ",
       }) {
    EXPECT_EQ(PressAs(true, keys), PressAs(false, keys)) << keys;
  }
}

/// However somebody deletes a word and types another one, and whenever output is switched
/// meanwhile.
TEST(OffAirGuest, AWordIsForWhoeverHadTheOneThatItReplaces) {
  for (const unsigned seed : RandomSeeds(40)) {
    std::mt19937 random(seed);
    const auto pick = [&random](std::initializer_list<const char*> keys) {
      return std::string(keys.begin()[random() % keys.size()]);
    };
    bool is_on = true;
    const auto and_switch = [&](const std::string& key) {
      if (random() % 3 > 0) return key;
      is_on = !is_on;
      return key + (is_on ? "<On>" : "<Off>");
    };
    const std::string word = pick({"alpha", "bravo", "delta", "echo", "xab", "xeb", "xob", "xub",
                                   "hotel", "india", "kilo", "lima", "papa", "xid"});
    const bool is_hidden = word.front() == 'x';
    std::string keys = is_hidden ? "<Off><Say oscar><Say xid><On>" : "<Say oscar><Say papa>";
    keys += and_switch("") + "<To " + word + ">";
    const bool is_last = word == "papa" || word == "xid";
    const auto way = random() % (is_last ? 2 : 4);
    if (way == 0) {
      keys += and_switch("<DelWord>");
    } else if (way == 1) {
      keys += and_switch("<MarkWord>");
    } else {
      if (way == 2) keys += "<WordRight>";
      for (std::size_t i = 0; i <= word.size(); ++i)
        keys += and_switch(way == 2 ? "<Bksp>" : "<Del>");
    }
    if (is_last && way == 0) {
      // The reporter goes on meanwhile.
      const std::string said =
          pick({"", "<Say sierra>", "<Say {.}>", "<Say {.}><Say {A}><Say hall>"});
      if (!said.empty()) keys += and_switch(said);
      if (said.ends_with("sierra>")) keys += "<To sierra>";
      if (said.starts_with("<Say {.}>")) keys += "<To november><End><Left> ";
    }
    const bool is_correction = !is_on && !is_hidden;
    for (const char* const key : {"n", "e", "w", " "}) keys += and_switch(key);
    if (is_correction) {  // of a word that terminals keep
      FollowedDesk desk(true, kOutAnsi);
      desk.Press(keys);
      desk.Look();
      const std::string shown = ToLowerCase(ReadTerminal(desk.GetReceived()));
      EXPECT_THAT(shown, testing::HasSubstr(word)) << seed << ": " << keys;
      EXPECT_THAT(shown, testing::Not(testing::HasSubstr("new"))) << seed << ": " << keys;
    }
    const bool is_more_on = is_on;
    keys += "more " + and_switch("");
    const Picture own = PressAs(false, keys);
    EXPECT_EQ(PressAs(true, keys), own) << seed << ": " << keys;
    std::vector<std::string> words = FindWordsOnAir(own.transcript);
    EXPECT_EQ(std::ranges::count(words, "new"), !is_hidden) << seed << ": " << keys << '\n' << own;
    if (!is_hidden) {
      EXPECT_EQ(std::ranges::count(words, "more"), is_more_on) << seed << ": " << keys << '\n'
                                                               << own;
    }
    words.emplace_back("last");
    EXPECT_EQ(FindWordsOnAir(own.viewer), words) << seed << ": " << keys << '\n' << own;
  }
}

TEST(OffAirGuest, KeepsWhatHeTypesInASidebarOffTheRecordThoughItComesLate) {
  FollowedDesk desk(true);
  desk.Press("<Off><Say xid>");
  desk.PressJustBefore("On", "<Bottom> he lied");
  const Picture picture = desk.Look();
  EXPECT_THAT(FindWordsOnAir(picture.transcript), testing::Not(testing::Contains("lied")));
  EXPECT_THAT(FindWordsOnAir(picture.viewer), testing::Not(testing::Contains("lied")));
}

/// Whoever takes no corrections gets words that a guest has put above while they were held back.
TEST(OffAirGuest, LosesNoHeldWordThatHeMoves) {
  for (const char* const keys : {"<To mike><Home><To lima><MarkWord><Cut><To alpha><Paste>",
                                 "<To lima><MarkWord><Cut><To xub><Paste>"}) {
    FollowedDesk desk(true, kOutAnsi, 6);
    desk.Press(keys);
    desk.Look();
    const std::string shown = ToLowerCase(desk.GetReceived());
    for (const char* const word : {" kilo", " lima", " mike", " november"}) {
      const std::size_t first = shown.find(word);
      EXPECT_NE(first, shown.npos) << keys << word << '\n' << shown;
      EXPECT_EQ(shown.find(word, first + 1), shown.npos) << keys << word << '\n' << shown;
    }
  }
}

/// Terminals have the old word, whatever the reporter has written behind it since.
TEST(OffAirGuest, GivesNobodyBothWordsOfAGlobal) {
  FollowedDesk desk(true, kOutAnsi, 1);
  desk.PressJustBefore("Say oscar", "<To november><Global zulu>");
  EXPECT_EQ(desk.Look().transcript.at(6), "Zulu oscar");
  EXPECT_THAT(ToLowerCase(desk.GetReceived()), testing::HasSubstr("november oscar"));
  EXPECT_THAT(ToLowerCase(desk.GetReceived()), testing::Not(testing::HasSubstr("zulu")));
}

TEST(OffAirGuest, LosesNoHeldWordThatHeDefines) {
  FollowedDesk desk(true, kOutAnsi, 6);
  desk.Press("<To mike><Global {Q}new words>");
  desk.Look();
  EXPECT_THAT(ToLowerCase(desk.GetReceived()), testing::HasSubstr("new words"));
}

/// The next word stands where he has mended one that is gone.
TEST(OffAirGuest, LosesNoWordThatIsSaidWhereHeHasDeletedAll) {
  FollowedDesk desk(true, kOutAnsi);
  desk.Press("<Say {A}><Say papa><Say quebec><To quebec><DelWord><Bksp><To papa><DelWord>");
  desk.Press("<Say romeo><Say sierra><Wait>");
  desk.Look();
  EXPECT_THAT(ToLowerCase(desk.GetReceived()), testing::ContainsRegex("romeo sierra"));
}

/// Viewers have a word that he puts behind one that is held back, though they had it before.
TEST(OffAirGuest, ShowsAWordBehindHeldOnes) {
  for (const char* const keys : {"<To papa><Flip>", "<To papa><MarkWord><Cut><To romeo><Paste>"}) {
    FollowedDesk desk(true, kOutLaw, 2);
    desk.Press("<Say {.}><Say {A}><Say papa><Say quebec><Say romeo><Wait>");
    desk.Press(keys);
    desk.Press("<Say sierra><Wait>");
    const Picture picture = desk.Look();
    std::vector<std::string> words = FindWordsOnAir(picture.transcript);
    words.emplace_back("last");
    EXPECT_EQ(FindWordsOnAir(picture.viewer), words) << keys << '\n' << picture;
  }
}

/// Not even the mark tells of him that closes what is left of his words.
TEST(OffAirGuest, LeavesWhoeverWasOnlyHeardOffTheRecordUnnamed) {
  FollowedDesk desk(true);
  desk.Press("<Say {A}><Say papa><Say {.}><Off><Say {S:MR. LEE}><Say quebec><Wait>");
  desk.Press("<To quebec><DelWord><On><Say {Q}><Say romeo><Wait>");
  const Picture picture = desk.Look();
  EXPECT_THAT(picture.viewer, testing::Not(testing::Contains(testing::HasSubstr("LEE"))))
      << picture;
  EXPECT_THAT(picture.viewer, testing::Contains(testing::HasSubstr("Romeo")));
}

/// The line of a speaker who was begun off the record is gone by then.
TEST(OffAirGuest, BringsTheLastWordBackUnderItsSpeaker) {
  for (const bool is_guest : {false, true}) {
    for (const std::string before : {"", "<Wait>"}) {
      for (const std::string after : {"", "<Wait>"}) {
        FollowedDesk desk(is_guest);
        desk.Press("<Say {.}><Off><Say {S:MR. LEE}><Say oscar><On><Say papa><Wait>");
        desk.Press("<To papa><MarkWord><Cut>" + before + "<Paste>" + after + "<Say quebec>");
        const Picture picture = desk.Look();
        EXPECT_THAT(
            picture.viewer,
            testing::IsSupersetOf({"     Q    November.", "               MR. LEE:  papa quebec."}))
            << is_guest << before << after;
      }
    }
  }
}

TEST(OffAirGuest, CorrectsAnAnswerWhileTheNextQuestionBegins) {
  for (const char* const keys : {"<Say {A}><Say papa><To papa><DelWord><Say {Q}><Say romeo>new",
                                 "<Say {A}><Say papa><Say {Q}><To papa><DelWord><Say romeo>new"}) {
    FollowedDesk desk(true);
    desk.Press(keys);
    EXPECT_THAT(desk.Look().transcript, testing::IsSupersetOf({"New.", "Romeo"})) << keys;
  }
}

}  // namespace
}  // namespace quorvex
