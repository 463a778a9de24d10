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

  struct Wish {
    enum { kNothing, kOpenOne, kBrowse, kOpenAll } what = kNothing;
    int index = -1;  ///< of the one to open in the list; -1 for the main dictionary
  };
  /// The same list for opening dictionaries. It may be changed as well.
  virtual Wish ChooseDictionaryToOpen(std::vector<JobDictionaryRef>& dictionaries) = 0;

 protected:
  ~JobDictionaryEditor() = default;
};

}  // namespace quorvex
