#include "lessons/script/script_builder.h"

#include <unordered_map>

#include <unistd.h>

#include "core/files/files.h"
#include "core/log.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/dix_doc.h"
#include "document/document_registry.h"
#include "document/eng_doc.h"
#include "document/model/text_codes.h"
#include "document/model/translation_moves.h"
#include "editor/utilities/document_utilities.h"
#include "interchange/dictionaries/dictionary_import.h"
#include "interchange/rtf/rtf_writer.h"
#include "settings/user_set.h"

namespace quorvex {

namespace {

constexpr std::string_view kOptionalMark = "OPT";

/// Text with the strokes that gave it.
struct WrittenUnit {
  TextSteno steno;
  std::u16string text;
};

std::string ShownText(std::u16string text) {
  std::erase_if(text, IsLiteralMark);
  std::ranges::replace_if(
      text, [](char16_t c) { return c >= kLockSpace && c <= kNunTab; }, u' ');
  return WStringToStdString(text);
}

std::u16string ParagraphOpening(const CDocHandle& at) {
  const std::u16string text = u"\r\n" + at.GetLabelText();
  return text.ends_with(u' ') ? text : text + u"  ";
}

void ReadUnitsOfParagraph(CDocHandle at, bool with_opening, std::vector<WrittenUnit>& units) {
  std::optional<StrokeRange> strokes;
  if (with_opening) {
    at.SetBeforeParagraphStart();
    strokes = at.GetStrokeRange();
    units.push_back({GetSteno(at), ParagraphOpening(at)});
  }
  for (int index = 0; index < at.GetParagraphLength(); ++index) {
    if (!at.IsTextCharAt(index)) continue;
    at.SetCharIndex(index);
    if (std::exchange(strokes, at.GetStrokeRange()) != at.GetStrokeRange()) {
      units.push_back({GetSteno(at), {}});
    }
    units.back().text += at.GetChar();
  }
}

/// The units of the lesson, beginning with the first paragraph that has strokes: what stands before
/// it is a title.
std::vector<WrittenUnit> ReadUnits(CEngDoc& lesson) {
  std::vector<WrittenUnit> units;
  for (CParagraph* at = &lesson.GetFirstParagraph(); at != nullptr; at = at->Next()) {
    if (at->IsPrintCommand() || (units.empty() && at->CountEntries() == 0)) continue;
    ReadUnitsOfParagraph(CDocHandle(lesson, *at), !units.empty() || at->GetStrokes() > 0, units);
  }
  return units;
}

std::vector<WrittenUnit> JoinTextWithoutStrokes(std::vector<WrittenUnit> units) {
  std::vector<WrittenUnit> joined;
  std::u16string waiting;
  for (WrittenUnit& unit : units) {
    waiting += unit.text;
    if (unit.steno.keys.empty()) continue;
    joined.push_back({std::move(unit.steno), std::exchange(waiting, {})});
  }
  if (!joined.empty()) joined.back().text += waiting;
  return joined;
}

/// Makes items of units by what a dictionary says of their steno.
class ItemMaker {
 public:
  explicit ItemMaker(CDixDoc& dictionary) : dictionary_(dictionary), held_(dictionary.Lock()) {
    DixSortIndex& index = dictionary.GetTextIndex();
    DixEntry entry;
    for (int row = 0; index.GetEntryAt(row, entry) == DixResult::kDone; ++row) {
      if (!entry.IsTextKey()) outlines_by_text_[entry.text].push_back(entry.key);
    }
  }

  LessonItem Make(const WrittenUnit& unit) {
    LessonItem item{.text = ShownText(unit.text), .outlines = {unit.steno.keys}};
    DixEntry entry;
    entry.key = unit.steno.keys;
    entry.SetLayout(unit.steno.layout);
    if (!dictionary_.Lookup(entry)) return item;
    item.optional = entry.Comment() == kOptionalMark;
    AddOutlinesOf(entry.text, item);
    // Redirections are followed, as they are when the student's strokes are looked up.
    if (entry.IsRedirect()) dictionary_.Lookup(entry, CDixDoc::kCopyText);
    item.dixText = entry.text;
    AddOutlinesOf(entry.text, item);
    std::string nothing_typed;
    dictionary_.MatchTextKeys(entry, nothing_typed);
    AddOutlinesOf(entry.text, item);
    return item;
  }

 private:
  void AddOutlinesOf(const std::string& text, LessonItem& item) const {
    const auto found = outlines_by_text_.find(text);
    if (found == outlines_by_text_.end()) return;
    for (const std::string& keys : found->second) {
      if (!item.Accepts(keys)) item.outlines.push_back(keys);
    }
  }

  CDixDoc& dictionary_;
  const CDixDoc::Guard held_;
  std::unordered_map<std::string, std::vector<std::string>> outlines_by_text_;
};

}  // namespace

LessonScript BuildWordScript(const CEngDoc& lesson) {
  LessonScript script;
  for (std::string& word : SplitAtWhiteSpace(ShownText(GetDocumentText(lesson)))) {
    script.Add({.text = std::move(word)});
  }
  return script;
}

LessonScript BuildStenoScript(CEngDoc& lesson, CDixDoc& dictionary) {
  const std::vector<WrittenUnit> units = JoinTextWithoutStrokes(ReadUnits(lesson));
  if (units.empty()) return BuildWordScript(lesson);
  ItemMaker maker(dictionary);
  LessonScript script;
  for (const WrittenUnit& unit : units) script.Add(maker.Make(unit));
  return script;
}

void FillEmptyLessonDictionary(CEngDoc& lesson, CDixDoc& dictionary) {
  if (dictionary.GetIndex().GetCount() > 0 || ReadUnits(lesson).empty()) return;
  const std::optional<std::string> rtf = MakeRtfTranscript(ExportRange(lesson));
  if (!rtf) return;
  const std::filesystem::path file =
      GetTempEnvironmentFolder() / ("lesson" + IntToString(getpid()) + ".rtf");
  if (const Result written = ReplaceFile(file, *rtf); !written) return WriteLog(written.reason());
  ImportDictionary(
      dictionary, file, DocumentRegistry::Get().dictionaries,
      {.layout = lesson.user().settings.translation.writer_language, .is_lesson = true});
  DeleteFileForced(file);
}

}  // namespace quorvex
