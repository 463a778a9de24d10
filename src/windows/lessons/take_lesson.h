#pragma once

namespace quorvex {

class CMainFrame;

/// Lets the user pick a lesson and take it, and then the next one as long as the user asks for one.
void TakeLessons(CMainFrame& frame);

}  // namespace quorvex
