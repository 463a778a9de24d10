#pragma once

#include "lessons/scoring/lesson_score.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

class Paper;

/// Shows what was counted in a lesson. The user can print it.
class CScoreDlg : public CDialogExt {
 public:
  CScoreDlg(const LessonScore& score, int total_words, QString lesson_name, QWidget* parent);

 private:
  void Print();
  void PrintOn(Paper& paper) const;
  /// One line for each value: its label and then the value.
  QStringList GetLines() const;

  const QString lesson_name_;
  std::vector<int> values_;  ///< the ids of the controls with values, in the order of the dialog
};

}  // namespace quorvex
