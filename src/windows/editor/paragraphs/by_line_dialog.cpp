#include "windows/editor/paragraphs/by_line_dialog.h"

#include "dialog_ids/editor_bars.h"
#include "settings/user_set.h"

namespace quorvex {

using namespace dlg::by_line_formats;

CByDlg::CByDlg(QWidget* parent) : CByDlg(GetUserSet().settings.document, parent) {}

CByDlg::CByDlg(DocumentSettings& settings, QWidget* parent)
    : CDialogExt(dlg::kByLineFormats, parent) {
  std::vector<AnyText> names;
  std::vector<int> numbers;
  for (const PghFormatData& format : settings.pgh_formats) {
    numbers.push_back(static_cast<int>(names.size()));
    names.emplace_back(format.name);
  }
  SetItems(kSqFormat, names);
  SetItems(kQsFormat, names);

  Bind(kSqTemplate, settings.sq_by_template);
  BindChoice(kSqFormat, settings.sq_by_pgh, numbers);
  Bind(kSqSameLine, settings.sq_by_use_q);
  Bind(kSqSamePage, settings.sq_same_page);
  Bind(kQsTemplate, settings.qs_by_template);
  BindChoice(kQsFormat, settings.qs_by_pgh, numbers);
  Bind(kQsSameLine, settings.qs_by_use_q);
  Bind(kQsSamePage, settings.qs_same_page);
  Bind(kAnswers, settings.answer_by);
}

}  // namespace quorvex
