#include "translation/briefs/brief_lists.h"

#include <algorithm>

#include "core/text/chars.h"
#include "settings/user_settings.h"

namespace quorvex {

namespace {

std::string FormatSteno(const DixEntry& entry, bool phonetic) {
  std::string steno;
  for (std::size_t i = 0; i < StrokeCount(entry.key); ++i) {
    const StenoStroke stroke{.layout = entry.GetLayout(), .keys = KeysAt(entry.key, i)};
    steno += phonetic ? ToUpperCase(StrokeToStenoText(stroke, StenoForm::kPhonetic))
                      : StrokeToStenoText(stroke);
    steno += ' ';
  }
  return steno;
}

}  // namespace

void BriefLists::AddToBriefList(const DixEntry& entry, BriefList list,
                                const TranslationSettings& settings) {
  const auto number = static_cast<std::size_t>(list);
  const int limits[] = {settings.brief_suggestions, settings.brief_requests,
                        settings.brief_reminders};
  TakeByKey(list, entry.key);
  std::vector<DixEntry>& entries = lists_[number];
  entries.push_back(entry);
  while (std::ssize(entries) > std::max(limits[number], 0)) entries.erase(entries.begin());
  ++revision_;
}

std::optional<DixEntry> BriefLists::TakeByKey(BriefList list, std::string_view key) {
  return Take(list, &DixEntry::key, key);
}

std::optional<DixEntry> BriefLists::TakeByText(BriefList list, std::string_view text) {
  return Take(list, &DixEntry::text, text);
}

std::optional<DixEntry> BriefLists::Take(BriefList list, std::string DixEntry::*part,
                                         std::string_view value) {
  std::vector<DixEntry>& entries = lists_[static_cast<std::size_t>(list)];
  const auto found = std::ranges::find(entries, value, part);
  if (found == entries.end()) return {};
  DixEntry taken = std::move(*found);
  entries.erase(found);
  ++revision_;
  return taken;
}

BriefLists::Shown BriefLists::Format(bool phonetic) const {
  constexpr std::pair<BriefList, std::string_view> kOrder[] = {
      {BriefList::kReminders, "{1}"}, {BriefList::kAccepted, "{2}"}, {BriefList::kPending, ""}};
  Shown shown;
  for (const auto& [list, mark] : kOrder) {
    for (const DixEntry& entry : (*this)[list]) {
      if (!shown.text.empty()) shown.text += "\r\n";
      shown.text += std::string(mark) + FormatSteno(entry, phonetic) + "= " + entry.text;
      shown.keys.push_back(entry.key);
    }
  }
  return shown;
}

}  // namespace quorvex
