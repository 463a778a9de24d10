#include "writers/machines/treal.h"

#include <algorithm>
#include <utility>

#include <linux/input-event-codes.h>

#include "writers/links/hooked_keyboard.h"
#include "writers/machines/wire_values.h"

namespace quorvex {
namespace {

using namespace wire;

constexpr LayoutId kPalantypeLayout = 1;

/// Codes name the places of keys, whatever language the desktop types in.
struct TrealKey {
  int code;
  int standard_bit;
  int palantype_bit;
  int extended_key;
};

constexpr TrealKey kKeys[] = {
    // The number keys
    {KEY_1, kNumberBar, kNoKey, 1},
    {KEY_2, kNumberBar, kNoKey, 6},
    {KEY_3, kNumberBar, kNoKey, 9},
    {KEY_4, kNumberBar, kNoKey, 12},
    {KEY_5, kNumberBar, kNoKey, 15},
    {KEY_6, kNumberBar, kNoKey, 21},
    {KEY_7, kNumberBar, kNoKey, 32},
    {KEY_8, kNumberBar, kNoKey, 35},
    {KEY_9, kNumberBar, kNoKey, 38},
    {KEY_0, kNumberBar, kNoKey, 41},
    {KEY_MINUS, kNumberBar, kNoKey, 44},
    // The upper row: ^ S T P H * F P L T D
    {KEY_TAB, 24, 2, 2},
    {KEY_Q, 2, 4, 7},
    {KEY_W, 3, 6, 10},
    {KEY_E, 5, 8, 13},
    {KEY_R, 7, 10, 16},
    {KEY_T, 11, 12, 27},
    {KEY_Y, 11, 12, 27},
    {KEY_U, 14, 13, 33},
    {KEY_I, 16, 15, 36},
    {KEY_O, 18, 17, 39},
    {KEY_P, 20, 19, 42},
    {KEY_LEFTBRACE, 22, 21, 45},
    // The lower row: + S K W R * R B G S Z
    {KEY_CAPSLOCK, 25, 3, 3},
    {KEY_A, 2, 5, 8},
    {KEY_S, 4, 7, 11},
    {KEY_D, 6, 9, 14},
    {KEY_F, 8, 11, 17},
    {KEY_G, 11, 12, 26},
    {KEY_H, 11, 12, 26},
    {KEY_J, 15, 14, 34},
    {KEY_K, 17, 16, 37},
    {KEY_L, 19, 18, 40},
    {KEY_SEMICOLON, 21, 20, 43},
    {KEY_APOSTROPHE, 23, 22, 46},
    // The thumbs: ^ + A O, a spare key, E U
    {KEY_Z, 24, kNoKey, kNoKey},
    {KEY_X, 25, kNoKey, kNoKey},
    {KEY_C, 9, kNoKey, 19},
    {KEY_V, 10, kNoKey, 20},
    {KEY_B, kNoKey, kNoKey, 28},
    {KEY_N, 12, kNoKey, 30},
    {KEY_M, 13, kNoKey, 31},
};

int KeyBit(const TrealKey& key, const WriterOptions& options) {
  if (options.layout == kPalantypeLayout) return key.palantype_bit;
  if (options.layout != kExtendedLayout) return key.standard_bit;
  return key.extended_key == kNoKey ? kNoKey : options.ExtendedKeyBit(key.extended_key);
}

}  // namespace

void CWriterTR::OpenLink() { UseLink(std::make_unique<HookedKeyboard>(options_.hooked_keyboard)); }

void CWriterTR::Listen() {
  const std::string event = AwaitBytes(HookedKeyboard::kEventSize, kIdle);
  if (event.size() == HookedKeyboard::kEventSize) OnTrealKey(ByteAt(event, 0), ByteAt(event, 1));
}

void CWriterTR::OnLinkLost() {
  held_.clear();
  chord_ = {};
}

void CWriterTR::OnTrealKey(int code, bool is_down) {
  const TrealKey* const key = std::ranges::find(kKeys, code, &TrealKey::code);
  if (key == std::end(kKeys)) return;
  if (is_down) {
    held_.insert(code);
    return chord_.Set(KeyBit(*key, options_));
  }
  held_.erase(code);
  if (held_.empty() && !chord_.IsEmpty()) AddStroke(std::exchange(chord_, {}));
}

}  // namespace quorvex
