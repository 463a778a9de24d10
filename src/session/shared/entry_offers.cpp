#include "session/shared/entry_offers.h"

#include <algorithm>
#include <utility>

#include "core/steno/steno.h"
#include "dictionary/dix_doc.h"
#include "document/document_registry.h"

namespace quorvex {
namespace {

/// Nobody reads more; what comes beyond holds for the job without a question.
constexpr std::size_t kMostOffers = 100;

/// Opens a dictionary for one change, unless it is open.
class OpenedDictionary {
 public:
  explicit OpenedDictionary(const std::filesystem::path& path)
      : lease_(path.empty() ? nullptr : Registry().Open(path)) {}
  ~OpenedDictionary() { Registry().Close(lease_); }
  OpenedDictionary(const OpenedDictionary&) = delete;
  OpenedDictionary& operator=(const OpenedDictionary&) = delete;

  CDixDoc* get() const { return lease_.get(); }

 private:
  static DixRegistry& Registry() { return DocumentRegistry::Get().dictionaries; }

  DixRegistry::Lease lease_;
};

bool IsForSameEntry(const EntryOffer& a, const EntryOffer& b) {
  return a.dictionary == b.dictionary && a.entry.key == b.entry.key &&
         a.entry.KeyFlags() == b.entry.KeyFlags();
}

}  // namespace

void EntryOffers::Add(EntryOffer offer, CDixDoc* job_dictionary) {
  if (job_dictionary) {
    offer.job_dictionary = job_dictionary->GetPathName();
    offer.text_in_job = FindOwnText(*job_dictionary, offer.entry);
    job_dictionary->StoreEntry(offer.entry, CDixDoc::kNewEntry);
  }
  const auto earlier = std::ranges::find_if(
      offers_, [&](const EntryOffer& each) { return IsForSameEntry(each, offer); });
  if (earlier != offers_.end()) {
    offer.text_in_job = std::move(earlier->text_in_job);
    *earlier = std::move(offer);
  } else if (offers_.size() < kMostOffers) {
    offers_.push_back(std::move(offer));
  }
}

void EntryOffers::Accept() {
  const EntryOffer offer = std::move(offers_.front());
  offers_.pop_front();
  const OpenedDictionary own(offer.dictionary);
  if (own.get()) own.get()->StoreEntry(offer.entry, CDixDoc::kNewEntry);
}

void EntryOffers::Refuse() {
  EntryOffer offer = std::move(offers_.front());
  offers_.pop_front();
  const OpenedDictionary job(offer.job_dictionary);
  // The host may have given the strokes a third text meanwhile.
  if (!job.get() || FindOwnText(*job.get(), offer.entry) != offer.entry.text) return;
  if (offer.text_in_job.empty()) return job.get()->DeleteEntry(offer.entry);
  offer.entry.text = std::move(offer.text_in_job);
  job.get()->StoreEntry(offer.entry, CDixDoc::kNewEntry);
}

std::string FindOwnText(CDixDoc& dictionary, DixEntry entry) {
  entry.text.clear();
  dictionary.Lookup(entry);
  return entry.text;
}

std::string FindWrittenText(CDixDoc& dictionary, const DixEntry& entry) {
  if (entry.IsTextKey()) return FindOwnText(dictionary, entry);
  std::string text;
  for (std::size_t at = 0; at < entry.key.size();) {
    DixEntry part = entry;
    part.key = entry.key.substr(at);
    bool longer = false, composed = false;
    const int strokes = dictionary.LookupPrefix(part, longer, true, false, composed);
    if (strokes == 0) return {};
    text += (at == 0 ? "" : " ") + part.text;
    at += strokes * kKeyBytes;
  }
  return text;
}

}  // namespace quorvex
