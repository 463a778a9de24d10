#include "editor/find/scans.h"

#include <optional>
#include <utility>

#include "command_ids.h"
#include "core/resources.h"
#include "string_ids/editor.h"
#include "translation/session/session_start.h"
#include "translation/tran_thread.h"

namespace quorvex {
namespace {

struct LastScan {
  explicit LastScan(EditSession&) {}

  int flags = 0;
  std::optional<CDocHandle> stop;
  std::optional<CDocHandle> blank;  ///< the last one that was offered
  bool is_offer_open = false;
};

/// Scans for the next place, but skips filled blanks.
int ScanOn(CDocHandle& at, int flags) {
  for (;;) {
    const CDocHandle before(at);
    const int kind = Scan(at, flags);
    if (kind != kFieldText || at.GetChar() == u'{' || at == before) return kind;
  }
}

/// Whether strokes are typing keys or letters just now. They would go into a window that opens.
bool IsInStrokeMode(const CEngDoc& document) {
  const CTranThread* const session = GetTranslationSession(document);
  return document.IsRealtimeAttached() && session && session->stroke_mode() != StrokeMode::kNormal;
}

}  // namespace

void ScanTo(EditSession& edit, int flags) {
  auto& last = edit.Get<LastScan>();
  last.flags = flags;
  int kind = -1;
  edit.Move([&] {
    edit.PushJumpHistory();
    CDocHandle at(edit.cursor);
    // If the user has left the last blank empty, the scan goes on behind it.
    if (last.blank == at && at.GetChar() == u'{' && !(flags & kScanBackward)) at.MoveChars(1);
    // A scan looks behind the position, so for the first word it has to begin in front of that.
    const bool from_top = at.IsFirstParagraph() && at.IsAtParagraphTextStart() && last.stop != at;
    if (from_top && !(flags & kScanBackward)) at.SetBeforeParagraphStart();
    kind = ScanOn(at, flags);
    last.stop = at;
    edit.MoveCursorTo(at);
  });
  if (kind == -1) edit.window().ShowMessage(LoadResString(str::kScanFoundNothing));
  if (kind == kFieldText && edit.cursor.GetChar() == u'{') OfferBlank(edit);
  if (kind == kUntranslated && edit.settings().auto_highlight && !IsInStrokeMode(edit.document())) {
    edit.window().PostCommand(cmd::kGlobal);
  }
}

int GetLastScan(EditSession& edit) { return edit.Get<LastScan>().flags; }

void ContinueMultiScan(EditSession& edit) {
  if (!edit.settings().scan_mode || GetLastScan(edit) == 0) return;
  edit.cursor.MoveChars(-1);
  ScanTo(edit, GetLastScan(edit));
}

void ToggleMultiScan(EditSession& edit) {
  bool& on = edit.user().settings.edit.scan_mode;
  on = !on;
  edit.Show();
}

void OfferBlank(EditSession& edit) {
  auto& last = edit.Get<LastScan>();
  last.blank = edit.cursor;
  last.is_offer_open = true;
  edit.window().PostCommand(cmd::kFillInBlanks);
}

bool TakeOfferedBlank(EditSession& edit) {
  auto& last = edit.Get<LastScan>();
  return std::exchange(last.is_offer_open, false) && last.blank == edit.cursor;
}

}  // namespace quorvex
