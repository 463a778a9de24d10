#pragma once

#include <cstdint>
#include <limits>
#include <span>
#include <string_view>

#include "settings/values/page_layout.h"
#include "settings/values/print_settings.h"

namespace quorvex {

// What the print settings say about sheets with several reduced pages.

enum SheetMargin : std::int32_t { kFullMargin, kDuplexedMargin, kCompressedMargin };
enum PageOrder : std::int32_t { kLeftToRight, kTopToBottom, kTwoPages };
enum SheetBorders : std::int32_t { kOriginalBorders, kNoBorders, kCrossBorders, kBoxedBorders };

/// Places in PrintSettings::multi_font.
enum FontElement : std::size_t {
  kDefaultElement,
  kHeaderElement,
  kFooterElement,
  kSingleSpacedElement,
  kFixedElement,
  kQuestionLabelElement,
  kQuestionElement,
  kAnswerLabelElement,
  kAnswerElement,
  kSpeakerLabelElement,
  kSpeakerElement,
  kParentheticalElement,
  kDefaultLabelElement,
  kIndexElement,
};

inline constexpr int kAsTranscript = -1;  ///< a measure that isn't changed
inline constexpr int kLeastTextWidth = 1000;

bool IsMultiPage(const PrintSettings& settings);
bool HasWordIndex(const PrintSettings& settings);

/// A number that the user sets by its name.
struct MultiPageOption {
  std::string_view name;
  std::int32_t PrintSettings::*value;
  int least = std::numeric_limits<int>::min();
  int most = std::numeric_limits<int>::max();
  bool may_be_unset = false;  ///< kAsTranscript is allowed below `least`

  void Set(PrintSettings& settings, int entered) const;
};
std::span<const MultiPageOption> GetMultiPageOptions();

inline constexpr int kPresetCount = 5;
/// Takes the settings back to a common start, and then to a style counted from 0, if it is one.
void ApplyPreset(PrintSettings& settings, int preset);

/// Times at the edge of a page need room between two columns of pages. Unless the settings say
/// where they go, they get it as in the style that is meant for them.
void MakeRoomForTimes(PrintSettings& settings, bool on_right);

/// The measures and the box that a page has among several. Its lines stay the same.
PageLayout MakeReducedLayout(PageLayout layout, const PrintSettings& settings);

}  // namespace quorvex
