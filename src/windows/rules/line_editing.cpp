#include "windows/rules/line_editing.h"

#include <map>

#include "core/prompts.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "windows/dictionary/find/regex_dialog.h"
#include "windows/kit/folder_browser.h"
#include "windows/rules/meta_page.h"
#include "windows/rules/spelling_pages.h"
#include "windows/rules/steno_pages.h"

namespace quorvex {
namespace {

using EditedLine = std::optional<std::string>;

template <class Page, auto... kOptions>
EditedLine EditInPage(const std::string& line, QWidget* parent) {
  Page page(line, kOptions..., parent);
  if (!RunDialog(page)) return {};
  return page.Line();
}

EditedLine EditFilter(const std::string& line, QWidget* parent) {
  std::string name(LineKey(line));
  if (!AskForText(str::kEnterText, name)) return {};
  CRegexDlg builder(parent);
  builder.pattern = LineValue(line);
  if (!RunDialog(builder)) return {};
  return name + '=' + builder.pattern;
}

EditedLine EditSlopStroke(const std::string& line, QWidget* parent) {
  const auto written = AskForStenoText(parent, LineKey(line));
  if (!written) return {};
  const auto meant = AskForStenoText(parent, LineValue(line));
  if (!meant) return {};
  return *written + '=' + *meant;
}

/// Lets the user choose a folder. It takes effect at once, even if the changes to the list are
/// cancelled later.
EditedLine EditFileLocation(const std::string& line, QWidget* parent) {
  CUserSet& user = GetUserSet();
  const std::string name(line.empty() ? "FOLDER" : LineKey(line));
  std::filesystem::path folder = user.ResolveFolder(line.empty() ? "JOB" : name);
  if (!BrowseForFolder(parent, folder)) return {};
  user.SetNamedFolder(name, folder);
  const int place = user.FindEntry(SettingsList::kPaths, name);
  if (place < 0) return {};
  return user.List(SettingsList::kPaths)[static_cast<std::size_t>(place)];
}

const std::map<SettingsList, EditedLine (*)(const std::string&, QWidget*)> kPages = {
    {SettingsList::kAutoReplace, EditInPage<CProgTextDlg, false>},
    {SettingsList::kEntryFormat, EditInPage<CProgMetaDlg>},
    {SettingsList::kPhonetic, EditInPage<CProgPhonDlg>},
    {SettingsList::kPreSuf, EditInPage<CProgPreSufDlg>},
    {SettingsList::kOnestroke, EditInPage<CProgIntPreSufDlg>},
    {SettingsList::kStenoRegex, EditFilter},
    {SettingsList::kTextRegex, EditFilter},
    {SettingsList::kLocalTrack, EditInPage<CProgTextDlg, true>},
    {SettingsList::kSuf, EditInPage<CProgSufRuleDlg>},
    {SettingsList::kSlop, EditSlopStroke},
    {SettingsList::kPaths, EditFileLocation},
};

}  // namespace

bool HasLinePage(SettingsList list) { return kPages.contains(list); }

EditedLine EditRuleLine(SettingsList list, const std::string& line, QWidget* parent) {
  return HasLinePage(list) ? kPages.at(list)(line, parent) : EditedLine();
}

}  // namespace quorvex
