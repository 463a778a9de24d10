#pragma once

#include <memory>
#include <unordered_map>
#include <unordered_set>

#include "translation/briefs/brief_lists.h"
#include "translation/briefs/brief_outlines.h"
#include "translation/briefs/brief_scan.h"
#include "translation/entries/tran_entry.h"

namespace quorvex {

class CDixDoc;
class CTranThread;
class DictionarySearch;

/// Watches a live translation for phrases that take many strokes. It recalls briefs that the
/// reporter has, and offers new ones, which can be written at once: they stand in the job
/// dictionary "AutoBrief".
class AutoBriefs : public std::enable_shared_from_this<AutoBriefs> {
 public:
  AutoBriefs(CTranThread& session, const DictionarySearch& search);

  const BriefLists& lists() const { return lists_; }
  /// The dictionary that the offered briefs are in; null when the transcript has none.
  CDixDoc* dictionary() const;

  /// To be called after every translation that was written.
  void CheckAutoBrief();
  /// Does what a stroke for briefs asks for. Questions wait until the pass is over.
  void RunCommand(TranCode command);

  enum class Mode {
    kOffer = 0,
    kRequest = 1,  ///< the reporter has asked for one; asking again rejects it and gives another
    kNext = 3,     ///< in the place of one that was turned down
  };
  /// Offers an outline for the text, one that writes nothing else yet. False when there is none.
  bool AcceptBriefSuggestion(std::string text, Mode mode);

  /// Rejects an accepted or pending brief for the rest of the session. Returns its text; empty when
  /// none has these strokes.
  std::string TakePendingBrief(std::string_view key);
  /// Rejects the newest pending brief and returns its text.
  std::string UndoLastBrief();
  /// Takes a brief from the pending ones when the user has deleted its entry.
  void Withdraw(std::string_view key) { lists_.TakeByKey(BriefList::kPending, key); }
  /// Accepts a pending brief, which belongs to the job from now on.
  void AcceptPendingBriefBySteno(std::string_view key);
  void AcceptLastPendingBrief();

 private:
  /// Finds or makes a brief for the phrase. `quietly` says that the reporter has asked for one.
  /// True when a brief is listed.
  bool MakeAutoBrief(WrittenPhrase phrase, bool quietly);
  bool RecallBrief(const WrittenPhrase& phrase, bool quietly);
  void OfferPreparedBrief(const WrittenPhrase& phrase, bool quietly);
  bool CountOccurrence(WrittenPhrase phrase);
  std::vector<DixEntry> FindPhraseEntries(const WrittenPhrase& phrase, CDixDoc* dictionary,
                                          bool any_saving) const;
  bool OfferBrief(DixEntry entry, BriefList list);
  bool IsFree(const DixEntry& outline) const;
  std::string Reject(const std::optional<DixEntry>& brief);
  void AskForBrief(TranCode command);
  void KeepForJob(DixEntry brief, bool asks);
  const TranslationSettings& settings() const;

  CTranThread& session_;
  const DictionarySearch& search_;  ///< knows the main dictionary, which may be exchanged
  BriefScan scan_;
  BriefLists lists_;
  BriefTheory theory_;
  int retries_ = 0;
  std::unordered_map<std::string, int> occurrences_;
  std::unordered_set<std::string> suggested_;
};

}  // namespace quorvex
