#pragma once

namespace quorvex {

class CMainFrame;

/// The commands that install and play lessons.
void AddLessonsPart(CMainFrame& frame);

}  // namespace quorvex
