#pragma once

namespace quorvex {

class CDixDoc;

/// Makes all changes of a dictionary during its life one step for Undo. Without one each change is
/// a step of its own. Of nested groups only the outermost counts.
class UndoGroup {
 public:
  explicit UndoGroup(CDixDoc& dictionary);
  ~UndoGroup();
  UndoGroup(const UndoGroup&) = delete;
  UndoGroup& operator=(const UndoGroup&) = delete;
};

}  // namespace quorvex
