#include "document/job/statistics.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "core/text/chars.h"
#include "document/files/saving.h"
#include "document/model/text_codes.h"

namespace quorvex {
namespace {

constexpr int kWordsPerFolio = 72;

/// The state of a count that goes through the document.
struct Count {
  explicit Count(CEngDoc&) {}

  std::optional<CDocHandle> at;  ///< the paragraph to count next; empty: no count is running
  bool background = false;
  bool is_saved = false;  ///< the totals have to be saved, even if nothing else has changed
  int paragraphs = 0;
  int words = 0;
  int translations = 0;
  int untranslated = 0;
  int conflicts = 0;
  int selected = 0;
};

/// Finds where words begin. Dashes, apostrophes and the marks of literal text may stand in a word
/// but make none by themselves.
class WordStarts {
 public:
  bool IsStart(char16_t c) {
    if (!IsWordChar(c)) in_word_ = false;
    if (in_word_ || !IsWordChar(c) || c == u'-' || IsApostrophe(c) || c < u' ') return false;
    in_word_ = true;
    return true;
  }

 private:
  bool in_word_ = false;
};

int CountWordsOfLabel(std::u16string_view label) {
  WordStarts starts;
  return static_cast<int>(
      std::count_if(label.begin(), label.end(), [&](char16_t c) { return starts.IsStart(c); }));
}

/// Counts a translation once, however many words it has. The translator counts in the same way.
void CountTranslationOf(Count& count, int text_type) {
  if (text_type == kUntranslated) ++count.untranslated;
  if (text_type == kConflict || text_type == kUserSelected) ++count.conflicts;
  if (text_type == kAutoSelected) {
    ++count.conflicts;
    ++count.selected;
  }
}

/// The number of translations in a paragraph. Print commands that were written on the machine count
/// too.
int CountTranslations(const CParagraph& paragraph) {
  int translations = paragraph.GetStrokes() > 0 ? 1 : 0;
  const CodedText& text = paragraph.text();
  for (int at = text.FindCode(0, kStrokesCode); at != -1;
       at = text.FindCode(at + 1, kStrokesCode)) {
    ++translations;
  }
  return translations;
}

void CountParagraph(Count& count, const CDocHandle& at) {
  ++count.paragraphs;
  const std::u16string& text = at.GetParagraph().GetText();
  bool label_counted = false;
  WordStarts starts;
  int type = kPlainText;
  bool is_type_counted = false;  // whether this text's translation is counted
  for (std::size_t i = 0; i < text.size();) {
    if (!IsText(text[i])) {
      const TextCode code = ReadCode(text, i);
      if (code.code == kTypeCode) type = code.value;
      if (code.code == kTypeCode || code.code == kStrokesCode) is_type_counted = false;
      i += code.length;
      continue;
    }
    if (!label_counted) count.words += CountWordsOfLabel(at.GetLabelText());
    label_counted = true;
    if (starts.IsStart(text[i])) ++count.words;
    if (text[i] > u' ' && !std::exchange(is_type_counted, true)) CountTranslationOf(count, type);
    ++i;
  }
}

void StoreTotals(CEngDoc& document, const Count& count) {
  std::optional<QuietChange> quiet;
  if (!count.is_saved) quiet.emplace(document);
  if (document.translation() == nullptr) {
    // Text without strokes, as from another system, has no translations, so its words are counted.
    document.SetInfoInt(DocInfoKey::kEntries,
                        count.translations > 0 ? count.translations : count.words);
    document.SetInfoInt(DocInfoKey::kUntranslated, count.untranslated);
    document.SetInfoInt(DocInfoKey::kConflicts, count.conflicts);
    document.SetInfoInt(DocInfoKey::kConflictsSelected, count.selected);
  }
  CDocHandle end(document);
  end.MoveToDocumentEnd();
  const PagePosition last = end.GetPagePosition();
  document.SetInfoInt(DocInfoKey::kPagesCounted, last.abs_page);
  document.SetInfoInt(DocInfoKey::kParagraphs, count.paragraphs);
  document.SetInfoInt(DocInfoKey::kLines, last.abs_line);
  document.SetInfoInt(DocInfoKey::kFolios, (count.words - 1) / kWordsPerFolio + 1);
  document.SetInfoInt(DocInfoKey::kWords, count.words);
  document.SetInfoInt(DocInfoKey::kPages, last.page);
}

}  // namespace

void ResetStatistics(CEngDoc& document, bool background) {
  Count& count = document.Get<Count>();
  const bool is_saved = count.at && count.is_saved;
  count = Count(document);
  count.is_saved = is_saved;
  count.at.emplace(document);
  count.background = background;
}

void CountTranslation(CEngDoc& document) {
  ResetStatistics(document, true);
  document.Get<Count>().is_saved = true;
}

void UpdateStatisticsStep(CEngDoc& document, bool background) {
  Count* const count = document.Find<Count>();
  if (count == nullptr || !count->at || (background && !count->background)) return;
  count->translations += CountTranslations(count->at->GetParagraph());
  if (!count->at->IsPrintCommand() && !count->at->IsLinelessFormat()) {
    CountParagraph(*count, *count->at);
  }
  if (CParagraph* const next = count->at->GetParagraph().Next()) {
    count->at->MoveTo(*next, 0);
    return;
  }
  StoreTotals(document, *count);
  count->at.reset();
}

bool IsCountingStatistics(const CEngDoc& document) {
  const Count* const count = document.Find<Count>();
  return count != nullptr && count->at.has_value();
}

int GetStatisticsLine(const CEngDoc& document) {
  return IsCountingStatistics(document) ? document.Find<Count>()->at->GetAbsLine() : 0;
}

}  // namespace quorvex
