#include "document/search/search.h"

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/eng_doc.h"
#include "document/model/speakers.h"

namespace quorvex {
namespace {

std::u16string LabelOf(const CDocHandle& at) {
  return at.GetDocument().GetPghLabel(at.GetParagraphLabel());
}

}  // namespace

bool LabelMatches(const CDocHandle& at, const CFindObj& search) {
  if (search.format == CFindObj::kAnyFormat || !search.strokes.empty()) return false;
  const std::u16string& text = search.find_text;
  const bool has_format = at.GetParagraphFormat() == search.format;
  if (search.backward) return has_format && LabelOf(at) == text;
  if (text.empty()) return has_format;

  const std::u16string label = LabelOf(at);
  if (ToUpperW(label).find(ToUpperW(text)) != std::u16string::npos) return true;
  const int group = IsDigitChar(text.front()) ? WStringToInt(text) : 0;
  return group != 0 && FindSpeakerGroupInText(at.GetDocument(), label) == group;
}

}  // namespace quorvex
