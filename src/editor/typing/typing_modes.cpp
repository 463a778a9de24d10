#include "editor/typing/typing_modes.h"

#include <utility>

#include "core/text/code_page.h"
#include "document/editing/letter_case.h"
#include "document/model/word_moves.h"
#include "editor/blocks/marking.h"
#include "editor/typing/typed_text.h"

namespace quorvex {

namespace {

enum WavAuto { kPlays = 1, kPauses = 2, kPausesAndPlays = 3 };

void SetLetterkeys(EditSession& edit, bool on) {
  edit.user().settings.keyboard.letterkeys = on;
  edit.user().BuildAcceleratorTables();
}

/// What the user has typed over this word before; empty when nothing is known.
std::string FindCorrection(const CUserSet& user, const std::string& word) {
  if (word.empty()) return {};
  std::string correction = user.FindValue(SettingsList::kLocalTrack, word).value_or("");
  std::erase(correction, '!');
  correction.resize(std::min(correction.find(','), correction.size()));
  if (correction.empty()) return {};
  return user.FindValue(SettingsList::kAutoReplace, correction).value_or(correction);
}

void EndTypeText(EditSession& edit) {
  if (!edit.typing.plain) return;
  const int wav_auto = edit.settings().wav_auto;
  const bool plays =
      wav_auto == kPlays || (wav_auto == kPausesAndPlays && edit.typing.playback_paused);
  const bool letterkeys = edit.typing.letterkeys_before;
  edit.typing = {};
  SetLetterkeys(edit, letterkeys);
  if (plays) edit.host().ResumePlayback();
}

}  // namespace

void BeginTypeText(EditSession& edit) {
  edit.BeginMove();
  edit.block.Clear();
  edit.marking = false;
  TypingState& typing = edit.typing;
  const int wav_auto = edit.settings().wav_auto;
  if (wav_auto == kPauses || wav_auto == kPausesAndPlays) {
    typing.playback_paused |= edit.host().PausePlayback();
  }
  if (!std::exchange(typing.plain, true)) {
    typing.letterkeys_before = edit.user().settings.keyboard.letterkeys;
    SetLetterkeys(edit, false);
  }
  typing.typed_word.clear();
  typing.replaced_word = edit.cursor.IsBeforeParagraphStart() ? u"" : GetWordAt(edit.cursor);

  const std::string correction =
      FindCorrection(edit.user(), WStringToStdString(typing.replaced_word));
  if (correction.empty()) {
    edit.AfterCursorMove();
    return;
  }
  const auto recording = edit.RecordUndo();
  InsertTextAtCursor(edit, correction);
  CDocHandle start(edit.cursor);
  start.MoveChars(-static_cast<int>(correction.size()));
  edit.block.Set(start, edit.cursor);
  typing.suggested = true;
  edit.host().OnCursorMoved(ScrollWish::kKeepInSight);
}

void FinishTypeText(EditSession& edit) {
  const bool accepts = edit.typing.suggested && edit.block.Exists();
  if (accepts) {
    const auto recording = edit.RecordUndo();
    CDocHandle start(edit.block.start());
    CapitalizeSentenceStart(start);
  } else if (!edit.typing.replaced_word.empty() && !edit.typing.typed_word.empty()) {
    edit.user().RecordTrackedCorrection(WStringToStdString(edit.typing.replaced_word),
                                        WStringToStdString(edit.typing.typed_word));
  }
  EndTypeText(edit);
  edit.EndTyping();
  edit.block.Clear();
  // The word that was corrected still stands behind the correction: Return deletes it.
  edit.typing.in_word = accepts;
  edit.AfterCursorMove();
}

void AbortEditing(EditSession& edit) {
  edit.BeginMove();
  EndTypeText(edit);
  edit.block.Clear();
  edit.marking = false;
  edit.AfterCursorMove();
}

void ToggleLetterkeys(EditSession& edit) {
  const bool on = !edit.user().settings.keyboard.letterkeys;
  if (on) edit.typing = {};
  SetLetterkeys(edit, on);
  edit.AfterCursorMove();
}

void ToggleInsertMode(EditSession& edit) {
  bool& insert_mode = edit.user().settings.edit.insert_mode;
  insert_mode = !insert_mode;
  edit.host().OnCursorMoved(ScrollWish::kKeepInSight);
}

}  // namespace quorvex
