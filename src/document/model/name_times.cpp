#include "document/model/name_times.h"

#include <algorithm>
#include <vector>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/model/stroke_order.h"

namespace quorvex {
namespace {

/// Ends a time at which the machine wasn't heard.
constexpr char kUnheard = '?';

std::vector<std::string> Read(const CEngDoc& document) {
  const std::string times = WStringToStdString(document.GetInfoString(DocInfoKey::kNameTimes));
  return times.empty() ? std::vector<std::string>() : SplitString(times, ' ');
}

}  // namespace

void KeepNameTime(CEngDoc& document, int strokes, bool is_heard) {
  const CParagraph& last = document.GetLastParagraph();
  if (strokes == 0 || strokes < CountStrokesBefore(last) + last.GetUnitCount()) return;
  const std::string place = StrokeOrder(document).Describe(strokes);
  std::vector<std::string> times = Read(document);
  const bool is_unheard = !is_heard || GetUnheardNames(document) == place;
  // The last name counts of several that were given there.
  std::erase_if(times, [&](const std::string& each) { return each.starts_with(place + '@'); });
  times.push_back(place + '@' + std::to_string(GetTimeOfDayMs()));
  if (is_unheard) times.back() += kUnheard;
  document.SetInfoString(DocInfoKey::kNameTimes, StdStringToWString(JoinStrings(times, ' ')));
}

std::string GetUnheardNames(const CEngDoc& document) {
  if (!document.GetInfoString(DocInfoKey::kNameTimes).ends_with(kUnheard)) return {};
  const std::string last = Read(document).back();
  return last.substr(0, last.find('@'));
}

void MarkAsHeard(CEngDoc& document) {
  std::u16string times = document.GetInfoString(DocInfoKey::kNameTimes);
  if (!times.ends_with(kUnheard)) return;
  times.pop_back();
  document.SetInfoString(DocInfoKey::kNameTimes, times);
}

std::optional<int> FindNameTime(const CEngDoc& document, const std::string& place) {
  for (const std::string& each : Read(document)) {
    if (each.starts_with(place + '@')) return StringToInt(each.substr(place.size() + 1));
  }
  return std::nullopt;
}

void MoveNames(CEngDoc& document, const std::string& from, const std::string& to) {
  TranscriptHeader& header = document.EditHeaderKeepingLayout();
  for (auto* const list : {&header.speakers, &header.former_speakers}) {
    for (SpeakerEntry& speaker : *list) {
      for (std::string* const names : {&speaker.past, &speaker.later}) {
        ReplaceAll(*names, from + '}', to + '}');
      }
    }
  }
}

}  // namespace quorvex
