#include "dictionary/dix_registry.h"

namespace quorvex {
namespace {

/// The path without links, so that a file has one name however it was reached.
std::filesystem::path NameOf(const std::filesystem::path& path) {
  std::error_code error;
  const std::filesystem::path name = std::filesystem::weakly_canonical(path, error);
  return error ? path : name;
}

}  // namespace

DixRegistry::DixRegistry(std::shared_ptr<const DixOptions> options)
    : options_(std::move(options)) {}

void DixRegistry::SetOptions(std::shared_ptr<const DixOptions> options) {
  options_ = std::move(options);
  for (const auto& [name, open] : open_) {
    if (const Lease dictionary = open.lock()) dictionary->SetOptions(options_);
  }
}

DixRegistry::Lease DixRegistry::Open(const std::filesystem::path& path) {
  if (Lease open = FindOpen(path)) return open;
  auto dictionary = std::make_shared<CDixDoc>(options_);
  if (!dictionary->OnOpenDocument(path)) return {};
  // The file may have been opened from elsewhere while the user was reading a message.
  if (Lease open = FindOpen(path)) return open;
  std::erase_if(open_, [](const auto& item) { return item.second.expired(); });
  open_[NameOf(path)] = dictionary;
  return dictionary;
}

DixRegistry::Lease DixRegistry::FindOpen(const std::filesystem::path& path) const {
  const auto found = open_.find(NameOf(path));
  return found == open_.end() ? Lease() : found->second.lock();
}

void DixRegistry::Close(Lease& lease) {
  if (lease && lease.use_count() == 1) lease->OnCloseDocument();
  lease.reset();
}

void DixRegistry::SaveForOthers() {
  for (const auto& [name, open] : open_) {
    if (const Lease dictionary = open.lock()) dictionary->SaveForOthers();
  }
}

void DixRegistry::TakeInOthers() {
  for (const auto& [name, open] : open_) {
    if (const Lease dictionary = open.lock()) dictionary->TakeInOthers();
  }
}

}  // namespace quorvex
