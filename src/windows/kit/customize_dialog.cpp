#include "windows/kit/customize_dialog.h"

#include <QPushButton>
#include <QSpinBox>

#include "core/resources.h"
#include "dialog_ids/kit.h"
#include "windows/kit/control_values.h"
#include "windows/kit/dialog_ext.h"
#include "windows/kit/qt_text.h"

namespace quorvex {
namespace {

using namespace dlg::customize;

}  // namespace

CCustomizeDlg::CCustomizeDlg(CDialogExt& target)
    : QDialog(&target), target_(target), form_(*FindDialog(dlg::kCustomize), *this) {
  setWindowTitle(Utf8ToQt(FindDialog(dlg::kCustomize)->caption));

  const DialogLayout& layout = target.saved_layout();
  Set(kZoom, layout.zoom / 100);
  Set(kZoomSlider, layout.zoom / 100);
  Set(kTransparency, 100 - layout.opacity / 100);
  Set(kTransparencySlider, 100 - layout.opacity / 100);
  Set(kAnchor, layout.anchored);
  Set(kShowAll, layout.show_all);
  form_.Find(kShowAll)->setVisible(target.CanCollapse());

  static_cast<QSpinBox*>(form_.Find(kZoom))->selectAll();

  // Number and slider follow each other. That ends when both have the same value, since then
  // neither reports a change.
  const auto tie = [this](int field, int slider) {
    WhenControlChanges(*form_.Find(field), *this, [=, this] {
      Set(slider, Get(field));
      Apply();
    });
    WhenControlChanges(*form_.Find(slider), *this, [=, this] { Set(field, Get(slider)); });
  };
  tie(kZoom, kZoomSlider);
  tie(kTransparency, kTransparencySlider);
  WhenControlChanges(*form_.Find(kAnchor), *this, [this] { Apply(); });
  WhenControlChanges(*form_.Find(kShowAll), *this, [this] { Apply(); });

  form_.Settle();
  const auto when_pressed = [this](int id, auto action) {
    connect(static_cast<QPushButton*>(form_.Find(id)), &QPushButton::clicked, this, action);
  };
  when_pressed(kReset, [this] { Reset(); });
  when_pressed(dlg::kOk, [this] { accept(); });
  when_pressed(dlg::kCancel, [this] { reject(); });
}

int CCustomizeDlg::Get(int id) const { return ControlNumber(*form_.Find(id)); }
void CCustomizeDlg::Set(int id, int number) { SetControlNumber(*form_.Find(id), number); }

void CCustomizeDlg::Reset() {
  Set(kAnchor, 0);
  Set(kShowAll, 1);
  Set(kZoom, 100);
  Set(kTransparency, 0);
}

void CCustomizeDlg::Apply() {
  DialogLayout& layout = target_.saved_layout();
  layout.zoom = Get(kZoom) * 100;
  layout.opacity = 10000 - Get(kTransparency) * 100;
  layout.anchored = Get(kAnchor);
  layout.show_all = Get(kShowAll);
  target_.SaveWindowPosition();
  target_.ApplySavedLayout();
}

}  // namespace quorvex
