#include "document/files/notes_export.h"

#include "document/document_registry.h"

namespace quorvex {

bool WriteStenoToNotes(const CEngDoc& document, const std::filesystem::path& notes) {
  auto& open_notes = DocumentRegistry::Get().notes;
  std::shared_ptr<CNoteDoc> file = open_notes.Open(notes);
  if (!file) return false;
  for (const CParagraph* paragraph = &document.GetFirstParagraph(); paragraph;
       paragraph = paragraph->Next()) {
    for (const ParagraphUnit& unit : paragraph->units().all()) file->AppendStroke(unit.ToStroke());
  }
  return open_notes.Close(file);
}

}  // namespace quorvex
