// Commands and line breaks for receivers that show captions.

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/editing/paragraph_style.h"
#include "document/eng_doc.h"
#include "realtime/outputs.h"
#include "settings/user_set.h"
#include "translation/text/unit_writer.h"

namespace quorvex {

namespace {

/// How far a break is looked for before the end of a line that is too long.
constexpr int kLookBack = 24;

/// The place of the last comma, or of the last word that joins clauses.
int FindClause(const std::u16string& text, int from) {
  const std::u16string upper = ToUpperW(text);
  for (int i = static_cast<int>(text.size()) - 1; i >= from; --i) {
    if (text[i] == u',' || text[i] == u';') {
      const int next = i + 1;
      return next < static_cast<int>(text.size()) && text[next] == u' ' ? next + 1 : next;
    }
    for (const std::u16string_view word : {u" AND ", u" OR ", u" BUT ", u" NOR "}) {
      if (std::u16string_view(upper).substr(static_cast<std::size_t>(i)).starts_with(word))
        return i;
    }
  }
  return -1;
}

}  // namespace

bool UnitWriter::SendsCaptions() const {
  const RealtimeOutputs* const outputs = stage_.host().outputs();
  if (!writer_.writes_at_end() || !outputs || outputs->empty()) return false;
  return (*outputs)[0].ShowsCaptions();
}

/// Captions go on in a new paragraph after their screen was cleared or moved.
void UnitWriter::RunCaptionCommand(CTranEntry& unit) {
  if (unit.code == TranCode::kClearCaptions) {
    stage_.SendToOutputs(OutputEvent::kClearScreen);
  } else {
    const auto [top_row, rows] = unit.GetNumbers();
    stage_.SendToOutputs(OutputEvent::kCaptionRows, CaptionRowsText(top_row, rows));
  }
  unit.text.clear();
  if (!SendsCaptions() || (state_.previous.IsParagraph() && state_.held.IsParagraph())) return;
  const int strokes = unit.strokes;
  unit = GetReader().ReadCommand("/< /?PGD", unit);
  unit.kind = UnitKind::kPlain;
  unit.strokes = strokes;
  unit.separator.clear();
  state_.previous.separator.clear();
}

/// Teletext shows one caption after another: a line that is full goes on in the next one, at the
/// end of a clause if there is one.
void UnitWriter::BreakTeletextLine() {
  if (!stage_.IsSendingOutput() || !SendsCaptions()) return;
  const COutReal& output = (*stage_.host().outputs())[0];
  if (!output.ShowsWholeCaptions()) return;
  CDocHandle& at = writer_.at();
  const int line_start = at.GetLineStart();
  const std::u16string line = at.GetParagraph().GetPlainText(line_start);
  if (static_cast<int>(line.size()) <= output.settings().right_margin) return;

  const int from = std::max(static_cast<int>(line.size()) - kLookBack, 0);
  const CodedText& text = at.GetParagraph().text();
  int cut = text.SkipCodes(line_start);
  for (int clause = FindClause(line, from); clause > 0; --clause) cut = text.NextText(cut);
  if (cut == 0 || text.PreviousText(cut) == -1) return;
  at.SetCharIndex(cut);
  writer_.BreakParagraph();
  writer_.BeforeAttributeChange();
  ApplyFormat(at, state_.next_format);
  at.GetParagraph().SetLabel(0);
  writer_.MoveToWritingPlace();
}

/// Live words don't join those of a script, nor get its speaker.
void UnitWriter::LeaveScript(const CTranEntry& unit) {
  if (unit.code == TranCode::kCaptionCredit || unit.code == TranCode::kTerminalMark) return;
  state_.follows_script = false;
  if (unit.IsParagraph() || unit.code == TranCode::kMarginParagraph) return;
  writer_.BreakParagraph();
  writer_.BeforeAttributeChange();
  writer_.at().GetParagraph().SetLabel(0);
  writer_.at().GetParagraph().SetTimeStamp(unit.time);
  state_.previous.separator.clear();
  state_.previous.space_after = false;
  pending_.clear();
}

}  // namespace quorvex
