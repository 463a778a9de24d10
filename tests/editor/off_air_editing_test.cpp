// Whatever somebody types, deletes, pastes or moves while output is off, viewers get none of it
// but the words that take the places of theirs. What is typed while output is on reaches them.

#include <algorithm>
#include <random>
#include <ranges>
#include <set>

#include <gmock/gmock.h>

#include "command_ids.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/editing/text_edit.h"
#include "document/files/saving.h"
#include "document/model/word_moves.h"
#include "editor/blocks/block_files.h"
#include "editor/blocks/clipboard_block.h"
#include "editor/blocks/inserted_transcript.h"
#include "editor/dictionary/define_global.h"
#include "editor/dictionary/marked_entry.h"
#include "editor/edit_commands.h"
#include "editor/edit_session.h"
#include "editor/keyboard.h"
#include "editor/typing/replacing.h"
#include "interchange/transcripts/imported_transcript.h"
#include "realtime/output_fixture.h"
#include "realtime/viewer_screen.h"
#include "support/random_runs.h"
#include "translation/globals/global_task.h"
#include "translation/road.h"

namespace quorvex {
namespace {

std::vector<std::string> FindWords(std::string_view text) {
  std::vector<std::string> words(1);
  for (const char letter : ToLowerCase(text)) {
    if (IsLetter(static_cast<unsigned char>(letter))) {
      words.back() += letter;
    } else if (!words.back().empty()) {
      words.emplace_back();
    }
  }
  if (words.back().empty()) words.pop_back();
  return words;
}

class OffAirEditing : public testing::Test {
 protected:
  OffAirEditing() {
    road.host.live_outputs = &outputs;
    outputs.host().open_modem = [this](const OutputSettings&) {
      return std::make_unique<TestLink>(receiver);
    };
    outputs.CreateOutput({.output_type = kOutLaw, .connection_type = kFirstModem});
    road.user.settings.edit.insert_mode = true;
    road.user.settings.translation.word_buffer = 0;
  }
  ~OffAirEditing() override {
    if (road.session()) road.End();
  }

  /// Begins with two questions and two answers that viewers have, and the cursor at the first word.
  void Begin() {
    edit.reset();
    if (road.session()) road.End();
    road.StartAgain();
    receiver->Take();
    screen = {};
    clipboard = {};
    road.clock.SetTimeOfDay(9, 0);
    road.WriteEntries({"{Q}", "alpha", "bravo", "charlie", "{.}", "delta", "echo", "{A}", "foot",
                       "golf", "hotel", "{Q}", "india", "juliet", "{A}", "kilo", "lima", "{.}"});
    edit.emplace(road.document(), EditSession::NoWindow(), road.user);
    edit->cursor.MoveToDocumentStart();
    edit->cursor.SkipToTextChar();
  }
  void Switch(bool on) { road.session()->SetSendingOutput(on); }

  void Press(std::string_view keys) {
    PressKeys(*edit, keys, [this](std::string_view name) { return PressOwnKey(name); });
  }
  bool PressOwnKey(std::string_view name) {
    const auto keep = [this](const ClipboardBlock& block) {
      clipboard = block;
      return true;
    };
    if (name == "Copy") {
      if (!edit->block.IsEmpty()) CopyBlock(*edit, keep);
    } else if (name == "Cut") {
      if (!edit->block.IsEmpty()) CutBlock(*edit, keep);
    } else if (name == "Paste") {
      PasteBlock(*edit, clipboard);
    } else if (name.starts_with("By ")) {
      // As find and replace, spelling and automatic corrections do it.
      edit->Change([&] {
        if (!IsOnWord(edit->cursor)) return;
        CDocHandle at(edit->cursor);
        ReplaceChars(at, static_cast<int>(GetWordAt(at).size()), StdStringToWString(name.substr(3)),
                     kTypedText);
      });
    } else if (name == "Rest") {
      road.Wait(12s);
    } else if (name == "Redact" || name == "Plain") {
      CDocHandle end(edit->cursor);
      MoveWord(end, true);
      name == "Redact" ? RedactText(edit->cursor, end)
                       : RemoveRunCodes(edit->cursor, end, kTypeCode);
    } else {
      return false;
    }
    return true;
  }

  std::vector<std::string> ReadWords() const {
    std::string text;
    for (const std::string& paragraph : road.Paragraphs()) text += paragraph + '\n';
    return FindWords(text);
  }
  /// All that a viewer shows when the job is over.
  std::vector<std::string> ReadViewer() {
    Switch(true);
    road.WriteEntries({"{Q}", "last", "{.}"});
    road.Wait(20s);
    outputs.Pump();
    edit.reset();
    road.End();
    outputs.Pump();
    screen.Take(receiver->Take());
    std::string text;
    for (const std::string& line : screen.Text()) text += line + '\n';
    return FindWords(text);
  }

  Road road{"STKPWHR = {Q}"};
  std::shared_ptr<TestReceiver> receiver = std::make_shared<TestReceiver>();
  RealtimeOutputs outputs{road.user};
  std::optional<EditSession> edit;
  ClipboardBlock clipboard;
  ViewerScreen screen;
};

/// Typed words begin with "x".
TEST_F(OffAirEditing, OnlyWordsThatReplaceOthersReachViewers) {
  struct Case {
    std::string keys;
    std::vector<std::string> shown;
  };
  for (const auto& [keys, shown] : std::vector<Case>{
           {"xa xb ", {}},
           {"<WordRight>xa <DelWord>", {}},
           {"<DelWord>xa xb ", {"xa"}},
           {"<DelWord>xa (xb) ", {"xa"}},
           {"<DelWord>(xa xb) ", {"xa"}},
           {"<DelWord><DelWord>xa xb xc ", {"xa", "xb"}},
           {"<MarkWord><MarkWord>xa xb xc ", {"xa", "xb"}},
           {"<WordRight><Bksp><Bksp><Bksp><Bksp><Bksp><Bksp>xa xb ", {"xa"}},
           {"<DelWord>xa <WordRight>xb ", {"xa"}},
           {"<DelWord><WordRight>xa ", {}},
           {"<DelWord>xa <WordLeft>xb ", {"xa"}},
           {"<DelWord>xa <WordLeft>(xb) ", {"xa"}},
           // At the start of a sentence.
           {"<End><WordLeft><Left><Bksp><Bksp><Bksp><Bksp><Bksp>xa xb ", {"xa"}},
           {"<DelWord>xa xb <WordLeft><WordLeft><DelWord>", {}},
           {"<DelWord>xa xb <WordLeft><WordLeft><DelWord><WordRight>xc ", {}},
           {"<DelWord>xa <WordLeft><DelWord>xb xc ", {"xb"}},
           {"<DelWord><Undo>xa ", {}},
           // Whoever has worked elsewhere comes back to say something else.
           {"<DelWord><PghDown><DelWord><PghUp>xa ", {}},
           {"<DelWord><PghDown><PghUp>xa ", {"xa"}},
           // So does whoever comes back to it later, but not to a word that he has begun.
           {"<DelWord><DelWord><Rest>xa xb ", {}},
           {"<DelWord>xa<Rest>b xc ", {"xab"}},
           // Sentences and paragraphs.
           {"<WordRight><WordRight><WordRight><Return><Left>xa xb ", {}},
           {"<WordRight><WordRight><WordRight><NewPgh><PghUp><End> xa xb ", {}},
           {"<Return><PghUp>xa xb ", {}},
           {"<End> xa xb", {}},
           {"<End>--xa xb", {}},
           {"<PghDown><Join>xa xb ", {}},
           // Blocks.
           {"xa xb xc <WordLeft><WordLeft><WordLeft><MarkWord><MarkWord><MarkWord><Cut><DelWord>"
            "<Paste>",
            {}},
           {"xa xb <Home><MarkWord><Copy><Top><Paste><PghDown><Paste>", {}},
           {"<Home><MarkWord><Cut><Paste>xa xb ", {}},
           {"<MarkWord><Cut>xa <Paste>", {}},
           {"<By xa xb>", {"xa"}},
           {"<Redact><Plain><WordRight>xa ", {}},
           // Words that change places.
           {"xa <WordLeft><Flip>", {}},
           {"<WordRight>xa <WordLeft><WordLeft><Flip>", {}},
           {"<Flip>", {}},
       }) {
    Begin();
    Switch(false);
    Press(keys);
    std::vector<std::string> leaked;
    std::ranges::copy_if(ReadViewer(), std::back_inserter(leaked),
                         [](const std::string& word) { return word.starts_with('x'); });
    EXPECT_EQ(leaked, shown) << keys << testing::PrintToString(road.Paragraphs());
  }
}

/// People go on where somebody has deleted all that was said. Later he types a remark there.
TEST_F(OffAirEditing, WhatIsSaidNextReplacesADeletedQuestion) {
  for (const bool is_question : {true, false}) {
    Begin();
    road.WriteEntries({"{Q}", "mike", "november"});
    Press("<Bottom><Mark><WordLeft><WordLeft><Del>");
    if (is_question) road.WriteEntries({"{Q}"});
    road.WriteEntries({"oscar", "papa", "{?}", "{A}", "quebec", "{.}"});
    Switch(false);
    while (GetWordAt(edit->cursor) != u"Oscar") edit->cursor.MoveChars(-1);
    Press("xa ");
    EXPECT_THAT(road.Paragraphs(), testing::Contains(testing::HasSubstr("Xa Oscar papa?")));
    const std::vector<std::string> shown = ReadViewer();
    EXPECT_THAT(shown, testing::Not(testing::Contains("xa"))) << is_question;
    EXPECT_THAT(shown, testing::IsSupersetOf({"oscar", "papa"}));
  }
}

/// Live text ends without a blank, so what is inserted behind it would otherwise be hidden with the
/// last word.
TEST_F(OffAirEditing, WhatIsPastedBehindAHiddenWordIsAWordOfItsOwn) {
  Begin();
  Switch(false);
  road.WriteEntries({"secret"});
  road.Wait(3s);
  Switch(true);
  Press("<Top><WordRight><MarkWord><Copy><Bottom><Paste>");
  const std::vector<std::string> shown = ReadViewer();
  EXPECT_EQ(std::ranges::count(shown, "bravo"), 2) << testing::PrintToString(road.Paragraphs());
  EXPECT_EQ(std::ranges::count(shown, "secret"), 0);
}

bool WasTypedOff(const std::string& word) { return word.find('x') != word.npos; }

/// Not even the label of a paragraph that viewers don't have.
TEST_F(OffAirEditing, CorrectionsOffTheRecordShowNoLabel) {
  for (const std::string keys :
       {"<Right>x", "<By other>", "<DelWord>other ", "other ", "<DelWord><Undo>",
        "<MarkWord><Cut><Undo>", "<Q><Undo>", "<NewPgh><Undo>", "<Join><Undo>", "<Question>",
        "<Dash>", "<End><Bksp>!", "<DelEndPgh>other words", "<Home><MarkWord><Copy><Paste>--"}) {
    SCOPED_TRACE(keys);
    Begin();
    Switch(false);
    road.WriteEntries({"{Q}", "secret", "{A}", "hidden", "{.}"});
    Switch(true);
    road.WriteEntries({"{Q}", "mike", "{A}", "november", "{.}"});
    edit->cursor.MoveToDocumentStart();
    for (const char16_t* const word : {u"Secret", u"Hidden"}) {
      while (GetWordAt(edit->cursor) != word) ASSERT_TRUE(edit->cursor.MoveChars(1));
      edit->cursor.SkipToTextChar();
      Press(keys);
    }
    const std::vector<std::string> shown = ReadViewer();
    EXPECT_EQ(std::ranges::count(shown, "q"), 4) << testing::PrintToString(shown);
    EXPECT_EQ(std::ranges::count(shown, "a"), 3) << testing::PrintToString(shown);
  }
}

/// What somebody types among the rest of a sidebar, on the record, names nobody who has spoken
/// there.
TEST_F(OffAirEditing, NothingBesideHiddenWordsNamesTheirSpeaker) {
  for (const std::string keys :
       {"<NewPgh><PghUp><NewPgh>--", "<NewPgh><PghUp><NewPgh>9<Undo>", "<Mark><Bottom><Del>",
        "<PghUp><MarkWord><Cut><MarkWord><Cut><MarkWord><Cut><MarkWord><Cut>7.",
        "<End><Mark><PghDown><PghDown><End><Left><Del>"}) {
    Begin();
    Switch(false);
    road.WriteEntries({"{S:MR. ZIZZ}", "secret", "{.}", "{S:MR. ZIZZ}", "hidden", "{.}"});
    Switch(true);
    road.WriteEntries({"{Q}", "mike", "{.}"});
    while (GetWordAt(edit->cursor) != u"Secret") ASSERT_TRUE(edit->cursor.MoveChars(1));
    edit->cursor.SkipToTextChar();
    Press(keys);
    EXPECT_THAT(ReadViewer(), testing::Not(testing::Contains("zizz")))
        << keys << testing::PrintToString(road.Paragraphs());
  }
}

TEST_F(OffAirEditing, AMendedSidebarSendsNothingWhileNobodySpeaks) {
  Begin();
  Switch(false);
  road.WriteEntries({"{Q}", "mike", "november"});
  Press("<Bottom><WordLeft>xray ");
  Switch(true);
  const auto rest = [this] {
    for (int i = 0; i < 15; ++i) {
      road.Wait(1s);
      outputs.Pump();
    }
  };
  rest();
  receiver->Take();
  rest();
  EXPECT_EQ(receiver->received, "");
}

/// Viewers read what is left as if nothing had stood there.
TEST_F(OffAirEditing, ADashThatIsFlippedOverASidebarGivesNothingAway) {
  for (const std::string before : {"{--}", "oscar"}) {
    Begin();
    road.WriteEntries({"{Q}", "mike", before});
    Switch(false);
    road.WriteEntries({"secret"});
    Switch(true);
    road.WriteEntries({"november"});
    Press("<Bottom><WordLeft><WordLeft><WordLeft><Flip>");
    EXPECT_THAT(road.Paragraphs().back(), testing::HasSubstr("Mike secret "));
    ReadViewer();
    EXPECT_THAT(screen.Text(),
                testing::Contains(testing::HasSubstr(before == "oscar" ? "Mike oscar november"
                                                                       : "Mike -- november")));
  }
}

TEST_F(OffAirEditing, ViewersKeepWordsThatAreMovedOffTheRecord) {
  Begin();
  Switch(false);
  Press("<MarkWord><MarkWord><Cut><PghDown><WordRight><Paste>");
  const std::vector<std::string> shown = ReadViewer();
  EXPECT_EQ(shown, ReadWords());
  EXPECT_THAT(shown, testing::Contains("alpha"));
}

/// Also where a stroke has written no word for a while.
TEST_F(OffAirEditing, ViewersKeepWordsThatAGlobalChangesOffTheRecord) {
  for (const std::string text : {"{,}", "{S:MS. ROE}", "xa xb"}) {
    Begin();
    Press("<WordRight>");
    ASSERT_TRUE(MarkForGlobal(*edit));
    DixEntry entry = GetBlockAsDictEntry(*edit);
    Switch(false);
    for (const std::string& now : {text, std::string("bravo")}) {
      entry.text = now;
      RunGlobalTask(road.document(), StenoGlobal(entry));
      road.Wait(1s);
    }
    const std::vector<std::string> shown = ReadViewer();
    EXPECT_EQ(shown, ReadWords()) << text;
  }
}

/// The paragraph that it begins ends in a sidebar, whose mark changes with it.
TEST_F(OffAirEditing, ViewersKeepAWordBehindAGlobalThatIsTakenBackOffTheRecord) {
  Begin();
  road.WriteEntries({"{A}", "mike", "oscar"});
  Switch(false);
  road.WriteEntries({"secret", "{A}"});
  road.Wait(5s);
  Press("<Bottom><PghUp>");
  ASSERT_TRUE(MarkForGlobal(*edit));
  EntryDefinition how{.entry = GetBlockAsDictEntry(*edit)};
  ASSERT_EQ(how.entry.text, "Mike");
  how.entry.text = "{Q}xa xb";
  DefineGlobal(*edit, how, {.main_dictionary = &road.dictionary()});
  road.Wait(5s);
  Unglobal(*edit, 0);
  EXPECT_THAT(ReadViewer(), testing::IsSupersetOf({"mike", "oscar"}));
}

/// Output is switched right before the strokes that are defined later.
TEST_F(OffAirEditing, WhatAGlobalBeginsBesideASidebarIsForWhoeverReadAlong) {
  for (const std::string text : {"{A}xa, xb", "{S:MS. ROE}xa", "{S:MS. ROE}"}) {
    for (const bool is_private : {false, true}) {
      Begin();
      road.WriteEntries({"{N}"});
      Switch(is_private);
      road.WriteEntries({"zab"});
      Switch(!is_private);
      road.Write("SKWRO");
      road.WriteEntries({"zeb", "{.}"});
      road.Wait(3s);
      const DixEntry entry{.key = EncodeStenoText(kStandardLayout, "SKWRO"), .text = text};
      RunGlobalTask(road.document(), StenoGlobal(entry));
      const std::vector<std::string> all = ReadWords(), shown = ReadViewer();
      for (const std::string word : {"roe", "xa", "xb", "zeb"}) {
        const auto due = is_private ? 0 : std::ranges::count(all, word);
        EXPECT_EQ(std::ranges::count(shown, word), due) << word << " of " << text << is_private;
      }
    }
  }
}

/// Output is switched right before a stroke and right behind it, at times for this viewer alone. It
/// makes no difference whether its entry was there from the start or came by a global, nor whether
/// it was never there or Unglobal has taken it back.
TEST_F(OffAirEditing, ViewersGetWhatAGlobalWritesAsIfItHadBeenWrittenLive) {
  const DixEntry misstroke{.key = EncodeStenoText(kStandardLayout, "SKWRO")};
  enum Way { kLive, kGlobal, kUntranslated, kUnglobal };
  for (const unsigned kind : std::views::iota(0U, 8U)) {
    const bool is_private = kind & 1, follows_sentence = kind & 2, is_alone = kind & 4;
    const auto write = [&](Way way, const std::string& text) {
      const auto turn = [&](bool on) {
        is_alone ? road.session()->SwitchOutput(outputs[0], on) : Switch(on);
      };
      Begin();
      road.WriteEntries({"{A}", "zab", follows_sentence ? "{.}" : "zeb"});
      turn(!is_private);
      way == kLive ? road.WriteEntries({text}) : road.Write("SKWRO");
      turn(is_private);
      road.WriteEntries({"zib"});
      road.Wait(3s);
      if (way == kGlobal || way == kUnglobal) {
        DixEntry entry = misstroke;
        entry.text = text;
        DefineGlobal(*edit, {.entry = entry, .all = true}, {.outputs = &outputs});
      }
      if (way == kUnglobal) Unglobal(*edit, 0);
      turn(true);
      return ReadViewer();
    };
    const std::vector<std::string> untranslated = write(kUntranslated, {});
    for (const std::string text :
         {"xa xb{.}", "{^}xa{,}xb", "{Q}xa", "{S:MS. ROE}xa{.}", "xa xb{N}"}) {
      EXPECT_EQ(write(kGlobal, text), write(kLive, text)) << text << ' ' << kind;
      EXPECT_EQ(write(kUnglobal, text), untranslated) << text << ' ' << kind;
    }
  }
}

/// The same for whole days: strokes are defined several times, and some of that is taken back.
TEST_F(OffAirEditing, ViewersHaveWhatTheyWouldHaveHadHoweverOftenAStrokeWasDefined) {
  const std::vector<std::string> texts = {"xa", "xa xb{.}",    "{^}xa", "{Q}xa", "{A}",
                                          "",   "{S:MS. ROE}", "",      "{A}",   "twenty"};
  const std::vector<std::string> others = {"{A}", "{.}", "five", "hundred", "dollars"};
  const std::vector<std::string> outlines = {"SKWRO", "SKWRE", "SKWRU"};
  // In 1270100 Unglobal takes a number over a sidebar apart. In the next, "{A}" between others like
  // it becomes a word, and in the last, the stroke of a word begins its paragraph.
  for (const unsigned seed : KnownAndRandomSeeds({95000146, 1270100, 49, 73000131}, 20)) {
    std::mt19937 random(seed);
    const auto pick = [&](const auto& all) { return all[random() % all.size()]; };
    std::vector<std::string> day;  // with "/" for each time that output is switched
    const auto say = [&](const std::string& entry) {
      if (random() % 2 == 0) day.emplace_back("/");
      day.push_back(entry);
    };
    for (const std::string& outline : outlines) {
      for (const char* const word : {"zab", "zeb"}) {
        say(random() % 2 == 0 ? pick(others) : word + outline.substr(4));
        if (word[1] == 'a') say(outline);
      }
    }
    // Unglobal follows where there is no text. A stroke that belongs to a number has no global of
    // its own.
    std::vector<std::pair<std::string, std::string>> globals;
    std::set<std::string> numbers;
    for (int i = 0; i < 6; ++i) {
      const std::string &steno = outlines[i / 2], text = pick(texts);
      globals.emplace_back(steno, numbers.contains(steno) ? "" : text);
      if (text == "twenty") numbers.insert(steno);
    }
    std::vector<std::pair<std::string, std::string>> defined;
    for (const auto& global : globals) {
      if (!global.second.empty()) {
        defined.push_back(global);
      } else if (!defined.empty()) {
        defined.pop_back();
      }
    }
    std::map<std::string, std::string> entries;
    for (const auto& [steno, text] : defined) entries[steno] = text;
    std::string log;
    const auto write = [&](bool is_live) {
      for (const std::string& steno : outlines) {
        road.dictionary().DeleteEntry({.key = EncodeStenoText(kStandardLayout, steno)});
      }
      Begin();
      log.clear();
      bool is_on = true;
      for (const std::string& step : day) {
        log += ' ' + step;
        if (step == "/") {
          Switch(is_on = !is_on);
        } else if (std::ranges::find(outlines, step) == outlines.end()) {
          road.WriteEntries({step});
        } else if (is_live && entries.contains(step)) {
          road.WriteEntries({entries[step]});
        } else {
          road.Write(step);
        }
      }
      road.Wait(3s);
      for (const auto& [steno, text] : globals) {
        log += ' ' + steno + '=' + text;
        if (is_live) continue;
        if (text.empty()) {
          Unglobal(*edit, static_cast<int>(ListGlobals(road.document()).size()) - 1);
        } else {
          const DixEntry entry{.key = EncodeStenoText(kStandardLayout, steno), .text = text};
          DefineGlobal(*edit, {.entry = entry, .all = true},
                       {.dictionary = road.dictionary().GetPathName(), .outputs = &outputs});
        }
      }
      road.Wait(3s);
      std::vector<std::string> shown = ReadViewer();
      // Whoever is named right before a sidebar may be named alone or not at all.
      const auto is_name = [](const std::string& word) {
        return word == "by" || word == "ms" || word == "roe";
      };
      const auto is_label = [&](const std::string& word) {
        return word == "q" || word == "a" || is_name(word);
      };
      for (std::size_t i = shown.size() - 1; i > 0; --i) {
        if (is_label(shown[i - 1]) && is_label(shown[i])) shown.erase(shown.begin() + i - 1);
      }
      std::erase_if(shown, is_name);
      return shown;
    };
    const std::vector<std::string> live = write(true);
    EXPECT_EQ(write(false), live) << seed << log;
  }
}

/// Output is switched right before an ending and right behind it. A global or new notes make a word
/// of it, or the other way round: viewers get what they would have got live.
TEST_F(OffAirEditing, ViewersGetWhatAnEndingBecomesAsIfItHadAlwaysBeenThat) {
  const std::string steno = EncodeStenoText(kStandardLayout, "SKWRO");
  enum Way { kLive, kGlobal, kNotes };
  for (const bool is_private : {false, true}) {
    const auto write = [&](Way way, const std::string& was, const std::string& is) {
      const auto turn = [&](bool on) {  // what is private is so for this viewer alone
        is_private ? road.session()->SwitchOutput(outputs[0], on) : Switch(on);
      };
      road.Define("SKWRO = " + (way == kLive ? is : was));
      Begin();
      turn(is_private);
      road.WriteEntries({"{A}", "zab", "zeb"});
      turn(!is_private);
      road.Write("SKWRO");
      turn(is_private);
      road.WriteEntries({"zib"});
      road.Wait(3s);
      turn(true);
      road.Define("SKWRO = " + is);
      if (way == kGlobal) RunGlobalTask(road.document(), StenoGlobal({.key = steno, .text = is}));
      if (way == kNotes) {
        edit.reset();
        road.Retranslate();
        road.Begin();
      }
      return ReadViewer();
    };
    for (const auto& [was, is] :
         {std::pair("{^}xa", "xa"), {"xa", "{^}xa"}, {"{^}xa", "{.}{Q}xa"}, {"xa", "{^}xa xb"}}) {
      const std::vector<std::string> live = write(kLive, was, is);
      for (const Way way : {kGlobal, kNotes}) {
        EXPECT_EQ(write(way, was, is), live) << was << ' ' << is << ' ' << is_private << way;
      }
      EXPECT_EQ(std::ranges::count(live, "xb"),
                !is_private && std::string_view(is).ends_with("xb"));
    }
  }
}

/// Somebody has deleted the private word, and a global then joins its stroke to the one before.
TEST_F(OffAirEditing, ViewersGetNothingThatAGlobalMakesOfADeletedWord) {
  road.Define("KAT = zab\nTKOG = zeb");
  Begin();
  road.Write("KAT");
  Switch(false);
  road.Write("TKOG");
  Switch(true);
  road.WriteEntries({"zib"});
  road.Wait(3s);
  while (GetWordAt(edit->cursor) != u"zeb") ASSERT_TRUE(edit->cursor.MoveChars(1));
  Press("<DelWord>");
  RunGlobalTask(road.document(),
                StenoGlobal({.key = EncodeStenoText(kStandardLayout, "KAT/TKOG"), .text = "xa"}));
  EXPECT_THAT(ReadWords(), testing::Contains("xa"));
  EXPECT_THAT(ReadViewer(), testing::Not(testing::Contains("xa")));
}

TEST_F(OffAirEditing, ViewersGetAllWordsOfAGlobalBeforeATypedMark) {
  Begin();
  road.Write("SKWRO");
  road.WriteEntries({"{Q}", "so"});
  Switch(false);
  road.WriteEntries({"{A}", "xa"});
  road.Wait(3s);
  while (GetWordAt(edit->cursor) != u"SKWRO") ASSERT_TRUE(edit->cursor.MoveChars(1));
  edit->cursor.MoveChars(5);
  Press(",");
  DefineGlobal(*edit,
               {.entry = {.key = EncodeStenoText(kStandardLayout, "SKWRO"), .text = "zab zeb zib"},
                .all = true},
               {.outputs = &outputs});
  EXPECT_THAT(ReadViewer(), testing::IsSupersetOf({"zab", "zeb", "zib"}));
}

TEST_F(OffAirEditing, AViewerThatWasOffAloneGetsNothingThatIsPasted) {
  for (const std::string keys : {"<MarkWord><Cut><Paste>", "<MarkWord><Cut><PghUp><Paste>",
                                 "<MarkWord><Copy><Top><Paste>"}) {
    Begin();
    road.session()->SwitchOutput(outputs[0], false);
    road.WriteEntries({"{Q}", "mike", "xa", "november", "{.}"});
    road.Wait(3s);
    while (GetWordAt(edit->cursor) != u"xa") ASSERT_TRUE(edit->cursor.MoveChars(1));
    Press(keys);
    road.session()->SwitchOutput(outputs[0], true);
    EXPECT_THAT(ReadViewer(), testing::Not(testing::Contains("xa"))) << keys;
  }
}

/// What was said off the record in one job stays off when it comes into another one.
TEST_F(OffAirEditing, ASidebarOfAnotherJobStaysOffTheRecord) {
  ClipboardBlock copied;
  const auto keep = [&copied](const ClipboardBlock& block) {
    copied = block;
    return true;
  };
  for (const bool is_next_day : {false, true}) {
    for (const std::string way : {"read", "paste", "append"}) {
      SCOPED_TRACE(way + (is_next_day ? " on the next day" : ""));
      road.StartAgain();
      road.document().SetPath(road.folder / "other.qvx");
      road.WriteEntries({"{Q}", "alpha", "{.}"});
      Switch(false);
      road.WriteEntries({"{A}", "xa", "{.}", "{Q}", "xb", "{.}"});
      Switch(true);
      road.WriteEntries({"{A}", "yankee", "{.}"});
      road.End();
      outputs.Pump();
      ASSERT_TRUE(road.document().Get<Saving>().Finish(false));
      if (is_next_day) {
        road.clock.Advance(24h);
        road.OpenAgain();
      }
      std::filesystem::path file = road.document().GetPath();
      {
        EditSession other(road.document(), EditSession::NoWindow(), road.user);
        CDocHandle end(road.document());
        end.MoveToDocumentEnd();
        other.cursor.MoveToDocumentStart();
        other.block.Set(other.cursor, end);
        if (way == "append") {
          file = road.folder / "part.qvx";
          std::filesystem::remove(file);
          const auto part = road.registry.transcripts.Open(file);
          ASSERT_TRUE(WriteBlock(other, file, false));
        }
        CopyBlock(other, keep);
      }
      road.Exchange(nullptr);

      Begin();
      way == "paste" ? PasteBlock(*edit, copied) : ReadBlock(*edit, file);
      EXPECT_THAT(ReadWords(), testing::IsSupersetOf({"xa", "xb", "yankee"}));
      const std::vector<std::string> shown = ReadViewer();
      EXPECT_THAT(shown, testing::Contains("kilo"));
      EXPECT_THAT(shown, testing::Not(testing::Contains(testing::AnyOf("xa", "xb"))));
    }
  }
}

/// Nobody is saying it now. Texts of the program's own are kept to be put into live ones.
TEST_F(OffAirEditing, AnImportedTranscriptGoesOutToNobodyAndABlockDoes) {
  for (const bool is_at_end : {false, true}) {
    Begin();
    if (is_at_end) edit->cursor.MoveToDocumentEnd();
    ImportedTranscript imported(road.document().header());
    for (const std::u16string_view text : {u"xa.", u"xb."}) {
      imported.BeginParagraph(1);
      imported.AddText(text);
    }
    InsertTranscript(*edit, nullptr, [&imported](CDocHandle& at, const InsertOptions& options) {
      imported.InsertAt(at, options);
      return false;
    });
    road.WriteEntries({"mike", "{.}"});
    road.SaveBlock("PART", {"So stipulated.", "Yankee."});
    edit->cursor.MoveToDocumentStart();
    ReadBlock(*edit, road.user.ResolveFolder("INCLUDE", "PART.qvx"));
    EXPECT_THAT(ReadWords(), testing::IsSupersetOf({"xa", "xb"}));
    const std::vector<std::string> shown = ReadViewer();
    EXPECT_THAT(shown, testing::IsSupersetOf({"kilo", "mike", "stipulated", "yankee"}));
    EXPECT_THAT(shown, testing::Not(testing::Contains(testing::AnyOf("xa", "xb"))));
  }
}

/// At lunch nothing is translated. Viewers get what has changed when the job goes on.
TEST_F(OffAirEditing, ViewersShowAMovedParagraphAtItsNewPlace) {
  for (const bool is_at_lunch : {false, true}) {
    constexpr const char* kFifth = "<PghDown><PghDown><PghDown><PghDown>";
    for (const auto& [from, to] :
         {std::pair(kFifth, "<Top>"), {kFifth, "<PghUp>"}, {"", "<PghDown>"}, {"", kFifth}}) {
      SCOPED_TRACE(std::string(from) + " to " + to + (is_at_lunch ? " at lunch" : ""));
      bool is_quiet = false;
      Begin();
      // Longer than a line.
      road.WriteEntries({"{Q}", "mike", "november", "oscar", "papa", "quebec", "romeo", "sierra",
                         "tango", "uniform", "victor", "whiskey", "{A}", "yankee", "{.}"});
      road.Wait(20s);
      if (is_at_lunch) road.End();
      outputs.Pump();
      Press(std::string(from) + "<Home><Mark><PghDown><Left><Cut>");
      Press(to);
      Press("<Paste>");
      if (is_at_lunch) road.Begin();
      for (const char* const correction : {"", "<Top>y", "<Top><PghDown><PghDown>y", ""}) {
        Press(correction);
        for (int i = 0; i < 5; ++i) {
          road.Wait(10s);
          outputs.Pump();
        }
        const std::string received = receiver->Take();
        screen.Take(received);
        std::string text;
        for (const std::string& line : screen.Text()) text += line + '\n';
        EXPECT_EQ(FindWords(text), ReadWords()) << correction << '\n' << text;
        is_quiet = received.empty();
      }
      EXPECT_TRUE(is_quiet);
    }
  }
}

/// Makes up what somebody does. Words that are typed while output is off begin with "x", others
/// with "y".
class RandomKeys {
 public:
  explicit RandomKeys(std::mt19937& random) : random_(random) {}

  std::string Next(bool is_on) {
    typed.clear();
    switch (random_() % 8) {
      case 0:
      case 1:
      case 2:
        return Pick({"<WordRight>", "<WordLeft>", "<PghDown>", "<PghUp>", "<End>", "<Home>",
                     "<Left>", "<Top>", "<WordRight><WordRight><WordRight>"});
      case 3:
        return Pick({"<DelWord>", "<Bksp>", "<Del>", "<Bksp><Bksp><Bksp><Bksp>", "<DelEndPgh>"});
      case 4:
        return Pick({"<MarkWord>", "<MarkWord><MarkWord>"}) +
               Pick({"<Copy><Left>", "<Cut>", "<Cut><Paste>", "<Del>"});
      case 5:
        if (random_() % 3 == 0) return "<Home><By " + Type(is_on) + ">";
        return Pick({"<MarkWord>", "<MarkWord><MarkWord>"}) + Type(is_on);
      case 6:
        return Pick({"", "", " ", "--"}) + Type(is_on);
      default:
        return Pick({"<Flip>", "<Return>", "<Join>", "<Undo>", "<Undo><Undo>", "<Case>", "<Paste>",
                     "<NewPgh>", "<Period>"});
    }
  }

  std::vector<std::string> typed;  ///< the words in the last keys

 private:
  std::string Pick(std::initializer_list<const char*> keys) {
    return keys.begin()[random_() % keys.size()];
  }
  std::string Type(bool is_on) {
    std::string keys;
    for (auto count = 1 + random_() % 3; count > 0; --count) {
      const int number = next_++;
      typed.push_back({is_on ? 'y' : 'x', static_cast<char>('b' + number % 8),
                       static_cast<char>('k' + number / 8 % 8)});
      keys += Pick({"", "("}) + typed.back() + Pick({" ", " ", ", ", ") ", "."});
    }
    return keys;
  }

  std::mt19937& random_;
  int next_ = 0;
};

TEST_F(OffAirEditing, ViewersGetNoMoreWordsThanTheyHaveLost) {
  for (const unsigned seed : RandomSeeds(40)) {
    if (HasFailure()) break;
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    Begin();
    RandomKeys keys(random);
    std::string log = std::to_string(seed);
    std::set<std::string> had;            // by viewers
    std::set<std::string> made;           // of such words and others, while output was on
    std::set<std::string> gone;           // at least for a while: pasted words are new ones
    std::set<std::string> may_be_hidden;  // for they replace hidden words or stand among them
    bool has_moved = false;
    bool has_lost_hidden = false;
    bool is_on = random() % 4 == 0;
    Switch(is_on);
    std::vector<std::string> words = ReadWords();
    had.insert(words.begin(), words.end());
    for (int step = 0; step < 12; ++step) {
      if (random() % 8 == 0) {
        Switch(is_on = !is_on);
        has_lost_hidden = false;
        log += is_on ? " ON" : " OFF";
      }
      const std::string next = keys.Next(is_on);
      log += ' ' + next;
      has_moved |= next.find("<C") != next.npos;
      Press(next);
      const std::vector<std::string> now = ReadWords();
      const auto is_hidden = [&](const std::string& word) {
        return WasTypedOff(word) || may_be_hidden.contains(word);
      };
      for (const std::string& word : words) {
        has_lost_hidden |= is_hidden(word) && std::ranges::find(now, word) == now.end();
      }
      // A word may stand there twice, pasted, and lose one of its places.
      for (const std::string& word : words) {
        const bool is_gone = std::ranges::count(now, word) < std::ranges::count(words, word);
        if (is_gone && (had.contains(word) || made.contains(word))) gone.insert(word);
      }
      std::ranges::copy_if(now, std::inserter(made, made.end()), [&](const std::string& word) {
        return is_on && !WasTypedOff(word) && std::ranges::find(words, word) == words.end();
      });
      words = now;
      if (is_on) had.insert(keys.typed.begin(), keys.typed.end());
      const auto is_other = [&](const std::string& word) {
        return word.size() > 1 && std::ranges::find(keys.typed, word) == keys.typed.end();
      };
      for (const std::string& word : keys.typed) {
        const auto at = std::ranges::find(now, word);
        const auto behind = std::find_if(at, now.end(), is_other);
        const auto before = std::find_if(std::reverse_iterator(at), now.rend(), is_other);
        const bool is_among_hidden =
            behind != now.end() && before != now.rend() && is_hidden(*behind) && is_hidden(*before);
        if (is_among_hidden || has_lost_hidden) may_be_hidden.insert(word);
      }
    }
    const std::vector<std::string> shown = ReadViewer();
    words = ReadWords();
    const auto lost = std::ranges::count_if(gone, [&](const std::string& word) {
      return has_moved || std::ranges::find(words, word) == words.end();
    });
    log += '\n' + testing::PrintToString(road.Paragraphs()) + '\n' + testing::PrintToString(shown);
    EXPECT_LE(std::ranges::count_if(shown, WasTypedOff), lost) << log;
    if (has_moved) continue;
    for (const std::string& word : words) {
      if (!had.contains(word) || may_be_hidden.contains(word)) continue;
      // Two words stick together when only a bracket between them is hidden.
      EXPECT_THAT(shown, testing::Contains(testing::HasSubstr(word))) << log;
    }
  }
}

bool IsAlnum(char c) { return std::isalnum(static_cast<unsigned char>(c)) != 0; }

/// A viewer's line, or a paragraph, without its label.
std::string WithoutLabel(std::string line) {
  line.erase(0, line.find_first_not_of(" \""));
  for (const std::string_view label : {"Q", "A", "MR. ZIZZ:", "MS. ZAZZ:", "BY MR. ZIZZ:"}) {
    if ((line + ' ').starts_with(std::string(label) + ' ')) return line.substr(label.size());
  }
  return line;
}

/// Every command there is, in and around a sidebar, while output is on, off and at lunch. The words
/// of the sidebar have a "z", and so has the name of who speaks there.
TEST_F(OffAirEditing, NoCommandGivesASidebarAway) {
  const std::set<int> others{cmd::kRetransmitText, cmd::kSendRedi, cmd::kDocumentUtilities,
                             cmd::kTextType, cmd::kReverseTranslation};
  std::vector<int> commands;
  for (const EditCommand& command : GetEditCommands()) {
    if (!others.contains(command.id)) commands.push_back(command.id);
  }
  for (const unsigned seed : RandomSeeds(60)) {
    if (HasFailure()) break;
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    Begin();
    Switch(false);
    road.WriteEntries({"{S:MR. ZIZZ}", "zab", "zeb", "{.}", "zib", "{.}", "{S:MS. ZAZZ}", "zob",
                       "{.}", "{S:MR. ZIZZ}", "zub", "zac", "{.}"});
    Switch(true);
    road.WriteEntries({"{Q}", "mike", "november", "{A}", "oscar", "papa", "{.}"});
    const std::vector<std::string> all = ReadWords();
    std::set<std::string> spoken(all.begin(), all.end());
    std::erase_if(spoken, [](const std::string& word) {
      return word.size() < 3 || word.find('z') != word.npos;
    });
    while (GetWordAt(edit->cursor) != u"Zab") edit->cursor.MoveChars(1);
    std::string log = std::to_string(seed);
    bool is_on = true;
    // Live text then goes on behind the name, or he asks the next question.
    bool has_reached_end = false;
    const auto check = [&] {
      for (const std::string& paragraph : road.Paragraphs()) {
        has_reached_end |= paragraph.starts_with("BY ");
      }
      has_reached_end |= road.Paragraphs().back().find('Z') != std::string::npos;
      outputs.Pump();
      screen.Take(receiver->Take());
      for (const std::string& line : screen.Text()) {
        const std::string text = WithoutLabel(line);
        EXPECT_EQ(text.find_first_of("zZ"), text.npos) << line << log;
        const bool is_bare = std::ranges::none_of(text, IsAlnum);
        EXPECT_FALSE(is_bare && !has_reached_end && line.find('Z') != line.npos) << line << log;
      }
    };
    for (int step = 0; step < 12 && !HasFailure(); ++step) {
      const auto choice = random() % 12;
      if (choice == 0 && road.session()) {
        Switch(is_on = !is_on);
        log += is_on ? " ON" : " OFF";
      } else if (choice == 1) {
        log += " LUNCH";
        if (road.session()) {
          road.End();
        } else {
          road.clock.Advance(30min);
          road.Begin();
          Switch(is_on);
        }
      } else if (choice < 4) {
        const std::string keys = choice == 2 ? "<MarkWord><Cut>" : "<Paste>";
        log += keys;
        Press(keys);
        if (choice == 3) clipboard = {};  // it is moved, not copied
      } else {
        const int command = commands[random() % commands.size()];
        log += ' ' + std::to_string(command);
        RunEditCommand(*edit, command);
      }
      // Somebody has made one word of a hidden one, or of a new one, and of another.
      for (const std::string& paragraph : road.Paragraphs()) {
        std::string word;
        for (const char letter : ToLowerCase(paragraph) + ' ') {
          if (IsAlnum(letter)) {
            word += letter;
          } else if (const std::string whole = std::exchange(word, {});
                     whole.find_first_of("z0123456789") != whole.npos) {
            std::erase_if(spoken, [&](const auto& part) { return whole.find(part) != whole.npos; });
          }
        }
      }
      if (road.session()) road.Wait(15s);
      check();
    }
    if (!road.session()) road.Begin();
    const std::string shown = JoinStrings(ReadViewer(), ' ');
    check();
    for (const std::string& word : ReadWords()) {
      EXPECT_TRUE(!spoken.contains(word) || shown.find(word) != shown.npos) << word << log;
    }
    if (HasFailure()) {
      ADD_FAILURE() << testing::PrintToString(road.Paragraphs()) << '\n'
                    << testing::PrintToString(screen.Text());
    }
  }
}

}  // namespace
}  // namespace quorvex
