#pragma once

#include <vector>

#include "document/model/transcript_header.h"
#include "windows/frame/services/services.h"

namespace quorvex {

/// Lets the user choose the dictionaries of a job.
class JobDictionaryEditor {
 public:
  /// Lets the user edit the list. False when cancelled.
  virtual bool EditJobDictionaries(std::vector<JobDictionaryRef>& dictionaries) = 0;

  struct Wish {
    enum { kNothing, kOpenOne, kBrowse, kOpenAll } what = kNothing;
    int index = -1;  ///< index in the list of the dictionary to open; -1 for the main dictionary
  };
  /// Lets the user choose a dictionary to open. The list can be edited as well.
  virtual Wish ChooseDictionaryToOpen(std::vector<JobDictionaryRef>& dictionaries) = 0;

 protected:
  ~JobDictionaryEditor() = default;
};

}  // namespace quorvex
