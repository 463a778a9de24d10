#pragma once

namespace quorvex {

class CDixDoc;

/// What changes while this lives is one step for Undo. Each change of a dictionary is a group of
/// its own, unless it is made within another: one Ctrl+Z must not take back the definitions of a
/// whole day.
class UndoGroup {
 public:
  explicit UndoGroup(CDixDoc& dictionary);
  ~UndoGroup();
  UndoGroup(const UndoGroup&) = delete;
  UndoGroup& operator=(const UndoGroup&) = delete;
};

}  // namespace quorvex
