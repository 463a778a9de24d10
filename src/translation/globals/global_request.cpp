#include "translation/globals/global_request.h"

#include "core/files/paths.h"
#include "core/text/chars.h"
#include "document/document_registry.h"
#include "document/editing/change_scope.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/pending_changes.h"
#include "document/editing/text_edit.h"
#include "document/eng_doc.h"
#include "translation/globals/global_task.h"

namespace quorvex {

namespace {

void PutBack(CDocHandle& at, int characters, const ReplacedText& place) {
  if (!place.was_translated || at.GetTextType() == kRedactedText) {
    ReplaceByTyping(at, characters, place.old_text);
    return;
  }
  DeleteChars(at, characters);
  at.SkipToTextChar();
  InsertTypedText(at, place.old_text, kPlainText);
}

}  // namespace

void GlobalRequest::SetTexts(std::string_view old_text, std::string_view new_text) {
  old_.text = old_text.substr(0, old_text.find_last_not_of(" \t\r\n") + 1);
  old_.old_entry = new_text_ = new_text;
}

void GlobalRequest::KeepKindsOfText(const Stretch& marked) {
  const bool is_whole =
      marked.start.paragraph() == marked.end.paragraph() && marked.start.GetChar() == kStrokesCode;
  if (!is_whole || !(HoldsTextType(marked, kUntranslated) || HoldsTextType(marked, kConflict))) {
    return;
  }
  const CParagraph& paragraph = marked.start.GetParagraph();
  const std::u16string& text = paragraph.GetText();
  std::u16string& coded = old_.coded_text;
  // The capital of a sentence's start stays there.
  bool is_small = !old_.text.empty() && IsLowerLetter(old_.text.front());
  int type = kPlainText;
  for (int i = marked.start.index(); i < marked.end.index(); ++i) {
    if (text[i] == kStrokesCode) coded += text.substr(i, ReadCode(text, i).length);
    if (!IsText(text[i])) continue;
    const bool is_last_blanks =
        paragraph.GetPlainText(i, marked.end.index()).find_first_not_of(u" \x10") == text.npos;
    if (is_last_blanks) continue;
    const int type_here = paragraph.GetRunAttributesAt(i).type;
    if (type_here != std::exchange(type, type_here)) coded += EncodeCode(kTypeCode, type);
    coded += std::exchange(is_small, false) ? ToLowerChar(text[i]) : text[i];
  }
}

std::string GlobalRequest::FormatForList() const {
  return DixEntryStenoText(entry) + " = " + new_text_;
}

void GlobalRequest::Unglobal(CEngDoc& document) const {
  RestoreEntry();
  if (replaced) {
    const ChangeBatch batch(document);
    return RestoreTexts();
  }
  auto outlines = std::make_shared<StenoGlobals>();
  outlines->Add(entry, old_);
  RunGlobalTask(document, {.outlines = std::move(outlines)});
}

void GlobalRequest::RestoreEntry() const {
  DixRegistry& dictionaries = DocumentRegistry::Get().dictionaries;
  if (dictionary_.empty()) return;
  DixRegistry::Lease dictionary = dictionaries.FindOpen(dictionary_);
  if (!dictionary && PathExists(dictionary_)) dictionary = dictionaries.Open(dictionary_);
  if (!dictionary) return;
  entry.text.empty() ? dictionary->DeleteEntry(entry) : dictionary->StoreEntry(entry);
  dictionaries.Close(dictionary);
}

/// The new words may also stand where they were really said, so only the known places change, and
/// only while they still read as the global left them.
void GlobalRequest::RestoreTexts() const {
  const std::u16string written = ToLowerW(StdStringToWString(new_text_));
  for (const ReplacedText& place : *replaced) {
    CDocHandle at(place.start);
    if (at.IsBeforeParagraphStart()) {
      const bool is_as_left = ToLowerW(at.GetLabelText()).find(written) != std::u16string::npos;
      if (is_as_left) SetSpeakerLabel(at, place.old_text);
    } else if (ToLowerW(at.GetParagraph().GetPlainText(at.index())).starts_with(written)) {
      PutBack(at, static_cast<int>(written.size()), place);
    }
    SendPendingChanges(at);
  }
}

}  // namespace quorvex
