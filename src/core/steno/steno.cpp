#include "core/steno/steno.h"

#include "core/steno/steno_codec.h"

namespace quorvex {
namespace {

constexpr bool IsSeparator(char c) { return c == '/' || c == ' '; }

}  // namespace

std::string KeyBytes(const StenoKeys& keys) {
  return {reinterpret_cast<const char*>(keys.bytes.data()), kKeyBytes};
}

void AppendKeys(std::string& run, const StenoKeys& keys) {
  run.append(reinterpret_cast<const char*>(keys.bytes.data()), kKeyBytes);
}

StenoKeys KeysAt(std::string_view run, std::size_t index) {
  StenoKeys keys;
  if (index < StrokeCount(run)) {
    run.copy(reinterpret_cast<char*>(keys.bytes.data()), kKeyBytes, index * kKeyBytes);
  }
  return keys;
}

std::string EncodeStenoText(LayoutId layout, std::string_view text) {
  const KeyedLayout* keyboard = layout == kTextLayout ? nullptr : &FindKeyedLayout(layout);
  std::string run;
  for (std::size_t start = 0; start < text.size();) {
    if (IsSeparator(text[start])) {
      ++start;
      continue;
    }
    std::size_t end = start + 1;
    while (end < text.size() && !IsSeparator(text[end])) ++end;
    const std::string_view piece = text.substr(start, end - start);
    if (KeyBits keys = 0; keyboard == nullptr) {
      text_layout::Encode(piece, run);
    } else if (keyboard->Encode(piece, keys)) {
      AppendKeys(run, FromBits(keys));
    }
    start = end;
  }
  return run;
}

std::string KeysToStenoText(LayoutId layout, std::string_view run, char separator) {
  if (layout == kTextLayout) return text_layout::Decode(run, separator);
  const KeyedLayout& keyboard = FindKeyedLayout(layout);
  std::string text;
  for (std::size_t i = 0; i < StrokeCount(run); ++i) {
    if (i > 0) text += separator;
    text += keyboard.CompactText(ToBits(KeysAt(run, i)));
  }
  return text;
}

std::string StrokeText(LayoutId layout, const StenoKeys& keys) {
  return KeysToStenoText(layout, KeyBytes(keys));
}

LayoutInfo GetLayoutInfo(LayoutId id) {
  const KeyedLayout& keyboard = FindKeyedLayout(id);
  const StenoLayout& layout = keyboard.layout();
  return {layout.columns, layout.first_centre, layout.letters != layout.numbers};
}

}  // namespace quorvex
