#include "dictionary/entry_actions.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/strings.h"

namespace quorvex {

std::optional<std::string> ReadSpeakerName(std::string_view text) {
  if (ToUpperCase(text.substr(0, kSpeakerCommand.size())) != kSpeakerCommand) return {};
  return PlainSpeakerName(text.substr(0, text.find('}')).substr(kSpeakerCommand.size()));
}

std::string PlainSpeakerName(std::string_view name) {
  constexpr char kTieSpace = 16;
  std::string plain(name);
  std::erase(plain, '_');
  std::ranges::replace(plain, '~', ' ');
  std::ranges::replace(plain, kTieSpace, ' ');
  return plain;
}

}  // namespace quorvex
