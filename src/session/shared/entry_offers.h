#pragma once

#include <deque>
#include <filesystem>
#include <functional>
#include <future>
#include <string>

#include "dictionary/dix_entry.h"

namespace quorvex {

class CDixDoc;

/// A guest's entry that would take the place of one of the host's own.
struct EntryOffer {
  std::u16string from;  ///< the guest's name
  DixEntry entry;
  std::filesystem::path dictionary;  ///< the host's, which keeps its text until the host agrees
  std::string own_text;
  std::filesystem::path job_dictionary;  ///< where the guest's text holds for this job; may be none
  std::string text_in_job;               ///< before it came
  std::string defined;                   ///< by the host for just these strokes, when it came
};

/// Offers that wait for the host's word, which is never hurried: the live record goes on meanwhile.
class EntryOffers {
 public:
  /// Goes on with the offers that waited in the file when the program ended, and keeps there what
  /// waits from now on.
  void KeepIn(std::filesystem::path file);
  /// Begins to write what has changed there since the last time, unless that still goes on.
  void Save();
  /// The same, and waits for it.
  void FinishSaving();

  /// Lets the guest's text hold for the job. A later offer for the same strokes takes the earlier
  /// one's place. False, and nothing has changed, when too many wait.
  bool Add(EntryOffer offer, CDixDoc* job_dictionary);

  bool empty() const { return offers_.empty(); }
  std::size_t size() const { return offers_.size(); }
  const EntryOffer& first() const { return offers_.front(); }

  /// Drops an offer: the guest is content with the host's text after all.
  void Withdraw(const DixEntry& entry, const std::filesystem::path& dictionary);
  /// Drops the offers for strokes that the host has defined anew herself: her text counts from then
  /// on. Whether there were any.
  bool GiveWayToHost();
  /// Refuses all that waits of a guest whom the host has sent away. Returns how many those were.
  std::size_t RefuseAllOf(const std::u16string& guest);

  /// Puts the first offer's text into the host's dictionary.
  void Accept();
  /// Refuses the first offer: the job has the host's text again.
  void Refuse();

 private:
  EntryOffer TakeFirst();
  std::size_t RefuseAll(const std::function<bool(const EntryOffer&)>& is_meant);
  /// Gives the job its own text again, unless somebody has changed the guest's.
  static void TakeOutOfJob(EntryOffer offer);

  std::deque<EntryOffer> offers_;
  std::filesystem::path file_;
  bool is_saved_ = true;
  std::future<void> saving_;
};

/// The text that the dictionary itself has for the key of `entry`; empty when it has none.
std::string FindOwnText(CDixDoc& dictionary, DixEntry entry);
/// What the dictionary writes for that key, also with several entries after each other; empty when
/// it lacks one of them.
std::string FindWrittenText(CDixDoc& dictionary, const DixEntry& entry);

}  // namespace quorvex
