#include "dictionary/undo_group.h"

#include <algorithm>
#include <vector>

#include "dictionary/dix_doc.h"

namespace quorvex {
namespace {

/// The dictionaries whose groups are open, the innermost last.
thread_local std::vector<const CDixDoc*> begun;

}  // namespace

UndoGroup::UndoGroup(CDixDoc& dictionary) {
  const bool is_outermost = std::ranges::find(begun, &dictionary) == begun.end();
  if (is_outermost) dictionary.store().MarkUndoBoundary();
  begun.push_back(&dictionary);
}

UndoGroup::~UndoGroup() { begun.pop_back(); }

}  // namespace quorvex
