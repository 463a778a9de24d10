#include "windows/frame/services/services.h"

namespace quorvex {
namespace {

Services* current = nullptr;

}  // namespace

Services::Services() : before_(std::exchange(current, this)) {}

Services::~Services() {
  Clear();
  current = before_;
}

void Services::Clear() {
  offered_.clear();
  while (!kept_.empty()) kept_.pop_back();
}

void* Services::Find(std::type_index type) {
  if (current == nullptr) return nullptr;
  const auto found = current->offered_.find(type);
  return found == current->offered_.end() ? nullptr : found->second;
}

}  // namespace quorvex
