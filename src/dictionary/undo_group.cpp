#include "dictionary/undo_group.h"

#include <algorithm>
#include <vector>

#include "dictionary/dix_doc.h"

namespace quorvex {
namespace {

/// The dictionaries whose groups are open, the innermost last.
thread_local std::vector<const CDixDoc*> open_groups;

}  // namespace

UndoGroup::UndoGroup(CDixDoc& dictionary) {
  const bool is_outermost = std::ranges::find(open_groups, &dictionary) == open_groups.end();
  if (is_outermost) dictionary.BeginStep();
  open_groups.push_back(&dictionary);
}

UndoGroup::~UndoGroup() { open_groups.pop_back(); }

}  // namespace quorvex
