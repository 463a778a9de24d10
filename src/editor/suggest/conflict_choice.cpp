#include "editor/suggest/conflict_choice.h"

#include <algorithm>

#include "core/files/paths.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/dix_doc.h"
#include "dictionary/editing/ai_items.h"
#include "document/document_registry.h"
#include "document/editing/text_edit.h"
#include "document/job/job_dictionaries.h"
#include "document/job/source_entries.h"
#include "editor/dictionary/marked_entry.h"
#include "editor/edit_session.h"
#include "editor/find/scans.h"
#include "settings/user_set.h"
#include "suggest/word_context.h"
#include "translation/entries/conflict.h"
#include "translation/globals/replacement.h"

namespace quorvex {
namespace {

/// Whether the cursor is on a conflict, decided or not.
bool IsOnConflict(const EditSession& edit) {
  const CDocHandle& cursor = edit.cursor;
  const int type = cursor.GetTextType();
  return !cursor.IsBeforeParagraphStart() && !cursor.IsAtParagraphEnd() &&
         (type == kConflict || type == kUserSelected || type == kAutoSelected);
}

/// The conflict at the cursor, and the dictionary that has it.
class ConflictAtCursor {
 public:
  ConflictAtCursor(const EditSession& edit, CDixDoc* main_dictionary) {
    if (!MayBeOnConflict(edit) && !edit.cursor.IsBeforeParagraphStart()) return;
    stretch = GetTranslationAtCursor(edit);
    if (!stretch) return;
    written_ = ReadAsEntry(*stretch);
    if (!written_.key.empty()) FindEntryForSteno(edit, main_dictionary);
    // Redacted text may be any word. If it fits none of the alternatives, it isn't this conflict.
    if (!entry.text.empty() && edit.cursor.GetTextType() == kRedactedText && !Fits(entry)) {
      entry = {};
      dictionary = nullptr;
    }
  }
  ~ConflictAtCursor() {
    if (own_dictionary_) DocumentRegistry::Get().dictionaries.Close(own_dictionary_);
  }
  ConflictAtCursor(const ConflictAtCursor&) = delete;
  ConflictAtCursor& operator=(const ConflictAtCursor&) = delete;

  std::optional<Stretch> stretch;
  DixEntry entry;
  CDixDoc* dictionary = nullptr;  ///< null: at most the transcript shows the conflict

  std::vector<std::string> GetChoices() const { return ConflictAlternatives(entry.text); }

  /// The number of the alternative that follows the present one, from 1. An undecided conflict
  /// counts as showing its first.
  int GetNextChoice() const {
    return std::max(FindShown(entry), 1) % static_cast<int>(GetChoices().size()) + 1;
  }

 private:
  /// The number of the alternative that the transcript shows, from 1; 0 if it is none of them.
  int FindShown(const DixEntry& conflict) const {
    return FindAlternative(conflict.text, TrimBlanks(written_.text));
  }

  bool Fits(const DixEntry& conflict) const {
    return FindShown(conflict) > 0 || LettersAlone(conflict.text) == LettersAlone(written_.text);
  }

  /// Looks the strokes up in a dictionary. True when its entry has certainly written the text, so
  /// that no other needs to be tried.
  bool TryDictionary(CDixDoc* candidate) {
    DixEntry found = written_;
    if (!candidate || !candidate->Lookup(found, CDixDoc::kCopyText | CDixDoc::kCopyKey) ||
        found.text.find('\\') == std::string::npos) {
      return false;
    }
    const bool fits = Fits(found);
    if (fits || !dictionary) {
      entry = std::move(found);
      dictionary = candidate;
    }
    return fits;
  }

  /// Takes the entry that the transcript was written from. It learns nothing.
  bool TryTranscript(CEngDoc& document) {
    for (const SourceEntry& each : document.Get<SourceEntries>().all()) {
      if (each.key != written_.key || each.layout != written_.GetLayout()) continue;
      DixEntry found = written_;
      found.text = each.text;
      if (each.text.find('\\') == std::string::npos || !Fits(found)) continue;
      entry = std::move(found);
      dictionary = nullptr;
      return true;
    }
    return false;
  }

  /// Looks the strokes up in the order in which the translator searches, so that it will find what
  /// the entry learns. The last one is the dictionary that lies beside the transcript.
  void FindEntryForSteno(const EditSession& edit, CDixDoc* main_dictionary) {
    CEngDoc& document = edit.document();
    for (int i = 0; i < std::ssize(document.header().dictionaries); ++i) {
      if (TryDictionary(OpenJobDictionary(document, i, 0))) return;
    }
    if (TryDictionary(main_dictionary) || !MayBeOnConflict(edit)) return;
    const auto own = std::filesystem::path(document.GetPath()).replace_extension(".dix");
    if (!dictionary && !document.GetPath().empty() && IsRegularFile(own)) {
      own_dictionary_ = DocumentRegistry::Get().dictionaries.Open(own);
      if (TryDictionary(own_dictionary_.get())) return;
    }
    // Scopists may not have the reporter's dictionaries.
    if (TryTranscript(document)) return;
    // In older files at least an undecided conflict shows all its alternatives.
    if (written_.text.starts_with('\\')) {
      entry = written_;
      entry.text = TrimBlanks(written_.text);
      dictionary = nullptr;
    }
  }

  DixEntry written_;
  DixRegistry::Lease own_dictionary_;
};

/// Adds a lesson, or replaces one that covers the same case. A word class of 0 in an item stands
/// for any.
void AddLesson(std::vector<AIItem>& items, const AIItem& lesson) {
  const auto known = std::ranges::find_if(items, [&](const AIItem& item) {
    return (item.left == lesson.left && (item.right == lesson.right || item.right == 0)) ||
           (item.left == 0 && item.right == lesson.right);
  });
  if (known == items.end()) {
    items.insert(items.begin(), lesson);
  } else {
    *known = lesson;
  }
}

/// Whether the conflict is between articles, such as "a" and "an". The first sound of the next word
/// decides those, whatever its class.
bool IsArticleConflict(const std::string& text) {
  CTranEntry unit;
  SetConflict(unit, text, {}, false);
  return unit.code == TranCode::kArticleConflict;
}

void Learn(const ConflictAtCursor& conflict, int choice) {
  const AIItem lesson{static_cast<std::uint8_t>(GetContextBeforeBlock(conflict.stretch->start)),
                      static_cast<std::uint8_t>(GetContextAfterBlock(conflict.stretch->end)),
                      choice};
  if ((lesson.left == 0 && lesson.right == 0) || IsArticleConflict(conflict.entry.text)) return;
  CDixDoc& dictionary = *conflict.dictionary;
  const auto held = dictionary.Lock();
  DixEntry stored = conflict.entry;
  if (!dictionary.Lookup(stored)) return;
  std::vector<AIItem> items = ReadAIItems(stored.AIData());
  if (std::ranges::count(items, kConflictLock) > 0) return;
  AddLesson(items, lesson);
  stored.SetAIData(WriteAIItems(items));
  dictionary.StoreEntry(std::move(stored));
}

void WriteChoice(EditSession& edit, const ConflictAtCursor& conflict, int choice, bool scans_on) {
  Stretch stretch = *conflict.stretch;
  const std::string text = CTranEntry{.text = conflict.entry.text}.GetAlternative(choice);
  edit.Change([&] {
    ReplaceTranslated(stretch, {.text = text, .type = kUserSelected});
    // The cursor stays on the chosen text, so that the user can type another digit.
    const std::optional<Translation> chosen = TranslationBefore(stretch.end);
    if (chosen && !scans_on) stretch.end.MoveTo(*chosen->paragraph, chosen->start);
    if (stretch.end.IsBeforeParagraphStart()) stretch.end.MoveToParagraphStart();
    edit.PlaceCursor(stretch.end);
  });
}

}  // namespace

bool MayBeOnConflict(const EditSession& edit) {
  const CDocHandle& cursor = edit.cursor;
  return IsOnConflict(edit) || (!cursor.IsBeforeParagraphStart() && !cursor.IsAtParagraphEnd() &&
                                cursor.GetTextType() == kRedactedText);
}

std::vector<std::string> GetConflictChoices(const EditSession& edit, CDixDoc* main_dictionary) {
  return ConflictAtCursor(edit, main_dictionary).GetChoices();
}

std::string DescribeConflictChoices(const std::vector<std::string>& choices) {
  std::string line;
  int number = 0;
  for (const std::string& choice : choices) line += IntToString(++number) + '-' + choice + ' ';
  return line;
}

bool PickConflictAlternative(EditSession& edit, char16_t key, CDixDoc* main_dictionary) {
  constexpr std::u16string_view kShiftedDigits = u")!@#$%^&*(";
  const bool teaches = IsDigitChar(key);
  const std::size_t digit = teaches ? key - u'0' : kShiftedDigits.find(key);
  const ConflictAtCursor conflict(edit, main_dictionary);
  const std::vector<std::string> choices = conflict.GetChoices();
  if (choices.empty()) return IsOnConflict(edit);
  if (digit > choices.size()) return true;
  const int choice = digit == 0 ? conflict.GetNextChoice() : static_cast<int>(digit);
  if (teaches && conflict.dictionary) Learn(conflict, choice);
  if (choices[choice - 1].empty()) return true;
  WriteChoice(edit, conflict, choice, edit.settings().scan_mode && GetLastScan(edit) != 0);
  ContinueMultiScan(edit);
  return true;
}

}  // namespace quorvex
