#pragma once

#include <utility>
#include <vector>

#include "windows/kit/dialog_ext.h"

class QTabWidget;

namespace quorvex {

/// A page of a sheet, with a template of its own (`page` in place of `dialog`) whose caption is the
/// tab. Controls, bound values and refusals are those of a dialog.
class DialogPage : public QWidget, public FormControls {
 public:
  explicit DialogPage(int template_id) : DialogPage(TemplateOf(template_id)) {}
  explicit DialogPage(const DialogTemplate& shown) : FormControls(shown, *this) {}

  /// Each time that the page comes up: another page may have changed its values.
  virtual void Load() { ShowValues(); }
  /// When the user leaves the page or presses OK, unless a value is refused.
  virtual void Save() { StoreValues(); }
  /// When the sheet ends, for the pages that the user has seen. Cancel saves nothing by itself.
  virtual void OnOk() {}
  virtual void OnCancel() {}

 private:
  friend class DialogSheet;

  bool was_seen_ = false;
};

/// A dialog of pages. Pages that the user never opens store nothing.
///
///   DialogSheet sheet(window);
///   sheet.setWindowTitle(ResourceText(str::kUserSettingsTitle));
///   sheet.AddPage<InputPage>(settings);
///   sheet.AddPage<DisplayPage>(settings.display);
///   RunDialog(sheet);
class DialogSheet : public CDialogExt {
 public:
  /// With tabs, OK and Cancel.
  explicit DialogSheet(QWidget* parent = nullptr);
  /// A template of its own, which keeps its own size and place, and its empty `tabs`.
  DialogSheet(int template_id, int tabs_id, QWidget* parent = nullptr);

  template <class Page, class... Arguments>
  Page& AddPage(Arguments&&... arguments) {
    auto* page = new Page(std::forward<Arguments>(arguments)...);
    Adopt(page);
    return *page;
  }
  /// Before the sheet is shown, the page that it starts on.
  void SetActivePage(int index);
  DialogPage* active_page() const;

  void accept() override;
  void reject() override;
  void setVisible(bool visible) override;

 private:
  void Adopt(DialogPage* page);
  void FollowTabs();
  bool Leave();

  QTabWidget& tabs_;
  std::vector<DialogPage*> pages_;
  DialogPage* entered_ = nullptr;  ///< null until the sheet is shown
};

}  // namespace quorvex
