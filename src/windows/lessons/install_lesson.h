#pragma once

#include <filesystem>

namespace quorvex {

class CMainFrame;

/// Lets the user pick lessons, and copies them into the user's own folder of lessons.
void OnInstallLesson(CMainFrame& frame);

/// Puts those of the program's own lessons into the folder that it lacks.
void OfferStarterLessons(const std::filesystem::path& folder);

}  // namespace quorvex
