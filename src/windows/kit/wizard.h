#pragma once

#include <array>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// What a page of a wizard shows, as its text in the string table says: the prompt, the kind, then
/// the items, with bars between them.
struct WizardPage {
  std::string prompt;
  char kind = 0;  ///< B button, C check boxes, E edit box, L list, M list of many, R radio buttons
  std::vector<std::string> items;
};
WizardPage ReadWizardPage(std::string_view text);

/// Asks for one thing after the other. A wizard derives from this class and says in the virtual
/// functions what its pages hold and which follows; the texts of the pages are the strings behind
/// that of its title ("Backup|4": the title and the number of the last page).
class CWizDlg : public CDialogExt {
 public:
  explicit CWizDlg(int title_id, QWidget* parent = nullptr);

  int title_id() const { return title_id_; }

 protected:
  static constexpr int kMostChoices = 5;

  /// What a page's controls show or hold. The values are the same for all pages: one that doesn't
  /// set them shows what the page before left.
  struct Values {
    std::string text;
    bool text_is_name = false;
    int radio = 0;
    std::array<int, kMostChoices> checks{};
    int list_index = -1;
    std::string list_text;                ///< of the chosen row
    std::vector<std::string> more_items;  ///< filling only: behind those of the page's text
    /// Of a list of many: the places among the page's items of those that are selected, in the
    /// order in which the user has put the rows.
    std::vector<int> chosen;
  };

  /// Moves the values of the present page between the wizard and `values`: `filling` when the page
  /// is about to be shown, else the page has been read.
  virtual void ExchangePage() {}
  /// The page's own button was pressed.
  virtual void OnPageButton() {}
  /// The user is choosing or typing; the page hasn't been read.
  virtual void OnAnswerChanged() {}
  /// Set `page` to the one before and behind. NextPage may do work or keep the page after telling
  /// the user why; a page behind the last one ends the wizard.
  virtual void PreviousPage() { --page; }
  virtual void NextPage() { ++page; }

  // For ExchangePage: in the direction of `filling`.
  void ExchangeText(std::string& value);
  /// Of a file, job or user, as PathText writes it.
  void ExchangeName(std::string& value);
  void ExchangeRadio(int& value);
  /// Null leaves a box out.
  void ExchangeChecks(int* first, int* second = nullptr, int* third = nullptr,
                      int* fourth = nullptr, int* fifth = nullptr);
  /// A list of many that offers these names, as PathText writes them; `chosen` is in the order of
  /// the rows. The page has no items of its own.
  void ExchangeNames(const std::vector<std::string>& offered, std::vector<std::string>& chosen);
  /// The same for files, of which the names are shown.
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
  // What the page that is shown offers: a folder may change while the user chooses.
  std::vector<std::string> offered_names_;
  std::vector<std::filesystem::path> offered_files_;
};

}  // namespace quorvex
