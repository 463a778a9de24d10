#include "settings/values/speaker_entry.h"

#include <algorithm>

#include "core/text/strings.h"

namespace quorvex {

namespace {

constexpr char kStoredComma = '\xB2';

std::string Replaced(std::string text, char from, char to) {
  std::replace(text.begin(), text.end(), from, to);
  return text;
}

}  // namespace

SpeakerEntry SpeakerEntry::FromText(std::string_view text) {
  SpeakerEntry speaker;
  auto fields = SplitString(text, ',');
  fields.resize(std::max<std::size_t>(fields.size(), 7));
  speaker.current = Replaced(fields[0], kStoredComma, ',');
  speaker.master = Replaced(fields[1], kStoredComma, ',');
  speaker.group = StringToInt(fields[2]);
  speaker.color = static_cast<std::uint32_t>(StringToInt(fields[3]));
  speaker.hotkey = Replaced(fields[4], kStoredComma, ',');
  speaker.x = StringToInt(fields[5]);
  speaker.y = StringToInt(fields[6]);
  return speaker;
}

std::string SpeakerEntry::ToText() const {
  return JoinStrings({Replaced(current, ',', kStoredComma), Replaced(master, ',', kStoredComma),
                      IntToString(group), IntToString(static_cast<std::int32_t>(color)),
                      Replaced(hotkey, ',', kStoredComma), IntToString(x), IntToString(y)},
                     ',');
}

}  // namespace quorvex
