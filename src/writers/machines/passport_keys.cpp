#include "writers/machines/passport_keys.h"

namespace quorvex {
namespace {

constexpr int kStandardBits[] = {0,  1,  24, 25, 2,  2,  3,  4,  5,  6,  7,  8,  9,  10,
                                 11, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20, 21, 22, 23};
constexpr int kExtendedKeys[] = {0,  1,  2,  3,  7,  8,  10, 11, 13, 14, 16, 17, 19, 20,
                                 26, 27, 30, 31, 33, 34, 36, 37, 39, 40, 42, 43, 45, 46};
static_assert(std::size(kStandardBits) == kPassportLetters.size() &&
              std::size(kExtendedKeys) == kPassportLetters.size());

}  // namespace

void PressPassportKey(std::size_t key, const WriterOptions& options, StenoKeys& keys) {
  keys.Set(options.layout == kExtendedLayout ? options.ExtendedKeyBit(kExtendedKeys[key])
                                             : kStandardBits[key]);
}

}  // namespace quorvex
