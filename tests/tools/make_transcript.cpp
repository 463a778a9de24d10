// Makes a transcript for scripts from the lines of its input, a paragraph each:
//
//   Q Did you see it?
//   A Yes.
//   MR. SMITH: Objection.
//   S|A script command
//   - Text without a label.
//
//   make_transcript Smith.qvx < lines

#include <iostream>

#include "document/document_registry.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/text_edit.h"
#include "document/model/print_command.h"
#include "settings/user_set.h"

int main(int count, char** arguments) {
  using namespace quorvex;
  auto& transcripts = DocumentRegistry::Get().transcripts;
  auto transcript = count == 2 ? transcripts.Open(arguments[1]) : nullptr;
  if (!transcript) return 1;
  CDocHandle at(*transcript);
  bool is_first = true;
  for (std::string line; std::getline(std::cin, line); is_first = false) {
    if (!is_first) at.MoveTo(transcript->CreateParagraph(at.GetParagraph()), 0);
    if (line.find('|') == 1 || line.starts_with("- ")) {
      ApplyFormat(at, kFixedFormat);
      if (line[1] == '|') MakePrintCommand(at, kScriptCommand);
      InsertText(at, line.substr(line[1] == '|' ? 0 : 2));
      continue;
    }
    const bool is_speaker = !line.starts_with("Q ") && !line.starts_with("A ");
    ApplyFormat(at, is_speaker ? kSpeakerFormat : line[0] == 'Q' ? kQuestionFormat : kAnswerFormat);
    const std::size_t label = is_speaker ? line.find(": ") : 0;
    if (is_speaker) SetSpeakerLabel(at, line.substr(0, label));
    InsertTypedText(at, line.substr(label + 2), kPlainText);
  }
  return transcripts.Close(transcript) ? 0 : 1;
}
