#include "translation/session/session_modes.h"

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "dictionary/dix_doc.h"
#include "dictionary/entry_actions.h"
#include "settings/user_set.h"

namespace quorvex {

namespace {

/// "abc" becomes "a-b-c".
std::string Stitched(const std::string& letters) {
  std::string stitched;
  for (const char letter : letters) {
    if (!stitched.empty() && letter != '-' && stitched.back() != '-') stitched += '-';
    stitched += letter;
  }
  return stitched;
}

}  // namespace

StrokeMode GetModeBehind(const std::string& stroke, StrokeMode before,
                         const TranslationSettings& settings) {
  const auto toggle = [&](StrokeMode mode) { return before == mode ? StrokeMode::kNormal : mode; };
  if (stroke == settings.spellmode_stroke) return toggle(StrokeMode::kSpelling);
  if (stroke == settings.stitchmode_stroke) return toggle(StrokeMode::kStitching);
  if (stroke == settings.keymode_stroke) return toggle(StrokeMode::kKeys);
  if (stroke == settings.correctionmode_stroke) return toggle(StrokeMode::kCorrection);
  return before;
}

std::string TranslateInStrokeMode(StrokeMode mode, const StenoStroke& stroke, const CUserSet& user,
                                  CDixDoc* key_mode) {
  const TranslationSettings& settings = user.settings.translation;
  const std::string keys = KeyBytes(stroke.keys);
  const bool deletes = keys == settings.delete_stroke;
  std::string letters = user.session.stroke_entry_open
                            ? StrokeToStenoText(stroke, StenoForm::kCompact) + " "
                            : StrokeToStenoText(stroke, StenoForm::kPhonetic);
  if (mode == StrokeMode::kKeys) {
    if (deletes) return std::string(kBackspaceMacro);
    DixEntry command;
    command.key = keys;
    command.SetLayout(stroke.layout);
    if (key_mode != nullptr) key_mode->Lookup(command, CDixDoc::kCopyText);
    return command.text.empty() ? std::string(kTypedKeysMark) + letters : command.text;
  }
  if (deletes) return std::string(kDeleteCommand);
  const bool stitches = mode == StrokeMode::kStitching;
  if (stitches) letters = Stitched(letters);
  if (stitches ? settings.stitch_mode_cap : settings.spell_mode_cap) letters = ToUpperCase(letters);
  return (stitches ? "{&-" : "{&") + letters + "}";
}

std::string TranslateForCorrection(std::string text) {
  if (IsDeleteCommand(text)) return std::string(kBackspaceMacro);
  if (IsMacroCommand(text)) return text;
  // Of several choices the first one is typed.
  const std::size_t end = text.find('\\', 1);
  if (end != std::string::npos) text = text.substr(1, end - 1);
  // A guess is only marked as such in a transcript.
  if (text.starts_with("{U:") && text.ends_with('}')) text = text.substr(3, text.size() - 4);
  return std::string(kTypedKeysMark) + text;
}

}  // namespace quorvex
