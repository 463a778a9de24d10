#include "windows/frame/command_table.h"

#include <algorithm>
#include <stdexcept>
#include <string>
#include <utility>

namespace quorvex {
namespace {

[[noreturn]] void RefuseSecondHandler(int id) {
  throw std::logic_error("Command " + std::to_string(id) + " has two handlers.");
}

}  // namespace

Command& CommandTable::On(int id, std::function<void()> run) {
  if (Find(id)) RefuseSecondHandler(id);
  return commands_[id] = {std::move(run), {}, {}};
}

void CommandTable::OnRange(int first, int last, std::function<void(int id)> run) {
  const auto taken = commands_.lower_bound(first);
  if (taken != commands_.end() && taken->first <= last) RefuseSecondHandler(taken->first);
  for (const Range& range : ranges_) {
    if (range.first <= last && first <= range.last)
      RefuseSecondHandler(std::max(first, range.first));
  }
  ranges_.push_back({first, last, std::move(run)});
}

Command* CommandTable::Find(int id) {
  if (const auto found = commands_.find(id); found != commands_.end()) return &found->second;
  for (const Range& range : ranges_) {
    if (id >= range.first && id <= range.last) {
      return &(commands_[id] = {[run = range.run, id] { run(id); }, {}, {}});
    }
  }
  return nullptr;
}

}  // namespace quorvex
