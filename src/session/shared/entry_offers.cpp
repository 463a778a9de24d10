#include "session/shared/entry_offers.h"

#include <algorithm>
#include <chrono>
#include <iterator>
#include <utility>
#include <vector>

#include "core/files/paths.h"
#include "core/log.h"
#include "core/steno/steno.h"
#include "dictionary/dix_doc.h"
#include "document/document_registry.h"
#include "session/shared/kept_offers.h"

namespace quorvex {
namespace {

/// So many offers may wait at once: nobody would read more.
constexpr std::size_t kMostOffers = 100;
/// So many entries that needed no question can be taken back.
constexpr std::size_t kMostTaken = 1000;

/// Holds a dictionary open for one change; one that was open before stays so. A file that no longer
/// exists isn't created: `get()` is null then.
class OpenedDictionary {
 public:
  explicit OpenedDictionary(const std::filesystem::path& path)
      : lease_(Registry().FindOpen(path)) {  // that of a translation has no file yet
    if (!lease_ && PathExists(path)) lease_ = Registry().Open(path);
  }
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

std::string FindDefined(const EntryOffer& offer) {
  const auto own = DocumentRegistry::Get().dictionaries.FindOpen(offer.dictionary);
  return own ? FindOwnText(*own, offer.entry) : offer.defined;
}

}  // namespace

void EntryOffers::KeepIn(std::filesystem::path file) {
  file_ = std::move(file);
  offers_ = ReadKeptOffers(file_);
}

void EntryOffers::Save() {
  const bool is_busy =
      saving_.valid() && saving_.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
  if (file_.empty() || is_busy || std::exchange(is_saved_, true)) return;
  // A slow disk must not hold up the live record.
  saving_ = std::async(std::launch::async, [file = file_, offers = offers_] {
    if (const Result kept = KeepOffers(file, offers); !kept) WriteLog(kept.reason());
  });
}

void EntryOffers::FinishSaving() {
  if (saving_.valid()) saving_.wait();
  Save();
  if (saving_.valid()) saving_.wait();
}

bool EntryOffers::Add(EntryOffer offer, CDixDoc* job_dictionary) {
  const auto earlier = std::ranges::find_if(
      offers_, [&](const EntryOffer& each) { return IsForSameEntry(each, offer); });
  if (earlier == offers_.end() && offers_.size() >= kMostOffers) return false;
  is_saved_ = false;
  offer.defined = FindDefined(offer);
  if (job_dictionary) {
    offer.job_dictionary = job_dictionary->GetPathName();
    offer.text_in_job = earlier == offers_.end() ? FindOwnText(*job_dictionary, offer.entry)
                                                 : std::move(earlier->text_in_job);
    job_dictionary->StoreEntry(offer.entry, CDixDoc::kNewEntry);
  }
  if (earlier == offers_.end()) {
    offers_.push_back(std::move(offer));
  } else {
    *earlier = std::move(offer);
  }
  return true;
}

void EntryOffers::Withdraw(const DixEntry& entry, const std::filesystem::path& dictionary) {
  const auto offer = std::ranges::find_if(offers_, [&](const EntryOffer& each) {
    return IsForSameEntry(each, {.from = {}, .entry = entry, .dictionary = dictionary});
  });
  if (offer == offers_.end()) return;
  is_saved_ = false;
  EntryOffer withdrawn = std::move(*offer);
  offers_.erase(offer);
  TakeOutOfJob(std::move(withdrawn));
}

void EntryOffers::NoteReplaced(EntryOffer taken) {
  taken_.push_back(std::move(taken));
  if (taken_.size() > kMostTaken) taken_.pop_front();
}

bool EntryOffers::TakeBack(const std::u16string& guest, const DixEntry& entry) {
  for (std::deque<EntryOffer>* const each : {&offers_, &taken_}) {
    const auto newest = std::ranges::find_if(each->rbegin(), each->rend(), [&](const auto& known) {
      return known.from == guest && known.entry.text == entry.text &&
             known.entry.key == entry.key && known.entry.KeyFlags() == entry.KeyFlags();
    });
    if (newest == each->rend()) continue;
    is_saved_ = false;
    EntryOffer found = std::move(*newest);
    each->erase(std::prev(newest.base()));
    TakeOutOfJob(std::move(found));
    return true;
  }
  return false;
}

bool EntryOffers::GiveWayToHost() {
  return RefuseAll([](const EntryOffer& each) { return FindDefined(each) != each.defined; }) > 0;
}

std::size_t EntryOffers::RefuseAllOf(const std::u16string& guest) {
  return RefuseAll([&](const EntryOffer& each) { return each.from == guest; });
}

std::size_t EntryOffers::RefuseAll(const std::function<bool(const EntryOffer&)>& is_meant) {
  const auto meant = std::ranges::stable_partition(offers_, std::not_fn(is_meant));
  if (meant.empty()) return 0;
  is_saved_ = false;
  std::vector<EntryOffer> taken(std::make_move_iterator(meant.begin()),
                                std::make_move_iterator(meant.end()));
  offers_.erase(meant.begin(), meant.end());
  for (EntryOffer& offer : taken) TakeOutOfJob(std::move(offer));
  return taken.size();
}

void EntryOffers::Accept() {
  EntryOffer offer = TakeFirst();
  const OpenedDictionary own(offer.dictionary);
  if (!own.get()) return;
  own.get()->StoreEntry(offer.entry, CDixDoc::kNewEntry);
  TakeOutOfJob(std::move(offer));
}

void EntryOffers::Refuse() { TakeOutOfJob(TakeFirst()); }

EntryOffer EntryOffers::TakeFirst() {
  is_saved_ = false;
  EntryOffer offer = std::move(offers_.front());
  offers_.pop_front();
  return offer;
}

void EntryOffers::TakeOutOfJob(EntryOffer offer) {
  const OpenedDictionary job(offer.job_dictionary);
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
