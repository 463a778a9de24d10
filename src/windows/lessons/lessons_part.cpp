#include "windows/lessons/lessons_part.h"

#include "command_ids.h"
#include "lessons/lesson_input.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/qt_text.h"
#include "windows/lessons/install_lesson.h"
#include "windows/lessons/take_lesson.h"

namespace quorvex {

void AddLessonsPart(CMainFrame& frame) {
  auto& student = frame.services().Keep<std::unique_ptr<LessonInput>>();
  frame.AddTroubleReport(
      [&student] { return student ? ToQt(student->DescribeTrouble()) : QString(); });
  frame.commands().On(cmd::kLesson, [&] { TakeLessons(frame, student); }).WhyNot([&frame] {
    return frame.IsTranslating() ? QObject::tr("No lesson starts during a translation.")
                                 : QString();
  });
  frame.commands().On(cmd::kInstallLesson, [&frame] { OnInstallLesson(frame); });
}

}  // namespace quorvex
