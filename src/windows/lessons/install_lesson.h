#pragma once

#include <filesystem>

namespace quorvex {

class CMainFrame;

/// Lets the user pick lessons, and copies them into the user's folder of lessons.
void OnInstallLesson(CMainFrame& frame);

/// Copies lessons that come with the program into the folder, if they aren't there yet.
void OfferStarterLessons(const std::filesystem::path& folder);

}  // namespace quorvex
