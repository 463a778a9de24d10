#include "document/model/word_moves.h"

#include "core/text/chars.h"
#include "document/eng_doc.h"
#include "document/model/abbreviations.h"

namespace quorvex {

namespace {

/// Tells whether a position is still in the run of text in which a move began. Each conflict is a
/// run of its own.
class SameRun {
 public:
  explicit SameRun(const CDocHandle& at)
      : type_(at.GetTextType()), stroke_(at.GetStrokeRange().first) {}
  bool Holds(const CDocHandle& at) const {
    return at.GetTextType() == type_ &&
           (type_ != kConflict || at.GetStrokeRange().first == stroke_);
  }

 private:
  int type_;
  int stroke_;
};

bool IsWholeRunWord(const CDocHandle& at) {
  const int type = at.GetTextType();
  return type == kConflict || type == kUntranslated || (type == kFieldText && at.GetChar() == u'{');
}

void MoveToRunStart(CDocHandle& at) {
  const SameRun run(at);
  while (!at.IsAtParagraphTextStart()) {
    const CDocHandle before(at);
    at.MoveChars(-1);
    if (run.Holds(at)) continue;
    at = before;
    return;
  }
}

/// If the position is within untranslated steno or a field, moves to the start of that.
void LeaveRunMiddle(CDocHandle& at) {
  if (at.IsAtParagraphEnd()) return;
  const int type = at.GetTextType();
  const CDocHandle before(at);
  if (type == kUntranslated || (type == kFieldText && at.GetChar() != u'{')) MoveToRunStart(at);
  if (type == kFieldText && at.GetChar() != u'{') at = before;
}

void MoveForward(CDocHandle& at) {
  if (at.IsAtParagraphEnd() || at.IsBeforeParagraphStart()) {
    at.MoveChars(1);
    at.SkipToTextChar();
    return;
  }
  at.SkipToTextChar();
  if (IsWholeRunWord(at)) {
    const SameRun run(at);
    while (!at.IsAtParagraphEnd() && run.Holds(at)) at.MoveChars(1);
  } else {
    while (IsInReadWord(at)) at.MoveChars(1);
  }
  while (!at.IsAtParagraphEnd() && !IsInReadWord(at) && !IsWholeRunWord(at)) at.MoveChars(1);
}

void MoveBack(CDocHandle& at) {
  if (at.IsAtParagraphTextStart() || at.IsBeforeParagraphStart()) {
    at.MoveChars(-1);
    return;
  }
  at.MoveChars(-1);
  while (!at.IsAtDocumentStart() && !IsInReadWord(at) && !IsWholeRunWord(at)) at.MoveChars(-1);
  if (at.GetTextType() == kConflict || at.GetTextType() == kUntranslated) {
    MoveToRunStart(at);
    return;
  }
  while (IsInReadWord(at) && !at.IsAtParagraphTextStart() && FollowsReadWord(at)) at.MoveChars(-1);
}

}  // namespace

bool IsInReadWord(const CDocHandle& at) {
  return IsOnWord(at) || IsPeriodInWord(at.GetParagraph().text(), at.GetCharIndex());
}

bool FollowsReadWord(const CDocHandle& at) {
  const CodedText& text = at.GetParagraph().text();
  return IsWordChar(at.GetPreviousChar()) ||
         IsPeriodInWord(text, text.PreviousText(at.GetCharIndex()));
}

std::u16string GetReadWordAt(CDocHandle at) {
  at.SkipToTextChar();
  std::u16string word;
  for (; IsInReadWord(at); at.MoveChars(1)) word += at.GetChar();
  return word;
}

void MoveWord(CDocHandle& at, bool forward) {
  if (forward) {
    MoveForward(at);
  } else {
    MoveBack(at);
  }
  LeaveRunMiddle(at);
}

std::u16string GetWordAt(const CDocHandle& at) {
  const CodedText& text = at.GetParagraph().text();
  std::u16string word;
  for (int i = text.SkipCodes(at.GetCharIndex()); i < text.size() && IsWordChar(text.At(i));
       i = text.NextText(i)) {
    word += text.At(i);
  }
  return word;
}

std::u16string GetWordBefore(const CDocHandle& at) {
  const CodedText& text = at.GetParagraph().text();
  int i = text.PreviousText(at.GetCharIndex());
  while (i != -1 && !IsWordChar(text.At(i))) i = text.PreviousText(i);
  std::u16string word;
  for (; i != -1 && IsWordChar(text.At(i)); i = text.PreviousText(i)) {
    word.insert(word.begin(), text.At(i));
  }
  return word;
}

}  // namespace quorvex
