// Notes that are translated again: what their strokes have begun in an earlier transcript, and
// where somebody has cut or joined paragraphs by hand.

#include "core/text/code_page.h"
#include "translation/entries/entry_pieces.h"
#include "translation/tran_info_parts.h"

namespace quorvex {

/// What the entry for the next strokes has begun in an earlier translation.
std::span<const BegunParagraph> CTranInfo::FindEarlierParagraphs(int count) const {
  if (!earlier_paragraphs_ || count == 0) return {};
  return earlier_paragraphs_->Find(at_.GetDocument(), ReadNextStrokes(count).back());
}

/// Lets the paragraphs between two words be those of an earlier translation, where somebody may
/// have cut or joined them by hand.
void CTranInfo::RepeatHandWork(TranslatedEntry& entry) {
  if (!earlier_paragraphs_ || entry.strokes == 0) return;
  const CEngDoc& document = at_.GetDocument();
  const std::vector<ParagraphUnit> strokes = ReadNextStrokes(entry.strokes);
  const std::string* const mark = earlier_paragraphs_->FindJoined(document, strokes);
  if (mark && OnlyBeginsParagraph(entry.text)) {
    entry.is_joined = true;
    const bool lacks_mark = !state_.sentence_begins && !mark->empty();
    if (lacks_mark) WriteApart([&] { Apply({.text = *mark, .text_type = kAutoText}); });
  }
  if (!earlier_paragraphs_->IsBehindCut(document, strokes.front())) return;
  Flush();
  for (const BegunParagraph& each :
       earlier_paragraphs_->FindMissing(document, strokes.front(), at_.GetParagraph())) {
    BeginLike(each, entry.time);
  }
}

/// Whether the entry does nothing but begin a paragraph, and end the sentence before.
bool CTranInfo::OnlyBeginsParagraph(const std::string& entry) {
  const TranState before = state_;  // reading a command changes it
  const EntryReader reader = parts_->units.GetReader();
  EntryPieces pieces(entry, at_.GetDocument().user());
  bool has_paragraph = false;
  bool has_other = false;
  while (const std::optional<EntryPiece> piece = pieces.Next()) {
    const CTranEntry unit = piece->is_command ? reader.ReadCommand(piece->text) : CTranEntry();
    has_paragraph |= unit.IsParagraph();
    has_other |= !BeginsSentence(unit);
  }
  state_ = before;
  return has_paragraph && !has_other;
}

/// Writes what no stroke stands for.
void CTranInfo::WriteApart(const std::function<void()>& write) {
  EntryHistory& history = parts_->writer.history();
  history.Begin(state_, 0);
  write();
  history.End(state_);
}

void CTranInfo::BeginLike(const BegunParagraph& earlier, const ParagraphTime& time) {
  if (earlier.format == BegunParagraph::kAsWritten) return;
  CTranEntry unit;
  unit.code = TranCode::kParagraph;
  unit.paragraph_format = earlier.format;
  unit.text = WStringToStdString(earlier.label);
  unit.space_before = unit.space_after = false;
  unit.capitalize_next = true;
  unit.time = time;
  WriteApart([&] { parts_->units.Write(unit, false); });
}

}  // namespace quorvex
