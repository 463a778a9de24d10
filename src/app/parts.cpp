#include "app/parts.h"

#include "windows/editor/editor_part.h"
#include "windows/layout/layout_part.h"
#include "windows/realtime/realtime_part.h"
#include "windows/translation/translation_part.h"

namespace quorvex {

void AddParts(CMainFrame& frame) {
  AddLayoutPart(frame);
  AddTranslationPart(frame);
  AddRealtimePart(frame);
  AddEditorPart(frame);
}

}  // namespace quorvex
