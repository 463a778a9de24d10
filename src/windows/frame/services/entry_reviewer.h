#pragma once

#include <optional>
#include <string>

#include "dictionary/dix_entry.h"
#include "windows/frame/services/services.h"

class QWidget;

namespace quorvex {

class CEngDoc;

/// Shows what the user's dictionaries have for an outline.
class EntryReviewer {
 public:
  /// Returns the text that the user has chosen, or nothing. `document` may be null.
  virtual std::optional<std::string> ReviewEntry(QWidget* parent, const DixEntry& entry,
                                                 CEngDoc* document) = 0;

 protected:
  ~EntryReviewer() = default;
};

}  // namespace quorvex
