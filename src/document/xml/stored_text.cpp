#include "document/xml/stored_text.h"

#include <utility>

#include "document/model/text_codes.h"

namespace quorvex::xml {

std::u16string StoredText(std::u16string_view text) {
  std::u16string stored;
  stored.reserve(text.size());
  int last_type = -1;
  for (std::size_t i = 0; i < text.size();) {
    if (!IsCodeStart(text[i])) {
      const char16_t unit = text[i++];
      if (unit >= u' ' || (unit >= kLockSpace && unit <= kLiteralOff)) stored += unit;
      continue;
    }
    const TextCode code = ReadCode(text, i);
    i += code.length;
    const bool changes_type = code.code == kTypeCode && code.value <= kRedactedText &&
                              std::exchange(last_type, code.value) != code.value;
    if (changes_type || code.code == kStrokesCode || code.code == kFontCode) {
      stored += EncodeCode(code.code, code.value);
    }
  }
  return stored;
}

int StoredIndex(std::u16string_view text, int index) {
  return index < 0 ? index : static_cast<int>(StoredText(text.substr(0, index)).size());
}

}  // namespace quorvex::xml
