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
    int origin = -1;  ///< its number in the real list; -1: new
    bool changed = false;
  };

  explicit LabelDraft(const std::vector<std::u16string>& labels);

  const std::vector<Row>& rows() const { return rows_; }

  /// Adds a label, in which control characters become blanks. Returns the new row.
  int Add(std::u16string text);
  void Change(int row, std::u16string text);
  /// Deletes a label. Only for the user's own, which no paragraph refers to. The last one stays.
  void Delete(int row);
  /// The first of them that has this label.
  const PghFormatData* FindFormatWith(int row, const std::vector<PghFormatData>& formats) const;

  /// Makes the changes in the real list, and returns the number that the row has there. Formats
  /// keep their labels.
  int Apply(int row, std::vector<std::u16string>& labels,
            std::vector<PghFormatData>* formats = nullptr) const;

 private:
  std::vector<Row> rows_;
  std::vector<int> deleted_;  ///< numbers, the highest first
};

}  // namespace quorvex
