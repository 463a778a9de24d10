#pragma once

#include "dictionary/search/dix_search.h"
#include "dictionary/search/search_patterns.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Asks what is to be found or replaced in a dictionary.
class CDixFindDlg : public CDialogExt {
 public:
  // Other values of `result()`: the user wants to go somewhere instead.
  static constexpr int kToSteno = 29;
  static constexpr int kToEntryNumber = 1754;

  explicit CDixFindDlg(QWidget* parent = nullptr);

  DixSearch search;  ///< after OK

  void accept() override;

 private:
  /// The steno half of the dialog, or the text half.
  struct Side {
    int field;
    int list;
    std::vector<SearchShortcut> shortcuts;
  };
  enum class Step { kDone, kStayOpen, kCancelled };

  void Fill(const Side& side);
  SearchShortcut Chosen(const Side& side) const;
  Step MakePattern(const Side& side, std::string& pattern);
  Step BuildPattern(const Side& side, std::string pattern);
  bool AskForTyped(const Side& side, std::string& typed);

  Side steno_;
  Side text_;
};

}  // namespace quorvex
