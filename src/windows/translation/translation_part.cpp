#include "windows/translation/translation_part.h"

#include "command_ids.h"
#include "windows/frame/main_frame.h"
#include "windows/translation/start_translation.h"

namespace quorvex {

void AddTranslationPart(CMainFrame& frame) {
  frame.commands().On(cmd::kTranslateNotes, [&frame] { StartTranslation(frame, {}, kAskHow); });
  frame.commands().On(cmd::kRealtime, [&frame] { StartTranslation(frame, {}, kOneButton); });
  frame.commands()
      .On(cmd::kForceTranslation, [&frame] { ForceTranslation(frame); })
      .WhyNot([&frame] {
        return frame.IsTranslating() ? QString() : QObject::tr("Nothing is being translated.");
      });
}

}  // namespace quorvex
