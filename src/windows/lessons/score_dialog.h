#pragma once

#include "lessons/scoring/lesson_score.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

class Paper;

/// Shows what was counted in a lesson, and prints it.
class CScoreDlg : public CDialogExt {
 public:
  CScoreDlg(const LessonScore& score, int total_words, QString lesson_name, QWidget* parent);

 private:
  void Print();
  void PrintOn(Paper& paper) const;
  /// Each value behind its label.
  QStringList GetLines() const;

  const QString lesson_name_;
  std::vector<int> values_;  ///< their controls, in the order of the dialog
};

}  // namespace quorvex
