#include "windows/rules/steno_pages.h"

#include "core/steno/steno.h"
#include "dialog_ids/rules.h"
#include "settings/user_set.h"
#include "windows/writers/strokes/enter_steno_dialog.h"

namespace quorvex {

std::optional<std::string> AskForStenoText(QWidget* parent, std::string_view steno) {
  const LayoutId layout = GetUserSet().settings.translation.writer_language;
  const auto outline = AskForStrokes(parent, {layout, StenoTextToKeys(steno, layout)});
  if (!outline) return {};
  return KeysToStenoText(layout, outline->keys);
}

CProgIntPreSufDlg::CProgIntPreSufDlg(std::string_view line, QWidget* parent)
    : RulePage(dlg::kIntegralAffix, line, parent) {
  using namespace dlg::integral_affix;
  Bind(kPrefix, rule_.affix.side);
  Bind(kAffix, rule_.affix.text);
  Bind(kAddedKeys, rule_.added_keys);
  Bind(kTestedKeys, rule_.tested_keys);
  Bind(kNonePresent, rule_.test);
  const auto pick = [this](int shown) {
    if (const auto steno = AskForStenoText(this, GetText(shown))) SetText(shown, *steno);
  };
  OnClick(kPickAdded, [pick] { pick(kAddedKeys); });
  OnClick(kPickTested, [pick] { pick(kTestedKeys); });
}

using namespace dlg::phonetic_rule;

CProgPhonDlg::CProgPhonDlg(std::string_view line, QWidget* parent)
    : RulePage(dlg::kPhoneticRule, line, parent) {
  Bind(kSteno, rule_.steno);
  Bind(kBasic, rule_.basic);
  Bind(kForKeyboard, rule_.is_for_keyboard);
  Bind(kVariations, rule_.variations);
  OnClick(kPickSteno, [this] { PickSteno(); });
  OnClick(kSilentE, [this] { AppendText(kVariations, "E"); });
  OnChange(kBasic, [this] { OfferKeyboardForOneLetter(); });
  OfferKeyboardForOneLetter();
}

void CProgPhonDlg::PickSteno() {
  auto steno = AskForStenoText(this, GetText(kSteno));
  if (!steno) return;
  while (steno->ends_with('-')) steno->pop_back();
  SetText(kSteno, *steno);
}

void CProgPhonDlg::OfferKeyboardForOneLetter() {
  const bool can_be_typed = GetText(kBasic).size() <= 1;
  if (!can_be_typed) SetChecked(kForKeyboard, false);
  EnableControl(kForKeyboard, can_be_typed);
}

}  // namespace quorvex
