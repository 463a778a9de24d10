#include "document/search/search_scan.h"

#include <optional>

namespace quorvex {
namespace {

constexpr int kNothing = -1;

bool IsWanted(int type, int flags) {
  if (type == kFieldText) return (flags & kScanFields) != 0;
  return type > kFieldText || (flags & 1 << type) != 0;
}

/// Within a field, moves to its next "{". False when the field has no more.
bool ToNextBrace(CDocHandle& at) {
  while (at.GetChar() != u'{') {
    if (!at.MoveChars(1) || at.GetTextType() != kFieldText) return false;
  }
  return true;
}

/// Moves back to the "{" before the position or, without one, to the start of the field.
void ToBraceBefore(CDocHandle& at) {
  while (at.GetTextType() == kFieldText && at.GetChar() != u'{') {
    if (!at.MoveChars(-1)) break;
  }
  if (at.GetTextType() != kFieldText) at.MoveChars(1);
}

/// The index of the last type code in front of `index`; nothing if there is none.
std::optional<int> TypeCodeBefore(const CodedText& text, int index) {
  for (int i = index - 1; i >= 0; --i) {
    if (text.At(i) == kTypeCode) return i;
  }
  return {};
}

int ScanForward(CDocHandle& at, int flags) {
  for (;;) {
    const CodedText& text = at.GetParagraph().text();
    int code = text.FindCode(at.GetCharIndex(), kTypeCode);
    for (; code >= 0; code = text.FindCode(code + 1, kTypeCode)) {
      const int type = ReadCode(text.units(), code).value;
      if (!IsWanted(type, flags)) continue;
      at.SetCharIndex(code);
      at.SkipToTextChar();
      if (!at.IsAtParagraphEnd() && at.GetTextType() == type) return type;
    }
    if (!at.StepParagraph(true)) {
      at.MoveToParagraphEnd();
      return kNothing;
    }
  }
}

int ScanBackward(CDocHandle& at, int flags) {
  if (!at.MoveChars(-1)) return kNothing;
  for (;;) {
    const CodedText& text = at.GetParagraph().text();
    auto code = TypeCodeBefore(text, at.GetCharIndex());
    for (; code; code = TypeCodeBefore(text, *code)) {
      const int type = ReadCode(text.units(), *code).value;
      if (!IsWanted(type, flags)) continue;
      at.SetCharIndex(*code);
      at.SkipToTextChar();
      if (at.GetTextType() == type) return type;
    }
    at.MoveToParagraphStart();
    if (!at.StepParagraph(false)) return kNothing;
    at.MoveToParagraphEnd();
  }
}

}  // namespace

int Scan(CDocHandle& at, int flags) {
  const bool backward = (flags & kScanBackward) != 0;
  if ((flags & kScanFields) != 0 && at.GetTextType() == kFieldText) {
    if (!backward) {
      if (ToNextBrace(at)) return kFieldText;
    } else {
      if (!at.MoveChars(-1)) return kNothing;
      if (at.GetTextType() == kFieldText) {
        ToBraceBefore(at);
        return kFieldText;
      }
    }
  }
  return backward ? ScanBackward(at, flags) : ScanForward(at, flags);
}

}  // namespace quorvex
