#include "document/eng_doc.h"

#include <algorithm>
#include <utility>

#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/strings.h"
#include "document/editing/change_scope.h"
#include "document/editing/undo_recorder.h"
#include "document/pages/pagination.h"
#include "document/sharing/letters.h"
#include "settings/user_set.h"
#include "string_ids/core.h"

namespace quorvex {

namespace {

/// Whether those who read along are to learn of changes.
bool TakesCorrections(const CEngDoc& document) {
  return document.GetChangeOrigin() != ChangeOrigin::kTranslator &&
         document.GetAirMark() != AirMark::kUnknown;
}

/// The last paragraph before this one that the outputs have.
const CParagraph* FindShownBefore(const CParagraph& paragraph) {
  const CParagraph* shown = paragraph.Previous();
  while (shown && !shown->air().IsKnown()) shown = shown->Previous();
  return shown;
}

}  // namespace

CEngDoc::CEngDoc() : CEngDoc(GetUserSet()) {}

CEngDoc::CEngDoc(const CUserSet& user) : user_(user), chain_(*this) {
  const DocumentSettings& settings = user.settings.document;
  header_.layout = settings.page_layout;
  header_.labels = settings.pgh_labels;
  header_.fonts = settings.doc_fonts;
  header_.formats = settings.pgh_formats;
  print_command_format_ = std::make_unique<PghFormatData>(user.PrintCommandFormat());
  pagination_ = std::make_unique<Pagination>(*this);
  edit_position_ = std::make_unique<CDocHandle>(*this);
}

CEngDoc::~CEngDoc() { companions_.Clear(); }

// What follows from a change ----------------------------------------------------------------------

void CEngDoc::BeforeChange(const CParagraph& paragraph, ParagraphPart part) {
  if (undo_) undo_->OnChanging(paragraph);
  if (session_ && origin_ != ChangeOrigin::kPeer) session_->OnChanging(paragraph, part);
  Letters* const letters = part == kTextPart ? Find<Letters>() : nullptr;
  if (letters) letters->OnChanging(paragraph);
  time_before_change_ = paragraph.GetTimeStamp();
  was_shown_before_change_ = paragraph.air().IsKnown();
}

std::uint64_t CEngDoc::AfterChange(const CParagraph& paragraph, ParagraphPart part) {
  MarkParagraphChanged(paragraph.GetId());
  if (part != kUnitsPart) {
    MarkCorrected(paragraph);
    // For those who read along, a paragraph of which nothing is left for them is gone.
    const bool is_gone = was_shown_before_change_ && !paragraph.air().IsKnown();
    if (paragraph.GetTimeStamp() != time_before_change_) {
      CorrectEarlierLine(paragraph, air_mark_ == AirMark::kOffAir);
    }
    if (is_gone || paragraph.GetTimeStamp() != time_before_change_) {
      MarkGapCorrected(paragraph);
      // Viewers would look for what is due at the new time, and keep the lines of the old one.
      const CParagraph* const shown = IsCorrected(paragraph) ? FindShownBefore(paragraph) : nullptr;
      if (shown) MarkCorrected(*shown);
      // A delete stroke may have taken the last word that they had from an earlier session.
      const bool is_due = shown && is_gone && air_mark_ != AirMark::kUnknown;
      if (is_due && corrections_.insert(shown->GetId()).second) {
        MarkParagraphChanged(shown->GetId());
      }
    }
    pagination_->OnChanged(paragraph);
  }
  return revision_;
}

void CEngDoc::MarkCorrected(const CParagraph& paragraph) {
  if (!TakesCorrections(*this)) return;
  // The change log has to know, or they would never get it after a crash.
  if (corrections_.insert(paragraph.GetId()).second) MarkParagraphChanged(paragraph.GetId());
}

void CEngDoc::ForgetCorrection(const CParagraph& paragraph) {
  // The change log has to know, or they would get it again after a crash.
  if (corrections_.erase(paragraph.GetId()) > 0) MarkParagraphChanged(paragraph.GetId());
}

/// Marks the last paragraph before a removed one that the outputs have, so that it is sent again.
/// Viewers place paragraphs by their times, so this replaces the removed one too. When they have
/// none before it, their new first one does that.
void CEngDoc::MarkGapCorrected(const CParagraph& paragraph) {
  if (!TakesCorrections(*this)) return;  // or a long job would be searched for nothing
  const CParagraph* shown = FindShownBefore(paragraph);
  if (!shown) shown = paragraph.Next();
  while (shown && !shown->air().IsKnown()) shown = shown->Next();
  if (shown) MarkCorrected(*shown);
  // Viewers know the lines of one that was begun with it by the same time.
  const CParagraph* next = paragraph.Next();
  while (next && !next->air().IsKnown()) next = next->Next();
  if (next && next->GetTimeStamp().time == time_before_change_.time) MarkCorrected(*next);
}

/// To be called when a line leaves its time. Live text takes back what it has written itself, but
/// neither corrections nor earlier lines, and nothing while output is off.
void CEngDoc::CorrectEarlierLine(const CParagraph& paragraph, bool is_corrected) {
  if (!paragraph.air().IsKnown() || (!is_corrected && paragraph.air().has_begun())) return;
  const CParagraph* const shown = FindShownBefore(paragraph);
  if (shown && corrections_.insert(shown->GetId()).second) MarkParagraphChanged(shown->GetId());
}

void CEngDoc::OnTextMoved(const TextMove& move) {
  if (undo_) undo_->OnTextMoved(move);
  if (Letters* const letters = Find<Letters>()) letters->OnTextMoved(move);
}

void CEngDoc::MarkParagraphChanged(int id, bool exists) {
  ++revision_;
  if (IsSessionGuest()) {
    // The host keeps track of the paragraphs; a guest only has to save the header.
    changes_ = {.header = true};
    return;
  }
  changes_.paragraphs[id] = exists;
}

void CEngDoc::SetFormatChanged(bool changed) {
  if (changed) ++revision_;
  changes_.header = changed;
}

UnsavedChanges CEngDoc::TakeChanges() { return std::exchange(changes_, {}); }

void CEngDoc::ReturnChanges(const UnsavedChanges& changes) {
  changes_.header |= changes.header;
  changes_.paragraphs.insert(changes.paragraphs.begin(), changes.paragraphs.end());
}

void CEngDoc::WarnReadOnly() { WarnReadOnly(str::kReadOnlyNotSaved); }

void CEngDoc::WarnReadOnly(int message) {
  if (!saving_disabled_ || std::exchange(warned_, true)) return;
  ShowAlert(message, Buttons::kOk, PathText(path_));
}

// Paragraphs --------------------------------------------------------------------------------------

CParagraph* CEngDoc::GetParagraphById(int id) const {
  if (CParagraph* const found = chain_.Find(id)) return found;
  const auto alias = id_aliases_.find(id);
  return alias == id_aliases_.end() ? nullptr : chain_.Find(alias->second);
}

CParagraph& CEngDoc::CreateParagraph(CParagraph& after, int id) {
  ParagraphContent content;
  content.id = id;
  content.attributes.spacing = header_.layout.double_space ? 2 : 1;
  CParagraph& created = chain_.Insert(&after, std::move(content));
  if (undo_) undo_->OnCreated(created);
  if (Letters* const letters = Find<Letters>()) letters->OnCreated(created);
  OnLinked(created);
  return created;
}

void CEngDoc::RemoveParagraph(CParagraph& paragraph) {
  CParagraph* const next = paragraph.Next();
  CParagraph* const previous = paragraph.Previous();
  if (!previous) {
    paragraph.EraseText(0, CParagraph::kEverything);
    return;
  }
  if (next) {
    paragraph.SendPlaces(*next, 0);
  } else {
    paragraph.SendPlaces(*previous, previous->GetTextLength());
  }
  std::unique_ptr<CParagraph> removed = Unlink(paragraph);
  if (undo_) undo_->OnRemoved(std::move(removed), previous);
}

/// Saved files hold the ids of a paragraph's neighbours, so the neighbours count as changed too.
void CEngDoc::OnLinked(CParagraph& paragraph) {
  MarkParagraphChanged(paragraph.GetId());
  if (paragraph.Previous()) MarkParagraphChanged(paragraph.GetPreviousId());
  if (paragraph.Next()) MarkParagraphChanged(paragraph.GetNextId());
  MarkCorrected(paragraph);
  pagination_->OnChanged(paragraph);
}

std::unique_ptr<CParagraph> CEngDoc::Unlink(CParagraph& paragraph) {
  MarkParagraphChanged(paragraph.GetId(), false);
  if (paragraph.Previous()) MarkParagraphChanged(paragraph.GetPreviousId());
  if (paragraph.Next()) MarkParagraphChanged(paragraph.GetNextId());
  const bool is_due = corrections_.erase(paragraph.GetId()) > 0;
  time_before_change_ = paragraph.GetTimeStamp();
  MarkGapCorrected(paragraph);
  CorrectEarlierLine(paragraph, is_due);
  pagination_->OnRemoving(paragraph);
  return chain_.Remove(paragraph);
}

bool CEngDoc::RenumberParagraph(int id, int new_id) {
  CParagraph* const paragraph = chain_.Find(id);
  Letters* const letters = Find<Letters>();
  if (paragraph && letters) letters->OnChanging(*paragraph);
  if (!paragraph || !chain_.Renumber(*paragraph, new_id)) return false;
  if (letters) letters->OnRenumbered(id, new_id);
  MarkParagraphChanged(id, false);
  corrections_.erase(id);
  OnLinked(*paragraph);
  return true;
}

void CEngDoc::ArrangeParagraphs(const std::vector<int>& ids) {
  std::vector<CParagraph*> before;
  for (CParagraph* each = &chain_.first(); each; each = each->Next()) before.push_back(each);
  if (ids.empty() || std::ranges::equal(before, ids, {}, &CParagraph::GetId)) return;

  std::vector<CParagraph*> order;
  for (const int id : ids) {
    CParagraph* const found = chain_.Find(id);
    order.push_back(found ? found : &chain_.Insert(&chain_.last(), ParagraphContent{.id = id}));
  }
  const std::set<int> staying(ids.begin(), ids.end());
  CParagraph* heir = order.front();
  for (auto each = before.rbegin(); each != before.rend(); ++each) {
    if (staying.contains((*each)->GetId())) {
      heir = *each;
    } else {
      (*each)->SendPlaces(*heir, 0);
      order.push_back(*each);
    }
  }
  chain_.Reorder(order);
  pagination_->ForgetAll();
  while (chain_.size() > std::ssize(ids)) Unlink(chain_.last());
  for (const int id : ids) MarkParagraphChanged(id);
}

std::vector<ParagraphContent> CEngDoc::GetParagraphs() const {
  std::vector<ParagraphContent> result;
  result.reserve(chain_.size());
  for (const CParagraph* paragraph = &chain_.first(); paragraph; paragraph = paragraph->Next()) {
    result.push_back(paragraph->GetContent());
  }
  return result;
}

void CEngDoc::SetParagraphs(std::vector<ParagraphContent> paragraphs) {
  chain_.Assign(std::move(paragraphs));
  id_aliases_.clear();
  changes_.paragraphs.clear();
  corrections_.clear();
  ++revision_;
  pagination_->ForgetAll();
}

// Records -----------------------------------------------------------------------------------------

TranscriptHeader& CEngDoc::EditHeader() {
  pagination_->ForgetAll();
  // Viewers have the lines as they were.
  for (const CParagraph* each = &chain_.first(); each; each = each->Next()) MarkCorrected(*each);
  return EditHeaderKeepingLayout();
}

TranscriptHeader& CEngDoc::EditHeaderKeepingLayout() {
  SetFormatChanged();
  return header_;
}

void CEngDoc::SetLabels(std::vector<std::u16string> labels) {
  labels.swap(EditHeaderKeepingLayout().labels);
  const std::vector<std::u16string>& before = labels;
  for (const CParagraph* each = &chain_.first(); each; each = each->Next()) {
    const int number = each->GetLabel();
    const bool was_known = number >= 0 && number < static_cast<int>(before.size());
    const std::u16string was = was_known ? before[number] : std::u16string();
    if (GetPghLabel(number) != was) MarkCorrected(*each);
  }
  pagination_->ForgetAll();
}

const PghFormatData& CEngDoc::GetPghFormat(int number) const {
  static const PghFormatData kPlainPage = {.right = 60 * kTwipsPerColumn};
  if (header_.formats.empty()) return kPlainPage;
  const bool known = number >= 0 && number < static_cast<int>(header_.formats.size());
  return header_.formats[known ? number : 0];
}

const FontEntry& CEngDoc::GetFont(int number) const {
  static const FontEntry kNoFont;
  if (header_.fonts.empty()) return kNoFont;
  const bool known = number >= 0 && number < static_cast<int>(header_.fonts.size());
  return header_.fonts[known ? number : 0];
}

std::u16string CEngDoc::GetPghLabel(int number) const {
  const bool known = number >= 0 && number < static_cast<int>(header_.labels.size());
  return known ? header_.labels[number] : std::u16string();
}

std::u16string CEngDoc::GetInfoString(DocInfoKey key) const {
  const auto found = info_.find(key);
  return found == info_.end() ? std::u16string() : found->second;
}

int CEngDoc::GetInfoInt(DocInfoKey key) const { return WStringToInt(GetInfoString(key)); }

void CEngDoc::SetInfoString(DocInfoKey key, std::u16string_view text) {
  std::u16string& value = info_[key];
  if (value == text) return;
  value = text;
  ++revision_;
}

void CEngDoc::SetInfoInt(DocInfoKey key, std::int64_t value) {
  SetInfoString(key, IntToWideText(value));
}

std::u16string CEngDoc::GetUserData(std::u16string_view key) const {
  const auto found = header_.user_data.find(std::u16string(key));
  return found == header_.user_data.end() ? std::u16string() : found->second;
}

void CEngDoc::SetUserData(std::u16string_view key, std::u16string_view value) {
  const auto printable = [](std::u16string text) {
    std::replace_if(
        text.begin(), text.end(), [](char16_t c) { return c < u' '; }, u' ');
    return text;
  };
  EditHeaderKeepingLayout().user_data[printable(std::u16string(key))] =
      printable(std::u16string(value));
}

std::vector<CMarker>& CEngDoc::EditMarkers() {
  SetFormatChanged();
  return markers_;
}

bool CEngDoc::TestIndexBit(int block) const {
  return block >= 0 && block < static_cast<int>(audio_blocks_.size()) && audio_blocks_[block];
}

void CEngDoc::SetIndexBit(int block) {
  if (block < 0 || TestIndexBit(block)) return;
  if (block >= static_cast<int>(audio_blocks_.size())) audio_blocks_.resize(block + 1);
  audio_blocks_[block] = true;
  ++revision_;
}

// Layout, observers, sessions and translations ----------------------------------------------------

void CEngDoc::OnSettingsChanged() {
  *print_command_format_ = user_.PrintCommandFormat();
  pagination_->ForgetAll();
}

void CEngDoc::RemoveObserver(DocumentObserver& observer) { std::erase(observers_, &observer); }

void CEngDoc::UpdateAllViews(UpdateHint hint, const CDocHandle* at) const {
  if (batch_) return batch_->Hold(hint, at);
  const std::vector<DocumentObserver*> observers = observers_;
  for (DocumentObserver* const observer : observers) observer->OnDocumentChanged(hint, at);
}

void CEngDoc::SyncSession() const {
  if (SessionSink* const session = GetSendingSession()) session->SendDocHeader();
}

SessionSink* CEngDoc::GetSendingSession() const {
  return session_ && session_->CanSend() ? session_ : nullptr;
}

bool CEngDoc::IsSessionGuest() const {
  return session_ && session_->IsOpen() && !session_->IsHost();
}

bool CEngDoc::TakesLiveStrokes() const {
  return IsRealtimeAttached() || (IsSessionGuest() && session_->IsHostTranslating());
}

}  // namespace quorvex
