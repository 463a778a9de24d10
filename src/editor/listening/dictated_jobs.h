#pragma once

#include <filesystem>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

/// The other jobs from which a transcript has dictated words, as when a day's sittings were put
/// together. Their sound and other readings lie beside them.
class DictatedJobs {
 public:
  explicit DictatedJobs(CEngDoc& document) : document_(document) {}

  /// The job in which this stroke was dictated, with its name and times, but without text. Null if
  /// there is none.
  CEngDoc* Find(const ParagraphUnit& stroke);

 private:
  struct Job {
    std::filesystem::path notes;
    std::set<std::string> strokes;
    std::unique_ptr<CEngDoc> document;
  };

  CEngDoc& document_;
  std::vector<Job> jobs_;
  std::set<std::string> unknown_;  ///< strokes that no job has
};

}  // namespace quorvex
