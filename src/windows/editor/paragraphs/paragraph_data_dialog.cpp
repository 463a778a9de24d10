#include "windows/editor/paragraphs/paragraph_data_dialog.h"

#include "dialog_ids/editor_bars.h"
#include "windows/editor/paragraphs/labels_dialog.h"
#include "windows/kit/font_picker.h"

namespace quorvex {

using namespace dlg::paragraph_data;

CPghChg::CPghChg(const CDocHandle& at, QWidget* parent)
    : CDialogExt(dlg::kParagraphData, parent), document_(at.GetDocument()) {
  const PghFormatData& format = at.GetFormatDefinition();
  look = {
      .format = at.GetParagraphFormat(),
      .spacing = at.GetParagraphSpacing(),
      .font = at.GetParagraphFont() ? at.GetParagraphFont() : format.font,
      .label = at.GetParagraphLabel(),
      .label_font = at.GetParagraphLabelFont() ? at.GetParagraphLabelFont() : format.label_font};
  SetItems(kFormats, GetFormatNames(document_));
  SetNumber(kFormats, *look.format);
  BindChoice(kSingle, *look.spacing, {1, 2});
  OnUserChange(kFormats, [this] { LoadFormat(); });
  OnDoubleClick(kFormats, [this] { accept(); });
  OnClick(kTextFont, [this] { ChooseFontFor(look.font); });
  OnClick(kLabelFont, [this] { ChooseFontFor(look.label_font); });
  OnClick(kLabel, [this] {
    const std::string name = document_.GetPghFormat(*look.format).name;
    look.label = ChooseDocumentLabel(this, document_, name, *look.label).value_or(*look.label);
    ShowLook();
  });
  ShowLook();
  FocusControl(kFormats);
}

void CPghChg::LoadFormat() {
  if (GetNumber(kFormats) < 0 || GetNumber(kFormats) == look.format) return;
  look.format = GetNumber(kFormats);
  const PghFormatData& format = document_.GetPghFormat(*look.format);
  look.font = format.font;
  look.label_font = format.label_font;
  look.label = format.label < std::ssize(document_.header().labels) ? format.label : 0;
  SetChecked(format.spacing == 2 ? kDouble : kSingle);
  ShowLook();
}

void CPghChg::ChooseFontFor(std::optional<int>& font) {
  const std::optional<FontEntry> chosen = ChooseFont(this, FontEntry(document_.GetFont(*font)));
  if (!chosen) return;
  font = AddFontToTable(document_.EditHeaderKeepingLayout().fonts, *chosen);
  document_.SyncSession();
  ShowLook();
}

void CPghChg::ShowLook() {
  SetText(kTextFontName, document_.GetFont(*look.font).face);
  SetText(kLabelFontName, document_.GetFont(*look.label_font).face);
  SetText(kLabelText, document_.GetPghLabel(*look.label));
}

std::vector<std::string> GetFormatNames(const CEngDoc& document) {
  std::vector<std::string> names;
  for (const PghFormatData& format : document.header().formats) names.push_back(format.name);
  return names;
}

}  // namespace quorvex
