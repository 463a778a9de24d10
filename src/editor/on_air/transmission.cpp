#include "editor/on_air/transmission.h"

#include <set>

#include "core/prompts.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "core/time/time_text.h"
#include "document/job/marks_of_strokes.h"
#include "document/model/print_command.h"
#include "document/model/redaction.h"
#include "document/pages/line_numbers.h"
#include "document/search/search_template.h"
#include "editor/typing/live_typing.h"
#include "realtime/outputs.h"
#include "string_ids/edit_commands.h"
#include "translation/tran_thread.h"

namespace quorvex {
namespace {

void Retransmit(const CDocHandle& at) {
  if (CTranThread* const session = GetTranslationSession(at.GetDocument())) {
    session->RetransmitParagraph(at);
  }
}

std::string FillField(const std::string& field, const CDocHandle& at) {
  if (field.empty()) return " ";
  if (!field.starts_with('%')) return field;
  const std::tm now = LocalTime(GetUnixTime());
  if (field == "%PAGENUM") return IntToString(at.GetPage());
  if (field == "%LINENUM") return IntToString(GetLineNumber(at));
  if (field == "%DATE") return FormatDateTimeText("%#m/%#d/%Y", now);
  if (field == "%TIME") return FormatDateTimeText("%H:%M:%S", now);
  return field.substr(1);
}

}  // namespace

std::optional<std::set<int>> ChooseWhatToLeaveOut(const EditSession& edit) {
  if (!edit.block.Exists()) return std::set<int>();
  const TextOffAir off_air = FindTextOffAir(edit.block.start(), edit.block.end());
  if (off_air.is_all || off_air.paragraphs.empty()) return std::set<int>();
  const int answer = ShowAlert(str::kSendOffAirToo, Buttons::kYesNoCancelSafe);
  if (answer == Answer::kYes) return std::set<int>();
  if (answer != Answer::kNo) return {};
  return off_air.paragraphs;
}

void RetransmitText(EditSession& edit) {
  CTranThread* const session = GetTranslationSession(edit.document());
  if (!session || !session->IsSendingOutput()) return;
  if (!edit.block.Exists() || edit.block.IsInOneParagraph()) {
    return Retransmit(GetCaretPlace(edit));
  }
  const auto left_out = ChooseWhatToLeaveOut(edit);
  if (!left_out) return;
  edit.Move([&] {
    CDocHandle at = edit.block.start();
    const CDocHandle end = edit.block.end();
    edit.ClearBlock();
    for (; at.paragraph() != end.paragraph(); at.StepParagraph(true)) {
      if (!left_out->contains(at.GetParagraphId())) {
        Retransmit(at);
      } else {
        edit.document().AddCorrection(at.GetParagraph());  // goes out without what was off air
      }
    }
    edit.PlaceCursor(at);
  });
}

void SendRedi(EditSession& edit) {
  CTranThread* const session = GetTranslationSession(edit.document());
  CDocHandle at(edit.document(), GetCaretPlace(edit).GetParagraph());
  if (!session || !at.IsPrintCommand() || at.GetParagraphFormat() != kAttachmentCommand) return;
  const std::u16string text = GetShownText(edit.document(), at.GetParagraph());
  std::vector<std::string> fields = SplitString(WStringToStdString(text), '|');
  if (fields.back().empty()) fields.pop_back();
  std::string data;
  for (const std::string& field : fields) {
    data +=
        WStringToStdString(ExpandSpeakerWildcards(at, StdStringToWString(FillField(field, at))));
    data += '\0';
  }
  at.MoveToParagraphEnd();
  session->stage().SendToOutputs(OutputEvent::kBlock, data, &at);
  edit.Move([&] { edit.PlaceCursor(at); });
}

void SendDirectOutput(RealtimeOutputs& outputs, std::string_view data, std::string_view range) {
  const std::string bytes = DecodeControlEscapes(data);
  for (int i = 0; i < outputs.size(); ++i) {
    if (PageInRange(range, i + 1)) outputs[i].Send(bytes);
  }
}

}  // namespace quorvex
