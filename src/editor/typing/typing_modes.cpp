#include "editor/typing/typing_modes.h"

#include "core/text/code_page.h"
#include "core/text/surrogates.h"
#include "document/editing/letter_case.h"
#include "document/model/word_moves.h"
#include "editor/edit_observer.h"
#include "editor/typing/typed_text.h"

namespace quorvex {

namespace {

enum WavAuto { kPlays = 1, kPauses = 2, kPausesAndPlays = 3 };

bool Ask(EditSession& edit, bool (EditObserver::*request)(EditSession&)) {
  return EditWatch::Ask(edit, [&](EditObserver& observer) { return (observer.*request)(edit); });
}

/// The word in the code page, for the list of corrections; empty when it has other letters.
std::string AsListed(const std::u16string& word) {
  const std::string listed = WStringToStdString(word);
  return StdStringToWString(listed) == word ? listed : "";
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
  const int typing_moves_playback = edit.settings().typing_moves_playback;
  const bool plays = typing_moves_playback == kPlays ||
                     (typing_moves_playback == kPausesAndPlays && edit.typing.playback_paused);
  edit.typing = {};
  if (plays) Ask(edit, &EditObserver::ResumePlayback);
}

void AcceptCorrection(EditSession& edit, const std::u16string& correction) {
  edit.Change([&] {
    InsertTextAtCursor(edit, correction);
    CDocHandle start(edit.cursor);
    start.MoveChars(-CountCharacters(correction));
    CapitalizeSentenceStart(start);
    EndTypeText(edit);
  });
  // The old word is still there behind the correction. Return deletes it.
  edit.typing.in_word = true;
}

}  // namespace

void BeginTypeText(EditSession& edit) {
  TypingState& typing = edit.typing;
  edit.Move([&] {
    edit.ClearBlock();
    const int typing_moves_playback = edit.settings().typing_moves_playback;
    if (typing_moves_playback == kPauses || typing_moves_playback == kPausesAndPlays) {
      typing.playback_paused |= Ask(edit, &EditObserver::PausePlayback);
    }
    typing.plain = true;
    typing.typed_word.clear();
    typing.replaced_word = edit.cursor.IsBeforeParagraphStart() ? u"" : GetWordAt(edit.cursor);
  });
  typing.offered = StdStringToWString(FindCorrection(edit.user(), AsListed(typing.replaced_word)));
  edit.Show();
}

void FinishTypeText(EditSession& edit) {
  const TypingState typing = edit.typing;
  if (!typing.offered.empty()) {
    AcceptCorrection(edit, typing.offered);
  } else {
    edit.user().RecordTrackedCorrection(AsListed(typing.replaced_word),
                                        AsListed(typing.typed_word));
    AbortEditing(edit);
    edit.typing.in_word = typing.in_word;
  }
}

void AbortEditing(EditSession& edit) {
  edit.EndTyping();
  edit.Move([&] {
    EndTypeText(edit);
    edit.ClearBlock();
  });
}

bool AreLetterkeysOn(const EditSession& edit) {
  return edit.user().settings.keyboard.letterkeys && !edit.typing.plain;
}

void ToggleLetterkeys(EditSession& edit) {
  edit.Move([&] {
    const bool on = !AreLetterkeysOn(edit);
    if (on) edit.typing = {};
    edit.user().settings.keyboard.letterkeys = on;
    edit.user().BuildAcceleratorTables();
  });
}

void ToggleInsertMode(EditSession& edit) {
  bool& insert_mode = edit.user().settings.edit.insert_mode;
  insert_mode = !insert_mode;
  edit.Show();
}

}  // namespace quorvex
