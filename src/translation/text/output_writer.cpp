#include "translation/text/output_writer.h"

#include <algorithm>

#include "core/language/language_rules.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/surrogates.h"
#include "document/editing/change_scope.h"
#include "document/editing/letter_case.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/editing/typing_gap.h"
#include "document/eng_doc.h"
#include "document/model/word_moves.h"
#include "realtime/out_real.h"
#include "realtime/outputs.h"
#include "settings/user_set.h"
#include "translation/translation_host.h"

namespace quorvex {

namespace {

constexpr char kBackspaceKey = 8;
constexpr char kReturnKey = 13;

char Narrow(char16_t character) { return static_cast<char>(WideToByte(character)); }

}  // namespace

AirMark JoinAirMarks(AirMark before, AirMark since, RealtimeOutputs* outputs) {
  const bool is_off = before < AirMark::kOnAir || since < AirMark::kOnAir;
  if (is_off) return before == since ? before : AirMark::kOffAir.After(since.switchings);
  const AirMark both = std::min(before, since);
  bool lacks_more_before = false;
  bool lacks_more_since = false;
  for (int i = 0; outputs && i < outputs->size(); ++i) {
    const MissedText& missed = (*outputs)[i].live_switch().missed();
    const bool lacks_before = missed.Holds(before.switchings);
    const bool lacks_since = missed.Holds(since.switchings);
    lacks_more_before |= lacks_before && !lacks_since;
    lacks_more_since |= lacks_since && !lacks_before;
  }
  // In doubt nobody gets it.
  if (lacks_more_before && lacks_more_since) return AirMark::kOffAir.After(since.switchings);
  return both.After(lacks_more_since ? since.switchings : before.switchings);
}

OutputWriter::OutputWriter(CDocHandle& at, TranslationHost& host, bool at_end,
                           OutputLines::Sender send)
    : at_(at), host_(host), at_end_(at_end), history_(at), lines_(at, std::move(send)) {}

void OutputWriter::MoveToWritingPlace() {
  if (at_end_ && !at_.IsAtParagraphEnd()) at_.MoveToParagraphEnd();
}

char OutputWriter::GetPreviousChar() const { return Narrow(at_.GetPreviousChar()); }

char OutputWriter::GetCharBeforePrevious() const {
  const CodedText& text = at_.GetParagraph().text();
  const int previous = text.PreviousText(at_.index());
  const int before = previous == -1 ? -1 : text.PreviousText(previous);
  return before == -1 ? ' ' : Narrow(text.At(before));
}

std::string OutputWriter::GetWordBefore() const {
  return WStringToStdString(quorvex::GetWordBefore(at_));
}

std::string OutputWriter::GetWordAhead() const {
  return WStringToStdString(quorvex::GetWordAt(at_));
}

std::string OutputWriter::GetTextBefore() const {
  constexpr int kFarthest = 120;
  const int index = std::max(at_.index(), 0);
  return WStringToStdString(at_.GetParagraph().GetPlainText(std::max(index - kFarthest, 0), index));
}

bool OutputWriter::IsParagraphEmpty() const {
  const CParagraph& paragraph = at_.GetParagraph();
  return paragraph.text().IsBlank() || HoldsOnlyClosingMark(paragraph);
}

void OutputWriter::BeforeChange(int index) {
  history_.BeforeChange(index);
  lines_.Prepare(at_.GetParagraph(), index);
}

void OutputWriter::BeforeAttributeChange() {
  history_.BeforeAttributeChange();
  lines_.Prepare(at_.GetParagraph(), 0);
}

void OutputWriter::Write(std::string_view text, int type) { Write(StdStringToWString(text), type); }

void OutputWriter::Write(std::u16string written, int type) {
  // Codes in a dictionary's text would upset the transcript's count of strokes. The editor may
  // write codes on purpose.
  if (at_end_) std::erase_if(written, [](char16_t unit) { return !IsText(unit); });
  if (written.empty()) return;
  BeforeOtherChange();
  // A mark behind what was said before a break is a correction of that. Where nothing can be
  // corrected it would stand alone.
  std::optional<EarlierAirMark> earlier;
  const AirMark before = at_.GetParagraph().air().At(LetterBefore(at_).index());
  const bool is_mark = std::ranges::none_of(
      written, [](char16_t c) { return IsLetter(c) || IsDigitChar(c) || c == u' '; });
  if (is_mark && follows_break_ && before == AirMark::kOnAirBefore) {
    earlier.emplace(document(), before);
  }
  // What returns of an earlier session's text goes out as a correction, and never as live text.
  if (document().GetAirMark() == AirMark::kOnAirBefore) {
    document().AddCorrection(at_.GetParagraph());
  }
  InsertTypedText(at_, written, type);
  MoveToWritingPlace();
  TellLanguageModule(WStringToStdString(written));
}

void OutputWriter::WriteStrokeCount(int strokes) {
  if (strokes <= 0) return;
  BeforeOtherChange();
  InsertStrokeCountCode(at_, strokes);
}

void OutputWriter::GiveStrokesToParagraph() {
  CParagraph& paragraph = at_.GetParagraph();
  const int strokes = paragraph.GetStrokeNumberAt(paragraph.GetTextLength()).end();
  if (strokes == paragraph.GetStrokes()) return;
  BeforeAttributeChange();
  BeforeChange(0);
  CDocHandle start(at_.GetDocument(), paragraph);
  RemoveRunCodes(start, at_, kStrokesCode);
  paragraph.SetStrokes(strokes);
  MoveToWritingPlace();
}

void OutputWriter::WriteFont(int font) {
  BeforeOtherChange();
  InsertFontCode(at_, font);
}

void OutputWriter::EraseChar() {
  const CodedText& text = at_.GetParagraph().text();
  const int character = text.PreviousText(at_.index());
  if (character == -1) return;
  BeforeChange(text.BackOverCodes(character));
  // In the midst of a paragraph, DeleteChars would end behind the next translation's strokes code.
  const bool keeps_codes =
      !at_end_ && character + 1 == at_.index() && !IsLowSurrogate(text.At(character));
  at_.SetCharIndex(character);
  keeps_codes ? EraseChars(at_, 1) : DeleteChars(at_, 1);
  MoveToWritingPlace();
  TellLanguageModule(std::string_view(&kBackspaceKey, 1));
}

void OutputWriter::ReplaceLetter(int characters_before, char16_t letter) {
  CDocHandle place(at_);
  place.MoveChars(-characters_before);
  const int type = place.GetTextType();
  if (IsTypedText(type) && !host_.MayCapitalizeTypedText()) return;
  BeforeChange(place.GetParagraph().text().BackOverCodes(place.GetCharIndex()));
  SetChar(place, letter);
  const std::string behind = WStringToStdString(
      place.GetParagraph().GetPlainText(place.GetCharIndex(), at_.GetCharIndex()));
  TellLanguageModule(std::string(behind.size(), kBackspaceKey) + behind);
}

bool OutputWriter::ReplaceText(int characters_before, int count, std::string_view text) {
  CDocHandle place(at_);
  place.MoveChars(-characters_before);
  const int type = place.GetTextType();
  if (IsTypedText(type)) return false;
  BeforeChange(place.GetParagraph().text().BackOverCodes(place.GetCharIndex()));
  ReplaceWithTypedText(place, count, StdStringToWString(text), type);
  MoveToWritingPlace();
  return true;
}

void OutputWriter::EraseAhead(int count) {
  if (count <= 0) return;
  BeforeOtherChange();
  DeleteChars(at_, count);
}

void OutputWriter::EraseBlanks() {
  while (!IsAtTextStart() && at_.GetPreviousChar() == u' ') EraseChar();
}

void OutputWriter::BreakParagraph() {
  BeforeChange(at_.index());
  SplitParagraph(at_, !at_end_);
  if (IsParagraphEmpty()) TellLanguageModule(std::string_view(&kReturnKey, 1));
}

/// Tells the language module what is written. Only French has one.
void OutputWriter::TellLanguageModule(std::string_view text) {
  if (document().user().settings.translation.language != kFrench) return;
  for (std::size_t i = 0; i < text.size(); ++i) {
    host_.OnCharacterWritten(text[i], static_cast<int>(text.size() - i - 1));
  }
}

}  // namespace quorvex
