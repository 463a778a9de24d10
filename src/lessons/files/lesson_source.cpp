#include "lessons/files/lesson_source.h"

#include <set>

#include "core/files/paths.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "dictionary/dix_doc.h"
#include "document/document_registry.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/text_edit.h"
#include "document/model/print_command.h"
#include "lessons/script/lesson_script.h"
#include "settings/user_set.h"

namespace quorvex {

namespace {

struct SourceUnit {
  std::string text;
  std::string keys;
};

std::vector<SourceUnit> ReadSourceUnits(std::string_view lines) {
  std::vector<SourceUnit> units;
  for (const std::string& piece : SplitAtWhiteSpace(lines)) {
    const std::size_t sign = piece.find('=');
    units.push_back(
        {piece.substr(0, sign), EncodeStenoText(kStandardLayout, piece.substr(sign + 1))});
  }
  return units;
}

void WriteUnit(CDocHandle& at, const SourceUnit& unit) {
  const auto strokes = static_cast<int>(StrokeCount(unit.keys));
  if (unit.text == "{Q}" || unit.text == "{A}") {
    ApplyFormat(at, unit.text == "{Q}" ? kQuestionFormat : kAnswerFormat);
    at.GetParagraph().SetStrokes(strokes);
  } else {
    const bool joins = at.GetParagraphLength() == 0 || !IsLetter(unit.text.front());
    InsertStrokeCountCode(at, strokes);
    InsertText(at, joins ? unit.text : ' ' + unit.text);
  }
  for (int i = 0; i < strokes; ++i) {
    ParagraphUnit stroke;
    stroke.keys = KeysAt(unit.keys, i);
    at.GetParagraph().AppendUnit(stroke);
  }
}

std::vector<DixEntry> EntriesThatWrite(std::string_view lines, std::vector<DixEntry> known) {
  std::set<std::string> outlines;
  for (const SourceUnit& unit : ReadSourceUnits(lines)) outlines.insert(unit.keys);
  std::set<std::string> texts;
  for (const DixEntry& entry : known) {
    if (outlines.contains(entry.key)) texts.insert(entry.text);
  }
  std::erase_if(known, [&](const DixEntry& entry) { return !texts.contains(entry.text); });
  return known;
}

bool MakeDictionary(const std::filesystem::path& file, std::vector<DixEntry> entries) {
  DixRegistry& registry = DocumentRegistry::Get().dictionaries;
  DixRegistry::Lease dictionary = registry.Open(file);
  if (!dictionary) return false;
  {
    const CDixDoc::Batch batch(*dictionary);
    for (DixEntry& entry : entries) dictionary->StoreEntry(std::move(entry), CDixDoc::kNewEntry);
  }
  const bool saved = dictionary->SaveDictionary();
  registry.Close(dictionary);
  return saved;
}

bool MakeTranscript(const std::filesystem::path& file, std::string_view source) {
  auto& registry = DocumentRegistry::Get().transcripts;
  auto transcript = registry.Open(file);
  if (!transcript) return false;
  WriteLessonSource(source, *transcript);
  return registry.Close(transcript) && IsRegularFile(file);
}

}  // namespace

void WriteLessonSource(std::string_view source, CEngDoc& lesson) {
  const std::vector<std::string> lines = SplitString(source, '\n');
  CDocHandle at(lesson);
  InsertText(at, lines.front());
  for (const std::string& line : std::span(lines).subspan(1)) {
    if (line.empty()) continue;
    at.MoveTo(lesson.CreateParagraph(at.GetParagraph()), 0);
    for (const SourceUnit& unit : ReadSourceUnits(line)) WriteUnit(at, unit);
  }
  at.MoveToDocumentStart();
  MakePrintCommand(at, kScriptCommand);
}

Result MakeLessonFiles(std::string_view source, const std::vector<DixEntry>& known,
                       const LessonFiles& files) {
  const std::string_view lines = source.substr(source.find('\n') + 1);
  // The transcript is made last: a lesson is found by its transcript, so one that is found is
  // complete.
  if (MakeDictionary(files.dictionary, EntriesThatWrite(lines, known)) &&
      MakeTranscript(files.transcript, source)) {
    return Result::Ok();
  }
  return Result::Failure("The lesson " + PathText(files.transcript.stem()) + " can't be made.");
}

}  // namespace quorvex
