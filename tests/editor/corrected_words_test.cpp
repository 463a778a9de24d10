// However a word is corrected, the text must be the same as if it had been written correctly.

#include <algorithm>
#include <optional>
#include <regex>

#include "editor/dictionary/define_global.h"
#include "editor/dictionary/marked_entry.h"
#include "editor/edit_session.h"
#include "editor/suggest/apply_suggestion.h"
#include "editor/suggest/conflict_choice.h"
#include "translation/globals/scratch_transcript.h"
#include "translation/globals/translations.h"
#include "translation/random_jobs.h"

namespace quorvex {

namespace {

class CorrectedWords : public RandomJobs {
 protected:
  // Off, since the editor capitalises sentences by where the cursor is, whoever has written them.
  CorrectedWords() { road.user.settings.edit.autocap = false; }

  /// Calls `correct` with the cursor on each translation of an outline. Returns how many there are.
  template <typename Correct>
  int ForEach(const DixEntry& outline, Correct correct) {
    CEngDoc& document = road.document();
    int count = 0;
    for (int i = 0;; ++i) {
      int stroke = i;
      CParagraph* paragraph = &document.GetFirstParagraph();
      while (paragraph && stroke >= paragraph->CountEntries()) {
        stroke -= paragraph->CountEntries();
        paragraph = paragraph->Next();
      }
      if (!paragraph) return count;
      const Translation at = TranslationOfStroke(paragraph, stroke);
      DixEntry found;
      AppendStrokes(at, found);
      if (at.strokes.first != stroke || found.key != outline.key) continue;
      if (IsSpelled(document, at)) continue;
      edit->cursor = CDocHandle(document, *at.paragraph, at.start);
      if (at.start >= 0) edit->cursor.SkipToTextChar();
      while (edit->cursor.GetChar() == u' ' && edit->cursor.index() + 1 < at.end) {
        edit->cursor.MoveChars(1);
      }
      correct();
      ++count;
    }
  }

  /// Whether an entry writes any text. If it doesn't, the cursor can't be put on it.
  bool LeavesText(const std::string& entry) const {
    return entry != "{~}" &&
           ReadAsWritten(road.document(), entry).find_first_of("{\\") == std::string::npos;
  }

  std::optional<EditSession> edit;
};

/// In one of a thousand jobs the text differs: if it begins with punctuation right behind a page
/// break, or for endings behind a quotation mark.
TEST_P(CorrectedWords, ReadAsWrittenWhenTheyArePickedAndAsStenoWhenTheyAreReversed) {
  for (const unsigned round : Rounds(20)) {
    const Story story(round);
    SCOPED_TRACE(std::to_string(round) + ": " + story.told);
    Begin(story);
    const std::string written = Finish(story);
    road.dictionary().DeleteEntry(story.entry);
    Begin(story);
    const std::string without = Readable(road.document());
    edit.emplace(road.document());
    const int count = ForEach(story.entry, [&] { ReplaceByEntry(*edit, story.entry); });
    const std::string picked = Readable(road.document());
    while (edit->Undo()) {
    }
    if (!GoesOn()) {
      EXPECT_EQ(picked, written);
      EXPECT_EQ(Readable(road.document()), without);
    }
    edit.reset();
    road.dictionary().StoreEntry(story.entry);

    if (!LeavesText(story.entry.text)) continue;
    Begin(story);
    edit.emplace(road.document());
    const int reversed = ForEach(story.entry, [&] { ReverseTranslate(*edit); });
    // Strokes that form a number together with others can't be reversed alone.
    if (reversed == count) {
      EXPECT_EQ(Readable(road.document()), without);
    }
    ForEach(story.entry, [&] { ReplaceByEntry(*edit, story.entry); });
    edit.reset();
    EXPECT_EQ(Finish(story), written);
  }
}

/// Removes the codes for kinds of text, since a text that the user has picked is marked as such.
std::string WithoutKinds(const std::string& text) {
  static const std::regex kKinds("<t[0-9]>");
  return std::regex_replace(text, kKinds, "");
}

/// Whether a transcript doesn't show that this was chosen: it has a command, or a quotation mark
/// that may open or close.
bool HidesInText(const std::string& entry) {
  static const std::regex kHidden("\"|\\{[A-Za-z]");
  return std::regex_search(entry, kHidden);
}

/// In one of a thousand jobs the text differs, mostly because opening and closing quotation marks
/// look alike.
TEST_P(CorrectedWords, ADecidedConflictReadsAsWritten) {
  for (const unsigned round : Rounds(20)) {
    const Story story(round);
    const Story other(round + 1);
    SCOPED_TRACE(std::to_string(round) + ": " + story.told + " or " + other.entry.text);
    const std::string texts[] = {story.entry.text, other.entry.text};
    if (!LeavesText(texts[0]) || !LeavesText(texts[1])) continue;
    // A conflict is decided for each word by itself, but number words would have been written as
    // one number.
    if (std::ranges::any_of(texts, BelongsToNumber)) continue;
    std::string written[2];
    for (int i = 0; i < 2; ++i) {
      DixEntry entry = story.entry;
      entry.text = texts[i];
      road.dictionary().StoreEntry(entry);
      Begin(story);
      written[i] = Finish(story);
    }
    DixEntry conflict = story.entry;
    conflict.text = '\\' + texts[0] + '\\' + texts[1];
    road.dictionary().StoreEntry(conflict);
    Begin(story);
    if (GoesOn()) road.Write(story.later);
    End();
    edit.emplace(road.document());
    const int count = ForEach(conflict, [] {});
    bool is_decided = true;
    for (const int choice : {0, 1, 0}) {
      bool is_known = true;
      const int decided = ForEach(conflict, [&] {
        is_known &= PickConflictAlternative(*edit, u"!@"[choice], &road.dictionary());
      });
      // Strokes that form a number together with others can't be decided alone. And where text is
      // hidden, the choice isn't known.
      is_decided = decided == count && is_known;
      if (!is_decided) break;
      EXPECT_EQ(WithoutKinds(Readable(road.document())), WithoutKinds(written[choice]));
    }
    edit.reset();
    if (is_decided && !GoesOn() && std::ranges::none_of(texts, HidesInText)) {
      const std::string text = road.Text();
      road.Retranslate();
      road.Begin(TranslationMode::kQuickTran);
      EXPECT_EQ(road.Text(), text) << "translated again";
    }
    road.dictionary().StoreEntry(story.entry);
  }
}

TEST_P(CorrectedWords, ReadAsWrittenWhenAListOfGlobalsIsApplied) {
  const auto list = road.registry.dictionaries.Open(road.folder / "globals.dix");
  for (const unsigned round : Rounds(20)) {
    const Story story(round);
    SCOPED_TRACE(std::to_string(round) + ": " + story.told);
    Begin(story);
    const std::string written = Finish(story);
    const DixEntry entries[] = {story.entry, Story(round + 1).entry, Story(round + 2).entry};
    if (std::ranges::any_of(entries, &DixEntry::IsConflict)) continue;
    for (const DixEntry& entry : entries) {
      road.dictionary().DeleteEntry(entry);
      list->StoreEntry(entry);
    }
    Begin(story);
    for (const DixEntry& entry : entries) road.dictionary().StoreEntry(entry);
    edit.emplace(road.document());
    edit->cursor = CDocHandle(road.document(), road.document().GetFirstParagraph(), -1);
    ApplyGlobals(*edit, list->GetPathName());
    edit.reset();
    EXPECT_EQ(Finish(story), written);
    for (const DixEntry& entry : entries) list->DeleteEntry(entry);
  }
}

INSTANTIATE_TEST_SUITE_P(Jobs, CorrectedWords, testing::Bool(), [](const auto& info) {
  return info.param ? "ThatGoOnLive" : "ThatHaveEnded";
});

}  // namespace

}  // namespace quorvex
