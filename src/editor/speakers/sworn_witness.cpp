#include "editor/speakers/sworn_witness.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/eng_doc.h"
#include "editor/speakers/speaker_slots.h"

namespace quorvex {
namespace {

/// The last word of a name without titles: "DYKE" of "DR. VAN DYKE JR.".
std::u16string GetSurname(std::u16string_view name) {
  std::vector<std::u16string> words = SplitString(ToUpperW(name), u' ');
  std::erase_if(words,
                [](const std::u16string& word) { return word.empty() || word.ends_with(u'.'); });
  return words.empty() ? std::u16string() : words.back();
}

/// Whoever speaks may be asked whether somebody was sworn.
bool IsSpoken(const CDocHandle& at) {
  const int base = at.GetFormatDefinition().base;
  return base == kPghQuestion || base == kPghAnswer || base == kPghSpeaker;
}

}  // namespace

bool IsLastSworn(const CDocHandle& at, std::u16string_view name) {
  const std::u16string surname = GetSurname(name);
  CDocHandle before(at);
  while (before.StepParagraph(false)) {
    if (before.IsPrintCommand() || IsSpoken(before)) continue;
    const std::u16string text = ToUpperW(before.GetParagraphText());
    if (!HoldsWords(text, u"SWORN") && !HoldsWords(text, u"AFFIRMED")) continue;
    return !surname.empty() && HoldsWords(text, surname);
  }
  return false;
}

}  // namespace quorvex
