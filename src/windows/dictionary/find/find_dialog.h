#pragma once

#include "dictionary/search/dix_search.h"
#include "dictionary/search/search_patterns.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Asks what to find or replace in a dictionary.
class CDixFindDlg : public CDialogExt {
 public:
  // These values of `result()` say that the user wants to go to a place in the dictionary instead.
  static constexpr int kToSteno = 29;
  static constexpr int kToEntryNumber = 1754;

  explicit CDixFindDlg(QWidget* parent = nullptr);

  DixSearch search;  ///< what to search for, valid after OK

  void accept() override;

 private:
  /// The controls of one half of the dialog, for steno or for text.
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
