#pragma once

#include <string>
#include <vector>

#include "realtime/output_event.h"

namespace quorvex {

class CParagraph;

/// A "Script command" paragraph: a letter, "|" and an argument.
struct ScriptCommand {
  enum Kind : char {
    kNone = 0,
    kSection = 'S',   ///< begins one, and names it
    kEnd = 'E',       ///< of a section
    kPosition = 'P',  ///< "14,2": top row and rows of the caption window
    kBlank = 'B',
    kMode = 'M',  ///< "Roll-up" or "Pop-on"
    kSound = 'W',
    kOpenFile = 'X',
  };

  /// Reads a command without carrying it out. The kind is kNone for every other paragraph.
  static ScriptCommand Read(const CParagraph& paragraph);

  /// The style of captions after this command.
  CaptionMode GetStyle(CaptionMode before) const;
  /// The window that a kPosition asks for, as `OutputEvent::kCaptionRows` takes it.
  std::string GetRowsText() const;

  Kind kind = kNone;
  std::string argument;
};

/// Reads the commands that stand directly above the paragraph, in their order.
std::vector<ScriptCommand> ReadCommandsAbove(const CParagraph& paragraph);

}  // namespace quorvex
