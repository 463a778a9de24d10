#pragma once

#include "dictionary/search/dix_statistics.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

class Paper;

/// Shows and prints how many entries each search finds, with a bar for each number.
class CDixStatDlg : public CDialogExt {
 public:
  CDixStatDlg(QString dictionary_name, const DixStatistics& statistics, QWidget* parent = nullptr);

  void PrintOn(Paper& paper) const;

 private:
  void OnPrint();

  QString dictionary_name_;
  std::vector<DixStatistics::Row> rows_;  ///< a row without a name separates steno from text
};

}  // namespace quorvex
