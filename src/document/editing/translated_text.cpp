#include "document/editing/translated_text.h"

#include <algorithm>

#include "core/text/chars.h"
#include "document/editing/by_line.h"
#include "document/editing/delete_range.h"
#include "document/editing/letter_case.h"
#include "document/editing/text_edit.h"
#include "document/editing/typing_gap.h"
#include "document/eng_doc.h"
#include "document/model/redaction.h"

namespace quorvex {

namespace {

/// Removes fields such as "{#...}", which only the translator understands. If more text follows, a
/// blank takes their place.
std::string WithoutNumberFields(std::string text) {
  for (std::size_t from; (from = text.find("{#")) != std::string::npos;) {
    const std::size_t end = text.find('}', from);
    const bool more_follows = end != std::string::npos && end + 1 < text.size();
    text.replace(from, end == std::string::npos ? end : end + 1 - from, more_follows ? " " : "");
  }
  return text;
}

/// Moves the end of a stretch back over typed text and added punctuation, which are to stay.
void LeaveTypedTextBehind(CDocHandle& end) {
  const CodedText& text = end.GetParagraph().text();
  for (;;) {
    const int before = text.PreviousText(end.GetCharIndex());
    if (before == -1) return;
    const int type = end.GetParagraph().GetRunAttributesAt(before).type;
    if (IsStrokeText(type)) return;
    end.SetCharIndex(before);
  }
}

EntryContext ReadContext(const CDocHandle& at) {
  EntryContext context;
  const CodedText& text = at.GetParagraph().text();
  context.next_format = at.GetFormatDefinition().next;
  context.next_char = text.At(text.SkipCodes(at.GetCharIndex()));
  if (at.IsAtParagraphTextStart()) {
    context.capitalize = at.GetFormatDefinition().base != kPghFixed;
    return context;
  }
  int blanks = 0;
  int before = text.PreviousText(at.GetCharIndex());
  for (; before != -1 && text.At(before) == u' '; before = text.PreviousText(before)) ++blanks;
  if (before == -1) return context;
  context.previous_char = text.At(before);
  context.capitalize = blanks == 2 && IsClosingPunctuation(context.previous_char);
  return context;
}

bool IsOptionalMark(std::string_view text) { return text == "{,?}" || text == "{;?}"; }

/// Fits an entry between the text around it: an optional comma or semicolon is left out before
/// other punctuation and at the start of the text, and digits join digits.
std::string FitIntoContext(std::string entry, const EntryContext& context, bool at_text_start) {
  constexpr std::size_t kMark = 4;
  const std::u16string_view marks = u",.?;";
  if (entry.size() >= kMark && marks.find(context.next_char) != std::u16string_view::npos &&
      IsOptionalMark(std::string_view(entry).substr(entry.size() - kMark))) {
    entry.resize(entry.size() - kMark);
  }
  if (at_text_start && IsOptionalMark(std::string_view(entry).substr(0, kMark))) {
    entry.erase(0, kMark);
  }
  const bool joins_digits = !at_text_start && IsDigitChar(context.previous_char) &&
                            !entry.empty() && IsDigitChar(static_cast<unsigned char>(entry[0]));
  return joins_digits ? "{^}" + entry : entry;
}

bool FollowsRedaction(const CDocHandle& at) {
  const int before = at.GetParagraph().text().PreviousText(at.GetCharIndex());
  return before != -1 && at.GetParagraph().GetRunAttributesAt(before).type == kRedactedText;
}

/// Redacts everything that an entry changes at a place. The new text may consist of several kinds
/// and paragraphs, and a suffix may also change the spelling of the word before it.
class NewTextRedaction {
 public:
  explicit NewTextRedaction(const CDocHandle& at)
      : paragraph_(at.GetDocument(), at.GetParagraph(), -1),
        text_before_(at.GetParagraph().GetText().substr(0, std::max(at.GetCharIndex(), 0))) {}

  void RedactUpTo(const CDocHandle& end) const { RedactText(FindFirstChange(), end); }

 private:
  CDocHandle FindFirstChange() const {
    const CodedText& text = paragraph_.GetParagraph().text();
    const auto changed = std::ranges::mismatch(text_before_, text.units()).in1;
    int index = static_cast<int>(changed - text_before_.begin());
    while (text.IsCodeDigitAt(index)) --index;
    return {paragraph_.GetDocument(), paragraph_.GetParagraph(), index};
  }

  CDocHandle paragraph_;
  std::u16string text_before_;
};

}  // namespace

void InsertTranslatedText(CDocHandle& at, std::string_view entry, CDocHandle* end, int type,
                          EntryWriter& writer) {
  std::string text = WithoutNumberFields(std::string(entry));
  if (!end) {
    InsertTypedText(at, text, kPlainText);
    return;
  }
  if (end->IsBeforeParagraphStart()) end->MoveChars(-1);
  if (!IsTypedText(type)) LeaveTypedTextBehind(*end);
  if (!at.IsBefore(*end)) return;

  const char16_t replaced_end = end->GetPreviousChar();
  // When hidden words are replaced, the new ones are redacted too, since they would give them away.
  const bool was_redacted = HoldsRedacted(at, *end);
  const int separator_type = FollowsRedaction(*end) ? kRedactedText : kPlainText;
  at.GetDocument().Get<TypedText>().Forget();
  int strokes = DeleteRange(at, *end);
  at.GetDocument().Get<TypingGap>().Close();
  if (text.find(static_cast<char>(kStrokesCode)) != std::string::npos) strokes = 0;

  const EntryContext context = ReadContext(at);
  text = FitIntoContext(std::move(text), context, at.IsAtParagraphTextStart());
  const NewTextRedaction new_text(at);
  EntryEffect effect = writer.WriteEntry(at, text, context, at.GetTime(), strokes,
                                         type == kUntranslated ? kPlainText : type);
  if (was_redacted) new_text.RedactUpTo(at);

  end->SkipToTextChar();
  const bool joins_digits = !text.empty() && IsDigitChar(static_cast<unsigned char>(text.back())) &&
                            IsDigitChar(end->GetChar());
  const bool space_is_there = effect.no_space_next && at.GetPreviousChar() == u' ';
  if (!joins_digits && IsSpaceOrLockspace(replaced_end) && !space_is_there) {
    if (replaced_end == kLockSpace && effect.separator == u" ") effect.separator = kLockSpace;
    InsertTypedText(at, effect.separator, separator_type);
  }

  at.SkipToTextChar();
  if (effect.capitalize_next) {
    CapitalizeChar(at);
  } else if (effect.lowercase_next) {
    LowercaseChar(at);
  }
  if (end->IsAtParagraphTextStart()) InsertByLine(*end);
  at.GetDocument().UpdateAllViews(UpdateHint::kText, &at);
}

}  // namespace quorvex
