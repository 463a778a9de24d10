#include "editor/on_air/transmission.h"

#include <algorithm>
#include <set>
#include <utility>
#include <vector>

#include "core/prompts.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "core/time/time_text.h"
#include "document/job/day_on_air.h"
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

/// A script that was written on the machine while nothing was sent. Who sends it line by line is
/// asked once.
struct WrittenScript {
  explicit WrittenScript(CEngDoc&) {}

  bool may_be_sent = false;
};

bool IsWrittenScript(const CEngDoc& document) {
  return !document.IsRealtimeAttached() && !WasOnAirToday(document) &&
         document.GetInfoString(DocInfoKey::kWrittenOnAir).empty();
}

void Retransmit(const CDocHandle& at, const std::set<int>& left_out) {
  CEngDoc& document = at.GetDocument();
  if (left_out.contains(at.GetParagraphId())) {
    document.AddCorrection(at.GetParagraph());  // goes out without what was off air
  } else if (CTranThread* const session = GetTranslationSession(document)) {
    session->RetransmitParagraph(at);
  }
}

/// The paragraphs that hold such text between two places.
std::set<int> ListParagraphs(const CDocHandle& from, const CDocHandle& to,
                             const IsMissedAt& is_missed) {
  std::set<int> found;
  for (const CParagraph* at = from.paragraph(); at;
       at = at == to.paragraph() ? nullptr : at->Next()) {
    const int start = at == from.paragraph() ? std::max(from.GetCharIndex(), 0) : 0;
    const int end = at == to.paragraph() ? to.GetCharIndex() : at->GetTextLength();
    for (int i = at->text().SkipCodes(start); i < end; i = at->text().NextText(i)) {
      if (!is_missed(*at, i)) continue;
      found.insert(at->GetId());
      break;
    }
  }
  return found;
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

IsMissedAt FindTextOffAlone(CEngDoc& document) {
  std::vector<MissedText> all;
  CTranThread* const session = GetTranslationSession(document);
  RealtimeOutputs* const outputs = session ? session->stage().host().outputs() : nullptr;
  for (int i = 0; outputs && i < outputs->size(); ++i) {
    COutReal& output = (*outputs)[i];
    if (output.enabled()) all.push_back(output.live_switch().missed().WhileSwitchedOff());
  }
  return [&document, all = std::move(all)](const CParagraph& paragraph, int index) {
    CParagraph* const own = document.GetParagraphById(paragraph.GetId());
    return std::ranges::any_of(all, [&](const MissedText& missed) {
      return index < 0 ? missed.HoldsStart(paragraph.GetId())
                       : missed.Holds({document, *own, index});
    });
  };
}

std::optional<std::set<int>> ChooseWhatToLeaveOut(const CDocHandle& from, const CDocHandle& to,
                                                  bool may_ask) {
  TextOffAir off_air = FindTextOffAir(from, to);
  const bool is_only_missed = off_air.paragraphs.empty();
  off_air.paragraphs.merge(ListParagraphs(from, to, FindTextOffAlone(from.GetDocument())));
  const bool is_script = IsWrittenScript(from.GetDocument());
  bool& may_be_sent = from.GetDocument().Get<WrittenScript>().may_be_sent;
  if (off_air.paragraphs.empty() || (is_script && may_be_sent)) return std::set<int>();
  const int question = is_only_missed ? str::kSendMissedToo : str::kSendOffAirToo;
  const int answer = may_ask ? ShowAlert(question, Buttons::kYesNoCancelSafe) : Answer::kNo;
  may_be_sent = is_script && answer == Answer::kYes;
  if (answer == Answer::kYes) return std::set<int>();
  if (answer != Answer::kNo || (off_air.is_all && !is_only_missed)) return {};
  return off_air.paragraphs;
}

void RetransmitText(EditSession& edit) {
  CTranThread* const session = GetTranslationSession(edit.document());
  if (!session || !session->IsSendingOutput()) return;
  const bool is_one = !edit.block.Exists() || edit.block.IsInOneParagraph();
  const CDocHandle first = is_one ? GetCaretPlace(edit) : edit.block.start();
  // Paragraphs are sent whole, but for the one in which the block ends.
  CDocHandle to = is_one ? first : edit.block.end();
  is_one ? to.MoveToParagraphEnd() : to.SetBeforeParagraphStart();
  const auto left_out = ChooseWhatToLeaveOut({edit.document(), first.GetParagraph()}, to);
  if (!left_out) return;
  if (is_one) return Retransmit(first, *left_out);
  edit.Move([&] {
    CDocHandle at = edit.block.start();
    const CDocHandle end = edit.block.end();
    edit.ClearBlock();
    for (; at.paragraph() != end.paragraph(); at.StepParagraph(true)) Retransmit(at, *left_out);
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
    if (PageInRange(range, i + 1)) outputs[i].SendTyped(bytes);
  }
}

}  // namespace quorvex
