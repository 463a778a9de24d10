#include "editor/speakers/seating.h"

#include <algorithm>
#include <cmath>

#include "audio/files/recording_names.h"
#include "core/files/paths.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/model/paragraph_label.h"
#include "editor/speakers/speaker_slots.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

SpeakerEntry MakeMicrophone(int channel) {
  constexpr int kLeft = 80;
  constexpr int kStep = 20;
  return {.master = "channel " + IntToString(channel),
          .current = "MICROPHONE",
          .color = Rgb(255, 0, 0),
          .hotkey = "#" + IntToString(channel),
          .x = kLeft + kStep * (channel - 1),
          .y = kStep * (channel - 1)};
}

std::u16string FindSpeakersLabel(const CDocHandle& at) {
  constexpr std::size_t kLongestOtherLabel = 4;  // shorter labels, such as "Q.", name no speaker
  const CEngDoc& document = at.GetDocument();
  if (at.GetFormatDefinition().base == kPghAnswer) {
    return StdStringToWString(document.user().settings.translation.answer_to);
  }
  for (const CParagraph* back = &at.GetParagraph(); back; back = back->Previous()) {
    if (back->IsPrintCommand()) continue;
    std::u16string label = GetLabelText(document, *back);
    if (label.size() > kLongestOtherLabel) return label;
  }
  return {};
}

}  // namespace

void AddChannelMicrophones(CEngDoc& document) {
  if (std::ranges::any_of(document.header().speakers, IsMicrophone)) return;
  CUserSet& user = GetUserSet();
  SpeakerList& list = document.EditHeaderKeepingLayout().speakers;
  // The first slots, which have the user's shortcuts, are kept for people.
  BorrowSlots(user.settings.edit.speakers, list);
  const std::filesystem::path recording = FindRecording(document);
  for (int channel = 1; channel <= kAudioChannels; ++channel) {
    if (channel == 1 || PathExists(ChannelFileName(recording, channel - 1))) {
      list.push_back(MakeMicrophone(channel));
    }
  }
}

int GetSpeakerChannel(const CEngDoc& document, const CDocHandle* at) {
  const SpeakerList& list = document.header().speakers;
  if (std::ranges::none_of(list, IsMicrophone)) return -1;
  const int slot = at ? FindSpeakerOfLabel(list, FindSpeakersLabel(*at)) : -1;
  if (slot < 0) return 0;
  const auto distance = [&seat = list[slot]](const SpeakerEntry& other) {
    if (!IsMicrophone(other)) return HUGE_VAL;
    return std::hypot(static_cast<double>(other.x) - seat.x, static_cast<double>(other.y) - seat.y);
  };
  const std::string& shortcut = std::ranges::min_element(list, {}, distance)->hotkey;
  return shortcut.empty() ? 0 : StringToInt(shortcut.substr(1));
}

}  // namespace quorvex
