#pragma once

#include <memory>

namespace quorvex {

class CMainFrame;
class LessonInput;

/// Lets the user pick a lesson and take it, and then the next one as long as the user asks for one.
/// `student` is where the strokes come from while a lesson is open.
void TakeLessons(CMainFrame& frame, std::unique_ptr<LessonInput>& student);

}  // namespace quorvex
