// Notes that are translated again: what their strokes have begun in an earlier transcript, and
// where somebody has cut or joined paragraphs by hand.

#include <algorithm>

#include "translation/entries/entry_pieces.h"
#include "translation/tran_info_parts.h"

namespace quorvex {

/// What the entry for the next strokes has begun in an earlier translation.
std::span<const BegunParagraph> CTranInfo::FindEarlierParagraphs(int count) const {
  if (!earlier_paragraphs_ || count == 0) return {};
  return earlier_paragraphs_->Find(at_.GetDocument(), ReadNextStrokes(count).back());
}

/// Begins a paragraph in front of the next strokes, or none with them, where somebody has cut or
/// joined paragraphs by hand in an earlier translation.
void CTranInfo::RepeatHandWork(TranslatedEntry& entry) {
  if (!earlier_paragraphs_ || entry.strokes == 0) return;
  const std::vector<ParagraphUnit> strokes = ReadNextStrokes(entry.strokes);
  const WordlessStrokes wordless = earlier_paragraphs_->joined().Find(strokes);
  const auto begins_paragraph = [this](const std::string& text) {
    return OnlyBeginsParagraph(text);
  };
  if (std::ranges::any_of(wordless.entries, begins_paragraph) && begins_paragraph(entry.text)) {
    entry.is_joined = true;
    const bool lacks_mark = !state_.sentence_begins && !wordless.mark.empty();
    if (lacks_mark) WriteApart([&] { Apply({.text = wordless.mark, .text_type = kAutoText}); });
  }
  const BegunParagraph* const cut = earlier_paragraphs_->FindCut(strokes.front());
  if (cut) BeginLike(*cut, entry.time);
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

/// Does nothing where strokes have just begun a paragraph.
void CTranInfo::BeginLike(const BegunParagraph& earlier, const ParagraphTime& time) {
  const CTranEntry* const waiting = state_.LastWaiting();
  if (waiting && waiting->IsParagraph()) return;
  Flush();
  if (parts_->writer.IsParagraphEmpty()) return;
  CTranEntry unit;
  unit.code = TranCode::kParagraph;
  unit.paragraph_format = earlier.format;
  unit.text = earlier.speaker;
  unit.space_before = unit.space_after = false;
  unit.capitalize_next = true;
  unit.time = time;
  WriteApart([&] { parts_->units.Write(unit, false); });
}

}  // namespace quorvex
