#include "jobs/reports/draft_transcript.h"

#include <utility>

#include "document/editing/insert_document.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/text_edit.h"
#include "document/model/copied_paragraph.h"
#include "document/model/print_command.h"

namespace quorvex {

DraftTranscript::DraftTranscript(const CEngDoc& destination) : document_(destination.user()) {
  TranscriptHeader& header = document_.EditHeader();
  header = destination.header();
  header.dictionaries.clear();
}

void DraftTranscript::BeginParagraph() {
  if (!std::exchange(is_empty_, false)) {
    end_.MoveTo(document_.CreateParagraph(document_.GetLastParagraph()), 0);
  }
}

void DraftTranscript::AddParagraph(int format, std::u16string_view typed_text) {
  BeginParagraph();
  ApplyFormat(end_, format);
  if (!typed_text.empty()) InsertTypedText(end_, typed_text, kTypedText);
}

void DraftTranscript::AddPrintCommand(int command, std::u16string_view text) {
  AddParagraph(kFixedFormat);
  end_.GetParagraph().SetLabel(0);
  MakePrintCommand(end_, command);
  InsertText(end_, text);
}

void DraftTranscript::AddTranscript(const CEngDoc& source) {
  TextCopier copier(source, document_, false, 0);
  for (const CParagraph* copied = &source.GetFirstParagraph(); copied; copied = copied->Next()) {
    BeginParagraph();
    CopyAttributes(source, *copied, end_, false);
    InsertText(end_, copier.Copy(*copied, false));
  }
}

void DraftTranscript::TakeBack() { document_.RemoveParagraph(document_.GetLastParagraph()); }

void DraftTranscript::InsertAt(CDocHandle& at) {
  InsertParagraphs(at, document_, {.with_steno = false, .whole_paragraphs = true});
}

}  // namespace quorvex
