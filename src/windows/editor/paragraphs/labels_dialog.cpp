#include "windows/editor/paragraphs/labels_dialog.h"

#include "core/prompts.h"
#include "dialog_ids/editor_bars.h"
#include "document/eng_doc.h"
#include "editor/table_steps.h"
#include "string_ids/editor_bars.h"
#include "string_ids/settings.h"

namespace quorvex {

using namespace dlg::paragraph_labels;

CLabelsDlg::CLabelsDlg(const std::vector<std::u16string>& labels, const AnyText& owner,
                       int selected, QWidget* parent)
    : CDialogExt(dlg::kParagraphLabels, parent), draft_(labels) {
  SetText(kOwner, owner);
  OnChange(kLabels, [this] { SetText(kChosen, GetChosenText()); });
  OnDoubleClick(kLabels, [this] { accept(); });
  OnClick(kAdd, [this] { AskForLabel(true); });
  OnClick(kChange, [this] { AskForLabel(false); });
  OnClick(kDelete, [this] { Delete(); });
  EnableControl(kDelete, false);
  Fill(selected);
  FocusControl(kLabels);
}

void CLabelsDlg::AllowDeleting(const std::vector<PghFormatData>& formats) {
  formats_ = formats;
  EnableControl(kDelete);
}

int CLabelsDlg::Apply(std::vector<std::u16string>& labels,
                      std::vector<PghFormatData>* formats) const {
  return draft_.Apply(GetNumber(kLabels), labels, formats);
}

void CLabelsDlg::Fill(int selected) {
  std::vector<AnyText> texts;
  for (const LabelDraft::Row& row : draft_.rows()) texts.emplace_back(row.text);
  SetItems(kLabels, texts);
  SetNumber(kLabels, std::min(std::max(selected, 0), static_cast<int>(texts.size()) - 1));
  SetText(kChosen, GetChosenText());
}

std::u16string CLabelsDlg::GetChosenText() const {
  const auto row = static_cast<std::size_t>(GetNumber(kLabels));
  return row < draft_.rows().size() ? draft_.rows()[row].text : u"";
}

void CLabelsDlg::AskForLabel(bool is_new) {
  int row = GetNumber(kLabels);
  // A label is asked for as a name is, because that keeps letters outside the code page.
  std::string text = NameFromQt(ToQt(GetChosenText()));
  if (!AskForName(str::kNewLabel, text)) return;
  if (is_new || row < 0) {
    row = draft_.Add(FromQtWide(NameToQt(text)));
  } else {
    draft_.Change(row, FromQtWide(NameToQt(text)));
  }
  Fill(row);
}

void CLabelsDlg::Delete() {
  const int row = GetNumber(kLabels);
  if (row < 0) return;
  if (const PghFormatData* format = draft_.FindFormatWith(row, formats_)) {
    ShowAlert(str::kLabelInUse, Buttons::kOk, format->name);
    return;
  }
  draft_.Delete(row);
  Fill(row);
}

std::optional<int> ChooseDocumentLabel(QWidget* parent, CEngDoc& document, const AnyText& owner,
                                       int label) {
  CLabelsDlg dialog(document.header().labels, owner, label, parent);
  if (!RunDialog(dialog)) return std::nullopt;
  std::vector<std::u16string> labels = document.header().labels;
  label = dialog.Apply(labels);
  ChangeLabels(document, std::move(labels));
  return label;
}

}  // namespace quorvex
