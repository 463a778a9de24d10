#include "editor/edit_observer.h"

#include <algorithm>
#include <vector>

namespace quorvex {

namespace {

std::vector<const EditWatch*>& Watches() {
  static std::vector<const EditWatch*> watches;
  return watches;
}

}  // namespace

EditWatch::EditWatch(EditObserver& observer, const EditSession* only)
    : observer_(observer), only_(only) {
  Watches().push_back(this);
}

EditWatch::~EditWatch() { std::erase(Watches(), this); }

bool EditWatch::Ask(const EditSession& edit, const std::function<bool(EditObserver&)>& question) {
  // A copy, since an observer may end its own watch or another's while it is asked.
  const std::vector<const EditWatch*> watches = Watches();
  return std::ranges::any_of(watches, [&](const EditWatch* watch) {
    if (std::ranges::find(Watches(), watch) == Watches().end()) return false;
    return (!watch->only_ || watch->only_ == &edit) && question(watch->observer_);
  });
}

void EditWatch::Tell(EditSession& edit, void (EditObserver::*news)(EditSession&)) {
  Ask(edit, [&](EditObserver& observer) {
    (observer.*news)(edit);
    return false;
  });
}

}  // namespace quorvex
