#include "windows/writers/writers_part.h"

#include "settings/user_set.h"
#include "windows/frame/main_frame.h"
#include "writers/writer_options.h"

namespace quorvex {

void AddWritersPart(CMainFrame& frame) {
  QObject::connect(&frame, &CMainFrame::SettingsChanged, [] { ApplyPortSettings(GetUserSet()); });
}

}  // namespace quorvex
