#pragma once

#include <utility>
#include <vector>

#include "windows/kit/dialog_ext.h"

class QTabWidget;

namespace quorvex {

/// A page of a sheet. It has a template of its own (`page` in place of `dialog`), whose caption is
/// the tab's. Controls, bound values and Require work as in a dialog.
class DialogPage : public QWidget, public FormControls {
 public:
  explicit DialogPage(int template_id) : DialogPage(TemplateOf(template_id)) {}
  explicit DialogPage(const DialogTemplate& shown) : FormControls(shown, *this) {}

  /// Called each time the page is shown, since another page may have changed its values.
  virtual void Load() { ShowValues(); }
  /// Called when the user leaves the page or presses OK, unless one of its values is refused.
  virtual void Save() { StoreValues(); }
  /// Called when the sheet is closed with OK, for each page that the user has seen. After Cancel,
  /// only what the pages have saved before is stored.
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
  /// A sheet with tabs, OK and Cancel.
  explicit DialogSheet(QWidget* parent = nullptr);
  /// A sheet with a template of its own, whose control `tabs_id` gets the pages. Its size and place
  /// are remembered separately.
  DialogSheet(int template_id, int tabs_id, QWidget* parent = nullptr);

  template <class Page, class... Arguments>
  Page& AddPage(Arguments&&... arguments) {
    auto* page = new Page(std::forward<Arguments>(arguments)...);
    Adopt(page);
    return *page;
  }
  /// Shows a page. Before the sheet is shown, sets the page that it opens with.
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
  DialogPage* entered_ = nullptr;  ///< the page that is shown; null until the sheet is shown
};

}  // namespace quorvex
