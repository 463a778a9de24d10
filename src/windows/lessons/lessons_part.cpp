#include "windows/lessons/lessons_part.h"

#include "command_ids.h"
#include "windows/frame/main_frame.h"
#include "windows/lessons/install_lesson.h"
#include "windows/lessons/take_lesson.h"

namespace quorvex {

void AddLessonsPart(CMainFrame& frame) {
  frame.commands().On(cmd::kLesson, [&frame] { TakeLessons(frame); }).WhyNot([&frame] {
    return frame.IsTranslating() ? QObject::tr("No lesson starts during a translation.")
                                 : QString();
  });
  frame.commands().On(cmd::kInstallLesson, [&frame] { OnInstallLesson(frame); });
}

}  // namespace quorvex
