// Makes a transcript for scripts from the lines of its input, a paragraph each:
//
//   Q Did you see it?
//   A Yes.
//   MR. SMITH: Objection.
//   S|A script command
//   - Text without a label.
//   IX EXBT|NUMSORT
//   VOL 2 Q What begins a new page and volume?
//   09:30:00 BY MR. JONES:
//
//   make_transcript Smith.qvx < lines

#include <iostream>

#include "core/time/clock.h"
#include "core/time/time_text.h"
#include "document/document_registry.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/text_edit.h"
#include "document/model/print_command.h"
#include "settings/user_set.h"

int main(int count, char** arguments) {
  using namespace quorvex;
  constexpr std::string_view kTime = "09:30:00";
  auto& transcripts = DocumentRegistry::Get().transcripts;
  auto transcript = count == 2 ? transcripts.Open(arguments[1]) : nullptr;
  if (!transcript) return 1;
  CDocHandle at(*transcript);
  bool is_first = true;
  for (std::string line; std::getline(std::cin, line); is_first = false) {
    if (!is_first) at.MoveTo(transcript->CreateParagraph(at.GetParagraph()), 0);
    if (line.starts_with("VOL ")) {
      InsertPrintCommand(at, kPageBreak, 0);
      InsertPrintCommand(at, kNewVolumeNumber, std::stoi(line.substr(4)));
      line.erase(0, line.find(' ', 4) + 1);
    }
    if (line.size() > kTime.size() && line[2] == ':' && line[5] == ':') {
      const auto time = static_cast<std::int32_t>(ParseTimecodeMs(line.substr(0, kTime.size())));
      at.GetParagraph().SetTimeStamp({MsToTimeBytes(time)});
      line.erase(0, kTime.size() + 1);
    }
    if (line.starts_with("IX ")) {
      MakePrintCommand(at, kIndexCommand);
      InsertText(at, line.substr(3));
      continue;
    }
    if (line.starts_with("BY ")) {
      ApplyFormat(at, kByLineSQFormat);
      SetSpeakerLabel(at, line);
      continue;
    }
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
