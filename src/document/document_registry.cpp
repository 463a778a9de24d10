#include "document/document_registry.h"

#include <algorithm>
#include <utility>

#include "core/files/paths.h"
#include "core/time/clock.h"
#include "document/files/close_transcript.h"
#include "document/files/open_transcript.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

DocumentRegistry* replacement = nullptr;

// CEngDoc and CNoteDoc have different names for what OpenDocuments needs.
const fs::path& PathOf(const CEngDoc& document) { return document.GetPath(); }
const fs::path& PathOf(const CNoteDoc& document) { return document.path(); }
bool OnOpenDocument(CNoteDoc& document, const fs::path& path) {
  return document.OnOpenDocument(path);
}
bool OnCloseDocument(CNoteDoc& document) { return document.OnCloseDocument(); }

}  // namespace

template <typename Document>
std::shared_ptr<Document> OpenDocuments<Document>::FindOpen(const fs::path& path) const {
  const fs::path whole = WholePath(path);
  const auto found = std::find_if(open_.begin(), open_.end(), [&](const Lease& lease) {
    return WholePath(PathOf(*lease)) == whole;
  });
  return found == open_.end() ? nullptr : *found;
}

template <typename Document>
std::shared_ptr<Document> OpenDocuments<Document>::Open(const fs::path& path) {
  if (Lease open = FindOpen(path)) return open;
  // While a first call opens the file and asks the user something, a second one would find it
  // locked.
  const fs::path whole = WholePath(path);
  if (!opening_.insert(whole).second) return nullptr;
  const Lease opened = std::make_shared<Document>();
  const struct Opening {
    std::set<fs::path>& all;
    const fs::path& own;
    ~Opening() { all.erase(own); }
  } opening{opening_, whole};
  if (!OnOpenDocument(*opened, path)) return nullptr;
  // Opening may have ended with a copy of another name, and while the user was asked, the file may
  // have been opened from elsewhere.
  if (Lease open = FindOpen(PathOf(*opened))) return open;
  open_.push_back(opened);
  return opened;
}

template <typename Document>
bool OpenDocuments<Document>::Close(Lease& lease, Lease* closed) {
  constexpr long kOurs = 2;  // the leases of `open_` and of the caller
  if (lease != nullptr && lease.use_count() <= kOurs) {
    if (!OnCloseDocument(*lease)) return false;
    // While the user was asked, somebody else may have taken a lease. Then the document stays open.
    if (lease.use_count() <= kOurs) {
      std::erase(open_, lease);
      if (closed != nullptr) *closed = lease;
    }
  }
  lease.reset();
  return true;
}

template <typename Document>
void OpenDocuments<Document>::CloseForgotten() {
  const auto is_forgotten = [](const Lease& lease) { return lease.use_count() == 1; };
  if (std::none_of(open_.begin(), open_.end(), is_forgotten)) return;
  const auto now = Clock::Get().Steady();
  if (now < next_try_) return;
  bool all_closed = true;
  for (Lease& lease : std::vector<Lease>(open_)) all_closed &= Close(lease);
  if (!all_closed) next_try_ = now + std::chrono::minutes(1);
}

template class OpenDocuments<CEngDoc>;
template class OpenDocuments<CNoteDoc>;

void DocumentRegistry::TakeInOthersDefinitions(const CEngDoc* beginning) {
  const bool is_writing = std::ranges::any_of(transcripts.all(), [&](const auto& open) {
    return open.get() != beginning && open->translation() != nullptr;
  });
  if (!is_writing) dictionaries.TakeInOthers();
}

DocumentRegistry& DocumentRegistry::Get() {
  static DocumentRegistry registry;
  return replacement != nullptr ? *replacement : registry;
}

DocumentRegistry::Replacement::Replacement(DocumentRegistry& registry)
    : before_(std::exchange(replacement, &registry)) {}

DocumentRegistry::Replacement::~Replacement() { replacement = before_; }

}  // namespace quorvex
