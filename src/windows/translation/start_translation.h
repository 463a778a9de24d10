#pragma once

#include <filesystem>

namespace quorvex {

class CMainFrame;

enum StartFlags : int {
  kAskHow = 0,
  kQuickly = 1,       ///< translates a notes file at once, without a question
  kOneButton = 2,     ///< starts realtime into a new job that is named after the time
  kOfferQuickly = 4,  ///< asks how to translate, with the quick way selected
};

/// Starts a translation. This is the only way into it: the user says what to translate and how, the
/// transcript is opened, and strokes become text in it.
///
/// `text` is the transcript, if it is known already. Unless `notes` are given, they have the
/// transcript's name. If something is being translated already, its window comes to the front
/// instead, and a realtime translation without a writer looks for one again.
void StartTranslation(CMainFrame& frame, const std::filesystem::path& text, int flags,
                      const std::filesystem::path& notes = {});

/// Asks for a text and writes it as if it were the translation of a stroke.
void ForceTranslation(CMainFrame& frame);

}  // namespace quorvex
