#include "windows/editor/inserting/graphic_dialog.h"

#include <QImageReader>
#include <algorithm>

#include "command_ids.h"
#include "dialog_ids/edit_commands.h"
#include "string_ids/edit_commands.h"
#include "windows/kit/file_picker.h"

namespace quorvex {
namespace {

using namespace dlg::graphic;

constexpr int kTwipsAPixel = 4;
constexpr int kLargest = 14400;

}  // namespace

CGraphDlg::CGraphDlg(std::function<void(const GraphicLink&)> show, QWidget* parent)
    : CDialogExt(dlg::kGraphic, parent), show_(std::move(show)) {
  SetCaptionIcon(cmd::kPrintCommand);
  SetNumber(kMeasure, 0);
  SetMeasure(0);
  for (int id = kMeasure; id <= kLastMeasure; ++id) {
    OnClick(id, [this] { SetMeasure(GetMeasure()); });
  }
  for (const int id : {kSlider, kNumber})
    OnUserChange(id, [this, id] { SetMeasure(GetNumber(id)); });
  OnClick(kBrowse, [this] { Browse(); });
}

int& CGraphDlg::GetMeasure() {
  int* const measures[] = {&link.left, &link.top, &link.size, &link.stretch};
  return *measures[std::max(GetNumber(kMeasure), 0)];
}

void CGraphDlg::SetMeasure(int twips) {
  GetMeasure() = twips;
  // The field in which the user is typing already has this value, and setting it would disturb the
  // typing.
  for (const int id : {kSlider, kNumber}) {
    if (GetNumber(id) != twips) SetNumber(id, twips);
  }
  show_(link);
}

void CGraphDlg::Browse() {
  CFilePicker picker(CFilePicker::kOpen, {}, {}, CFilePicker::kFileMustExist,
                     LoadResString(str::kPictureFilter), this);
  picker.SetFolder("JOB");
  if (RunDialog(picker)) TakePicture(picker.GetFilePath());
}

void CGraphDlg::TakePicture(const std::filesystem::path& file) {
  const QImage picture = QImageReader(PathToQt(file)).read();
  link.image = picture.isNull() ? std::string() : NameInFolder(GetUserSet(), "JOB", file);
  if (!picture.isNull()) link.size = std::min(picture.width() * kTwipsAPixel, kLargest);
  SetText(kImage, NameToQt(link.image));
  SetMeasure(GetMeasure());
}

}  // namespace quorvex
