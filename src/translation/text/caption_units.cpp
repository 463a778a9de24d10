// Commands and line breaks for receivers that show captions.

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/time/clock.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/split_join.h"
#include "document/editing/unfinished_text.h"
#include "document/eng_doc.h"
#include "document/model/formats.h"
#include "document/model/nameless_paragraphs.h"
#include "document/model/paragraph_label.h"
#include "document/sharing/switched_output.h"
#include "realtime/outputs.h"
#include "settings/user_set.h"
#include "translation/text/state_of_text.h"
#include "translation/text/unit_writer.h"
#include "translation/text/whole_captions.h"

namespace quorvex {

namespace {

/// Whether a stroke that blanks means words that were shown: it clears those before it. While
/// output is off a colleague may write on the same screen, but whoever ends a broadcast may blank
/// it then.
bool MeansShownWords(const CTranInfo& stage, const CEngDoc& document) {
  if (stage.IsSendingOutput()) return true;
  const auto* const output = document.Find<SwitchedOutput>();
  const bool has_rested =
      output && output->off_since &&
      Clock::Get().Steady() - *output->off_since > SwitchedOutput::kLongestSilence;
  return !has_rested && stage.GetLastAirMark() != AirMark::kOffAir;
}

}  // namespace

bool UnitWriter::SendsCaptions() const {
  const RealtimeOutputs* const outputs = stage_.host().outputs();
  if (!writer_.writes_at_end() || !outputs || outputs->empty()) return false;
  return (*outputs)[0].ShowsCaptions();
}

/// Captions go on in a new paragraph after their screen was cleared or moved, unless one has just
/// begun, which may name whoever speaks next, or begins anyway behind a script.
void UnitWriter::RunCaptionCommand(CTranEntry& unit) {
  if (unit.code == TranCode::kClearCaptions) {
    const bool are_shown = MeansShownWords(stage_, writer_.document());
    if (are_shown) stage_.SendToOutputs(OutputEvent::kClearScreen);
  } else {
    const auto [top_row, rows] = unit.GetNumbers();
    stage_.SendToOutputs(OutputEvent::kCaptionRows, CaptionRowsText(top_row, rows));
  }
  unit.text.clear();
  const bool has_begun = state_.previous.IsParagraph() || writer_.IsParagraphEmpty();
  if (!SendsCaptions() || has_begun || state_.before_script != 0) return;
  // The sentence may still get its mark.
  writer_.BreakParagraph();
  GoOnInParagraph(state_.next_format, unit.time);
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

  const CodedText& text = at.GetParagraph().text();
  int cut = text.SkipCodes(line_start);
  for (std::size_t i = FindClause(line); i > 0; --i) cut = text.NextText(cut);
  if (cut == 0 || text.PreviousText(cut) == -1) return;
  cut = text.BackOverCodes(cut);  // the next word goes with its strokes
  const CDocHandle next(at.GetDocument(), at.GetParagraph(), cut);
  const auto is_within = [&next](const UnfinishedText::Text& typed) {
    return typed.first.IsBefore(next) && next.IsAtOrBefore(typed.FindLast());
  };
  if (std::ranges::any_of(at.GetDocument().Get<UnfinishedText>().texts, is_within)) return;
  // Viewers get this break as if somebody had split the paragraph by hand. Nobody else needs it.
  UpdateOutputs();
  at = next;
  writer_.history().BeforeChange(cut);
  writer_.history().BeforeAttributeChange();
  SplitParagraph(at, false);
  ApplyFormat(at, state_.next_format);
  at.GetParagraph().SetLabel(0);
  writer_.MoveToWritingPlace();
}

/// Whoever was named last above a paragraph. He has gone on behind a line of a script without being
/// named again. Null behind missing strokes.
const CParagraph* FindNameAbove(const CEngDoc& document, const CParagraph& words) {
  const auto* const nameless = document.Find<NamelessParagraphs>();
  const CParagraph* at = &words;
  while (at && (at->GetLabel() == 0 || !HoldsTestimony(document, *at))) {
    if (nameless && nameless->ids.contains(at->GetId())) return nullptr;
    at = at->Previous();
  }
  return at;
}

/// Whether somebody is named there: by a label, or in the text as newsrooms write it, "ANNA: The
/// council has met."
bool NamesSomebody(const CParagraph& paragraph) {
  if (paragraph.GetLabel() != 0) return true;
  const std::u16string text = paragraph.GetPlainText();
  const std::u16string name = text.substr(0, text.find(u':'));
  return name.size() < text.size() && name == ToUpperW(name) && name != ToLowerW(name);
}

std::optional<NamedSpeaker> UnitWriter::FindInterruptedSpeaker() const {
  if (state_.silent_speaker) return state_.silent_speaker;
  const CEngDoc& document = writer_.document();
  const CParagraph* speech = document.GetParagraphById(state_.before_script);
  const bool is_lone_label = speech && speech->GetLabel() != 0 && speech->GetPlainText().empty();
  if (is_lone_label) return NamedSpeaker{speech->GetFormat(), speech->GetLabel()};
  const CParagraph* named = speech ? FindSpeech(document, *speech) : nullptr;
  if (speech && !named) named = FindNameAbove(document, *speech);
  if (named) speech = named;
  const CParagraph* at = writer_.at().paragraph();
  while (at && at != speech && !NamesSomebody(*at)) at = at->Previous();
  if (!speech || at == speech) return {};
  return NamedSpeaker{speech->GetFormat(), speech->GetLabel()};
}

/// Live words don't join those of a script, nor get its speaker. A paragraph that strokes begin
/// closes the sentence before the script by itself.
void UnitWriter::LeaveScript(CTranEntry& unit) {
  if (unit.code == TranCode::kCaptionCredit || unit.code == TranCode::kTerminalMark) return;
  const std::optional<NamedSpeaker> speaker = FindInterruptedSpeaker();
  if (unit.IsParagraph() || unit.code == TranCode::kMarginParagraph) {
    if (!speaker) return;
    state_.next_format = speaker->format;  // he doesn't just go on
    if (unit.paragraph_format == CTranEntry::kDefaultFormat) NameAgain(unit, *speaker);
    return;
  }
  state_.before_script = 0;
  state_.previous = {.code = TranCode::kText};
  const bool follows_end = ReadLastUnit(writer_.at()).capitalize_next;
  state_.SetSentenceBegins(state_.sentence_begins || follows_end);
  writer_.BreakParagraph();
  writer_.BeforeAttributeChange();
  if (speaker) ApplyFormat(writer_.at(), speaker->format);
  writer_.at().GetParagraph().SetLabel(speaker ? speaker->label : 0);
  writer_.at().GetParagraph().SetTimeStamp(unit.time);
  state_.previous.separator.clear();
  state_.previous.space_after = false;
  pending_.clear();
}

}  // namespace quorvex
