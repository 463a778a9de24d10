#include "windows/editor/paragraphs/index_item_dialog.h"

#include <set>
#include <utility>

#include "command_ids.h"
#include "core/files/path_text.h"
#include "core/text/code_page.h"
#include "dialog_ids/editor_bars.h"
#include "document/model/index_command.h"
#include "string_ids/editor_bars.h"
#include "windows/frame/installation_memory.h"
#include "windows/frame/services/settings_editor.h"

namespace quorvex {
namespace {

using namespace dlg::index_item;

constexpr std::string_view kSection = "Index item";
constexpr std::string_view kLastName = "Name";
constexpr std::string_view kLastLocation = "Location";
constexpr const char16_t* kPageAtRightEdge = u"{TR:4}{P}";
constexpr const char16_t* kUsualLocations[] = {u"{TR:1}{P}",          u"{TR:2}{P}",
                                               u"{TR:3}{P}",          kPageAtRightEdge,
                                               u"{TR:1}{P}{TR:2}{L}", u"{TR:3}{P}{TR:4}{L}"};

IndexItem FirstProposal(const EditSession& edit) {
  const auto last = [&edit](std::string_view key) {
    return Utf8ToWide(NameFromText(edit.user().profile.ReadText(kSection, key)));
  };
  IndexItem item{.name = last(kLastName),
                 .item = edit.block.Exists() ? GetShownBlockText(edit.block) : u"",
                 .format = u"Index1",
                 .location = last(kLastLocation)};
  if (IsIndexItem(edit.cursor.GetParagraph())) item.Read(edit.cursor.GetParagraphText());
  return item;
}

}  // namespace

CIndexDlg::CIndexDlg(const EditSession& edit, QWidget* parent)
    : CDialogExt(dlg::kIndexItem, parent), item(FirstProposal(edit)) {
  SetCaptionIcon(cmd::kIndexItem);
  is_place_proposed_ = item.location.empty() && !IsIndexItem(edit.cursor.GetParagraph());
  if (is_place_proposed_) item.location = kPageAtRightEdge;
  OfferWhatIsUsed(edit.document());
  Bind(kName, item.name);
  Bind(kItem, item.item);
  Bind(kDescription, item.description);
  Bind(kBlankLine, item.blank_line);
  Bind(kLocation, item.location);
  BindFormat(edit.document());
  Bind([this] { SetNumber(kTabStop, LocationColumn().tab_stop); },
       [this] {
         RememberForInstallation(kSection, kLastName, GetName(kName));
         // Without a place an item has no page number, which is seldom wanted for the next one.
         if (GetText(kLocation).empty()) return;
         RememberForInstallation(kSection, kLastLocation, GetName(kLocation));
       });
  for (const int id : {kName, kItem, kDescription}) {
    Require(
        id, [this, id] { return GetText(id).find('|') == std::string::npos; },
        str::kIndexFieldHasBar);
  }
  OnUserChange(kLocation, [this] { is_place_proposed_ = false; });
  OnClick(kAdd, [this] { AddLocationColumn(); });
  OnClick(kUser, [this] {
    if (auto* editor = FindService<SettingsEditor>()) {
      editor->EditUserSettings(SettingsPage::kParagraphs, this);
    }
  });
  FocusControl(kName);
}

void CIndexDlg::OfferWhatIsUsed(const CEngDoc& document) {
  std::set<std::u16string> names;
  std::set<std::u16string> locations(std::begin(kUsualLocations), std::end(kUsualLocations));
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    if (!IsIndexItem(*at)) continue;
    IndexItem used;
    used.Read(at->GetPlainText());
    names.insert(used.name);
    locations.insert(used.location);
  }
  SetItems(kName, names);
  SetItems(kLocation, locations);
}

/// Offers the formats of the transcript. If the item has a format that isn't among these, it is
/// offered too.
void CIndexDlg::BindFormat(const CEngDoc& document) {
  std::vector<std::u16string> names;
  for (const PghFormatData& format : document.header().formats) {
    names.push_back(StdStringToWString(format.name));
  }
  if (std::ranges::find(names, item.format) == names.end()) names.push_back(item.format);
  SetItems(kFormat, names);
  BindChoice(kFormat, item.format, names);
}

void CIndexDlg::AddLocationColumn() {
  const LocationColumn column{.separator = GetWideText(kSeparator),
                              .tab = static_cast<LocationColumn::Tab>(GetNumber(kTabKind)),
                              .tab_stop = GetNumber(kTabStop),
                              .shown = static_cast<LocationColumn::Shown>(GetNumber(kShown))};
  const bool is_first = std::exchange(is_place_proposed_, false);
  SetText(kLocation, (is_first ? u"" : GetWideText(kLocation)) + column.ToCodes());
}

}  // namespace quorvex
