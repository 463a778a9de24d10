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
  /// The text that the user took; nothing when he took none. There may be no transcript.
  virtual std::optional<std::string> ReviewEntry(QWidget* parent, const DixEntry& entry,
                                                 CEngDoc* document) = 0;

 protected:
  ~EntryReviewer() = default;
};

}  // namespace quorvex
