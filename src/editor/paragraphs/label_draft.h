#pragma once

#include <string>
#include <vector>

#include "settings/values/paragraph_format.h"

namespace quorvex {

/// Changes to a list of paragraph labels, kept apart until the user agrees. A translation may add
/// speakers to the real list meanwhile: these keep their numbers.
class LabelDraft {
 public:
  struct Row {
    std::u16string text;
    int origin = -1;  ///< number in the real list; -1 for a new label
    bool changed = false;
  };

  explicit LabelDraft(const std::vector<std::u16string>& labels);

  const std::vector<Row>& rows() const { return rows_; }

  /// Adds a label, with blanks in place of control characters. Returns its row.
  int Add(std::u16string text);
  void Change(int row, std::u16string text);
  /// Deletes a label. Only for the user's master list, since paragraphs of a transcript refer to
  /// labels. The last label can't be deleted.
  void Delete(int row);
  /// The first of these formats that uses the label.
  const PghFormatData* FindFormatWith(int row, const std::vector<PghFormatData>& formats) const;

  /// Makes the changes in the real list and returns the number of the row's label there. `formats`
  /// are adapted so that each keeps its label.
  int Apply(int row, std::vector<std::u16string>& labels,
            std::vector<PghFormatData>* formats = nullptr) const;

 private:
  std::vector<Row> rows_;
  std::vector<int> deleted_;  ///< their numbers, the highest first
};

}  // namespace quorvex
