#include "windows/dictionary/entry/properties_dialog.h"

#include "command_ids.h"
#include "core/prompts.h"
#include "dialog_ids/dictionary.h"
#include "dictionary/editing/ai_items.h"
#include "dictionary/entry_actions.h"
#include "dictionary/list/dix_cells.h"
#include "settings/keys/macro_names.h"
#include "settings/user_set.h"
#include "string_ids/dictionary.h"
#include "translation/globals/entry_text.h"
#include "windows/dictionary/entry/ai_data_dialog.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/dictionary_links.h"
#include "windows/frame/services/settings_dialogs.h"
#include "windows/kit/storable_text.h"
#include "windows/translation/globals/global_dialog.h"
#include "windows/writers/strokes/enter_steno_dialog.h"

namespace quorvex {
namespace {

using namespace dlg::entry_properties;

constexpr std::string_view kInclude = "{<";

/// The name behind a command at the start of the text, as in "{<name}".
std::string Argument(const std::string& text, std::string_view command) {
  return text.substr(command.size(), text.find('}') - command.size());
}

}  // namespace

CDixPropDlg::CDixPropDlg(DixEntry shown, QWidget* parent)
    : CDialogExt(dlg::kEntryProperties, parent), entry(std::move(shown)) {
  SetCaptionIcon(cmd::kOpenDictionary);
  ShowKey();
  SetText(kText, entry.text);
  SetText(kComment, entry.GetComment());
  for (const int field : {kText, kComment}) RequireStorableText(*this, field);
  SetText(kContexts, std::to_string(CountAIItems(entry.AIData())));
  SetText(kCreated, FormatEntryTime(entry.created));
  SetText(kModified, FormatEntryTime(entry.modified));
  if (entry.used != 0) {
    SetText(kUsed,
            FormatEntryTime(entry.used) + " (" + std::to_string(entry.use_count) + " times)");
  }
  ShowDefinition();
  EnableWhen(kAdvanced, [this] { return HasAdvanced(); });
  OnClick(kChangeSteno, [this] { OnStenoButton(); });
  OnClick(kChangeText, [this] { OnTextButton(); });
  OnClick(kAdvanced, [this] { OnAdvanced(); });
  OnClick(kAdd, [this] {
    if (TakeFields()) done(kAdded);
  });
  FocusControl(kText);
}

void CDixPropDlg::ShowKey() {
  SetText(kSteno, DixEntryStenoText(entry));
  SetText(kLanguage, DescribeEntryType(entry));
}

void CDixPropDlg::ShowDefinition() {
  const auto& define = DictionaryHelp().define_word;
  const bool is_word = entry.text.find_first_of("\\_{},0123456789") == std::string::npos;
  const std::string definition = is_word && define ? define(entry.text) : std::string();
  SetText(kDefinition, definition.empty() ? "No definition found." : definition);
}

bool CDixPropDlg::HasAdvanced() const {
  constexpr int kFrench = 12;  // French words have AI data of another kind
  const std::string text = GetText(kText);
  return (!entry.AIData().empty() && GetUserSet().settings.translation.language != kFrench) ||
         text.find('\\') != text.npos || IsMacroCommand(text) || text.starts_with(kInclude) ||
         text.starts_with(kSpeakerCommand);
}

void CDixPropDlg::OnStenoButton() {
  if (entry.IsTextKey()) {
    std::string key = entry.key;
    if (!AskForText(str::kEntrySearchText, key) || key.empty()) return;
    entry.key = key;
  } else {
    const auto strokes = AskForStrokes(this, StenoOutline{entry.GetLayout(), entry.key});
    if (!strokes || strokes->keys.empty()) return;
    entry.key = strokes->keys;
    entry.SetLayout(strokes->layout);
  }
  ShowKey();
  EnableControl(kAdd);
  FocusControl(kText);
}

void CDixPropDlg::OnTextButton() {
  DixEntry shown = entry;
  shown.text = GetText(kText);
  shown.SetComment(GetText(kComment));
  CGlobalDlg dialog(this, {.entry = shown}, {.chooses_destination = false});
  if (!RunDialog(dialog)) return;
  SetText(kText, dialog.definition.entry.text);
  SetText(kComment, dialog.definition.entry.GetComment());
  FocusControl(kText);
}

void CDixPropDlg::OnAdvanced() {
  const std::string text = GetText(kText);
  if (!entry.AIData().empty() || text.find('\\') != text.npos) {
    TakeText();
    CConAIDlg dialog(text, entry.AIData(), this);
    if (RunDialog(dialog)) entry.SetAIData(dialog.GetAIData());
    SetText(kContexts, std::to_string(CountAIItems(entry.AIData())));
  } else if (text.starts_with(kInclude)) {
    reject();
    GetMainFrame()->windows().OpenDocumentFile(
        GetUserSet().ResolveFolder("INCLUDE", Argument(text, kInclude) + ".qvx"));
  } else if (text.starts_with(kSpeakerCommand)) {
    const auto* dialogs = FindService<SettingsDialogs>();
    if (dialogs && dialogs->default_speakers) dialogs->default_speakers(this);
  } else if (IsMacroCommand(text)) {
    EditMacro(Argument(text, kMacroReference));
  }
}

void CDixPropDlg::EditMacro(const std::string& name) {
  std::vector<CMacro>& macros = GetUserSet().settings.keyboard.macros;
  const auto found = std::ranges::find(macros.rbegin(), macros.rend(), name, &CMacro::name);
  if (found == macros.rend() || !DictionaryHelp().edit_macro) return;
  CMacro changed = *found;
  if (!DictionaryHelp().edit_macro(this, changed)) return;
  *found = std::move(changed);
  GetMainFrame()->ApplySettings();
}

/// What the conflict has learned about an alternative stays with it when the alternatives change.
void CDixPropDlg::TakeText() {
  std::string text = GetText(kText);
  if (!entry.IsTextKey() && text != entry.text) text = KeepUnderscores(text);
  entry.SetAIData(FollowAlternatives(entry.AIData(), entry.text, text));
  entry.text = text;
}

bool CDixPropDlg::TakeFields() {
  if (!CheckValues()) return false;
  const std::string text = GetText(kText);
  if (!entry.AIData().empty() && !text.starts_with('\\')) {
    if (ShowAlert(str::kLoseConflictLearning, Buttons::kYesNo) != Answer::kYes) return false;
    entry.SetAIData({});
  }
  TakeText();
  std::string comment = GetText(kComment);
  // This character marks the end of a comment in the file: in the usual code page it is a "y" with
  // two dots, so a plain "y" takes its place.
  std::ranges::replace(comment, DixEntry::kAIDataMark, 'y');
  entry.SetComment(comment);
  return true;
}

void CDixPropDlg::accept() {
  if (TakeFields()) CDialogExt::accept();
}

}  // namespace quorvex
