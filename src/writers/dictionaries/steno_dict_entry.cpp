#include "writers/dictionaries/steno_dict_entry.h"

#include <algorithm>

#include "core/prompts.h"
#include "core/steno/steno.h"
#include "string_ids/writers.h"

namespace quorvex {

bool ReportPassportError() {
  ShowAlert(str::kPassportDictionaryError);
  return false;
}

void StenoDictEntry::SetStrokeCount(int count) {
  if (count < 0 || count > kMostStrokes) ReportPassportError();
  strokes_.resize(std::clamp(count, 0, kMostStrokes));
}

bool StenoDictEntry::AddStroke(const StrokeBytes4& stroke) {
  if (GetStrokeCount() == kMostStrokes) return ReportPassportError();
  strokes_.push_back(stroke);
  return true;
}

bool StenoDictEntry::SetKeys(std::string_view keys) {
  strokes_.clear();
  for (std::size_t i = 0; i < StrokeCount(keys); ++i) {
    StrokeBytes4 stroke;
    std::copy_n(KeysAt(keys, i).bytes.begin(), stroke.bytes.size(), stroke.bytes.begin());
    if (!AddStroke(stroke)) return false;
  }
  return true;
}

std::string StenoDictEntry::GetKeys() const {
  std::string keys;
  for (const StrokeBytes4& stroke : strokes_) {
    StenoKeys whole;
    std::ranges::copy(stroke.bytes, whole.bytes.begin());
    AppendKeys(keys, whole);
  }
  return keys;
}

bool StenoDictEntry::SetText(std::u16string_view text) {
  text_ = text.substr(0, kLongestText);
  return text_.size() == text.size() || ReportPassportError();
}

int StenoDictEntry::Compare(const StenoDictEntry& other) const {
  return strokes_ < other.strokes_ ? -1 : other.strokes_ < strokes_ ? 1 : 0;
}

}  // namespace quorvex
