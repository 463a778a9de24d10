#pragma once

#include "dictionary/dix_entry.h"
#include "windows/frame/services/services.h"

namespace quorvex {

class CDixDoc;

/// The user's main dictionary, which every translation searches after the job's. It is open as long
/// as the program runs, with a window or without.
class MainDictionary {
 public:
  /// Opens the one that the settings name, unless one is open. When that is impossible the user can
  /// take a backup copy or choose another; without any, only the job's dictionaries translate.
  virtual void OpenMainDictionary() = 0;
  virtual void CloseMainDictionary() = 0;
  virtual CDixDoc* document() const = 0;
  /// Shows the strokes that the user points at in all dictionary windows, if he wants that.
  virtual void PropagateDictionaryEntry(DixEntry entry) = 0;

 protected:
  ~MainDictionary() = default;
};

}  // namespace quorvex
