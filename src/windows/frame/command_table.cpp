#include "windows/frame/command_table.h"

#include <utility>

namespace quorvex {

Command& CommandTable::On(int id, std::function<void()> run) {
  return commands_[id] = {std::move(run), {}, {}};
}

void CommandTable::OnRange(int first, int last, std::function<void(int id)> run) {
  ranges_.push_back({first, last, std::move(run)});
}

Command* CommandTable::Find(int id) {
  if (const auto found = commands_.find(id); found != commands_.end()) return &found->second;
  for (const Range& range : ranges_) {
    if (id >= range.first && id <= range.last) {
      return &On(id, [run = range.run, id] { run(id); });
    }
  }
  return nullptr;
}

}  // namespace quorvex
