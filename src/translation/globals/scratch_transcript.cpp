#include "translation/globals/scratch_transcript.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/entry_pieces.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/editing/typing_gap.h"
#include "document/model/formats.h"
#include "document/model/names_in_labels.h"
#include "document/model/paragraph_label.h"
#include "document/model/print_command.h"
#include "document/model/word_moves.h"
#include "settings/user_set.h"
#include "translation/blocks/auto_blocks.h"
#include "translation/entries/entry_beginning.h"
#include "translation/globals/translations.h"
#include "translation/grammar/agreement.h"
#include "translation/session/live_state.h"
#include "translation/text/earlier_text.h"
#include "translation/text/state_of_text.h"
#include "translation/translation_aids.h"

namespace quorvex {

namespace {

class Aids final : public TranslationAids {
 public:
  explicit Aids(const CDocHandle& at) : at_(at) {}
  void ApplyGrammar(CTranEntry& unit, TranState& state) override {
    quorvex::ApplyGrammar(unit, state, at_.GetDocument().user().settings.translation);
  }
  std::optional<std::string> GetAutoBlock(int number) override {
    AutoBlocks blocks;
    blocks.LoadAutoBlocks(GetUserSet(), false);
    blocks.FindAutoBlocks(at_.GetParagraph());
    return blocks.GetOffered(number);
  }

 private:
  const CDocHandle& at_;
};

ParagraphContent UpTo(const CParagraph& paragraph, int index) {
  ParagraphContent content = paragraph.GetContent();
  content.id = 1;
  content.text.resize(static_cast<std::size_t>(index));
  const int strokes = paragraph.GetStrokeNumberAt(index - 1).end();
  content.units.resize(static_cast<std::size_t>(paragraph.FindEntryStart(strokes)));
  return content;
}

/// Whether the text before the place was put in: by the last strokes there, or by the session when
/// it began.
bool FollowsIncludedText(CEngDoc& document, CParagraph& paragraph, int index) {
  const CDocHandle letter = LetterBefore(CDocHandle(document, paragraph, index));
  const std::optional<Translation> last = PreviousTranslation({&paragraph, index});
  return last ? IsInclusion(document, *last) : !IsTyped(letter.GetTextType());
}

constexpr char16_t kBlanks[] = {u' ', kLockSpace, 0};

}  // namespace

int FindWordEnd(const CodedText& text, int index) {
  int end = text.BackOverCodes(index);
  while (end > 0 && (text.At(end - 1) == u' ' || text.At(end - 1) == kLockSpace)) {
    end = text.BackOverCodes(end - 1);
  }
  // Blanks that begin a paragraph were typed, and belong to no word.
  if (end == 0) return index;
  while (text.At(end) == kFontCode) end += ReadCode(text.units(), end).length;
  return end;
}

ScratchTranscript::ScratchTranscript(CEngDoc& document, CParagraph* paragraph, int index,
                                     WritingModes modes, const TranState* state)
    : scratch_(document.user()), at_(scratch_), aids_(std::make_unique<Aids>(at_)) {
  TakeHeader(document);
  has_context_ = paragraph != nullptr;
  if (paragraph) {
    start_ = FindWordEnd(paragraph->text(), index);
    scratch_.SetParagraphs({UpTo(*paragraph, start_)});
    context_ = scratch_.GetFirstParagraph().GetText();
  }
  if (!paragraph) BeginLike(document);
  at_.MoveTo(scratch_.GetLastParagraph(), scratch_.GetLastParagraph().GetTextLength());
  stage_.emplace(at_, host_);
  stage_->SetAids(aids_.get());
  if (state) {
    GoOnIn(paragraph, *state);
    return;
  }
  if (paragraph) ReadState(document, *paragraph, index);
  stage_->EditState().capitals = modes.capitals;
  stage_->EditState().redact = modes.redact;
}

ScratchTranscript::ScratchTranscript(CTranInfo& session)
    : scratch_(session.position().GetDocument().user()),
      at_(scratch_),
      aids_(std::make_unique<Aids>(at_)),
      has_context_(true) {
  TakeHeader(session.position().GetDocument());
  const CParagraph& paragraph = session.position().GetParagraph();
  start_ = paragraph.GetTextLength();
  text_before_ = paragraph.GetPlainText();
  scratch_.SetParagraphs({UpTo(paragraph, start_)});
  label_before_ = GetPlacedLabel(scratch_.GetFirstParagraph());
  at_.MoveTo(scratch_.GetLastParagraph(), start_);
  stage_.emplace(at_, host_);
  stage_->SetAids(aids_.get());
  GoOnIn(&paragraph, session.state());
}

ScratchTranscript::~ScratchTranscript() = default;

void ScratchTranscript::TakeHeader(const CEngDoc& document) {
  TranscriptHeader& header = scratch_.EditHeader();
  header = document.header();
  header.dictionaries.clear();
  header.time_positions.clear();
}

/// Begins with the first paragraph of the document as it was before any entry began it anew.
void ScratchTranscript::BeginLike(const CEngDoc& document) {
  const CParagraph& first = document.GetFirstParagraph();
  CParagraph& begun = scratch_.GetFirstParagraph();
  // "{.}{Q}" counts its stroke with the mark.
  const auto has_begun = [time = first.GetTimeStamp()](const ParagraphUnit& stroke) {
    return time.elapsed == stroke.milliseconds && IsTimeOfLaterPiece(time.time, stroke.time);
  };
  if (first.GetStrokes() > 0 || std::ranges::any_of(first.units().all(), has_begun)) {
    BeginAnew();
  } else {
    begun.SetAttributes(first.attributes());
  }
  begun.SetTimeStamp({});
}

void ScratchTranscript::BeginAnew() {
  CDocHandle start(scratch_);
  ApplyFormat(start, scratch_.user().settings.document.default_pgh);
}

/// Goes on in the copy of a paragraph as the session would in the paragraph itself.
void ScratchTranscript::GoOnIn(const CParagraph* paragraph, const TranState& state) {
  const bool is_in_aside = paragraph && state.aside == paragraph->GetId();
  stage_->EditState() = state;
  stage_->EditState().aside = is_in_aside ? scratch_.GetLastParagraph().GetId() : 0;
}

void ScratchTranscript::ReadState(CEngDoc& document, CParagraph& paragraph, int index) {
  TranState& state = stage_->EditState();
  FollowSaidWords(at_, state);
  ReadLastWord(paragraph.GetPlainText(start_, index));
  state.SetSpeakers(ReadSpeakers(CDocHandle(document, paragraph)));
  if (FollowsIncludedText(document, paragraph, index)) {
    if (!HoldsTestimony(document, paragraph)) {
      // No mark is due behind a title page.
      state.previous = CTranEntry();
      state.SetSentenceBegins(!AwaitsWords(at_));
    }
    state.previous.code = TranCode::kInclude;
  }
}

/// Reads from the text what the last unit must have been, whoever has written it.
void ScratchTranscript::ReadLastWord(std::u16string_view blanks) {
  CTranEntry last = ReadLastUnit(at_, static_cast<int>(blanks.size()));
  if (blanks.find(kLockSpace) != blanks.npos) {
    last.separator = WStringToStdString(blanks);
    last.capitalize_next = false;
  }
  // A blank too many behind a word ends no sentence.
  if (!blanks.empty() && IsWordChar(at_.GetPreviousChar())) last.capitalize_next = false;
  last.text = last.code == TranCode::kText ? quorvex::ReadLastWord(at_)
                                           : WStringToStdString(GetWordBefore(at_));
  const bool is_start = TrimBlanks(WStringToStdString(at_.GetParagraphText())).empty();
  if (is_start) last.capitalize_next = BeginsSentence(at_);
  stage_->EditState().GoOnBehind(last);
}

void ScratchTranscript::AddStrokes(const std::vector<ParagraphUnit>& strokes) {
  for (const ParagraphUnit& stroke : strokes) scratch_.GetLastParagraph().AppendUnit(stroke);
}

void ScratchTranscript::Write(const WrittenPiece& piece) {
  if (piece.kind == WrittenPiece::kEntry) {
    stands_as_it_did_ = false;
    if (ReadBeginning(scratch_, piece.entry.text).is_paragraph) RemoveDeletedSpeaker();
    CParagraph& first = scratch_.GetFirstParagraph();
    if (first.GetTextLength() == 0 && first.GetTimeStamp() == ParagraphTime()) {
      first.SetTimeStamp(piece.entry.time);
    }
    return stage_->ApplyEntry(piece.entry);
  }
  has_other_text_ = true;
  stage_->Flush();
  piece.kind == WrittenPiece::kText ? WriteAsItStands(piece) : BeginAsItDoes(piece);
  stands_as_it_did_ = true;
}

void ScratchTranscript::WriteClosingBlock(const TranslatedEntry& block) {
  before_block_ = {state(), GetEntries(), ReadEnd()};
  stage_->ApplyEntry(block);
}

void ScratchTranscript::PartDeletedWords() {
  CParagraph& first = scratch_.GetFirstParagraph();
  int begun_by = first.GetStrokes();
  for (const int strokes : first_deleted_) begun_by -= strokes;
  if (first_deleted_.empty() || begun_by <= 0) return;
  first.SetStrokes(0);
  CDocHandle at(scratch_);
  at.MoveToParagraphStart();
  for (const int strokes : first_deleted_) InsertStrokeCountCode(at, strokes);
  InsertStrokeCountCode(at, begun_by);
}

void ScratchTranscript::WriteLetters(const Excerpt& letters, int font_before, int font_behind) {
  const int font_here = at_.GetRunAttributes().font;
  const auto find_font = [&](int font) { return font == font_before ? font_here : font; };
  for (const Cell& cell : letters) {
    const RunAttributes here = at_.GetRunAttributes();
    const int font = find_font(cell.run.font);
    if (cell.run.type != here.type) InsertTypeCode(at_, cell.run.type);
    if (font != here.font) InsertFontCode(at_, font);
    InsertText(at_, std::u16string_view(&cell.letter, 1));
  }
  font_behind = find_font(font_behind);
  if (font_behind != at_.GetRunAttributes().font) InsertFontCode(at_, font_behind);
  at_.MoveToParagraphEnd();
}

/// A period that was put behind "3" is that of "3 p.m." now.
bool ScratchTranscript::HasPeriodOf(const Excerpt& letters) const {
  return !letters.empty() && letters[0].letter == u'.' && at_.GetPreviousChar() == u'.';
}

void ScratchTranscript::WriteAsItStands(const WrittenPiece& piece) {
  at_.MoveToParagraphEnd();
  if (stands_as_it_did_) {
    // Some of the blanks may have been typed, and stand there already.
    const CParagraph& paragraph = at_.GetParagraph();
    const std::size_t word = paragraph.GetText().rfind(kStrokesCode);
    const std::u16string text =
        paragraph.GetPlainText(word == std::u16string::npos ? 0 : static_cast<int>(word));
    const std::size_t written = text.size() - (text.find_last_not_of(kBlanks) + 1);
    Excerpt blanks = piece.blanks_before;
    blanks.erase(blanks.begin(), blanks.begin() + std::min(written, blanks.size()));
    WriteLetters(blanks, piece.font_before_blanks, piece.font_before);
  } else if ((!piece.blanks_before.empty() || piece.begins_paragraph) &&
             !at_.IsAtParagraphTextStart()) {
    InsertTypedText(at_, stage_->state().previous.separator, kPlainText);
  }
  const bool opens_transcript = !has_context_ && at_.IsFirstParagraph() &&
                                at_.IsAtParagraphTextStart() && at_.GetParagraphStrokes() == 0;
  if (opens_transcript && piece.letters.empty()) first_deleted_.push_back(piece.entry.strokes);
  InsertStrokeCountCode(at_, piece.entry.strokes);
  Excerpt letters = piece.letters;
  if (!stands_as_it_did_ && HasPeriodOf(letters)) letters.erase(letters.begin());
  // What was typed behind words that have begun a paragraph since needs no blank there.
  const bool begins_anew = !stands_as_it_did_ && at_.IsAtParagraphTextStart();
  while (begins_anew && !letters.empty() && letters[0].IsBlank()) letters.erase(letters.begin());
  WriteLetters(letters, piece.font_before, piece.font_behind);
  behind_deleted_ = piece.attributes;
  ReadLastWord(piece.blanks_behind);
  // "May 5, 2019," has its last comma only until a mark follows.
  stage_->EditState().previous.takes_comma_away = piece.entry.strokes > 0 && letters.size() > 1 &&
                                                  letters.back().letter == u',' &&
                                                  IsDigitChar(letters[letters.size() - 2].letter);
}

/// Somebody has deleted all that a speaker had said, and his name with it. He doesn't ask the
/// question that comes next.
void ScratchTranscript::RemoveDeletedSpeaker() {
  const ParagraphAttributes next = std::exchange(behind_deleted_, {});
  CParagraph& paragraph = at_.GetParagraph();
  const bool is_silent = at_.IsAtParagraphTextStart() && paragraph.GetFormat() == kSpeakerFormat;
  if (next == ParagraphAttributes() || !is_silent) return;
  const std::u16string label = scratch_.GetPghLabel(next.label);
  const std::u16string name = GetLabelName(scratch_, paragraph);
  if (RenameInLabel(scratch_.header(), label, name, {}) != label) return;
  const SpeakersInText speakers = ReadSpeakers(at_);
  paragraph.SetFormat(next.format);
  paragraph.SetLabel(next.label);
  stage_->EditState().FollowCorrections(speakers, ReadSpeakers(at_));
}

/// What ends the sentence before a paragraph. The program has put its mark there for a question or
/// an answer, and an entry may have made something else of that. Whoever answers was asked, though.
Excerpt ScratchTranscript::ReadMarkBefore(const WrittenPiece& piece) const {
  Excerpt letters = piece.letters;
  const int next_base = scratch_.GetPghFormat(piece.attributes.format).base;
  const bool is_other = !stands_as_it_did_ && !letters.empty() &&
                        letters[0].paragraph->GetFormat() != at_.GetParagraphFormat();
  const bool is_answered = piece.by_hand && next_base == kPghAnswer;
  if (is_other && !is_answered && IsOneOf(letters[0].letter, u".?")) {
    letters[0].letter = GetEndMark(scratch_, at_.GetParagraphFormat(), next_base);
  }
  return letters;
}

void ScratchTranscript::BeginAsItDoes(const WrittenPiece& piece) {
  at_.MoveToParagraphEnd();
  const TranCode last = stage_->state().previous.code;
  const bool is_empty = at_.IsAtParagraphTextStart();
  // One that an entry has just begun is his who speaks there by hand.
  const bool is_taken_over =
      piece.is_begun || (piece.by_hand && !stands_as_it_did_ && is_empty &&
                         last == TranCode::kParagraph && !piece.follows_empty_paragraph);
  // Nothing is added to a sentence that an entry has ended.
  const bool has_ended =
      is_taken_over ||
      (!stands_as_it_did_ && (last == TranCode::kTerminalMark || HasPeriodOf(piece.letters)));
  if (!has_ended) WriteLetters(ReadMarkBefore(piece), piece.font_before, piece.font_behind);
  // What was said before an empty paragraph goes on up to this one now, and so may a sentence that
  // other words had ended.
  const bool lacks_mark = piece.follows_empty_paragraph || piece.follows_end;
  if (!has_ended && !stands_as_it_did_ && piece.by_hand && lacks_mark) {
    const int next_base = scratch_.GetPghFormat(piece.attributes.format).base;
    CloseSentence(at_, GetEndMark(scratch_, at_.GetParagraphFormat(), next_base));
    at_.MoveToParagraphEnd();
  }
  const bool begins_transcript =
      !has_context_ && !piece.follows_empty_paragraph && at_.IsFirstParagraph() &&
      at_.GetParagraph().GetTextLength() == 0 && at_.GetParagraph().GetStrokes() == 0;
  const SpeakersInText speakers = ReadSpeakers(at_);
  if (!begins_transcript && !is_taken_over) SplitParagraph(at_, false);
  ParagraphAttributes attributes = piece.attributes;
  if (is_taken_over) attributes.strokes += at_.GetParagraph().GetStrokes();
  at_.GetParagraph().SetAttributes(attributes);
  const PghFormatData& format = at_.GetFormatDefinition();
  TranState& state = stage_->EditState();
  state.FollowCorrections(speakers, ReadSpeakers(at_));
  if (format.next != 0) state.next_format = format.next;
  if (is_taken_over && !is_empty) return;
  state.previous = ReadLastUnit(at_, 0);
  state.previous.code = TranCode::kParagraph;
  state.previous.space_after = false;
  state.sentence_begins = state.previous.capitalize_next;
}

std::vector<EntryHistory::KeptEntry> ScratchTranscript::GetEntries() const {
  constexpr int kAll = std::numeric_limits<int>::max();
  if (before_block_) return before_block_->entries;
  if (has_other_text_) return {};
  return stage_->GetLastEntries(kAll);
}

std::u16string ScratchTranscript::ReadEnd() const {
  return before_block_ ? before_block_->text : ReadLiveEnd(at_);
}

Excerpt ScratchTranscript::Read() const {
  const CParagraph& last = scratch_.GetLastParagraph();
  return ReadExcerpt(scratch_.GetFirstParagraph(), has_context_ ? start_ : -1, last,
                     last.GetTextLength());
}

bool ScratchTranscript::HasChangedContext() const {
  return !scratch_.GetFirstParagraph().GetText().starts_with(context_);
}

std::u16string ScratchTranscript::GetPlacedLabel(const CParagraph& paragraph) const {
  const PghFormatData& format = scratch_.GetPghFormat(paragraph.GetFormat());
  return PlaceLabel(format, GetLabelText(scratch_, paragraph), {});
}

PendingText ScratchTranscript::FinishPendingText() {
  Flush();
  const CParagraph& first = scratch_.GetFirstParagraph();
  const std::u16string text = first.GetPlainText();
  const auto same = std::ranges::mismatch(text_before_, text).in1 - text_before_.begin();
  PendingText pending{.replaced = static_cast<int>(text_before_.size()) - static_cast<int>(same),
                      .words = text.substr(static_cast<std::size_t>(same)),
                      .formats = {first.GetFormat()}};
  if (const std::u16string label = GetPlacedLabel(first);
      text_before_.empty() && label != label_before_) {
    pending.has_new_label = true;
    pending.words.insert(0, label);
  }
  const auto ends_page = [](const CParagraph& paragraph) {
    return paragraph.IsPrintCommand() && paragraph.GetFormat() == kPageBreak;
  };
  bool begins_page = ends_page(first);
  for (const CParagraph* next = first.Next(); next; next = next->Next()) {
    begins_page = begins_page || ends_page(*next);
    if (next->IsPrintCommand()) continue;
    if (std::exchange(begins_page, false)) {
      pending.words += u'\f';
    } else {
      pending.words.append(static_cast<std::size_t>(next->GetSpacing()), u'\n');
    }
    pending.formats.push_back(next->GetFormat());
    pending.words += GetPlacedLabel(*next) + next->GetPlainText();
  }
  return pending;
}

std::string ReadAsWritten(CEngDoc& document, const std::string& entry) {
  if (entry.find('{') == std::string::npos) return entry;
  ScratchTranscript scratch(document, nullptr, 0, {});
  const ParagraphAttributes before = scratch.document().GetFirstParagraph().attributes();
  scratch.EditState().SetSentenceBegins(false);
  scratch.Write({.entry = {.text = entry}});
  scratch.Flush();
  const CParagraph& written = scratch.document().GetFirstParagraph();
  const std::string text = TrimBlanks(WStringToStdString(written.GetPlainText()));
  const bool is_words = !written.Next() && written.attributes() == before;
  return text.empty() || !is_words ? entry : text;
}

}  // namespace quorvex
