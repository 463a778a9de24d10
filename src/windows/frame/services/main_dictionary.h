#pragma once

#include "dictionary/dix_entry.h"
#include "windows/frame/services/services.h"

namespace quorvex {

class CDixDoc;

/// The user's main dictionary, which every translation searches after the job's. It is open as long
/// as the program runs, with a window or without.
class MainDictionary {
 public:
  /// Opens the main dictionary named in the settings, unless it is open already. If that fails, the
  /// user can restore a backup copy or choose another dictionary; without one, translations use
  /// only the job's dictionaries.
  virtual void OpenMainDictionary() = 0;
  virtual void CloseMainDictionary() = 0;
  /// Closes it while its file is replaced. Until it is opened again, live testimony is translated
  /// by what it holds now.
  virtual void CloseForReplacement() = 0;
  virtual CDixDoc* document() const = 0;
  /// Shows the strokes that the user has selected in all dictionary windows, if the user wants
  /// that.
  virtual void PropagateDictionaryEntry(DixEntry entry) = 0;

 protected:
  ~MainDictionary() = default;
};

}  // namespace quorvex
