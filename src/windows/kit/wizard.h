#pragma once

#include <array>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// A page of a wizard. Its text in the string table has the prompt, the kind and the items, with
/// bars between them.
struct WizardPage {
  std::string prompt;
  /// B button, C check boxes, E edit box, L list, M list with several choices, R radio buttons.
  char kind = 0;
  std::vector<std::string> items;
};
WizardPage ReadWizardPage(std::string_view text);

/// A dialog that asks for one thing after another. Each wizard derives from this class, and its
/// virtual functions say what the pages hold and which page follows. The texts of the pages are the
/// strings that follow the title in the string table ("Backup|4" is the title and the number of the
/// last page).
class CWizDlg : public CDialogExt {
 public:
  explicit CWizDlg(int title_id, QWidget* parent = nullptr);

  int title_id() const { return title_id_; }

 protected:
  static constexpr int kMostChoices = 5;

  /// What the controls of a page show or hold. All pages share these values: a page that doesn't
  /// set one shows what the page before has left in it.
  struct Values {
    std::string text;
    bool text_is_name = false;
    int radio = 0;
    std::array<int, kMostChoices> checks{};
    int list_index = -1;
    std::string list_text;  ///< the text of the chosen row
    /// Only used when the page is filled: further items behind those of its text.
    std::vector<std::string> more_items;
    /// For a list with several choices: the indexes of the selected items, in the order into which
    /// the user has moved the rows.
    std::vector<int> chosen;
  };

  /// Moves the values of the present page between the wizard and `values`: to `values` if `filling`
  /// is set, since the page is about to be shown, and otherwise from there, since the page has been
  /// read.
  virtual void ExchangePage() {}
  /// Called when the user presses the button of the page.
  virtual void OnPageButton() {}
  /// Called while the user is choosing or typing. The page hasn't been read yet.
  virtual void OnAnswerChanged() {}
  /// These set `page` to the previous and the next page. NextPage may also do work, or stay on the
  /// page after telling the user why. A page behind the last one ends the wizard.
  virtual void PreviousPage() { --page; }
  virtual void NextPage() { ++page; }

  // These are for ExchangePage. They copy the value to the page or from it, depending on `filling`.
  void ExchangeText(std::string& value);
  /// For the name of a file, job or user, in the form of PathText.
  void ExchangeName(std::string& value);
  void ExchangeRadio(int& value);
  /// A null pointer leaves a check box out.
  void ExchangeChecks(int* first, int* second = nullptr, int* third = nullptr,
                      int* fourth = nullptr, int* fifth = nullptr);
  /// For a list with several choices that offers these names, in the form of PathText. `chosen` is
  /// in the order of the rows. The page's text must have no items of its own.
  void ExchangeNames(const std::vector<std::string>& offered, std::vector<std::string>& chosen);
  /// The same for files, whose names are shown.
  void ExchangeFiles(const std::vector<std::filesystem::path>& offered,
                     std::vector<std::filesystem::path>& chosen);

  /// The string id of the present page.
  int page_id() const { return title_id_ + page; }

  int page = 1;
  int last_page = 1;
  bool filling = false;
  Values values;

  void ShowPage();
  void ReadPage();
  void setVisible(bool visible) override;
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void GoBack();
  void GoOn();
  void ShowItems(const WizardPage& shown);
  void ShowManyItems(const std::vector<std::string>& items);
  void ReadChosenItems();
  void SelectOrDeselectAll();

  int title_id_;
  bool is_open_ = false;
  bool is_showing_page_ = false;
  // What the present page offers. It is stored, since the folder may change while the user chooses.
  std::vector<std::string> offered_names_;
  std::vector<std::filesystem::path> offered_files_;
};

}  // namespace quorvex
