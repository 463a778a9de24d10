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
  std::u16string from;  ///< the name of the guest who offers it
  DixEntry entry;
  std::filesystem::path dictionary;  ///< the host's, which keeps its text until the host agrees
  std::string own_text;
  std::filesystem::path job_dictionary;  ///< where the guest's text holds for this job; may be none
  std::string text_in_job;               ///< what that had for the strokes before the offer came
  std::string defined;                   ///< what the host had for just these strokes at that time
};

/// The offers that the host hasn't answered yet. Nothing waits for the answer: the live record goes
/// on meanwhile.
class EntryOffers {
 public:
  /// Reads the offers that were still waiting in this file when the program ended, and keeps the
  /// waiting ones there from now on.
  void KeepIn(std::filesystem::path file);
  /// Begins to write the offers to the file when they have changed since the last time. Does
  /// nothing while an earlier writing still goes on.
  void Save();
  /// As Save, but returns only when the file is written.
  void FinishSaving();

  /// Adds an offer and puts the guest's text into the job's dictionary, where it holds until the
  /// host answers. An earlier offer for the same strokes is replaced. False, with nothing changed,
  /// when too many offers wait.
  bool Add(EntryOffer offer, CDixDoc* job_dictionary);

  bool empty() const { return offers_.empty(); }
  std::size_t size() const { return offers_.size(); }
  const EntryOffer& first() const { return offers_.front(); }

  /// Drops an offer: the guest is content with the host's text after all.
  void Withdraw(const DixEntry& entry, const std::filesystem::path& dictionary);
  /// Notes an entry that a guest's has replaced without a question, in `job_dictionary`.
  void NoteReplaced(EntryOffer taken);
  /// Takes back what a guest has defined, whether the host was asked or not, unless somebody has
  /// changed it since. Returns whether there was anything.
  bool TakeBack(const std::u16string& guest, const DixEntry& entry);
  /// Drops the offers for strokes that the host has defined anew herself: her text counts from then
  /// on. Returns whether there were any.
  bool GiveWayToHost();
  /// Refuses all waiting offers of a guest whom the host has removed. Returns how many there were.
  std::size_t RefuseAllOf(const std::u16string& guest);

  /// Puts the first offer's text into the host's dictionary.
  void Accept();
  /// Refuses the first offer: the job has the host's text again.
  void Refuse();

 private:
  EntryOffer TakeFirst();
  std::size_t RefuseAll(const std::function<bool(const EntryOffer&)>& is_meant);
  /// Puts back what the job's dictionary had before the offer, unless somebody has changed the
  /// guest's text there since.
  static void TakeOutOfJob(EntryOffer offer);

  std::deque<EntryOffer> offers_;
  std::deque<EntryOffer> taken_;  ///< the last entries of guests that needed no question
  std::filesystem::path file_;
  bool is_saved_ = true;
  std::future<void> saving_;
};

/// The text that the dictionary itself has for the key of `entry`; empty when it has none.
std::string FindOwnText(CDixDoc& dictionary, DixEntry entry);
/// What the dictionary writes for the key of `entry`, if need be with several shorter entries;
/// empty when some of the strokes have none.
std::string FindWrittenText(CDixDoc& dictionary, const DixEntry& entry);

}  // namespace quorvex
