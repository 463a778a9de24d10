#pragma once

#include "dictionary/search/search_patterns.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Builds a regular expression piece by piece.
class CRegexDlg : public CDialogExt {
 public:
  explicit CRegexDlg(QWidget* parent = nullptr);

  std::string pattern;  ///< the finished expression, valid after OK

 private:
  PatternPiece ReadPiece() const;
  void AddToPattern();
  void ClearPiece();
};

}  // namespace quorvex
