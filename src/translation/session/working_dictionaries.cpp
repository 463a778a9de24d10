#include "translation/session/working_dictionaries.h"

#include "core/files/files.h"
#include "core/files/paths.h"
#include "dictionary/dix_doc.h"
#include "dictionary/files/dix_file.h"
#include "document/document_registry.h"
#include "document/files/change_log.h"
#include "document/job/job_dictionaries.h"
#include "settings/user_set.h"
#include "translation/session/live_mark.h"

namespace quorvex {

namespace {

namespace fs = std::filesystem;

constexpr std::string_view kBriefs = "AutoBrief";
/// The dictionary of briefs never takes the place of one that the user has chosen.
constexpr std::size_t kFirstPlaceOfBriefs = 9;
/// In the profile: the transcript whose session the briefs belong to, until that ends in order.
constexpr char kBriefsOf[] = "Briefs";
constexpr char kTranscript[] = "Transcript";

DixRegistry& Dictionaries() { return DocumentRegistry::Get().dictionaries; }

/// Deletes a dictionary with its journal, whose entries would come back otherwise.
void DeleteDictionary(const fs::path& dictionary) {
  DeleteFileForced(dictionary);
  DeleteFileForced(fs::path(dictionary).replace_extension("MOD"));
}

/// A failure does little harm: the next session may miss briefs from before a crash.
void KeepOwnerOfBriefs(const std::string& transcript) {
  std::ignore = GetUserSet().profile.WriteText(kBriefsOf, kTranscript, transcript);
}

fs::path FindRejectDictionary() { return GetUserSet().ResolveFolder("DIX", "REJECT.DIX"); }

void ApplyChanges(std::vector<DixChange> changes, CDixDoc& dictionary) {
  for (DixChange& change : changes) ApplyChange(dictionary.store(), std::move(change));
}

}  // namespace

void WorkingDictionaries::BeginBriefs() {
  CUserSet& user = GetUserSet();
  const std::string transcript = document_.GetPath().native();
  if (!transcript.empty() && user.profile.ReadText(kBriefsOf, kTranscript) == transcript) return;
  if (user.settings.translation.auto_brief) {
    CloseJobDictionaries(document_);
    DeleteDictionary(user.ResolveFolder("DIX", std::string(kBriefs) + ".dix"));
  }
  DeleteDictionary(FindRejectDictionary());
  KeepOwnerOfBriefs(transcript);
}

/// Where the entries of the session's dictionary outlive a crash: beside the transcript's change
/// log, since another job may be written before this one goes on.
fs::path WorkingDictionaries::GetJournalPath() const {
  return ChangeLog::PathFor(document_.GetPath()).replace_extension("mod");
}

void WorkingDictionaries::OpenSessionDictionary(bool after_crash) {
  const fs::path session = GetUserSet().documents_folder() / "$tranjob.dix";
  std::ignore = MakeDirectory(session.parent_path());  // opening tells of a failure
  DeleteDictionary(session);
  session_ = Dictionaries().Open(session);
  SetSessionDictionary(document_, session_.get());
  if (session_ == nullptr) return;
  if (!after_crash) DeleteFileForced(GetJournalPath());
  const auto journal = std::make_shared<DixJournal>(GetJournalPath(), document_.GetPath());
  ApplyChanges(journal->Read().changes, *session_);
  session_->store().SetChangeListener(
      [journal](bool added, const DixEntry& entry) { journal->Add(added, entry); });
}

void WorkingDictionaries::RecallForReader() {
  for_reader_ = std::make_unique<CDixDoc>();
  ApplyChanges(DixJournal(GetJournalPath()).Read().changes, *for_reader_);
  SetSessionDictionary(document_, for_reader_.get());
}

void WorkingDictionaries::OpenOthers(bool live) {
  CUserSet& user = GetUserSet();
  reject_ = Dictionaries().Open(FindRejectDictionary());
  key_mode_ = Dictionaries().Open(user.ResolveFolder("DIX", "KEYMODE.DIX"));
  remind_ = Dictionaries().Open(user.ResolveFolder("DIX", "REMIND.DIX"));
  if (live && user.settings.translation.use_built_in_briefs) {
    make_brief_ = Dictionaries().Open(fs::path(CDixDoc::kBuiltInPath));
  }
  const fs::path suggest = user.ResolveFolder("JOB", "SUGGEST.DIX");
  if (PathExists(suggest)) suggest_ = Dictionaries().Open(suggest);
}

void WorkingDictionaries::Close() {
  if (session_ != nullptr || for_reader_ != nullptr) SetSessionDictionary(document_, nullptr);
  if (session_ != nullptr) {
    session_->store().SetChangeListener({});
    session_->ForgetChanges();
    if (!WasInterrupted(document_)) {
      KeepOwnerOfBriefs({});
      DeleteFileForced(GetJournalPath());
    }
  }
  for (Lease* const lease :
       {&session_, &key_mode_, &reject_, &remind_, &make_brief_, &suggest_, &edit_information_}) {
    if (*lease != nullptr) Dictionaries().Close(*lease);
  }
}

CDixDoc* WorkingDictionaries::edit_information() {
  if (edit_information_ == nullptr) {
    edit_information_ = Dictionaries().Open(fs::path(document_.GetPath()).replace_extension("dix"));
  }
  return edit_information_.get();
}

void UseJobDictionaries(CEngDoc& document, const std::vector<JobDictionaryRef>& dictionaries) {
  std::vector<JobDictionaryRef> list = dictionaries;
  CUserSet& user = GetUserSet();
  const TranslationSettings& settings = user.settings.translation;
  std::erase_if(list, [](const JobDictionaryRef& listed) { return listed.name == kBriefs; });
  if (settings.auto_brief) {
    if (list.size() < kFirstPlaceOfBriefs) list.resize(kFirstPlaceOfBriefs, {.use = 1, .name = {}});
    list.push_back({.use = settings.briefs_need_consent ? 0 : 1, .name = std::string(kBriefs)});
  }
  if (list != document.header().dictionaries) {
    document.EditHeaderKeepingLayout().dictionaries = std::move(list);
  }
  ReopenJobDictionaries(document);
}

void CountReminder(CDixDoc* remind, DixEntry entry) {
  if (remind == nullptr) return;
  DixEntry known = entry;
  if (!remind->Lookup(known) || known.text.empty()) {
    known = std::move(entry);
    known.use_count = 0;
  }
  ++known.use_count;
  remind->StoreEntry(known);
}

}  // namespace quorvex
