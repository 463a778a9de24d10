#include "windows/kit/storable_text.h"

#include <QLineEdit>

#include "core/prompts.h"
#include "core/text/code_page.h"
#include "string_ids/kit.h"
#include "windows/kit/control_values.h"
#include "windows/kit/form_controls.h"

namespace quorvex {

namespace {

std::u16string FindMissingLetters(std::u16string_view text) {
  std::u16string missing;
  for (const char16_t letter : text) {
    if (WideToByte(letter, 0) == 0 && missing.find(letter) == missing.npos) missing += letter;
  }
  return missing;
}

/// Passwords aren't checked: the message would show their letters, and a password with "?" in their
/// place has always worked.
bool IsCheckedField(const FormControls& controls, int id) {
  const QWidget& field = controls.Control<>(id);
  const auto* edit = dynamic_cast<const QLineEdit*>(&field);
  const bool is_hidden = edit && edit->echoMode() != QLineEdit::Normal;
  return !is_hidden && TakesTyping(field);
}

}  // namespace

bool CheckStorableText(std::u16string_view text) {
  const std::u16string missing = FindMissingLetters(text);
  if (!missing.empty()) ShowAlert(str::kLettersNotStorable, Buttons::kOk, missing);
  return missing.empty();
}

bool HasStorableText(const FormControls& controls, int id) {
  return !IsCheckedField(controls, id) || FindMissingLetters(controls.GetWideText(id)).empty();
}

void RequireStorableText(FormControls& controls, int id) {
  controls.Require(id, [&controls, id] {
    return !IsCheckedField(controls, id) || CheckStorableText(controls.GetWideText(id));
  });
}

}  // namespace quorvex
