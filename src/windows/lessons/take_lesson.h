#pragma once

#include <memory>

namespace quorvex {

class CMainFrame;
class LessonInput;

/// Lets the user pick a lesson and take it, and then further ones as long as the user asks for
/// more. `student` is the source of the strokes while a lesson is open.
void TakeLessons(CMainFrame& frame, std::unique_ptr<LessonInput>& student);

}  // namespace quorvex
