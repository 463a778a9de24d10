#include "core/steno/steno.h"

#include "core/steno/steno_codec.h"

namespace quorvex {
namespace {

/// Takes the text up to the next separator, and removes that too. Empty between two separators.
std::string_view TakePiece(std::string_view& text) {
  const std::size_t end = text.find_first_of("/ ");
  const std::string_view piece = text.substr(0, end);
  text.remove_prefix(end == text.npos ? text.size() : end + 1);
  return piece;
}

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
  while (!text.empty()) {
    const std::string_view piece = TakePiece(text);
    if (KeyBits keys = 0; piece.empty()) {
      continue;
    } else if (keyboard == nullptr) {
      text_layout::Encode(piece, run);
    } else if (keyboard->Encode(piece, keys)) {
      AppendKeys(run, FromBits(keys));
    }
  }
  return run;
}

bool IsWholeSteno(LayoutId layout, std::string_view text) {
  if (layout == kTextLayout) return true;
  const KeyedLayout& keyboard = FindKeyedLayout(layout);
  while (!text.empty()) {
    const std::string_view piece = TakePiece(text);
    if (!piece.empty() && !keyboard.ReadsWhole(piece)) return false;
  }
  return true;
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
