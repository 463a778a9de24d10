#include "document/model/speakers.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <functional>
#include <map>
#include <optional>
#include <random>
#include <ranges>
#include <set>
#include <utility>

#include <gtest/gtest.h>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/editing/letter_case.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/files/saving.h"
#include "document/job/job_dictionaries.h"
#include "document/job/source_entries.h"
#include "document/model/entry_names.h"
#include "document/model/former_speakers.h"
#include "document/model/name_places.h"
#include "document/model/names_in_labels.h"
#include "document/model/paragraph_label.h"
#include "document/model/stroke_order.h"
#include "document/model/word_moves.h"
#include "document/notes/begun_paragraphs.h"
#include "document/pages/header_text.h"
#include "editor/blocks/block_copy.h"
#include "editor/blocks/text_block.h"
#include "editor/dictionary/define_global.h"
#include "editor/edit_undo.h"
#include "editor/find/find_commands.h"
#include "editor/keyboard.h"
#include "editor/paragraph_styles.h"
#include "editor/speakers/renaming.h"
#include "editor/speakers/seating.h"
#include "editor/speakers/speaker_slots.h"
#include "editor/table_steps.h"
#include "editor/typing/deleting.h"
#include "editor/typing/typed_text.h"
#include "realtime/output_fixture.h"
#include "realtime/viewer_screen.h"
#include "string_ids/editor.h"
#include "support/random_runs.h"
#include "translation/globals/global_task.h"
#include "translation/receiver.h"
#include "translation/road.h"
#include "translation/session/begun_before.h"

namespace quorvex {
namespace {

SpeakerList Three() {
  return {{.current = "ANN", .hotkey = "1"},
          {.current = "BOB", .hotkey = "12"},
          {.current = "CY", .hotkey = "3"}};
}

std::string Shown(const SpeakerList& list) {
  std::string text;
  for (const SpeakerEntry& speaker : list) text += speaker.hotkey + ':' + speaker.current + ' ';
  return text;
}

void Label(Keyboard& keyboard, std::initializer_list<const char*> names) {
  CDocHandle at(keyboard.document());
  for (const char* name : names) {
    ApplyFormat(at, kSpeakerFormat);
    SetSpeakerLabel(at, name);
    at.StepParagraph(true);
  }
}

std::string Labels(const CEngDoc& document) {
  std::string text;
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    text += WStringToStdString(document.GetPghLabel(at->GetLabel())) + '/';
  }
  return text;
}

TEST(SpeakerSlots, NamesMoveAndShortcutsStay) {
  SpeakerList list = Three();
  InsertSpeaker(list, 2, {.current = "DI", .hotkey = "4"});
  EXPECT_EQ(Shown(list), "1:ANN 12:BOB 3:DI 4:CY ");
  DeleteSpeaker(list, 0);
  EXPECT_EQ(Shown(list), "1:BOB 12:DI 3:CY 4: ");
  InsertSpeaker(list, 1, {.current = "ED", .hotkey = "9"});
  EXPECT_EQ(Shown(list), "1:BOB 12:ED 3:DI 4:CY ");
  EXPECT_FALSE(SwapSpeakers(list, 0, -1));
  EXPECT_TRUE(SwapSpeakers(list, 0, 1));
  DeleteSpeaker(list, 3);
  EXPECT_EQ(Shown(list), "1:ED 12:BOB 3:DI ");
}

TEST(SpeakerSlots, MicrophonesKeepTheirChannels) {
  SpeakerList list = {{.current = "ANN", .hotkey = "1"},
                      {.current = "MICROPHONE", .hotkey = "#1"},
                      {.current = "BOB", .hotkey = "2"}};
  InsertSpeaker(list, 0, {.current = "CY"});
  EXPECT_EQ(Shown(list), "1:CY #1:MICROPHONE 2:ANN :BOB ");
  DeleteSpeaker(list, 0);
  EXPECT_EQ(Shown(list), "1:ANN #1:MICROPHONE 2:BOB : ");
  SwapSpeakers(list, 1, 2);
  EXPECT_EQ(Shown(list), "1:ANN 2:BOB #1:MICROPHONE : ");
}

TEST(SpeakerSlots, TypingFindsShortcutsThenNamesThenRoom) {
  struct {
    const char* typed;
    int slot;
    bool picks_at_once;
  } cases[] = {{"", 0, false}, {"1", 0, false},  {"12", 1, true},
               {"3", 2, true}, {"bo", 1, false}, {"ZED", 3, false}};
  for (const auto& c : cases) {
    const SpeakerMatch match = MatchSpeaker(Three(), c.typed);
    EXPECT_EQ(match.slot, c.slot) << c.typed;
    EXPECT_EQ(match.by_shortcut && !match.has_longer, c.picks_at_once) << c.typed;
  }
  EXPECT_EQ(MatchSpeaker({{.current = "MR. BERGE"}, {.current = "MR. BERG"}}, "mr. berg").slot, 1);
}

TEST(SpeakerSlots, LabelsKeepLettersThatTheListLacks) {
  constexpr std::u16string_view kName = u"MR. DVO\u0158AK";
  Desk desk;
  Keyboard keyboard("o|ne");
  CDocHandle at(keyboard.document());
  ApplyFormat(at, kSpeakerFormat);
  SetSpeakerLabel(at, kName);
  const SpeakerList& list = keyboard.document().header().speakers;
  ASSERT_EQ(FindSpeakerOfLabel(list, kName), 0);
  EXPECT_EQ(WithNamesOfLabels(keyboard.document(), list[0].current), kName);
  // The speaker list stores both names with the same letters.
  SetSpeakerLabel(at, u"MR. DVO\u0141AK");
  EXPECT_EQ(WithNamesOfLabels(keyboard.document(), list[0].current), u"MR. DVO?AK");
}

TEST(Renaming, TakesWholeNamesOnce) {
  struct {
    std::u16string_view from, to, label, renamed;
  } cases[] = {{u"MR. LEE", u"MS. KIM", u"BY MR. LEE:", u"BY MS. KIM:"},
               {u"MR. LEE", u"MS. KIM", u"Q  (By Mr. Lee) ", u"Q  (By Ms. Kim) "},
               {u"MR. LEE", u"MS. KIM", u"MR. LEEDS", u"MR. LEEDS"},
               {u"MR. LEE", u"MS. KIM", u"MR. LEE JONES", u"MR. LEE JONES"},
               {u"MR. LEE", u"MS. KIM", u"MR. LEEDS FOR MR. LEE", u"MR. LEEDS FOR MS. KIM"},
               {u"Lee", u"Mr. Lee", u"Lee", u"Mr. Lee"},
               // The list of speakers lacks two letters of this name.
               {u"MS. ?O?", u"MR. LEE", u"BY MS. \u0141O\u015A:", u"BY MR. LEE:"},
               {u"MS. ?O?", u"MR. LEE", u"Q  (By Ms. \u0141o\u015B) ", u"Q  (By Mr. Lee) "},
               {u"MS. ?O?", u"MR. LEE", u"BY MS. POE:", u"BY MS. POE:"}};
  for (const auto& c : cases) EXPECT_EQ(RenameInLabel(c.label, c.from, c.to), c.renamed);
}

TEST(Renaming, KnowsOthersWhoseNamesHoldTheOldOne) {
  struct {
    std::u16string_view label, renamed;
  } cases[] = {{u"MR. LEE", u"MS. KIM"},
               {u"MR. LEE (CONTINUING):", u"MS. KIM (CONTINUING):"},
               {u"MR. LEE (KENT)", u"MR. LEE (KENT)"},
               {u"Q  (By Mr. Lee, Jr.) ", u"Q  (By Mr. Lee, Jr.) "},
               {u"MR. LEE, JR., FOR MR. LEE", u"MR. LEE, JR., FOR MS. KIM"},
               {u"DR. AND MR. LEE", u"DR. AND MR. LEE"}};
  Keyboard keyboard("one");
  for (const auto* const name :
       {u"MR. LEE", u"MR. LEE (KENT)", u"MR. LEE, JR.", u"DR. AND MR. LEE"}) {
    UpdateSpeaker(keyboard.document(), {}, name);
  }
  for (const auto& c : cases) {
    EXPECT_EQ(RenameInLabel(keyboard.document().header(), c.label, u"MR. LEE", u"MS. KIM"),
              c.renamed);
  }
}

TEST(Renaming, ReachesTheLastParagraphAndIsUndone) {
  Desk desk;
  Keyboard keyboard("one\ntw|o\nthree\nfour");
  Label(keyboard, {"LEE", "LEE", "LEEDS", "LEE"});
  const SpeakerRenaming renaming("LEE", "KIM");
  keyboard.edit.Change([&] { renaming.RenameFrom(keyboard.edit.cursor); });
  EXPECT_EQ(Labels(keyboard.document()), "LEE/KIM/LEEDS/KIM/");
  keyboard.edit.Undo();
  EXPECT_EQ(Labels(keyboard.document()), "LEE/LEE/LEEDS/LEE/");
  keyboard.edit.Change([&] {
    renaming.RenameForward({keyboard.document(), keyboard.document().GetLastParagraph(), 0});
  });
  EXPECT_EQ(Labels(keyboard.document()), "LEE/LEE/LEEDS/KIM/");
  keyboard.edit.Undo();

  keyboard.Mark("one", "two");
  renaming.CorrectLabels(keyboard.edit.block.start(), keyboard.edit.block.end());
  EXPECT_EQ(Labels(keyboard.document()), "KIM/KIM/LEEDS/LEE/");
  renaming.RenameAll(keyboard.document());
  EXPECT_EQ(Labels(keyboard.document()), "KIM/KIM/LEEDS/KIM/");
}

TEST(Renaming, AllIsUndoneWithTheListsNameAndKeepsWhoCameSince) {
  Desk desk;
  Keyboard keyboard("|one\ntwo\nthree");
  CEngDoc& document = keyboard.document();
  Label(keyboard, {"LEE", "KIM", "LEE"});
  document.EditHeader().speakers = {{.current = "KIM"}, {.current = "LEE"}};
  SpeakerRenaming("LEE", "KIM").RenameAll(document);
  EXPECT_EQ(Labels(document), "KIM/KIM/KIM/");
  Label(keyboard, {"ROE"});

  EXPECT_TRUE(keyboard.edit.Undo());
  EXPECT_EQ(Labels(document), "ROE/KIM/LEE/");
  EXPECT_EQ(document.header().speakers[0].current, "KIM");
  EXPECT_EQ(document.header().speakers[1].current, "LEE");
}

TEST(Renaming, WhoIsPickedForTheirOwnParagraphMakesNoStep) {
  Desk desk;
  Keyboard keyboard("^one\ntwo");
  ChangeParagraphStyle(keyboard.edit, kSpeakerFormat, u"LEE");
  const std::string named = Labels(keyboard.document());
  SpeakerRenaming("LEE", "KIM").RenameAll(keyboard.document());
  ChangeParagraphStyle(keyboard.edit, kSpeakerFormat, u"KIM");
  EXPECT_TRUE(keyboard.edit.Undo());
  EXPECT_EQ(Labels(keyboard.document()), named);
}

// A speaker's name -------------------------------------------------------------------------------

/// Translates a job's notes into a new transcript, which replaces the old one.
void TranslateAgain(
    Road& road, TranslationMode mode, const std::function<void()>& prepare = [] {}) {
  road.End();
  const TranscriptHeader header = road.document().header();
  std::filesystem::rename(road.notes_path(), road.folder / "kept.not");
  road.StartAgain();
  std::filesystem::rename(road.folder / "kept.not", road.notes_path());
  TakeSpeakers(road.document(), header);
  prepare();
  road.Begin(mode);
  while (road.session()) road.Wait(std::chrono::seconds(2));
}

bool IsOfSpeaker(const BegunParagraph& paragraph) { return !paragraph.speaker.empty(); }

std::vector<std::string> ListWhoSpoke(const CEngDoc& document) {
  std::vector<std::string> names;
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    if (at->GetFormat() != kSpeakerFormat) continue;
    names.push_back(WStringToStdString(document.GetPghLabel(at->GetLabel())));
  }
  return names;
}

/// A job in which speakers are renamed. The rule: whoever is called by the old name has the new one
/// from then on, whatever his entries say.
class Names {
 public:
  explicit Names(unsigned seed) : random_(seed) {
    road_.user.SetNamedFolder("DIXJOB", road_.folder.path());
    road_.user.settings.translation.fix_misstrokes = false;
    road_.user.settings.translation.make_edit_info = random_() % 2 == 0;
    road_.user.settings.edit.save_speakers = random_() % 4 != 0;
    // A dictionary of the job's own, or one for the whole case
    dictionary_ = Pick({"job", "case"});
    ListDictionary();
    if (random_() % 2 == 0) Define("STH-F", "MR. SMITH");
    if (random_() % 2 == 0) Define("STHAO", "MS. HILL");
    if (random_() % 2 == 0) {
      road_.user.settings.edit.speakers = {{.master = "ATTORNEY 1"}, {.master = "ATTORNEY 2"}};
    }
    Save();
  }

  void Run() {
    for (int i = 0; i < 25; ++i) {
      switch (random_() % 9) {
        case 0:
          Rename();
          break;
        case 8:
          EditList();
          break;
        case 1:
          Do("lunch");
          road_.End();
          Save();
          break;
        case 2:
          Do("crash");
          if (!road_.session()) break;
          saving().Wait();
          road_.Crash();
          road_.OpenAgain();
          road_.Begin();
          break;
        case 3:
          DefineGlobal();
          break;
        default:
          Speak();
      }
      ASSERT_EQ(Written(), spoken_) << story_;
    }
    for (const char* const time : {"translated again", "translated once more"}) {
      TranslateAgain();
      std::vector<std::string> names;
      const std::vector<std::string> written = Written();
      for (std::size_t i = 0; i < outlines_.size(); ++i) {
        const std::string& entry = entry_of_[outlines_[i]];
        names.push_back(shown_there_[i][entry]);
        if (has_namesakes_ && names[i] != shown_[entry] && i < written.size())
          names[i] = written[i];
      }
      ASSERT_EQ(written, has_corrected_ ? spoken_ : names) << story_ << time;
    }
    TranslateWithOtherEntries();
  }

 private:
  /// What the transcript shows for each name in an entry.
  using Shown = std::map<std::string, std::string>;

  std::string Pick(std::initializer_list<const char*> list) {
    return list.begin()[random_() % list.size()];
  }
  void Do(const std::string& what) { story_ += what + "\n"; }

  Saving& saving() const { return road_.document().Get<Saving>(); }
  void Save() const { ASSERT_TRUE(saving().Finish(false)); }
  void ListDictionary() { road_.document().EditHeader().dictionaries = {{1, dictionary_}}; }
  void Define(const std::string& outline, const std::string& name) {
    Do(outline + " = " + name);
    Road::Define(*OpenJobDictionary(road_.document(), 0, kWithoutSearch),
                 outline + " = {S:" + name + "}");
    // The job's name for the same strokes is the general speaker's in this job.
    shown_[name] = shown_[general_.at(outline)] = name;
    for (Shown& shown : shown_there_) shown[name] = shown[general_.at(outline)];
    entry_of_[outline] = name;
  }

  void Speak() {
    const std::string outline = Pick({"STH-F", "STH-P", "STHORT", "STHAO"});
    Do(outline);
    outlines_.push_back(outline);
    spoken_.push_back(shown_[entry_of_[outline]]);
    shown_there_.push_back(shown_);
    road_.Write(outline);
    if (random_() % 3 == 0) Rename();  // while his paragraph is waiting for its first word
    road_.Write("KAT");
    road_.session()->FlushPending();
    if (!has_edited_list_) return;
    // Whom an entry means that nobody in the list has is up to the dictionaries.
    ReadShown();
    shown_there_.back() = shown_;
    spoken_.back() = Written().back();
  }

  /// Does by hand what the window with the list of speakers does.
  void EditList() {
    const SpeakerList before = road_.document().header().speakers;
    if (before.empty() || has_namesakes_ || random_() % 2 == 0) return;
    SpeakerList& speakers = road_.document().EditHeaderKeepingLayout().speakers;
    const int row = static_cast<int>(random_() % before.size());
    const std::string way = Pick({"delete", "clear", "swap", "insert", "replace"});
    const std::string name = Pick({"MR. SMITH", "MR. SMYTHE", "MS. HILL", "MR. JONES", "X"});
    Do(way + " " + std::to_string(row) + " " + before[static_cast<std::size_t>(row)].current +
       (way == "insert" ? " " + name : ""));
    if (way == "delete") DeleteSpeaker(speakers, row);
    if (way == "clear") speakers[static_cast<std::size_t>(row)].current.clear();
    if (way == "swap") SwapSpeakers(speakers, row, 0);
    if (way == "insert") {
      UseNameOfRow(road_.document(), InsertSpeaker(speakers, row, {.current = name}), false);
    }
    if (way == "replace") speakers = road_.user.settings.edit.speakers;
    KeepFormerSpeakers(road_.document(), before);
    has_edited_list_ = true;
    ReadShown();
  }
  void ReadShown() {
    for (auto& [entry, name] : shown_) name = GetShownName(road_.document(), entry);
  }

  void Rename() {
    if (spoken_.empty()) return;
    if (has_edited_list_) ReadShown();
    EditSession edit(road_.document());
    const std::string old_name = spoken_[random_() % spoken_.size()];
    const std::string new_name = Pick({"MR. SMITH", "MR. SMYTHE", "MS. HILL", "MR. JONES", "X"});
    if (old_name == new_name) return;
    // Whom a new one in the list has the name in common with is up to their strokes: see `People`.
    if (has_edited_list_ && std::ranges::count(ListSpeakers(), old_name) > 1) return;
    const auto was_shown = shown_;
    const auto was_shown_there = shown_there_;
    const auto was_spoken = spoken_;
    const SpeakerRenaming renaming(old_name, new_name);
    CDocHandle from(road_.document());
    const std::size_t written = Written().size();
    std::size_t first = written == 0 ? 0 : random_() % written;
    for (std::size_t i = 0; i < first; ++i) from.StepParagraph(true);
    const std::string way =
        written == 0 ? "all" : Pick({"all", "forward", "block", "click", "replace", "list"});
    Do(way + " " + std::to_string(first) + ": " + old_name + " -> " + new_name);
    if (way == "all") {
      renaming.RenameAll(road_.document());
      first = 0;
    } else if (way == "forward") {
      edit.Change([&] { renaming.RenameFrom(from); });
    } else if (way == "block") {
      CDocHandle end(from);
      end.MoveToParagraphEnd();
      edit.block.Set(from, end);
      edit.Change([&] { renaming.CorrectLabels(edit.block.start(), edit.block.end()); });
    } else if (way == "click") {
      edit.PlaceCursor(from);
      edit.cursor.SetBeforeParagraphStart();
      if (first >= written || spoken_[first] != old_name) return;
      ChangeParagraphStyle(edit, kSpeakerFormat, StdStringToWString(new_name));
    } else if (way == "replace") {
      constexpr int kThisOne = 0, kNoOther = 3;
      edit.PlaceCursor(from);
      edit.cursor.SetBeforeParagraphStart();
      if (first >= written || spoken_[first] != old_name) return;
      road_.prompts.Answer(str::kReplaceThisInstance, {kThisOne, kNoOther});
      Search(edit, {.text = StdStringToWString(old_name),
                    .replacement = StdStringToWString(new_name),
                    .place = WordPlace::kWholeWord,
                    .format = kSpeakerFormat});
    } else {
      renaming.RenameWhatFollows(road_.document());
      first = written;
    }
    const bool is_corrected = way == "block" || way == "click" || way == "replace";
    has_corrected_ = has_corrected_ || is_corrected;
    const std::size_t last = is_corrected ? std::min(first + 1, written) : spoken_.size();
    for (std::size_t i = first; i < last; ++i) {
      if (spoken_[i] == old_name) spoken_[i] = new_name;
      Follow(shown_there_[i], old_name, new_name);
    }
    if (!is_corrected) Follow(shown_, old_name, new_name);
    // What changes nothing makes no step.
    const bool has_changed = spoken_ != was_spoken || shown_ != was_shown;
    if (has_changed && way != "list" && random_() % 3 == 0) {
      // A label can't be taken back once live text has changed its paragraph.
      if (!edit.Undo()) return;
      Do("undo");
      shown_ = was_shown;
      shown_there_ = was_shown_there;
      spoken_ = was_spoken;
    }
  }

  static void Follow(Shown& shown, const std::string& old_name, const std::string& new_name) {
    for (auto& [entry, name] : shown) {
      if (name == old_name) name = new_name;
    }
  }

  /// An entry of the job names another speaker than the main dictionary has for the same strokes.
  void DefineGlobal() {
    const std::string outline = Pick({"STH-F", "STH-P"});
    const std::string general = general_.at(outline);
    if (has_edited_list_) ReadShown();
    // The list no longer tells whom an entry meant that is replaced now.
    if (has_edited_list_ && entry_of_[outline] != general) return;
    // Labels that somebody has corrected by hand don't tell which of two is meant.
    if (std::ranges::count(ListSpeakers(), shown_[general]) > 1) return;
    // Entries alone don't tell two people with one name apart before anybody has spoken.
    const bool is_unique = spoken_.empty() || has_edited_list_ || random_() % 2 == 0;
    const std::string name = is_unique
                                 ? "MS. NO" + std::to_string(story_.size())
                                 : Pick({"MR. SMITH", "MR. SMYTHE", "MS. HILL", "MR. JONES", "X"});
    Do("global " + general + " -> " + name);
    has_namesakes_ = has_namesakes_ || IsAnothers(name, {general, entry_of_[outline]});
    DixEntry entry{.key = EncodeStenoText(kStandardLayout, outline), .text = "{S:" + name + "}"};
    road_.prompts.Answer(0, Answer::kYes);
    OfferSpeakerRename(road_.document(), entry, &road_.dictionary());
    const std::string old_name = shown_[general];
    std::ranges::replace(spoken_, old_name, name);
    Follow(shown_, old_name, name);
    for (Shown& shown : shown_there_) Follow(shown, old_name, name);
    Define(outline, name);
  }

  std::vector<std::string> ListSpeakers() const {
    std::vector<std::string> names;
    for (const SpeakerEntry& each : road_.document().header().speakers) {
      names.push_back(each.current);
    }
    return names;
  }
  static bool IsShown(const std::string& name, const Shown& shown) {
    return std::ranges::count(shown | std::views::values, name) > 0;
  }
  bool IsAnothers(const std::string& name, const std::set<std::string>& own_entries) const {
    std::vector<Shown> all = shown_there_;
    all.push_back(shown_);
    return std::ranges::any_of(all, [&](Shown shown) {
      for (const std::string& entry : own_entries) shown.erase(entry);
      return shown.contains(name) || IsShown(name, shown);
    });
  }

  void TranslateAgain() {
    const auto mode = std::array{TranslationMode::kQuickTran, TranslationMode::kTranAndEdit,
                                 TranslationMode::kVirtualRealtime}[random_() % 3];
    Do("mode " + std::to_string(static_cast<int>(mode)));
    // The list alone knows what was renamed, and the text what somebody has corrected.
    if (has_corrected_) road_.KeepParagraphs();
    quorvex::TranslateAgain(road_, mode, [this] { ListDictionary(); });
  }

  /// The dictionaries are those of another day, on which others have spoken.
  void TranslateWithOtherEntries() {
    const std::vector<std::string> written = Written();
    road_.KeepParagraphs(IsOfSpeaker);
    for (const auto& [outline, name] : general_) {
      const std::string other =
          Pick({"MR. SMITH", "MS. HILL", "MR. JONES", "THE COURT", "MR. NEW"});
      Do(outline + " is now " + other);
      road_.Define(outline + " = {S:" + other + "}");
      Road::Define(*OpenJobDictionary(road_.document(), 0, kWithoutSearch),
                   outline + " = {S:" + other + "}");
    }
    quorvex::TranslateAgain(road_, TranslationMode::kQuickTran, [this] { ListDictionary(); });
    ASSERT_EQ(Written(), written) << story_;
  }

  std::vector<std::string> Written() const { return ListWhoSpoke(road_.document()); }

  Road road_{R"(
      STH-F = {S:ATTORNEY 1}
      STH-P = {S:ATTORNEY 2}
      STHORT = {S:THE COURT}
      STHAO = {S:MS. LEE}
      KAT = cat
  )"};
  std::mt19937 random_;
  std::string dictionary_;
  std::string story_;
  const std::map<std::string, std::string> general_ = {{"STH-F", "ATTORNEY 1"},
                                                       {"STH-P", "ATTORNEY 2"},
                                                       {"STHORT", "THE COURT"},
                                                       {"STHAO", "MS. LEE"}};
  std::map<std::string, std::string> entry_of_ = general_;  ///< the name that an outline writes
  Shown shown_ = {{"ATTORNEY 1", "ATTORNEY 1"},
                  {"ATTORNEY 2", "ATTORNEY 2"},
                  {"THE COURT", "THE COURT"},
                  {"MS. LEE", "MS. LEE"}};
  /// Two people had the name of one entry, which can't tell them apart.
  bool has_namesakes_ = false;
  bool has_edited_list_ = false;
  bool has_corrected_ = false;
  std::vector<Shown> shown_there_;  ///< where each outline was written
  std::vector<std::string> outlines_;
  std::vector<std::string> spoken_;  ///< what the labels are to say
};

TEST(SpeakerNames, FollowEveryRenaming) {
  for (const unsigned seed : RandomSeeds(20)) {
    SCOPED_TRACE(seed);
    Names(seed).Run();
    if (testing::Test::HasFatalFailure()) return;
  }
}

/// The words of a job, each of which is said once and so is known again. Some take two strokes.
constexpr std::size_t kWords = 60;
std::string GetWord(std::size_t number) {
  return {'k', static_cast<char>('a' + number / 10), static_cast<char>('a' + number % 10)};
}
std::string GetOutline(std::size_t number) {
  constexpr std::string_view kLeft = "KPWHR";
  constexpr std::string_view kVowels = "AOEU";
  constexpr std::string_view kRight = "RBG";
  const std::string outline{kLeft[number % 5], kVowels[number / 5 % 4], kRight[number / 20]};
  return outline + (number % 4 == 0 ? "/TOL" : "");
}

/// Who says a word, and in which paragraph.
struct SaidWord {
  std::string word;
  std::string who;
  int paragraph = 0;
};

/// The words that strokes have written.
std::vector<SaidWord> ListWords(const CEngDoc& document) {
  std::vector<SaidWord> words;
  int number = 0;
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next(), ++number) {
    if (at->IsPrintCommand()) continue;
    std::string who = WStringToStdString(document.GetPghLabel(at->GetLabel()));
    const bool is_testimony =
        at->GetFormat() >= kQuestionFormat && at->GetFormat() <= kSpeakerContinuation;
    if (!is_testimony) who += document.GetPghFormat(at->GetFormat()).name + ' ';
    for (const std::string& word : SplitString(WStringToStdString(at->GetPlainText()), ' ')) {
      const std::string letters = ToLowerCase(word.substr(0, 3));
      if (letters.starts_with('k')) words.push_back({letters, who, number});
    }
  }
  return words;
}

/// Who says each word that the other transcript has too, and where a paragraph begins between two
/// that are neighbours in both.
std::string Tell(const std::vector<SaidWord>& words, const std::vector<SaidWord>& others) {
  std::string told;
  auto last = others.end();
  for (std::size_t i = 0; i < words.size(); ++i) {
    const auto other = std::ranges::find(others, words[i].word, &SaidWord::word);
    if (other == others.end()) continue;
    const bool are_neighbours =
        i > 0 && last != others.end() && last + 1 == other && words[i - 1].word == last->word;
    if (are_neighbours && words[i - 1].paragraph != words[i].paragraph) told += "| ";
    told += words[i].who + words[i].word + ' ';
    last = other;
  }
  return told;
}

/// Mends something in front of a word, as a scopist would.
void MendSomething(CEngDoc& document, std::mt19937& random, std::string& story) {
  const auto is_testimony = [](const CParagraph* paragraph) {
    return paragraph && !paragraph->IsPrintCommand() && paragraph->GetFormat() >= kQuestionFormat &&
           paragraph->GetFormat() <= kSpeakerFormat && !paragraph->GetPlainText().empty();
  };
  EditSession edit(document);
  CDocHandle at(document);
  for (auto steps = random() % 30; steps > 0; --steps) at.StepParagraph(true);
  if (!is_testimony(&at.GetParagraph())) return;
  if (random() % 2 == 0) {
    at.MoveToParagraphEnd();
    MoveWord(at, false);
  } else {
    at.SetCharIndex(at.GetParagraph().text().SkipCodes(0));
  }
  const auto press = [&](int format, std::optional<std::u16string> speaker = {}) {
    ChangeParagraphStyle(edit, format, speaker);
  };
  const auto type = [&](std::u16string_view text) {
    for (const char16_t letter : text) TypeChar(edit, letter);
  };
  edit.PlaceCursor(at);
  const auto what = random() % 14;
  story += std::to_string(what) + " at \"" +
           WStringToStdString(at.GetParagraph().GetPlainText(at.GetCharIndex())) + "\"\n";
  switch (what) {
    case 0:
      return press(kQuestionFormat);
    case 1:
      return press(kAnswerFormat);
    case 2:
      return press(kSpeakerFormat, u"THE CLERK");
    case 3:
      // The label of the whole paragraph
      edit.cursor.SetBeforeParagraphStart();
      return press(random() % 2 == 0 ? kQuestionFormat : kAnswerFormat);
    case 4:
      if (is_testimony(at.GetParagraph().Previous())) JoinParagraph(edit);
      return;
    case 5:
      if (!is_testimony(at.GetParagraph().Previous())) return;
      JoinParagraph(edit);
      return press(kQuestionFormat);
    case 6:
      // An answer that was missed
      press(kAnswerFormat);
      type(u"Yes.");
      return press(kQuestionFormat);
    case 7:
      return type(u"typed ");
    case 8:
      return DeleteWord(edit);
    case 9:
      // Another word instead
      DeleteWord(edit);
      return type(u"mended ");
    case 10: {
      // The whole paragraph
      CDocHandle start(document, at.GetParagraph());
      if (!at.StepParagraph(true)) return;
      edit.block.Set(start, at);
      return edit.EraseBlock();
    }
    case 11: {
      CDocHandle end(at);
      end.MoveToParagraphEnd();
      return RedactText(at, end);
    }
    case 12:
      // "(Discussion off the record.)"
      if (random() % 2 == 0) edit.cursor.SetBeforeParagraphStart();
      return press(std::array{kParentheticalFormat, kCenteredFormat, kFixedFormat}[random() % 3]);
    default:
      SpeakerRenaming(u"THE COURT", u"THE JUDGE").RenameAll(document);
  }
}

/// A job in which wrong strokes have been mended by hand.
class MendedJob {
 public:
  explicit MendedJob(std::mt19937& random) {
    road.Define("* = {DELETE}");
    for (std::size_t i = 0; i < kWords; ++i) road.Define(GetOutline(i) + " = " + GetWord(i));
    const auto pick = [&random](std::initializer_list<const char*> list) {
      return std::string(list.begin()[random() % list.size()]);
    };
    TranslationSettings& settings = road.user.settings.translation;
    for (bool* const each :
         {&settings.auto_by, &settings.answer_to_witness, &settings.join_same_speaker}) {
      *each = random() % 2 == 0;
    }
    settings.answer_to = "THE WITNESS";
    std::string strokes;
    for (std::size_t i = 0; i < kWords; ++i) {
      strokes +=
          pick({"STKPWHR ", "-FRPBLGTS ", "-FPLT STKPWHR ", "STPH -FRPBLGTS ", "STH-F ", "STH-P ",
                "STHORT ", "STH-F STKPWHR ", "STHORT * STKPWHR ", "STKPWHR TKOG * * -FRPBLGTS "});
      strokes += GetOutline(i) + ' ';
      if (i + 1 < kWords && random() % 3 == 0) strokes += GetOutline(++i) + ' ';
      strokes += pick({"", "", "-FPLT ", "-FRPBLGTS * "});
    }
    std::ranges::replace(strokes, '/', ' ');
    road.Write(strokes);
    road.End();
    story = road.Text() + '\n';
    for (int i = 0; i < 12; ++i) MendSomething(road.document(), random, story);
    story += road.Text() + '\n';
  }

  Road road{R"(
      STKPWHR = {Q}
      -FRPBLGTS = {A}
      -FPLT = {.}
      -FPLT/STKPWHR = {.}{Q}
      STPH/-FRPBLGTS = {?}{A}
      STH-F = {S:MR. FOX}
      STH-P = {S:MS. ROE}
      STHORT = {S:THE COURT}
  )"};
  std::string story;
};

/// The dictionary is that of another day.
TEST(SpeakerNames, KeepWhoAsksAndAnswers) {
  for (const unsigned seed : RandomSeeds(20)) {
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    MendedJob job(random);
    Road& road = job.road;
    const std::vector<SaidWord> words = ListWords(road.document());
    for (int i = 0; i < 2; ++i) {
      road.KeepParagraphs(IsOfSpeaker);
      if (!road.user.settings.translation.auto_by) {
        road.Define("STH-F = {S:MS. ROE}");
        road.Define("STH-P = {S:MR. NEW}");
      }
      TranslateAgain(road, TranslationMode::kQuickTran);
      const std::vector<SaidWord> again = ListWords(road.document());
      EXPECT_EQ(Tell(again, words), Tell(words, again)) << job.story << road.Text();
    }
  }
}

/// Others read along while the notes are played again. Terminals take no corrections.
TEST(SpeakerNames, AreRightForWhoeverReadsAlongAgain) {
  for (const unsigned seed : RandomSeeds(20)) {
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    MendedJob job(random);
    Road& road = job.road;
    road.KeepParagraphs();
    TranslateAgain(road, TranslationMode::kQuickTran);
    const std::string text = road.Text();

    const auto viewer = std::make_shared<TestReceiver>();
    const auto terminal = std::make_shared<TestReceiver>();
    RealtimeOutputs outputs(road.user);
    outputs.host().open_modem = [&](const OutputSettings& output) {
      return std::make_unique<TestLink>(output.output_type == kOutLaw ? viewer : terminal);
    };
    outputs.CreateOutput({.output_type = kOutLaw, .connection_type = kFirstModem});
    outputs.CreateOutput({.output_type = kOutAnsi, .connection_type = kFirstModem});
    road.host.live_outputs = &outputs;
    TranslateAgain(road, TranslationMode::kVirtualRealtime);
    outputs.Pump();
    EXPECT_EQ(road.Text(), text) << job.story;
    const std::string page = JoinStrings(PageOnAir(road.document()), '\n');
    ViewerScreen screen;
    screen.Take(viewer->received);
    EXPECT_EQ(JoinStrings(screen.Text(), '\n'), page) << job.story;
    std::vector<std::string> lines = SplitString(ReadTerminal(terminal->received), '\n');
    for (std::string& line : lines) line.erase(line.find_last_not_of(' ') + 1);
    std::erase(lines, "");
    EXPECT_EQ(JoinStrings(lines, '\n'), page) << job.story;
  }
}

bool BeginsWith(std::string_view word, const CEngDoc& document) {
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    if (ToLowerW(at->GetPlainText()).starts_with(StdStringToWString(word))) return true;
  }
  return false;
}

/// Work that somebody does at a word, wherever that stands.
void WorkAt(std::string_view word, int what, CEngDoc& document) {
  CDocHandle at(document);
  const auto find = [&] {
    return ToLowerW(at.GetParagraph().GetText()).find(StdStringToWString(word));
  };
  while (find() == std::u16string::npos) {
    if (!at.StepParagraph(true)) return;
  }
  EditSession edit(document);
  at.SetCharIndex(static_cast<int>(find()));
  edit.PlaceCursor(at);
  switch (what) {
    case 0:
      return ChangeParagraphStyle(edit, kAnswerFormat);
    case 1:
      return SetParagraphSpeaker(edit, u"MR. NEW");
    case 2:
      return JoinParagraph(edit);
    case 3:
      edit.cursor.MoveChars(static_cast<int>(word.size()));
      return TypeChar(edit, 'x');
    case 5: {
      CDocHandle end(at);
      at.MoveToParagraphStart();
      if (!end.StepParagraph(true)) return;
      edit.block.Set(at, end);
      return edit.EraseBlock();
    }
    default:
      return DeleteWord(edit);
  }
}

/// Who works on a job before a stroke is defined gets the text of a job in which it always was.
/// Among a thousand jobs a few still differ, mostly in the format of a first paragraph that no
/// stroke has begun.
TEST(SpeakerNames, StandBesideThoseThatAGlobalBrings) {
  for (const unsigned seed : KnownAndRandomSeeds({70004}, 40)) {
    std::mt19937 random(seed);
    const auto pick = [&random](std::initializer_list<const char*> list) {
      return std::string(list.begin()[random() % list.size()]);
    };
    std::string dictionary =
        "STKPWHR = {Q}\n-FRPBLGTS = {A}\nSTH-F = {S:MR. FOX}\nSTHORT = {S:THE COURT}\n";
    std::string strokes;
    for (std::size_t i = 1; i < kWords; i += 2) {
      dictionary += GetOutline(i) + " = " + GetWord(i) + '\n';
      strokes += pick({"", "", "STKPWHR ", "-FRPBLGTS ", "STH-F ", "STHORT ", "HREU ", "HREU "}) +
                 GetOutline(i) + ' ';
    }
    const std::string before = pick({"", "", "HREU = hat", "HREU = {Q}", "HREU = {S:MS. LEE}"});
    const std::string entry = pick({"{A}", "{?}{A}", "{S:MS. ROE}", "{.}{S:MS. ROE}"});
    std::vector<std::pair<std::string, int>> work;
    std::vector<SaidWord> said[2];
    std::string story = dictionary + before + " -> " + entry + '\n' + strokes + '\n';
    for (const bool is_known : {false, true}) {
      Road road(dictionary + (is_known ? "HREU = " + entry : before));
      road.Write(strokes);
      road.End();
      for (int i = 0; i < 3 && !is_known; ++i) {
        const std::vector<SaidWord> words = ListWords(road.document());
        auto word = words.begin() + static_cast<int>(random() % words.size());
        // In every second job paragraphs are deleted, too.
        const int what = static_cast<int>(random() % (seed % 2 == 0 ? 5 : 6));
        if (what == 1 || what == 2) {  // the whole paragraph
          while (word != words.begin() && (word - 1)->paragraph == word->paragraph) --word;
        }
        // Who joins steno to what was said before doesn't know that somebody else speaks there.
        // Nor is the same left above where a paragraph has been deleted.
        const bool has_deleted = std::ranges::count(work, 5, &std::pair<std::string, int>::second);
        if (what == 2 &&
            (word == words.begin() || has_deleted || !BeginsWith(word->word, road.document())))
          continue;
        work.emplace_back(word->word, what);
        WorkAt(word->word, what, road.document());
        story += word->word + ' ' + std::to_string(what) + ": " + road.Text() + '\n';
      }
      for (const auto& [word, what] : work) {
        if (is_known) WorkAt(word, what, road.document());
      }
      const DixEntry global{.key = EncodeStenoText(kStandardLayout, "HREU"), .text = entry};
      if (!is_known) RunGlobalTask(road.document(), StenoGlobal(global));
      story += road.Text() + '\n';
      said[is_known] = ListWords(road.document());
    }
    EXPECT_EQ(Tell(said[0], said[1]), Tell(said[1], said[0])) << seed << '\n' << story;
  }
}

/// The strokes of what somebody has deleted there stand before the one that names the speaker.
TEST(SpeakerNames, FollowAGlobalBehindWhatWasDeleted) {
  const struct {
    const char* strokes;
    std::vector<int> deleted;  ///< paragraphs, one after the other
    const char* text;
    const char* entry = "{A}";
  } cases[] = {
      {"STKPWHR KAT -FRPBLGTS KAT HREU TKOG", {1}, "Q Cat? | A Dog"},
      {"STKPWHR KAT -FRPBLGTS KAT KAT HREU TKOG", {1}, "Q Cat? | A Dog"},
      {"STKPWHR KAT STH-F KAT KAT HREU TKOG", {1}, "Q Cat? | A Dog"},
      {"STKPWHR KAT STH-F KAT -FRPBLGTS KAT HREU TKOG", {1, 1}, "Q Cat? | A Dog"},
      {"STKPWHR KAT -FRPBLGTS KAT STH-F KAT -FRPBLGTS KAT HREU TKOG", {3, 2, 1}, "Q Cat? | A Dog"},
      {"-FRPBLGTS KAT KAT HREU TKOG STH-F KAT", {0}, "A Dog. | MR. FOX:  Cat"},
      {"-FRPBLGTS KAT HREU KAT HREU TKOG", {1}, "A Cat. | MS. ROE:  Dog", "{.}{S:MS. ROE}"},
      {"KAT HREU TKOG", {0}, "A Dog"},
      {"KAT KAT HREU TKOG", {0}, "A Dog"},
      {"KAT KAT HREU TKOG", {0}, "MS. ROE:  Dog", "{S:MS. ROE}"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.strokes);
    Road road("STKPWHR = {Q}\n-FRPBLGTS = {A}\nSTH-F = {S:MR. FOX}\nKAT = cat\nTKOG = dog");
    road.Define("HREU = {Q}");
    road.Write(c.strokes);
    road.End();
    EditSession edit(road.document());
    for (const int number : c.deleted) {
      CDocHandle start(road.document());
      for (int i = 0; i < number; ++i) start.StepParagraph(true);
      CDocHandle end(start);
      end.StepParagraph(true);
      edit.block.Set(start, end);
      edit.EraseBlock();
    }
    const std::string outline = EncodeStenoText(kStandardLayout, "HREU");
    RunGlobalTask(road.document(), StenoGlobal({.key = outline, .text = c.entry}));
    EXPECT_EQ(road.Text(), c.text);
  }
}

/// What somebody has made of a paragraph stays; what an entry has made of it is up to the entry.
TEST(SpeakerNames, KeepFormatsThatSomebodyHasChosen) {
  constexpr int kAsWritten = -1;
  struct Case {
    std::string_view entry;
    int chosen;
    std::string_view entry_now;
    int format;
  };
  for (const auto& [entry, chosen, entry_now, format] : std::initializer_list<Case>{
           {"{A}", kParentheticalFormat, "{A}", kParentheticalFormat},
           {"{A}", kFixedFormat, "{Q}", kFixedFormat},
           {"{S:MR. FOX}", kCenteredFormat, "{S:MS. ROE}", kCenteredFormat},
           {"{N}", kCenteredFormat, "{N}", kCenteredFormat},
           {"{F}", kParentheticalFormat, "{F}", kParentheticalFormat},
           {"{P}", kCenteredFormat, "{P}", kCenteredFormat},
           {"{U1}", kParentheticalFormat, "{U1}", kParentheticalFormat},
           {"{A}", kParentheticalFormat, "red", kParentheticalFormat},
           {"{P}", kAsWritten, "{A}", kAnswerFormat},
           {"{PGH:Centered}", kAsWritten, "{P}", kParentheticalFormat},
           {"{N}", kAsWritten, "{C}", kCenteredFormat},
       }) {
    for (const std::string before : {"", "TKOG "}) {
      SCOPED_TRACE(before + std::string(entry) + " " + std::to_string(chosen));
      Road road("KAT = cat\nTKOG = dog");
      road.Define("-FRPBLGTS = " + std::string(entry));
      road.Write(before + "-FRPBLGTS KAT");
      road.End();
      CDocHandle at(road.document(), road.document().GetLastParagraph());
      if (chosen != kAsWritten) {
        EditSession edit(road.document());
        edit.PlaceCursor(at);
        edit.cursor.SetBeforeParagraphStart();
        ChangeParagraphStyle(edit, chosen);
      }
      road.Define("-FRPBLGTS = " + std::string(entry_now));
      for (int i = 0; i < 2; ++i) {
        road.KeepParagraphs();
        TranslateAgain(road, TranslationMode::kQuickTran);
        EXPECT_EQ(road.document().GetLastParagraph().GetFormat(), format) << road.Text();
      }
    }
  }
}

/// An entry may begin several paragraphs, each with a format of its own.
TEST(SpeakerNames, KeepTheFormatOfEachParagraphOfAnEntry) {
  const std::string heading = "{C}EXAMINATION{P}BY MR. FOX:{Q}";
  struct Case {
    std::string entry;
    std::u16string text;
    int chosen;
    std::string entry_now;
    int format;
  };
  for (const auto& [entry, text, chosen, entry_now, format] : std::initializer_list<Case>{
           {heading, u"BY MR. FOX:", kCenteredFormat, heading, kCenteredFormat},
           {heading, u"EXAMINATION", kParentheticalFormat, heading, kParentheticalFormat},
           {heading, u"BY MR. FOX:", kParentheticalFormat, "{P}EXAMINATION{C}BY MR. FOX:{Q}",
            kCenteredFormat},
           {"yes{.}" + heading, u"BY MR. FOX:", kCenteredFormat, heading, kCenteredFormat},
           {"{OWN}", u"EXAMINATION", kParentheticalFormat, "{OWN}", kParentheticalFormat},
           {"{OWN}", u"EXAMINATION", kCenteredFormat, "{P}EXAMINATION", kParentheticalFormat},
       }) {
    SCOPED_TRACE(entry + " " + std::to_string(chosen) + " " + entry_now);
    Road road("KAT = cat\nSTKPWHR = {Q}");
    road.user.SetListText(
        SettingsList::kEntryFormat,
        "{OWN}=" + heading + "\r\n" + road.user.ListText(SettingsList::kEntryFormat));
    road.Define("-FRPBLGTS = " + entry);
    road.Write("STKPWHR KAT -FRPBLGTS KAT");
    road.End();
    const auto find = [&] {
      CParagraph* at = &road.document().GetFirstParagraph();
      while (at && !at->GetPlainText().starts_with(text)) at = at->Next();
      return at;
    };
    ASSERT_NE(find(), nullptr) << road.Text();
    {
      EditSession edit(road.document());
      edit.PlaceCursor(CDocHandle(road.document(), *find()));
      edit.cursor.SetBeforeParagraphStart();
      ChangeParagraphStyle(edit, chosen);
    }
    road.Define("-FRPBLGTS = " + entry_now);
    for (int i = 0; i < 2; ++i) {
      road.KeepParagraphs();
      TranslateAgain(road, TranslationMode::kQuickTran);
      ASSERT_NE(find(), nullptr) << road.Text();
      EXPECT_EQ(find()->GetFormat(), format) << road.Text();
    }
  }
}

/// Whoever begins a paragraph by hand ends the sentence before it, whatever a stroke has put there.
TEST(SpeakerNames, KeepTheMarksOfSentencesThatSomebodyHasEnded) {
  for (const bool is_aside : {false, true}) {
    Road road("KAT = cat\nTKOG = dog\n-RBGS = {,}\nSTKPWHR = {Q}\n-FRPBLGTS = {A}");
    road.Write("STKPWHR KAT -FRPBLGTS KAT -RBGS");
    road.Wait(std::chrono::seconds(5));
    {
      EditSession edit(road.document());
      edit.cursor.MoveToDocumentEnd();
      edit.PlaceCursor(edit.cursor);
      if (is_aside) {
        ChangeParagraphStyle(edit, kParentheticalFormat);
        InsertTextAtCursor(edit, u"(Pause.)");
      }
      ChangeParagraphStyle(edit, kContinuationStyle);
    }
    road.Write("TKOG KAT");
    road.End();
    const std::string text = road.Text();
    EXPECT_NE(text.find("A Cat. | "), text.npos) << text;
    road.KeepParagraphs();
    TranslateAgain(road, TranslationMode::kQuickTran);
    const std::size_t aside = text.find("(Pause.) | ");
    EXPECT_EQ(road.Text(), is_aside ? std::string(text).erase(aside, 11) : text);
  }
}

/// The words under it come back there, though the strokes beside them have later times of day.
TEST(SpeakerNames, KeepAParagraphBegunByHandAroundMidnightAndInTheMorning) {
  for (const auto pause : {std::chrono::hours(0), std::chrono::hours(20)}) {
    for (const bool is_before : {true, false}) {
      Road road("KAT = cat\nTKOG = dog\nSTKPWHR = {Q}\n-FRPBLGTS = {A}");
      road.clock.SetTimeOfDay(pause.count() == 0 ? 23 : 14, 59, 50);
      const auto rest = [&] {
        road.Wait(std::chrono::seconds(15));
        if (pause.count() == 0) return;
        road.End();
        road.clock.Advance(pause);
        road.Begin();
      };
      road.Write("STKPWHR KAT TKOG");
      if (!is_before) rest();
      {
        EditSession edit(road.document());
        edit.cursor.MoveToDocumentEnd();
        edit.PlaceCursor(edit.cursor);
        ChangeParagraphStyle(edit, kAnswerFormat);
      }
      road.Write("TKOG KAT");
      if (is_before) rest();
      road.Write("STKPWHR KAT");
      road.End();
      const std::string text = road.Text();
      road.KeepParagraphs();
      TranslateAgain(road, TranslationMode::kQuickTran);
      EXPECT_EQ(road.Text(), text) << pause.count() << is_before;
    }
  }
}

/// "(Pause.)" was typed while somebody spoke on. It is in no notes, so his sentence is whole again.
TEST(SpeakerNames, SpeakOnWhereAnAsideStood) {
  for (const std::string before : {"STKPWHR KAT", "STKPWHR KAT -FRPBLGTS KAT TKOG"}) {
    for (const std::string behind : {"TKOG KAT", "* TKOG"}) {
      Road road("KAT = cat\nTKOG = dog\nSTKPWHR = {Q}\n-FRPBLGTS = {A}\n* = {DELETE}");
      road.Write(before);
      road.Wait(std::chrono::seconds(5));
      {
        EditSession edit(road.document());
        edit.cursor.MoveToDocumentEnd();
        edit.PlaceCursor(edit.cursor);
        ChangeParagraphStyle(edit, kParentheticalFormat);
        InsertTextAtCursor(edit, u"(Pause.)");
      }
      road.Write(behind);
      road.End();
      EXPECT_NE(road.Text().find("(Pause.) | "), std::string::npos) << road.Text();
      road.KeepParagraphs();
      TranslateAgain(road, TranslationMode::kQuickTran);
      const std::string text = road.Text();
      road.StartAgain();
      std::filesystem::remove(road.notes_path());
      road.earlier_paragraphs = nullptr;
      road.Write(before + " " + behind);
      road.End();
      EXPECT_EQ(text, road.Text());
    }
  }
}

/// A question of which there is only a dash isn't an empty line that somebody has put there.
TEST(SpeakerNames, GoOnBehindADash) {
  Road road("KAT = cat\nTK-RB = {--}\nSTKPWHR = {Q}\nSTPHAO = {S:MR. FOX}{Q}");
  road.user.settings.translation.join_same_speaker = true;
  road.Write("STPHAO TK-RB STKPWHR KAT");
  road.End();
  EXPECT_EQ(road.Text(), "BY MR. FOX: | Q -- | Cat");
  road.KeepParagraphs();
  TranslateAgain(road, TranslationMode::kQuickTran);
  EXPECT_EQ(road.Text(), "BY MR. FOX: | Q -- | Cat");
}

/// Whatever the dictionary has learned since, nobody has worked on the text by hand: it is that of
/// notes without an earlier transcript.
TEST(SpeakerNames, FollowStrokesThatAreDefinedLater) {
  struct Case {
    std::string strokes;
    std::string entry;  ///< for HREU, unless it says for what
    std::string text;
  };
  for (const auto& [strokes, entry, text] : std::initializer_list<Case>{
           {"STHORT KAT HREU TKOG -FPLT", "{S:MS. LEE}", "THE COURT:  Cat. | MS. LEE:  Dog."},
           {"STHORT HREU TKOG", "{S:MS. LEE}", "MS. LEE:  Dog"},
           {"HREU TKOG", "{A}", "A Dog"},
           {"STKPWHR KAT HREU TKOG STKPWHR KAT", "{A}", "Q Cat? | A Dog. | Q Cat"},
           {"STKPWHR KAT HREU TKOG -P KAT STKPWHR KAT", "{A}", "Q Cat? | A Dog. | Cat. | Q Cat"},
           {"STHORT HREU KAT", "{Q}", "BY THE COURT: | Q Cat"},
           {"-FRPBLGTS KAT PRAEUBG TKOG", "", "A Cat. | [Page break] | Dog"},
           {"-FRPBLGTS KAT HREU TKOG", "{PRT:Page break}", "A Cat. | [Page break] | Dog"},
           {"PRAEUBG TKOG", "", " | [Page break] | Dog"},
           // Others end the sentence with the same stroke.
           {"-FRPBLGTS KAT HREU TKOG -FPLT PRAO KAT", "{S:MS. LEE}",
            "A Cat. | MS. LEE:  Dog. | MS. PRUE:  Cat"},
           // Some of its strokes had begun a paragraph themselves.
           {"-FRPBLGTS KAT STHORT STHORT KAT", "STHORT/STHORT = {S:THE COURT}{Q}",
            "A Cat. | BY THE COURT: | Q Cat"},
           {"-FRPBLGTS KAT STHORT -G KAT", "STHORT/-G = dog", "A Cat dog cat"},
           // The court had only been named, which isn't somebody's line above the next one.
           {"-FRPBLGTS KAT STHORT -P KAT", "-P = {S:MS. LEE}", "A Cat. | MS. LEE:  Cat"},
       }) {
    SCOPED_TRACE(strokes + " " + entry);
    Road road(R"(
        KAT = cat
        TKOG = dog
        STKPWHR = {Q}
        -FRPBLGTS = {A}
        STHORT = {S:THE COURT}
        -P = {N}
        -FPLT = {.}
        PRAEUBG = {PRT:Page break}
        PRAO = {.}{S:MS. PRUE}
    )");
    road.Write(strokes);
    road.End();
    const bool has_outline = entry.find(" = ") != entry.npos;
    if (!entry.empty()) road.Define(has_outline ? entry : "HREU = " + entry);
    road.KeepParagraphs();
    TranslateAgain(road, TranslationMode::kQuickTran);
    EXPECT_EQ(road.Text(), text);
  }
}

/// The same for whole days, however a reporter writes her speakers.
TEST(SpeakerNames, FollowWhateverIsDefinedLater) {
  const std::vector<std::string> all = SplitString(
      "cat|dog|do you|red{.}|{^ing}|{A}|{Q}|{?}{A}|{.}{Q}|{P}|{N}|{S:MR. FOX}|{.}{S:MS. PRUE}|"
      "{S:MR. FOX}{Q}|{.}{S:MS. PRUE}{Q}|{S:THE COURT}|{.}{S:THE COURT}|{S:MR. HALE}|{.}|{?}|{,}|"
      "{--}|{P}(Pause.){A}|{C}EXAMINATION{Q}|{PRT:Page break}|twenty|five|{S:MR. LEE}I object{.}",
      '|');
  // In these, a stroke has meant several things in the course of the day.
  // In the last, what was an answer becomes a question.
  const std::vector<unsigned> known{100632,   41000862, 62001174, 62002010, 62002413, 62002866,
                                    71000335, 71000395, 93004953, 93005050, 97400186};
  for (const unsigned seed : KnownAndRandomSeeds(known, 60)) {
    std::mt19937 random(seed);
    Road road;
    TranslationSettings& settings = road.user.settings.translation;
    for (bool* const each : {&settings.auto_by, &settings.join_same_speaker}) {
      *each = random() % 2 == 0;
    }
    const std::vector<std::string> outlines{"KAT",  "TKOG", "-G",    "HREU",  "STHORT", "STH-F",
                                            "PRAO", "RAL",  "STHAO", "-FPLT", "STPH",   "-P"};
    std::string entries;
    for (const std::string& outline : outlines) {
      entries += outline + " = " + all[random() % all.size()] + '\n';
    }
    road.Define("STKPWHR = {Q}\n-FRPBLGTS = {A}\nWORD = word\nSKWR = {DELETE}\n" + entries);
    const auto pick = [&] { return outlines[random() % outlines.size()]; };
    const auto write = [&] {
      std::string strokes;
      for (int i = 0; i < 8; ++i) {
        const unsigned kind = random() % 12;
        strokes += (kind < 2   ? "STKPWHR"
                    : kind < 4 ? "-FRPBLGTS"
                    : kind < 7 ? "WORD"
                    : kind < 8 ? "SKWR"
                               : pick()) +
                   ' ';
      }
      return strokes;
    };
    SCOPED_TRACE(std::to_string(seed) + '\n' + entries);
    std::string day;
    for (int part = 0; part < 3; ++part) {
      const std::string strokes = write();
      const std::string learned =
          pick() + (random() % 3 == 0 ? "/" + pick() : "") + " = " + all[random() % all.size()];
      road.Write(strokes);
      road.Define(learned);
      day += strokes + "\n" + learned + "\n";
    }
    SCOPED_TRACE(day);
    road.End();
    const std::string before = road.Text();
    road.KeepParagraphs();
    TranslateAgain(road, TranslationMode::kQuickTran);
    const std::string again = road.Text();
    road.earlier_paragraphs = nullptr;
    TranslateAgain(road, TranslationMode::kQuickTran);
    EXPECT_EQ(again, road.Text()) << before;
  }
}

/// Somebody gives the end of the first paragraph to whoever answers.
void MakeAnswerOf(std::string_view end, CEngDoc& document) {
  EditSession edit(document);
  CDocHandle at(document);
  at.MoveToParagraphEnd();
  at.MoveChars(-static_cast<int>(end.size()));
  edit.PlaceCursor(at);
  ChangeParagraphStyle(edit, kAnswerFormat);
}

/// An outline that is defined later doesn't take the next speaker's word.
TEST(SpeakerNames, StandAboveAllTheirWordsWhereSomebodyHasPutThem) {
  Road road("KAT = cat\nTKOG = dog\nSTKPWHR = {Q}\n-FRPBLGTS = {A}");
  road.Write("STKPWHR KAT TKOG KAT -FRPBLGTS KAT");
  road.End();
  MakeAnswerOf("dog cat.", road.document());
  road.Define("KAT/TKOG = catalog");
  road.KeepParagraphs();
  TranslateAgain(road, TranslationMode::kQuickTran);
  EXPECT_EQ(road.Text(), "Q Cat? | A Dog cat? | A Cat");
}

/// Somebody cuts a sentence, or goes on at the live end in another paragraph. Notes that are
/// translated again give the marks, capitals and numbers of the day.
TEST(SpeakerNames, StandAboveSentencesOfTheirOwn) {
  using Entries = std::vector<std::string>;
  struct Case {
    Entries before;
    std::string cut;  ///< the end of the text that he cuts off
    int format;
    Entries behind;
    std::string text;
  };
  for (const auto& [before, cut, format, behind, text] : std::initializer_list<Case>{
           // One text, from several strokes.
           {{"{Q}", "cat", "five", "dollars"},
            "dollars",
            kAnswerFormat,
            {},
            "Q Cat five? | A Dollars"},
           // Words that stay on one line.
           {{"{A}", "cat", "twenty", "minutes"},
            "minutes",
            kQuestionFormat,
            {},
            "A Cat 20. | Q Minutes"},
           {{"{Q}", "see", "Mr.", "Fox"}, "Fox", kAnswerFormat, {}, "Q See Mr. | A Fox"},
           {{"cat", "dog"}, "dog", kAnswerFormat, {}, "Cat | A Dog"},
           {{"cat", "dog"}, "dog", kAnswerFormat, {"{N}", "so"}, "Cat | A Dog. | So"},
           {{"{Q}", "how", "old"}, "", kAnswerFormat, {"twenty", "{.}"}, "Q How old? | A Twenty."},
           {{"{A}", "cat", "recess"},
            "recess",
            kCenteredFormat,
            {"{.}", "{Q}", "so"},
            "A Cat. | Recess. | Q So"},
           {{"{A}", "cat", "recess"},
            "recess",
            kCenteredFormat,
            {"{Q}", "so"},
            "A Cat. | Recess | Q So"},
       }) {
    SCOPED_TRACE(text);
    Road road;
    road.WriteEntries(before);
    road.Wait(std::chrono::seconds(5));
    {
      EditSession edit(road.document());
      road.session()->WriteWaitingWords();
      CDocHandle at(road.document());
      at.MoveToDocumentEnd();
      at.MoveChars(-static_cast<int>(cut.size()));
      edit.PlaceCursor(at);
      ChangeParagraphStyle(edit, format);
    }
    road.WriteEntries(behind);
    road.End();
    std::string day = road.Text();
    ReplaceAll(day, "  |", " |");  // the blank before the cut
    EXPECT_EQ(day, text);
    for (int i = 0; i < 2; ++i) {
      road.KeepParagraphs();
      TranslateAgain(road, TranslationMode::kQuickTran);
      EXPECT_EQ(road.Text(), text);
    }
  }
}

/// Who is named by hand, and has said nothing when a question comes, is the one who asks it.
TEST(SpeakerNames, OfWhoeverIsNamedBeforeAQuestionStandInByLines) {
  Road road;
  road.user.settings.translation.auto_by = true;
  road.WriteEntries({"{A}", "yes"});
  road.Wait(std::chrono::seconds(5));
  std::optional<EditSession> edit(std::in_place, road.document());
  const auto begin = [&](int format, const std::optional<std::u16string>& name = {}) {
    CDocHandle end(road.document());
    end.MoveToDocumentEnd();
    edit->PlaceCursor(end);
    ChangeParagraphStyle(*edit, format, name);
  };
  begin(kSpeakerFormat, u"MR. FOX");
  road.WriteEntries({"{Q}", "so", "{?}", "{A}", "no"});
  road.Wait(std::chrono::seconds(5));
  begin(kParentheticalFormat);
  InsertTextAtCursor(*edit, u"(Pause.)");
  road.WriteEntries({"{Q}", "when", "{?}"});
  road.End();
  edit.reset();
  const std::string before = "A Yes. | BY MR. FOX: | Q So? | A No. | ";
  EXPECT_EQ(road.Text(), before + "(Pause.) | Q     (By Mr. Fox:) When?");
  // No notes have the pause, behind which he had to be named again.
  road.KeepParagraphs();
  TranslateAgain(road, TranslationMode::kQuickTran);
  EXPECT_EQ(road.Text(), before + "Q When?");
}

/// Somebody has corrected who asks. By-lines that only come with the new translation know that.
TEST(SpeakerNames, OfWhoeverAsksAreCorrectedInLaterByLines) {
  Road road("HREU = the");
  road.user.settings.translation.auto_by = true;
  road.WriteEntries({"{S:MR. LEE}", "{Q}", "so", "{A}", "no"});
  road.Write("HREU");
  road.WriteEntries({"well", "{Q}", "when"});
  road.End();
  {
    EditSession edit(road.document());
    edit.PlaceCursor(CDocHandle(road.document()));
    SetParagraphSpeaker(edit, u"MR. FOX");
  }
  road.Define("HREU = {S:THE COURT}");
  road.KeepParagraphs();
  TranslateAgain(road, TranslationMode::kQuickTran);
  EXPECT_EQ(road.Text(),
            "BY MR. FOX: | Q So? | A No. | THE COURT:  Well. | Q     (By Mr. Fox:) When");
}

/// Older transcripts don't tell which entries have written them.
TEST(SpeakerNames, StandAboveJoinedWordsInOlderTranscripts) {
  Road road("KAT = cat\nTKOG = dog\nSTKPWHR = {Q}\n-FRPBLGTS = {A}\n-FPLT = {.}");
  road.Write("STKPWHR KAT -FPLT -FRPBLGTS TKOG -FPLT STKPWHR KAT -FPLT");
  road.End();
  CDocHandle last(road.document(), road.document().GetLastParagraph());
  JoinWithPreviousParagraph(last);
  JoinWords(last);
  const std::string text = road.Text();
  EXPECT_EQ(text, "Q Cat. | A Dog.  Cat.");
  road.document().Get<SourceEntries>().Clear();
  road.KeepParagraphs();
  TranslateAgain(road, TranslationMode::kQuickTran);
  EXPECT_EQ(road.Text(), text);
}

TEST(SpeakerNames, StandAboveJoinedSteno) {
  Road road("KAT = cat\nSTKPWHR = {Q}\n-FRPBLGTS = {A}\n-FPLT = {.}");
  road.Write("STKPWHR KAT -FPLT -FRPBLGTS STPHO KAT -FPLT");
  road.End();
  {
    EditSession edit(road.document());
    edit.PlaceCursor(CDocHandle(road.document(), road.document().GetLastParagraph()));
    JoinParagraph(edit);
  }
  EXPECT_EQ(road.Text(), "Q Cat.  STPHO cat.");
  road.KeepParagraphs();
  TranslateAgain(road, TranslationMode::kQuickTran);
  EXPECT_EQ(road.Text(), "Q Cat.  STPHO cat.");
}

/// The list of speakers and the strokes can't store all their letters. Labels and by-lines have
/// them, live and when the notes are translated again.
TEST(SpeakerNames, KeepLettersThatTheListLacks) {
  const std::u16string names[] = {u"MS. \u0141O\u015A", u"MR. \u0394\u0397\u039C\u039F\u03A3"};
  enum Way { kBeforeHeAsks, kWhereHeAsks, kEverywhere, kInByLine };
  for (const Way way : {kBeforeHeAsks, kWhereHeAsks, kEverywhere, kInByLine}) {
    for (const std::u16string& name : names) {
      SCOPED_TRACE(std::to_string(way) + ' ' + WideToUtf8(name));
      Road road;
      CEngDoc& document = road.document();
      road.user.settings.translation.auto_by = true;
      road.WriteEntries({"{S:MR. LEE}"});
      if (way != kBeforeHeAsks) road.WriteEntries({"{Q}", "so", "{A}", "no"});
      const SpeakerRenaming renaming(u"MR. LEE", name);
      if (way == kBeforeHeAsks || way == kEverywhere) renaming.RenameAll(document);
      if (way == kWhereHeAsks) renaming.RenameFrom(CDocHandle(document));
      if (way == kInByLine) {
        document.GetFirstParagraph().SetLabel(FindOrAddLabel(document, u"BY " + name + u':'));
      }
      road.WriteEntries({"{Q}", "so", "{A}", "no", "{S:THE COURT}", "well", "{Q}", "when"});
      road.End();
      const auto read = [&road] {
        std::u16string text;
        const CParagraph* at = &road.document().GetFirstParagraph();
        for (; at; at = at->Next()) {
          text += GetLabelText(road.document(), *at) + at->GetPlainText() + u'|';
        }
        return WideToUtf8(text);
      };
      const std::string text = read();
      EXPECT_THAT(text, testing::StartsWith("BY " + WideToUtf8(name) + ":|QSo?|ANo.|"));
      EXPECT_THAT(text, testing::Not(testing::ContainsRegex("By [^|:]*[?]")));
      for (int i = 0; i < 2; ++i) {
        road.KeepParagraphs();
        TranslateAgain(road, TranslationMode::kQuickTran);
        EXPECT_EQ(read(), text);
      }
    }
  }
}

/// One stroke stands for whoever speaks, and somebody has named each of them.
TEST(SpeakerNames, GivenByHandStayHoweverOftenNotesAreTranslated) {
  for (const std::string entry : {"{.}{S:SPEAKER}", "{S:SPEAKER}"}) {
    Road road("KAT = cat\nTKOG = dog\nSTH-F = " + entry);
    road.Write("STH-F KAT STH-F TKOG STH-F KAT STH-F TKOG");
    road.End();
    {
      EditSession edit(road.document());
      const std::u16string names[] = {u"MS. ADAMS", u"MR. BAKER", u"MS. CLARK", u"MR. DUNN"};
      CParagraph* at = &road.document().GetFirstParagraph();
      for (const std::u16string& name : names) {
        edit.PlaceCursor(CDocHandle(road.document(), *at));
        SetParagraphSpeaker(edit, name);
        at = at->Next();
      }
    }
    const std::string text = road.Text();
    EXPECT_THAT(text, testing::StartsWith("MS. ADAMS:  Cat. | MR. BAKER:  Dog. | MS. CLARK:"));
    for (int i = 0; i < 3; ++i) {
      road.KeepParagraphs();
      TranslateAgain(road, TranslationMode::kQuickTran);
      EXPECT_EQ(road.Text(), text) << i;
    }
  }
}

/// Somebody has worked beside a stroke that no dictionary had, and now it names a speaker.
TEST(SpeakerNames, AreTheirOwnWhereStrokesAreDefinedLater) {
  struct Case {
    std::string strokes;
    std::function<void(EditSession&)> mend;  ///< with the cursor in the last paragraph
    std::string entry;                       ///< for HREU
    std::string text;
  };
  const auto name = [](EditSession& edit) { SetParagraphSpeaker(edit, u"MR. NEW"); };
  const auto join = [](EditSession& edit) {
    edit.cursor.SetCharIndex(edit.cursor.GetParagraph().text().SkipCodes(0));
    JoinParagraph(edit);
  };
  const auto cut = [](EditSession& edit) {
    edit.cursor.MoveToDocumentEnd();
    MoveWord(edit.cursor, false);
    ChangeParagraphStyle(edit, kContinuationStyle);
  };
  for (const auto& [strokes, mend, entry, text] : std::initializer_list<Case>{
           {"STHORT KAT HREU TKOG", name, "{S:MS. LEE}", "MR. NEW:  Cat. | MS. LEE:  Dog"},
           {"STHORT KAT HREU TKOG", name, "{S:MS. LEE}{Q}", "MR. NEW:  Cat. | BY MS. LEE: | Q Dog"},
           {"STHORT KAT HREU TKOG", cut, "{S:MS. LEE}{Q}",
            "THE COURT:  Cat. | BY MS. LEE: | Q Dog"},
           {"STHORT HREU KAT TKOG", cut, "{S:MS. LEE}", "MS. LEE:  Cat. | Dog"},
           {"STHORT HREU TKOG", cut, "{S:MS. LEE}Yes{.}", "MS. LEE:  Yes. | Dog"},
           {"STHORT KAT HREU TKOG", name, "{S:THE COURT}", "MR. NEW:  Cat. | THE COURT:  Dog"},
           {"STKPWHR KAT -FRPBLGTS HREU TKOG", join, "{S:MS. LEE}", "Q Cat? | MS. LEE:  Dog"},
           {"STKPWHR KAT STKPWHR HREU TKOG", join, "{.}{S:MS. LEE}", "Q Cat. | MS. LEE:  Dog"},
       }) {
    SCOPED_TRACE(strokes + " " + entry);
    Road road("KAT = cat\nTKOG = dog\nSTKPWHR = {Q}\n-FRPBLGTS = {A}\nSTHORT = {S:THE COURT}");
    road.Write(strokes);
    road.End();
    {
      EditSession edit(road.document());
      edit.PlaceCursor(CDocHandle(road.document(), road.document().GetLastParagraph()));
      mend(edit);
    }
    road.Define("HREU = " + entry);
    for (int i = 0; i < 2; ++i) {
      road.KeepParagraphs();
      TranslateAgain(road, TranslationMode::kQuickTran);
      EXPECT_EQ(road.Text(), text);
    }
  }
}

/// The reporter has added him when he spoke, and his first words stood there with steno.
TEST(SpeakerNames, StandWhereTheirStrokesStillLackedThem) {
  for (const auto& [strokes, entry, then, text] : std::initializer_list<std::array<std::string, 4>>{
           {"STHORT KAT HREU TKOG -FPLT", "HREU = {S:MS. LEE}", "HREU KAT",
            "THE COURT:  Cat. | MS. LEE:  Dog. | MS. LEE:  Cat"},
           {"STHORT KAT HREU TKOG PRAO KAT HREU KAT", "HREU = {S:MS. LEE}\nPRAO = {S:MR. FOX}",
            "PRAO TKOG",
            "THE COURT:  Cat. | MS. LEE:  Dog. | MR. FOX:  Cat. | MS. LEE:  Cat. | "
            "MR. FOX:  Dog"},
           {"STKPWHR KAT HREU TKOG", "HREU = {A}", "HREU KAT", "Q Cat? | A Dog. | A Cat"},
           // They have written something else.
           {"STHORT KAT TPOBGS TKOG -FPLT", "TPOBGS = {.}{S:MR. FOX}", "TPOBGS KAT",
            "THE COURT:  Cat. | MR. FOX:  Dog. | MR. FOX:  Cat"},
           {"STKPWHR KAT STHORT STHORT KAT", "STHORT/STHORT = {S:THE COURT}{Q}",
            "STHORT STHORT KAT", "Q Cat. | BY THE COURT: | Q Cat. | BY THE COURT: | Q Cat"},
       }) {
    SCOPED_TRACE(entry);
    Road road(R"(
        KAT = cat
        TKOG = dog
        TPOBGS = fox
        STKPWHR = {Q}
        STHORT = {S:THE COURT}
        -FPLT = {.}
    )");
    road.Write(strokes);
    road.Define(entry);
    road.Write(then);
    road.End();
    road.KeepParagraphs();
    TranslateAgain(road, TranslationMode::kQuickTran);
    EXPECT_EQ(road.Text(), text);
  }
}

/// Whoever works behind a global sees what it has written, also where it has reached over a pause.
TEST(SpeakerNames, StayWhereAGlobalHasPutThem) {
  struct Case {
    std::string outline, entry;
    bool joins;
    std::string text;
  };
  for (const auto& [outline, entry, joins, text] : std::initializer_list<Case>{
           {"HREU", "{S:MS. LEE}", true, "A Cat.  Dog"},
           {"HREU", "{Q}", true, "A Cat.  Dog"},
           {"HREU/PRAO", "{S:MS. LEE}", false, "A Cat. | MS. LEE:  Dog"},
           {"HREU/PRAO", "hot", false, "A Cat hot dog"},
       }) {
    SCOPED_TRACE(outline + entry);
    Road road("KAT = cat\nTKOG = dog\n-FRPBLGTS = {A}");
    road.Write("-FRPBLGTS KAT HREU");
    road.Wait(std::chrono::seconds(4));
    road.Write(outline.ends_with("PRAO") ? "PRAO TKOG" : "TKOG");
    road.End();
    road.Define(outline + " = " + entry);
    DixEntry global{.key = EncodeStenoText(kStandardLayout, outline), .text = entry};
    RunGlobalTask(CDocHandle(road.document()), StenoGlobal(global));
    if (joins) {
      EditSession edit(road.document());
      edit.PlaceCursor(CDocHandle(road.document(), road.document().GetLastParagraph()));
      edit.cursor.SetCharIndex(edit.cursor.GetParagraph().text().SkipCodes(0));
      JoinParagraph(edit);
    }
    EXPECT_EQ(road.Text(), text);
    road.KeepParagraphs();
    TranslateAgain(road, TranslationMode::kQuickTran);
    EXPECT_EQ(road.Text(), text);
  }
}

/// Somebody has named him before a global brought an entry that ends with his name.
TEST(SpeakerNames, StayWhereAGlobalBringsThemBeforeTheirParagraph) {
  Road road("KAT = cat\nOEFR = Overruled\nSTKPWHR = {Q}");
  road.Write("STKPWHR KAT HREU OEFR");
  road.End();
  {
    EditSession edit(road.document());
    edit.cursor.MoveToDocumentEnd();
    MoveWord(edit.cursor, false);
    edit.PlaceCursor(edit.cursor);
    ChangeParagraphStyle(edit, kSpeakerFormat, u"THE COURT");
  }
  const std::string entry = "{S:MS. ROE}Objection{.}{S:THE COURT}";
  road.Define("HREU = " + entry);
  const DixEntry global{.key = EncodeStenoText(kStandardLayout, "HREU"), .text = entry};
  RunGlobalTask(road.document(), StenoGlobal(global));
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(road.Text(), "Q Cat? | MS. ROE:  Objection. | THE COURT:  Overruled");
    road.KeepParagraphs();
    TranslateAgain(road, TranslationMode::kQuickTran);
  }
}

/// Such an entry leaves its stroke in the paragraph before, also where that had its mark.
TEST(SpeakerNames, StandAboveEntriesThatEndTheSentenceBefore) {
  const auto ask = [](EditSession& edit) { ApplyStyleToParagraph(edit, kQuestionFormat); };
  const auto join = [](EditSession& edit) {
    edit.cursor.SetCharIndex(edit.cursor.GetParagraph().text().SkipCodes(0));
    JoinParagraph(edit);
  };
  const auto name_above = [](EditSession& edit) {
    CDocHandle above(edit.document(), *edit.cursor.GetParagraph().Previous());
    NameSpeaker(above, u"JUDGE ROE");
  };
  struct Case {
    std::string strokes;
    std::function<void(EditSession&)> mend;  ///< with the cursor in the last paragraph
    std::string text;
  };
  for (const auto& [strokes, mend, text] : std::initializer_list<Case>{
           {"STKPWHR KAT HREU TKOG", ask, "Q Cat. | Q Yes dog"},
           {"STKPWHR KAT -FPLT HREU TKOG", ask, "Q Cat. | Q Yes dog"},
           {"STKPWHR KAT -FPLT HREU", ask, "Q Cat. | Q Yes"},
           {"STKPWHR KAT -FPLT HREU", join, "Q Cat.  Yes"},
           {"STKPWHR KAT -FPLT OEFR TKOG", name_above, "Q Cat. | JUDGE ROE:  Overruled. | Q Dog"},
       }) {
    Road road("KAT = cat\nTKOG = dog\nSTKPWHR = {Q}\n-FPLT = {.}\nHREU = {.}{A}Yes");
    road.Define("OEFR = {.}{S:THE COURT}Overruled{.}{Q}");
    road.Write(strokes);
    road.End();
    {
      EditSession edit(road.document());
      edit.PlaceCursor(CDocHandle(road.document(), road.document().GetLastParagraph()));
      mend(edit);
    }
    for (int i = 0; i < 2; ++i) {
      road.KeepParagraphs();
      TranslateAgain(road, TranslationMode::kQuickTran);
      EXPECT_EQ(road.Text(), text) << strokes;
    }
  }
}

/// One entry may write what several people say. Somebody works on the paragraph of a word in it.
TEST(SpeakerNames, StayAsTheyWerePutWithinAnEntry) {
  const auto name = [](EditSession& edit) { NameSpeaker(edit.cursor, u"JUDGE ROE"); };
  const auto answer = [](EditSession& edit) { ApplyStyleToParagraph(edit, kAnswerFormat); };
  const auto join = [](EditSession& edit) { JoinParagraph(edit); };
  const auto cut = [](EditSession& edit) {
    ChangeParagraphStyle(edit, kSpeakerFormat, u"JUDGE ROE");
  };
  const auto split = [](EditSession& edit) { ChangeParagraphStyle(edit, kSplitOnly); };
  const std::string objection = "{S:MS. LEE}I object{.}{S:THE COURT}Ms. Lee{,}";
  const std::string thanks = "{.}{S:MS. LEE}Objection{.}{S:THE COURT}Sustained{.}{S:MR. FOX}Thanks";
  const std::string oath = "{.}{S:THE CLERK}Do you swear? Be seated{.}{S:THE WITNESS}";
  struct Case {
    std::string entry;
    std::u16string word;
    std::function<void(EditSession&)> mend;
    std::string text;
    std::string later = {};  ///< the entry when the notes are translated again
    std::string before = "STKPWHR KAT ";
  };
  for (const auto& [entry, word, mend, text, later, before] : std::initializer_list<Case>{
           {objection, u"Ms.", name, "Q Cat? | MS. LEE:  I object. | JUDGE ROE:  Ms. Lee, dog"},
           {objection, u"Ms.", answer, "Q Cat? | MS. LEE:  I object. | A Ms. Lee, dog"},
           {objection, u"Ms.", join, "Q Cat? | MS. LEE:  I object.  Ms. Lee, dog"},
           {thanks, u"Sustained", join,
            "Q Cat. | MS. LEE:  Objection.  Sustained. | "
            "MR. FOX:  Thanks dog"},
           {thanks, u"Thanks", name,
            "Q Cat. | MS. LEE:  Objection. | THE COURT:  Sustained. | "
            "JUDGE ROE:  Thanks dog"},
           {oath, u"Be", cut,
            "Q Cat. | THE CLERK:  Do you swear? | JUDGE ROE:  Be seated. | "
            "THE WITNESS:  Dog"},
           {oath, u"Be", split,
            "Q Cat. | THE CLERK:  Do you swear? | Be seated. | "
            "THE WITNESS:  Dog"},
           {oath, u"Be", cut,
            "Q Cat. | THE CLERK:  Do you all swear? | JUDGE ROE:  Be "
            "seated. | THE WITNESS:  Dog",
            "{.}{S:THE CLERK}Do you all swear? Be seated{.}{S:THE WITNESS}"},
           {"ladies and gentlemen", u"and", answer, "A Cat ladies and gentlemen dog"},
           {"ladies and gentlemen", u"gentlemen", cut,
            "Q Cat ladies and? | JUDGE ROE:  Gentlemen dog"},
           {objection, u"object", name, "JUDGE ROE:  I object. | THE COURT:  Ms. Lee, dog", "", ""},
           {objection, u"object", cut,
            "MS. LEE:  I. | JUDGE ROE:  Object. | THE COURT:  Ms. Lee, dog", "", ""},
       }) {
    SCOPED_TRACE(entry);
    Road road("KAT = cat\nTKOG = dog\nSTKPWHR = {Q}\nHREU = " + entry);
    road.Write(before + "HREU TKOG");
    road.End();
    {
      EditSession edit(road.document());
      CDocHandle at(road.document());
      while (at.GetParagraph().GetPlainText().find(word) == std::u16string::npos) {
        at.StepParagraph(true);
      }
      at.SetCharIndex(static_cast<int>(at.GetParagraph().GetText().find(word)));
      edit.PlaceCursor(at);
      mend(edit);
    }
    if (!later.empty()) road.Define("HREU = " + later);
    for (int i = 0; i < 2; ++i) {
      road.KeepParagraphs();
      TranslateAgain(road, TranslationMode::kQuickTran);
      EXPECT_EQ(road.Text(), text);
    }
  }
}

/// Somebody has joined a label without words to what was said before it: a stroke had meant the
/// wrong one.
TEST(SpeakerNames, StayAwayWhereTheyHaveSaidNothing) {
  Road road(
      "KAT = cat\nSTKPWHR = {Q}\nHREU = {.}{S:MS. LEE}\nSTHORT = {.}{S:THE COURT}\n"
      "PAUZ = {P}(Pause.)");
  road.Write("STKPWHR KAT HREU PAUZ STHORT KAT");
  road.End();
  CDocHandle label(road.document(), *road.document().GetFirstParagraph().Next());
  JoinWithPreviousParagraph(label);
  for (int i = 0; i < 2; ++i) {
    road.KeepParagraphs();
    TranslateAgain(road, TranslationMode::kQuickTran);
    EXPECT_EQ(road.Text(), "Q Cat. | (Pause.) | THE COURT:  Cat");
  }
}

/// An answer was deleted while people spoke, and the next attorney took its place. When its words
/// come back, they aren't his.
TEST(SpeakerNames, LeaveDeletedWordsToWhoeverHasSaidThem) {
  Road road("KAT = cat\nTKOG = dog\nSTKPWHR = {Q}\n-FRPBLGTS = {A}\nHREU = {S:MS. LEE}");
  road.Write("STKPWHR KAT -FRPBLGTS TKOG");
  road.Wait(std::chrono::seconds(5));
  {
    EditSession edit(road.document());
    edit.cursor.MoveToDocumentEnd();
    MoveWord(edit.cursor, false);
    edit.PlaceCursor(edit.cursor);
    DeleteWord(edit);
  }
  road.Write("HREU STKPWHR KAT");
  road.End();
  EXPECT_EQ(road.Text(), "Q Cat? | BY MS. LEE: | Q Cat");
  road.KeepParagraphs();
  TranslateAgain(road, TranslationMode::kQuickTran);
  EXPECT_EQ(road.Text(), "Q Cat? | A Dog. | BY MS. LEE: | Q Cat");
}

/// A join leaves the next paragraph to whoever goes on in it; another style above changes it, too.
TEST(SpeakerNames, GoOnBelowWordsThatAreSomebodyElsesNow) {
  for (const std::string entry : {"{S:THE COURT}Overruled", "{.}{S:THE COURT}Overruled"}) {
    for (const bool is_joined : {true, false}) {
      Road road("KAT = cat\nSTKPWHR = {Q}\nSTHORT = {S:THE COURT}\nOEFR = " + entry);
      road.user.settings.translation.join_same_speaker = true;
      road.Write("STKPWHR KAT STHORT KAT OEFR");
      road.End();
      {
        EditSession edit(road.document());
        edit.PlaceCursor(
            CDocHandle(road.document(), *road.document().GetLastParagraph().Previous()));
        edit.cursor.SetCharIndex(edit.cursor.GetParagraph().text().SkipCodes(0));
        is_joined ? JoinParagraph(edit) : ApplyStyleToParagraph(edit, kQuestionFormat);
      }
      const int format = is_joined ? kSpeakerContinuation : kQuestionContinuation;
      ASSERT_EQ(road.document().GetLastParagraph().GetFormat(), format) << road.Text();
      road.KeepParagraphs();
      TranslateAgain(road, TranslationMode::kQuickTran);
      EXPECT_EQ(road.document().GetLastParagraph().GetFormat(), format) << entry << road.Text();
    }
  }
}

/// Another attorney has the seat, and the stroke, in the afternoon. At first it was nobody's.
TEST(SpeakerNames, StayThoseOfTheMorningWhereSomebodyKeepsThem) {
  for (const std::string first : {"", "HREU = lieu"}) {
    Road road("KAT = cat\nSTKPWHR = {Q}\n" + first);
    road.Write("STKPWHR KAT HREU KAT");
    road.Define("HREU = {.}{S:MR. FOX}");
    road.Write("STKPWHR KAT HREU KAT");
    road.Define("HREU = {.}{S:MS. LEE}");
    road.Write("STKPWHR KAT HREU KAT");
    road.End();
    for (int i = 0; i < 2; ++i) {
      const auto paragraphs =
          ReadBegunParagraphs(road.document(), road.notes_path(), &road.dictionary());
      paragraphs->Keep([](const BegunParagraph& each) { return each.speaker == "MR. FOX"; },
                       {EncodeStenoText(kStandardLayout, "HREU"), "{.}{S:MR. FOX}"});
      road.earlier_paragraphs = paragraphs;
      TranslateAgain(road, TranslationMode::kQuickTran);
      EXPECT_EQ(road.Text(),
                "Q Cat. | MR. FOX:  Cat. | Q Cat. | MR. FOX:  Cat. | Q Cat. | MS. LEE:  Cat")
          << first;
    }
  }
}

/// Somebody has pressed Return behind the label, before the first word.
TEST(SpeakerNames, StandAboveWordsOnTheNextLine) {
  for (const std::string stroke : {"STKPWHR", "-FRPBLGTS", "STH-F"}) {
    Road road("KAT = cat\nSTKPWHR = {Q}\n-FRPBLGTS = {A}\nSTH-F = {S:MR. FOX}");
    road.Write("STKPWHR KAT " + stroke);
    road.Wait(std::chrono::seconds(5));
    {
      EditSession edit(road.document());
      edit.cursor.MoveToDocumentEnd();
      edit.PlaceCursor(edit.cursor);
      ChangeParagraphStyle(edit, kContinuationStyle);
    }
    road.Write("KAT KAT");
    road.End();
    const std::string text = road.Text();
    road.KeepParagraphs();
    TranslateAgain(road, TranslationMode::kQuickTran);
    EXPECT_EQ(road.Text(), text);
  }
}

/// A job in which people have strokes with their own names besides those of the places that they
/// take, and in which several may have one name. The rule: a place's first name means whoever has
/// it now; any other means who has been written with it.
class People {
 public:
  explicit People(unsigned seed) : random_(seed) {
    road_.user.SetNamedFolder("DIXJOB", road_.folder.path());
    ListDictionary();
  }

  void Run() {
    for (int i = 0; i < 30; ++i) {
      switch (random_() % 8) {
        case 0:
        case 1:
          Rename();
          break;
        case 2:
          story_ += "lunch\n";
          road_.End();
          break;
        case 3:
          Define();
          break;
        default:
          Speak();
      }
      ASSERT_EQ(ListWhoSpoke(road_.document()), labels_) << story_;
    }
    for (const char* const time : {"translated again", "translated once more"}) {
      TranslateAgain(road_, TranslationMode::kQuickTran, [this] { ListDictionary(); });
      ASSERT_EQ(ListWhoSpoke(road_.document()), labels_) << story_ << time;
    }
    StartNextDay();
  }

 private:
  struct Place {
    std::string name;
    std::set<std::string> entries = {};
    std::set<std::string> own = {};
  };
  using Places = std::vector<Place>;

  void ListDictionary() { road_.document().EditHeader().dictionaries = {{1, "job"}}; }

  Places::iterator FindPlace(const std::string& entry) {
    return std::ranges::find_if(places_, [&](const Place& each) {
      return each.entries.contains(entry) || each.own.contains(entry);
    });
  }
  /// Whom the list of speakers has for a place. Who has never been renamed has no other names.
  int FindRow(const Place& place) const {
    const SpeakerList& list = road_.document().header().speakers;
    const auto is_it = [&](const SpeakerEntry& each) {
      const std::vector<std::string> names = GetEntryNames(each);
      return names.empty() ? each.current == place.name : place.entries.contains(names.front());
    };
    return static_cast<int>(std::ranges::find_if(list, is_it) - list.begin());
  }

  /// The name that an entry writes; empty if nothing tells which of several is meant.
  std::string UseEntry(const std::string& entry) {
    if (const auto place = FindPlace(entry); place != places_.end()) return place->name;
    const auto namesakes = std::ranges::count(places_, entry, &Place::name);
    if (namesakes > 1) return {};
    if (namesakes == 0) places_.push_back({entry, {entry}});
    if (namesakes == 1) std::ranges::find(places_, entry, &Place::name)->own.insert(entry);
    return entry;
  }

  void Speak() {
    const auto& [outline, entry] = *std::next(entries_.begin(), random_() % entries_.size());
    const std::string name = UseEntry(entry);
    if (name.empty()) return;
    story_ += outline + " " + entry + ": " + name + "\n";
    said_.push_back(entry);
    labels_.push_back(name);
    road_.Write(outline + " KAT");
    road_.session()->FlushPending();
  }

  void Rename() {
    if (places_.empty()) return;
    const std::size_t chosen = random_() % places_.size();
    const std::string old_name = places_[chosen].name;
    const std::string new_name =
        std::array{"MS. JONES", "MR. SMITH", "MR. LEE", "MS. KIM"}[random_() % 4];
    if (old_name == new_name) return;
    const Places places = places_;
    const std::vector<std::string> labels = labels_;
    const std::size_t way = random_() % 3;  // the whole job, from a paragraph on, or what follows
    const std::size_t first = way == 0 ? 0 : way == 1 ? random_() % labels_.size() : labels_.size();
    story_ += std::to_string(chosen) + " from " + std::to_string(first) + ": " + old_name + " -> " +
              new_name + "\n";
    const SpeakerRenaming renaming(StdStringToWString(old_name), StdStringToWString(new_name),
                                   FindRow(places_[chosen]));
    EditSession edit(road_.document());
    CDocHandle from(road_.document());
    for (std::size_t i = 0; i < first; ++i) from.StepParagraph(true);
    if (way == 0) renaming.RenameAll(road_.document());
    if (way == 1) edit.Change([&] { renaming.RenameFrom(from); });
    if (way == 2) renaming.RenameWhatFollows(road_.document());

    const bool has_namesakes = std::ranges::count(places_, old_name, &Place::name) > 1;
    places_[chosen].name = new_name;
    if (first > 0 && !places_[chosen].own.empty()) {
      places_.push_back({old_name, std::exchange(places_[chosen].own, {})});
    }
    for (std::size_t i = first; i < labels_.size(); ++i) {
      const auto speaker = FindPlace(said_[i]);
      const bool is_meant =
          has_namesakes ? speaker == places_.begin() + chosen : speaker->name != old_name;
      if (labels_[i] == old_name && is_meant) labels_[i] = new_name;
    }
    if (way == 2 || random_() % 3 != 0) return;
    for (std::size_t i = random_() % 4; i > 0; --i) Speak();
    // A label can't be taken back once live text has changed its paragraph.
    if (!edit.Undo()) return;
    story_ += "undo\n";
    const Places since = std::exchange(places_, places);
    labels_ = labels;
    while (labels_.size() < said_.size()) {
      const std::string& entry = said_[labels_.size()];
      if (FindPlace(entry) == places_.end()) KeepOwner(entry, since, chosen);
      labels_.push_back(FindPlace(entry)->name);
    }
  }
  /// An entry that has come since a renaming was undone meant somebody else than who was renamed.
  void KeepOwner(const std::string& entry, const Places& since, std::size_t renamed) {
    const auto has_it = [&](const Place& each) { return each.own.contains(entry); };
    const std::size_t owner = std::ranges::find_if(since, has_it) - since.begin();
    if (owner < places_.size() && owner != renamed) {
      places_[owner].own.insert(entry);
    } else {
      places_.push_back({entry, {entry}});
    }
  }

  /// The job gets an entry of its own for the strokes of a general speaker.
  void Define() {
    const std::string outline = std::array{"STH-F", "STH-P"}[random_() % 2];
    const std::string general = outline == "STH-F" ? "ATTORNEY 1" : "ATTORNEY 2";
    const auto place = FindPlace(general);
    if (place == places_.end()) return;
    const std::string name = "MS. NO" + std::to_string(story_.size());
    story_ += "global " + general + " -> " + name + "\n";
    const DixEntry entry{.key = EncodeStenoText(kStandardLayout, outline),
                         .text = "{S:" + name + "}"};
    road_.prompts.Answer(0, Answer::kYes);
    OfferSpeakerRename(road_.document(), entry, &road_.dictionary());
    Road::Define(*OpenJobDictionary(road_.document(), 0, kWithoutSearch),
                 outline + " = " + entry.text);
    entries_[outline] = name;
    const std::string old_name = std::exchange(place->name, name);
    place->entries.insert(name);
    const bool has_namesakes = std::ranges::count(places_, old_name, &Place::name) > 0;
    for (std::size_t i = 0; i < labels_.size(); ++i) {
      const bool is_meant = !has_namesakes || FindPlace(said_[i]) == place;
      if (labels_[i] == old_name && is_meant) labels_[i] = name;
    }
  }

  void StartNextDay() {
    road_.End();
    road_.clock.Advance(std::chrono::hours(24));
    road_.StartAgain();
    std::filesystem::remove(road_.notes_path());
    ListDictionary();
    std::vector<std::string> names;
    for (const auto& [outline, entry] : entries_) {
      road_.Write(outline + " KAT");
      const auto place = FindPlace(entry);
      names.push_back(place == places_.end() ? entry : place->name);
    }
    road_.End();
    EXPECT_EQ(ListWhoSpoke(road_.document()), names) << story_ << "next day";
  }

  Road road_{R"(
      STH-F = {S:ATTORNEY 1}
      STH-P = {S:ATTORNEY 2}
      SPH-T = {S:MS. JONES}
      SKWAF = {S:MR. SMITH}
      KAT = cat
  )"};
  std::map<std::string, std::string> entries_ = {{"STH-F", "ATTORNEY 1"},
                                                 {"STH-P", "ATTORNEY 2"},
                                                 {"SPH-T", "MS. JONES"},
                                                 {"SKWAF", "MR. SMITH"}};
  std::mt19937 random_;
  std::string story_;
  Places places_;
  std::vector<std::string> said_;  ///< the name in the entry for each paragraph
  std::vector<std::string> labels_;
};

TEST(SpeakerNames, MeanWhoHasThemAmongNamesakesAndSuccessors) {
  for (const unsigned seed : RandomSeeds(20)) {
    SCOPED_TRACE(seed);
    People(seed).Run();
    if (testing::Test::HasFailure()) return;
  }
}

TEST(SpeakerNames, FollowACaseIntoItsNextJob) {
  for (const bool has_general : {false, true}) {
    for (const bool is_listed : {false, true}) {
      Road road("KAT = cat");
      road.user.SetNamedFolder("DIXJOB", road.folder.path());
      if (has_general) road.Define("STH-F = {S:ATTORNEY 1}");
      if (is_listed) road.user.settings.edit.speakers = {{.master = "ATTORNEY 1"}};
      const auto write_day = [&](const char* entry) {
        road.clock.Advance(std::chrono::hours(24));
        road.StartAgain();
        std::filesystem::remove(road.notes_path());
        road.document().EditHeader().dictionaries = {{1, "case"}};
        CDixDoc& dictionary = *OpenJobDictionary(road.document(), 0, kWithoutSearch);
        if (*entry) Road::Define(dictionary, std::string("STH-F = ") + entry);
        road.Write("STH-F KAT");
        road.End();
      };
      write_day("{S:MR. SMITH}");
      SpeakerRenaming("MR. SMITH", "MR. SMYTHE").RenameAll(road.document());
      write_day("");
      EXPECT_EQ(road.Text(), "MR. SMYTHE:  Cat");
      write_day("{S:MS. ROE}");
      EXPECT_EQ(road.Text(), "MS. ROE:  Cat");
      // Another Mr. Smith
      write_day("{S:MR. SMITH}");
      EXPECT_EQ(road.Text(), "MR. SMITH:  Cat");
    }
  }
}

TEST(SpeakerNames, OfPeopleStayTheirsOnTheNextDay) {
  for (const std::string general : {"ATTORNEY 1", "THE WITNESS"}) {
    Road road("KAT = cat\nSPH-T = {S:MS. JONES}\nSTH-F = {S:" + general + "}");
    road.user.SetNamedFolder("DIXJOB", road.folder.path());
    const auto list_dictionary = [&] { road.document().EditHeader().dictionaries = {{1, "job"}}; };
    list_dictionary();
    road.Write("STH-F KAT");
    SpeakerRenaming(general, "MS. JONES").RenameAll(road.document());
    road.Write("SPH-T KAT");
    road.End();
    AddSpeakersToJobDictionary(road.document());
    road.clock.Advance(std::chrono::hours(24));
    road.StartAgain();
    std::filesystem::remove(road.notes_path());
    list_dictionary();
    road.Write("STH-F KAT");
    road.session()->FlushPending();
    SpeakerRenaming("MS. JONES", "MR. SMITH").RenameWhatFollows(road.document());
    road.Write("STH-F KAT SPH-T KAT");
    road.End();
    EXPECT_EQ(road.Text(), "MS. JONES:  Cat. | MR. SMITH:  Cat. | MS. JONES:  Cat");
  }
}

TEST(SpeakerNames, OfTheSonAreTheFathersOnceHeComes) {
  enum Way { kInList, kDefined };
  for (const Way way : {kInList, kDefined}) {
    Road road(R"(
        STH-F = {S:ATTORNEY 1}
        SPH-T = {S:MR. SMITH}
        KAT = cat
    )");
    CEngDoc& document = road.document();
    road.Write("STH-F KAT");
    SpeakerRenaming("ATTORNEY 1", "MR. SMITH").RenameAll(document);
    road.Write("SPH-T KAT");
    SpeakerRenaming("MR. SMITH", "MR. SMITH JR.").RenameAll(document);
    road.Write("SPH-T KAT");
    if (way == kInList) {
      const SpeakerEntry father{.current = "MR. SMITH"};
      UseNameOfRow(document, InsertSpeaker(document.EditHeader().speakers, -1, father), false);
    } else {
      const std::string keys = EncodeStenoText(kStandardLayout, "SKWAF");
      OfferSpeakerRename(document, {.key = keys, .text = "{S:MR. SMITH}"}, &road.dictionary());
    }
    road.Write("SPH-T KAT STH-F KAT");
    road.End();
    const std::string son = "MR. SMITH JR.:  Cat. | ";
    EXPECT_EQ(road.Text(), son + son + son + "MR. SMITH:  Cat. | MR. SMITH JR.:  Cat") << way;
  }
}

constexpr char kCourtroom[] = R"(
    STH-F = {S:ATTORNEY 1}
    STH-P = {S:ATTORNEY 2}
    STHORT = {S:THE COURT}
    STKPWHR = {Q}
    KAT = cat
)";

TEST(SpeakerNames, OfWhoeverAsksStandInByLines) {
  for (const bool has_lunch : {false, true}) {
    Road road(kCourtroom);
    road.user.settings.translation.auto_by = true;
    const auto rename = [&](const char* from, const char* to) {
      SpeakerRenaming(from, to).RenameAll(road.document());
    };
    road.Write("STH-P KAT STH-F STKPWHR KAT");
    if (has_lunch) road.End();
    road.Write("STHORT KAT STKPWHR KAT");
    rename("ATTORNEY 1", "MR. SMITH");
    rename("MR. SMITH", "MR. SMYTHE");
    rename("ATTORNEY 2", "MR. SMITH");
    if (has_lunch) road.End();
    road.Write("STHORT KAT STKPWHR KAT");
    road.End();
    EXPECT_EQ(road.Text(),
              "MR. SMITH:  Cat. | BY MR. SMYTHE: | Q Cat? | THE COURT:  Cat. | "
              "Q     (By Mr. Smythe:) Cat? | THE COURT:  Cat. | Q     (By Mr. Smythe:) Cat");
  }
}

TEST(SpeakerNames, OfNamesakesArePartedInByLines) {
  for (const bool has_lunch : {false, true}) {
    Road road(kCourtroom);
    road.user.settings.translation.auto_by = true;
    const std::string asks = " STKPWHR KAT STHORT KAT STKPWHR KAT ";
    road.Write("STH-F" + asks + "STH-P" + asks);
    SpeakerRenaming("ATTORNEY 1", "MR. LEE").RenameAll(road.document());
    SpeakerRenaming("ATTORNEY 2", "MR. LEE").RenameAll(road.document());
    road.Write("STH-F" + asks + "STH-P" + asks);
    if (has_lunch) road.End();
    const int row = FindSpeakerOfEntry(road.document(), "ATTORNEY 2");
    SpeakerRenaming(u"MR. LEE", u"MS. KIM", row).RenameAll(road.document());
    road.Write("STHORT KAT STKPWHR KAT");
    road.End();
    const std::string half =
        "BY MR. LEE: | Q Cat? | THE COURT:  Cat. | Q     (By Mr. Lee:) Cat | "
        "BY MS. KIM: | Q Cat? | THE COURT:  Cat. | Q     (By Ms. Kim:) Cat";
    EXPECT_EQ(road.Text(), half + " | " + half + "? | THE COURT:  Cat. | Q     (By Ms. Kim:) Cat");
  }
}

TEST(SpeakerNames, HoldWhereTheyWereGiven) {
  enum Way { kList, kForward, kTextGlobal };
  for (const Way way : {kList, kForward, kTextGlobal}) {
    Road road(R"(
        STHAO = {S:THE WITNESS}
        STH-F = {S:MR. HALL}
        STKPWHR = {Q}
        KAT = cat
    )");
    road.user.settings.translation.auto_by = true;
    const auto rename = [&](const char* from, const char* to) {
      const SpeakerRenaming renaming(from, to);
      CDocHandle last(road.document());
      last.MoveToDocumentEnd();
      if (way == kList) renaming.RenameWhatFollows(road.document());
      if (way == kForward) renaming.RenameFrom(last);
      if (way != kTextGlobal) return;
      last.SetBeforeParagraphStart();
      RunGlobalTask(last, TextGlobal(StdStringToWString(from), StdStringToWString(to)));
    };
    SpeakerRenaming("THE WITNESS", "MR. LEE").RenameAll(road.document());
    road.Write("STHAO KAT STH-F STKPWHR KAT STHAO KAT");
    road.End();
    road.Write("STHAO KAT");
    road.session()->FlushPending();
    rename("MR. LEE", "MS. ROE");
    road.Write("STH-F STKPWHR KAT STHAO KAT");
    road.session()->FlushPending();
    SpeakerRenaming("MR. HALL", "MS. HILL").RenameWhatFollows(road.document());
    road.Write("STKPWHR KAT STHAO KAT");
    road.End();
    const std::string text = road.Text();
    EXPECT_TRUE(text.starts_with("MR. LEE:  Cat. | BY MR. HALL: | Q Cat? | MR. LEE:  Cat")) << text;
    EXPECT_TRUE(text.ends_with("(By Ms. Hill:) Cat? | MS. ROE:  Cat")) << text;

    DixEntry entry{.key = EncodeStenoText(kStandardLayout, "STHAO"), .text = "{S:THE WITNESS}"};
    GlobalRun again = StenoGlobal(entry);
    again.both_ways = true;
    RunGlobalTask(CDocHandle(road.document()), again);
    EXPECT_EQ(road.Text(), text) << way;
    TranslateAgain(road, TranslationMode::kQuickTran);
    EXPECT_EQ(road.Text(), text) << way;
  }
}

TEST(SpeakerNames, LeaveTheLastAnswerToWhoHasGivenIt) {
  const std::string greene = "DR. GREENE";
  const std::string black = "MS. BLACK";
  for (const bool is_lunch : {false, true}) {
    for (const bool is_undone : {false, true}) {
      Road road(R"(
          STHAO = {S:DR. GREENE}
          SWORPB = {C}JANE BLACK, having been first duly sworn
          STHORT = {S:THE COURT}
          KAT = cat
      )");
      const auto rename = [&](const std::string& from, const std::string& to) {
        is_lunch ? road.End() : road.session()->FlushPending();
        AsOneStep(road.document(), [&] {
          CDocHandle last(road.document());
          last.MoveToDocumentEnd();
          SpeakerRenaming(from, to).RenameForward(last);
        });
      };
      road.Write("STHAO KAT SWORPB");
      rename(greene, black);
      road.Write("STHAO KAT");
      rename(black, greene);  // He resumes the stand.
      road.Write("STHAO KAT");
      rename(greene, black);
      EXPECT_TRUE(!is_undone || EditSession(road.document()).Undo());
      road.Write("STHORT KAT STHAO KAT");
      road.End();
      const std::string& now = is_undone ? greene : black;
      const std::vector<std::string> names = {greene, black, greene, "THE COURT", now};
      EXPECT_EQ(ListWhoSpoke(road.document()), names) << is_lunch << is_undone;
      TranslateAgain(road, TranslationMode::kQuickTran);
      EXPECT_EQ(ListWhoSpoke(road.document()), names) << is_lunch << is_undone;
    }
  }
}

/// A matter of the day goes on in a transcript of its own.
TEST(SpeakerNames, AreThoseOfItsEndWhereAPassageGoesOn) {
  for (const bool ends_with_paragraph : {false, true}) {
    Road road("STHAO = {S:THE DEFENDANT}\nKAT = cat");
    road.Write("STHAO KAT STHAO KAT");
    road.End();
    SpeakerRenaming("THE DEFENDANT", "MR. LEE").RenameAll(road.document());
    CDocHandle next(road.document(), road.document().GetLastParagraph(), -1);
    SpeakerRenaming("MR. LEE", "MS. ROE").RenameForward(next);
    if (!ends_with_paragraph) next.MoveChars(-1);
    TextBlock passage;
    passage.Set({road.document(), road.document().GetFirstParagraph(), -1}, next);
    road.Exchange(MakeTranscriptOf(passage));
    road.Write("STHAO KAT");
    road.End();
    EXPECT_EQ(road.Text(), "MR. LEE:  Cat. | MR. LEE:  Cat");
  }
}

/// He is renamed before he has said a word, or that is taken back afterwards.
TEST(SpeakerNames, HoldForTheFirstWordOverLunch) {
  constexpr std::array<const char*, 3> kCases[] = {
      {"KAT STH-F", "KAT", "Cat | MR. LEE:  Cat"},
      {"KAT STH-F KAT", "* KAT", "Cat | MR. LEE:  Cat"},
      {"KAT STH-F", "STKPWHR KAT", "Cat | BY MR. LEE: | Q Cat"},
  };
  for (const auto& [before, behind, text] : kCases) {
    for (const std::string_view way : {"live", "lunch", "closing block"}) {
      SCOPED_TRACE(testing::Message() << before << " / " << behind << ", " << way);
      Road road(std::string(kCourtroom) + "* = {DELETE}");
      if (way == "closing block") {
        road.SaveBlock("certificate", {"I swear"});
        road.user.settings.translation.final_block = "certificate";
      }
      road.Write(before);
      way == "live" ? road.session()->FlushPending() : road.End();
      SpeakerRenaming("ATTORNEY 1", "MR. FOX").RenameAll(road.document());
      SpeakerRenaming("MR. FOX", "MR. LEE").RenameAll(road.document());
      road.Write(behind);
      road.End();
      EXPECT_THAT(road.Text(), testing::StartsWith(text));
    }
  }
}

TEST(SpeakerNames, OfWhoeverAsksChangeInByLinesBesideAnOwnEntryOfTheFormerOne) {
  Road road(std::string(kCourtroom) + "SPH-T = {S:MR. LEE}");
  road.user.settings.translation.auto_by = true;
  road.Write("STH-F KAT");
  SpeakerRenaming("ATTORNEY 1", "MR. LEE").RenameAll(road.document());
  road.Write("SPH-T KAT STH-F STKPWHR KAT STHORT KAT");
  road.session()->FlushPending();
  SpeakerRenaming("MR. LEE", "MS. KIM").RenameWhatFollows(road.document());
  road.Write("STKPWHR KAT SPH-T KAT");
  road.End();
  const std::string text = road.Text();
  EXPECT_TRUE(text.ends_with("Q     (By Ms. Kim:) Cat? | MR. LEE:  Cat")) << text;
  TranslateAgain(road, TranslationMode::kQuickTran);
  EXPECT_EQ(road.Text(), text);
}

/// The list of speakers no longer has the name, since he had it for no stroke.
TEST(SpeakerNames, StayInByLinesAboveTheFirstWordFromWhichTheyChange) {
  std::shared_ptr<CEngDoc> day;
  Road road(kCourtroom);
  road.Begin();
  EditSession edit(road.document());
  ChangeParagraphStyle(edit, kSpeakerFormat, u"MR. LEE");
  road.Write("STKPWHR KAT");
  road.session()->FlushPending();
  SpeakerRenaming("MR. LEE", "MS. KIM").RenameFrom(edit.cursor);
  road.End();
  road.KeepParagraphs();
  day = road.Exchange(nullptr);
  TakeSpeakers(road.document(), day->header());
  road.Begin(TranslationMode::kQuickTran);
  while (road.session()) road.Wait(std::chrono::seconds(2));
  EXPECT_EQ(road.Text(), "BY MR. LEE: | Q Cat");
}

TEST(SpeakerNames, AreTakenBackAlsoFromWhoHasMovedInTheList) {
  Road road(kCourtroom);
  road.Write("STH-F KAT STH-P KAT");
  road.session()->FlushPending();
  EditSession edit(road.document());
  SpeakerRenaming("ATTORNEY 1", "MR. LEE").RenameAll(road.document());
  ASSERT_TRUE(SwapSpeakers(road.document().EditHeader().speakers, 0, 1));
  ASSERT_TRUE(edit.Undo());
  road.Write("STH-F KAT STH-P KAT");
  road.End();
  EXPECT_EQ(road.Text(),
            "ATTORNEY 1:  Cat. | ATTORNEY 2:  Cat. | ATTORNEY 1:  Cat. | ATTORNEY 2:  Cat");
}

TEST(SpeakerNames, HoldFromTheSameTimeOnWhenTheNotesLackTheStroke) {
  const auto write = [](std::initializer_list<int> hours) {
    std::vector<ParagraphUnit> strokes;
    for (const int hour : hours) {
      strokes.emplace_back().time = {static_cast<std::uint8_t>(hour), 0, 0, 0};
    }
    return StrokeOrder(std::move(strokes));
  };
  const StrokeOrder day = write({9, 9, 12, 23, 1, 12});
  for (int i = 1; i <= 6; ++i) EXPECT_EQ(day.Find(day.Describe(i)), i);
  const std::string noon = day.Describe(3);
  EXPECT_EQ(write({9, 11, 13}).Find(noon), -1);
  EXPECT_EQ(write({9, 11, 13}).FindByTime(noon), 2);
  EXPECT_EQ(write({22, 23, 1, 2}).FindByTime(day.Describe(4)), 2);
  EXPECT_EQ(write({22, 1, 2}).FindByTime(day.Describe(4)), 1);
  EXPECT_EQ(write({13, 14}).FindByTime(noon), -1);
}

TEST(Seating, TheNearestMicrophoneHasTheSpeaker) {
  Desk desk;
  Keyboard keyboard("|one\ntwo\nthree");
  Label(keyboard, {"MR. LEE", "MR. LEEDS", "A VOICE"});
  CEngDoc& document = keyboard.document();
  CDocHandle at(document);
  EXPECT_EQ(GetSpeakerChannel(document, &at), -1);
  document.EditHeader().speakers = {{.master = "NOT NAMED YET"},
                                    {.current = "MR. LEE", .x = 10},
                                    {.current = "MR. LEEDS", .x = 300},
                                    {.current = "MICROPHONE", .hotkey = "#1", .x = 280},
                                    {.current = "MICROPHONE", .hotkey = "#2", .x = 40}};
  BorrowSlots(desk.user.settings.edit.speakers, document.EditHeader().speakers);
  for (const int channel : {2, 1, 0}) {
    EXPECT_EQ(GetSpeakerChannel(document, &at), channel);
    at.StepParagraph(true);
  }
}

}  // namespace
}  // namespace quorvex
