#include "document/model/name_times.h"

#include <algorithm>
#include <vector>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/model/stroke_order.h"

namespace quorvex {
namespace {

std::vector<std::string> Read(const CEngDoc& document) {
  const std::string times = WStringToStdString(document.GetInfoString(DocInfoKey::kNameTimes));
  return times.empty() ? std::vector<std::string>() : SplitString(times, ' ');
}

}  // namespace

void KeepNameTime(CEngDoc& document, int strokes) {
  const CParagraph& last = document.GetLastParagraph();
  if (strokes == 0 || strokes < CountStrokesBefore(last) + last.GetUnitCount()) return;
  const std::string place = StrokeOrder(document).Describe(strokes);
  std::vector<std::string> times = Read(document);
  // The last name counts of several that were given there.
  std::erase_if(times, [&](const std::string& each) { return each.starts_with(place + '@'); });
  times.push_back(place + '@' + std::to_string(GetTimeOfDayMs()));
  document.SetInfoString(DocInfoKey::kNameTimes, StdStringToWString(JoinStrings(times, ' ')));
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
