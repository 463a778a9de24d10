#pragma once

#include <filesystem>
#include <memory>
#include <vector>

#include "dictionary/dix_registry.h"
#include "document/eng_doc.h"

namespace quorvex {

/// The small dictionaries that a translation opens besides the reporter's and the job's: one for
/// what is defined meanwhile, one of keyboard commands, and those in which automatic briefs are
/// remembered, refused and suggested. One that can't be opened is missing; the others still work.
class WorkingDictionaries {
 public:
  explicit WorkingDictionaries(CEngDoc& document) : document_(document) {}
  WorkingDictionaries(const WorkingDictionaries&) = delete;
  WorkingDictionaries& operator=(const WorkingDictionaries&) = delete;

  /// To be called first of all: empties those of briefs that this session has made and refused. But
  /// when a crash or a log-out has interrupted the transcript's last session, they go on: the
  /// reporter has been told these outlines.
  void BeginBriefs();
  /// After a crash, what the interrupted session had defined holds again.
  void OpenSessionDictionary(bool after_crash);
  /// Gives those who only read an interrupted transcript the same definitions.
  void RecallForReader();
  /// May have to tell the user of a file. `live`: briefs are suggested while somebody writes.
  void OpenOthers(bool live);
  /// Saves and closes all of them. When the object is destroyed without that, nothing is saved.
  void Close();

  CDixDoc* session() const { return session_.get(); }  ///< searched before all others; starts empty
  CDixDoc* key_mode() const { return key_mode_.get(); }
  CDixDoc* reject() const { return reject_.get(); }
  CDixDoc* remind() const { return remind_.get(); }
  CDixDoc* make_brief() const { return make_brief_.get(); }
  CDixDoc* suggest() const { return suggest_.get(); }
  /// Conflicts of this transcript for later work on them. Opened when first asked for; its file has
  /// the transcript's name.
  CDixDoc* edit_information();

 private:
  using Lease = DixRegistry::Lease;

  std::filesystem::path GetJournalPath() const;

  CEngDoc& document_;
  Lease session_, key_mode_, reject_, remind_, make_brief_, suggest_, edit_information_;
  std::unique_ptr<CDixDoc> for_reader_;  ///< in place of the session's
};

/// The transcript uses these dictionaries from now on, and the one of automatic briefs behind them
/// when the user wants briefs.
void UseJobDictionaries(CEngDoc& document, const std::vector<JobDictionaryRef>& dictionaries);

/// Counts that the user has been reminded of a brief for this entry.
void CountReminder(CDixDoc* remind, DixEntry entry);

}  // namespace quorvex
