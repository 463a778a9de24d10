#include "windows/spelling/spelling_part.h"

#include "spelling/speller.h"
#include "windows/frame/main_frame.h"

namespace quorvex {

void AddSpellingPart(CMainFrame& frame) {
  frame.AddStage({"Load spelling dictionaries", Doing([] { GetSpeller(); }), Doing(CloseSpeller)});
}

}  // namespace quorvex
