#pragma once

#include "audio/files/wave_format.h"

namespace quorvex {

inline constexpr int kSlowestSpeed = 60;
inline constexpr int kNormalSpeed = 100;
inline constexpr int kFastestSpeed = 300;

/// Plays sound faster or slower at the same pitch: of every sixteenth of a second a part is left
/// out or said twice, with a cross-fade at the seam. How the sound is cut into pieces on the way in
/// makes no difference.
class SpeedChanger {
 public:
  SpeedChanger(int rate, int channels, int percent);

  Samples Process(const Samples& more);
  /// What is left when the sound has ended.
  Samples Finish();

 private:
  // In samples of all channels.
  const std::size_t step_in_;
  const std::size_t step_out_;
  const std::size_t fade_;
  Samples waiting_;
  Samples fading_out_;  ///< how the last stretch would have gone on
};

/// Whether no sample reaches so many percent of the loudest.
bool IsQuieterThan(const Samples& samples, int percent);

}  // namespace quorvex
