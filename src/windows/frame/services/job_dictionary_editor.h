#pragma once

#include <vector>

#include "document/model/transcript_header.h"
#include "windows/frame/services/services.h"

namespace quorvex {

/// Lets the user choose the dictionaries of a job.
class JobDictionaryEditor {
 public:
  /// False when the user gave up.
  virtual bool EditJobDictionaries(std::vector<JobDictionaryRef>& dictionaries) = 0;

 protected:
  ~JobDictionaryEditor() = default;
};

}  // namespace quorvex
