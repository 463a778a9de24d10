#pragma once

#include <filesystem>

namespace quorvex {

class CMainFrame;

enum StartFlags : int {
  kAskHow = 0,
  kQuickly = 1,       ///< a notes file in one go, without a question
  kOneButton = 2,     ///< realtime into a new job that is named after the time
  kOfferQuickly = 4,  ///< asks how, with the quick way chosen
};

/// The one way into translation: the user says what and how, the transcript is opened, and strokes
/// become text in it. `text` is the transcript, if it is known already. While something is being
/// translated, its window comes to the front instead, and realtime without a writer looks for one
/// again. Unless `notes` are named, they are those of the transcript's name.
void StartTranslation(CMainFrame& frame, const std::filesystem::path& text, int flags,
                      const std::filesystem::path& notes = {});

/// Asks for a text and writes it as if a stroke had been translated to it.
void ForceTranslation(CMainFrame& frame);

}  // namespace quorvex
