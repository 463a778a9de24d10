#include "document/editing/undo_recorder.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "document/editing/edit_places.h"
#include "document/editing/sent_text.h"
#include "document/editing/split_join.h"
#include "document/editing/typing_gap.h"
#include "document/eng_doc.h"
#include "document/job/day_on_air.h"
#include "document/sharing/letters.h"

namespace quorvex {

bool UndoRecorder::IsPeersOwn() const {
  return document().GetChangeOrigin() == ChangeOrigin::kPeer;
}

SessionSink* UndoRecorder::peers() const {
  return IsPeersOwn() ? nullptr : document().GetSendingSession();
}

bool UndoRecorder::FollowsLetters() const {
  if (IsPeersOwn() && document().IsSessionGuest()) return false;
  return document().IsRealtimeAttached() || document().GetSendingSession();
}

void UndoRecorder::Start() {
  CEngDoc& doc = document();
  if (doc.undo_) return;
  // If others have changed the paragraphs since, what was recorded before can't be taken back any
  // more, so the step begins anew.
  if (!IsUntouched()) Forget();
  TakeNewIds();
  if (before_.empty()) began_ = {position.GetParagraphId(), position.GetCharIndex()};
  if (before_.empty() && events_.empty()) {
    day_on_air_ = doc.GetInfoString(DocInfoKey::kDayOnAir);
    sent_by_hand_ = doc.Get<SentByHand>().times;
    sittings_ = doc.Get<SittingsOnAir>().times;
  }
  doc.undo_ = this;
}

void UndoRecorder::Stop() {
  if (!position.paragraph() || document().undo_ != this) return;
  document().undo_ = nullptr;
  after_.clear();
  left_.clear();
  const auto remember = [this](int id) {
    const CParagraph* const paragraph = document().GetParagraphById(id);
    if (!paragraph) return;
    after_[id] = paragraph->revision();
    if (FollowsLetters()) left_[id] = {paragraph->GetContent(), GetLetters(*paragraph)};
  };
  for (const auto& [id, before] : before_) remember(id);
  for (const auto& event : events_) {
    if (const auto* created = std::get_if<Created>(&event)) remember(created->id);
  }
  const TranslationSink* const translation = document().translation();
  const CDocHandle* const writing = translation ? translation->GetWritingPosition() : nullptr;
  const CParagraph* live = writing ? writing->paragraph() : nullptr;
  if (document().IsSessionGuest() && document().TakesLiveStrokes()) {
    live = &document().GetLastParagraph();  // where the host writes
  }
  was_at_live_end_ = live && after_.contains(live->GetId());
}

/// The host may have numbered paragraphs since. What is recorded next speaks of them by these ids.
void UndoRecorder::TakeNewIds() {
  const auto renew = [this](int& id) {
    if (const CParagraph* const paragraph = document().GetParagraphById(id))
      id = paragraph->GetId();
  };
  for (auto& event : events_) {
    if (auto* const move = std::get_if<TextMove>(&event)) {
      renew(move->paragraph);
      renew(move->to);
    } else if (auto* const created = std::get_if<Created>(&event)) {
      renew(created->id);
      renew(created->previous);
    } else {
      renew(std::get<Removed>(event).previous);
    }
  }
  std::map<int, CUndoData> before;
  for (auto& [id, data] : std::exchange(before_, {})) {
    int now = id;
    renew(now);
    before.try_emplace(now, std::move(data));
  }
  before_ = std::move(before);
}

void UndoRecorder::Forget() {
  before_.clear();
  after_.clear();
  left_.clear();
  events_.clear();
  take_backs_.clear();
}

bool UndoRecorder::IsAsLeft(int id) const {
  const CParagraph* const paragraph = document().GetParagraphById(id);
  return paragraph && paragraph->revision() == after_.at(id);
}

bool UndoRecorder::HasChanged() const {
  return !events_.empty() || !take_backs_.empty() ||
         std::ranges::any_of(before_, [this](const auto& known) {
           const CParagraph* const paragraph = document().GetParagraphById(known.first);
           return !paragraph || paragraph->GetContent() != known.second.content;
         });
}

bool UndoRecorder::IsUntouched() const {
  return std::ranges::all_of(after_ | std::views::keys, [this](int id) { return IsAsLeft(id); });
}

bool UndoRecorder::HasPlaceForRemoved() const {
  std::set<int> coming_back;
  for (const auto& event : events_ | std::views::reverse) {
    const auto* const removed = std::get_if<Removed>(&event);
    if (!removed) continue;
    const int previous = removed->previous;
    if (!coming_back.contains(previous) && !document().GetParagraphById(previous)) return false;
    coming_back.insert(removed->paragraph->GetId());
  }
  return true;
}

void UndoRecorder::OnChanging(const CParagraph& paragraph) {
  const int id = paragraph.GetId();
  if (!before_.contains(id))
    before_[id] = {paragraph.GetContent(), paragraph.revision(), GetLetters(paragraph)};
}

LetterIds UndoRecorder::GetLetters(const CParagraph& paragraph) const {
  const bool are_known = document().Find<Letters>();
  return are_known || FollowsLetters() ? document().Get<Letters>().Get(paragraph) : LetterIds();
}

void UndoRecorder::OnRemoved(std::unique_ptr<CParagraph> paragraph, const CParagraph* previous) {
  LetterIds letters = GetLetters(*paragraph);
  events_.emplace_back(
      Removed{std::move(paragraph), previous ? previous->GetId() : 0, std::move(letters)});
}

void UndoRecorder::OnUndo(CEngDoc& document, std::function<void()> take_back) {
  if (document.undo_) document.undo_->take_backs_.push_back(std::move(take_back));
}

// Taking a step back ------------------------------------------------------------------------------

bool UndoRecorder::Undo() {
  Stop();
  // Text of another day would come back as if those had it who read along today.
  const bool is_of_today = day_on_air_ == document().GetInfoString(DocInfoKey::kDayOnAir);
  if (!HasPlaceForRemoved() || !(day_on_air_.empty() || is_of_today)) return false;
  const bool is_empty = events_.empty() && before_.empty() && take_backs_.empty();
  if (is_empty) return false;
  if (sittings_ != document().Get<SittingsOnAir>().times) EndAirLines();
  // In a shared session restored paragraphs are new ones, in which the translation would lose its
  // place.
  moved_on_ = FindMovedOn();
  const bool is_untouched =
      IsUntouched() && moved_on_.empty() && !(peers() && HasOtherParagraphs() && was_at_live_end_);
  if (!is_untouched && !TakeBackAmongOthers()) return false;

  std::vector<std::pair<std::set<int>, SentText>> sent;
  if (sent_by_hand_ != document().Get<SentByHand>().times) {
    for (std::set<int>& ids : FindChangedTogether()) {
      SentText text(document(), ids);
      sent.emplace_back(std::move(ids), std::move(text));
    }
  }
  if (HasOtherParagraphs() && peers()) {
    UndoWithPeers();
  } else {
    for (auto& event : events_ | std::views::reverse) {
      if (const auto* move = std::get_if<TextMove>(&event)) MoveBack(*move);
      if (const auto* created = std::get_if<Created>(&event)) TakeBack(*created);
      if (auto* removed = std::get_if<Removed>(&event)) TakeBack(*removed);
    }
  }
  RestoreContents();
  for (const auto& [ids, text] : sent) SentText(document(), ids).TakeOver(text);
  if (!IsPeersOwn()) document().Get<TypingGap>().Close();
  ReturnToBeginning();
  for (const auto& take_back : take_backs_ | std::views::reverse) take_back();
  Forget();
  return true;
}

/// Live text never continues the lines of an earlier session, also when these come back.
void UndoRecorder::EndAirLines() {
  for (CUndoData& before : before_ | std::views::values) {
    before.content.air.EndLines(0, CParagraph::kEverything);
  }
  for (auto& event : events_) {
    if (auto* const removed = std::get_if<Removed>(&event)) removed->paragraph->EndAirLines();
  }
}

bool UndoRecorder::HasOtherParagraphs() const {
  return std::ranges::any_of(
      events_, [](const auto& event) { return !std::holds_alternative<TextMove>(event); });
}

std::vector<std::set<int>> UndoRecorder::FindChangedTogether() const {
  std::vector<std::set<int>> changed;
  for (const int id : before_ | std::views::keys) changed.push_back({id});
  if (!HasOtherParagraphs()) return changed;
  std::set<int> all;
  for (const std::set<int>& ids : changed) all.insert(ids.begin(), ids.end());
  for (const auto& event : events_) {
    if (const auto* created = std::get_if<Created>(&event)) all.insert(created->id);
    if (const auto* removed = std::get_if<Removed>(&event)) all.insert(removed->paragraph->GetId());
  }
  return {all};
}

/// Moves the positions back. The text itself is restored later, by RestoreContents.
void UndoRecorder::MoveBack(const TextMove& move) {
  CParagraph* const paragraph = document().GetParagraphById(move.paragraph);
  if (!paragraph) return;
  const auto shift = [&](TextMove::Kind kind, int erased, int inserted) {
    paragraph->ShiftPlaces(move.index, erased, inserted);
    if (document().undo_)
      document().undo_->OnTextMoved({kind, move.paragraph, move.index, move.count});
  };
  switch (move.kind) {
    case TextMove::kInserted:
      shift(TextMove::kErased, move.count, 0);
      break;
    case TextMove::kErased:
      shift(TextMove::kInserted, 0, move.count);
      break;
    case TextMove::kCarriedOver:
      if (CParagraph* const to = document().GetParagraphById(move.to)) {
        to->CarryPlaces(move.to_index, *paragraph, move.index);
      }
      break;
  }
}

void UndoRecorder::TakeBack(const Created& created) {
  CEngDoc& doc = document();
  CParagraph* const paragraph = doc.GetParagraphById(created.id);
  if (!paragraph) return;
  CParagraph* const previous = paragraph->Previous();
  if (previous) paragraph->SendPlaces(*previous, previous->GetTextLength());
  std::unique_ptr<CParagraph> taken = doc.Unlink(*paragraph);
  if (doc.undo_) doc.undo_->OnRemoved(std::move(taken), previous);
}

void UndoRecorder::TakeBack(Removed& removed) {
  CEngDoc& doc = document();
  CParagraph& paragraph =
      doc.chain_.Insert(doc.GetParagraphById(removed.previous), std::move(removed.paragraph));
  if (doc.undo_) doc.undo_->OnCreated(paragraph);
  doc.OnLinked(paragraph);
  if (!removed.letters.empty()) doc.Get<Letters>().NameAll(paragraph, removed.letters);
}

void UndoRecorder::RestoreContents() {
  SessionSink* const session = peers();
  for (const auto& [id, before] : before_) {
    CParagraph* const paragraph = document().GetParagraphById(id);
    if (!paragraph) continue;
    paragraph->SetContent(before.content);
    if (!before.letters.empty()) document().Get<Letters>().NameAll(*paragraph, before.letters);
    paragraph->revision_ = before.revision;
    if (session) document().Get<EditPlaces>().OnUndone(*paragraph);
    // Of parts that are taken back together, others get all or nothing.
    if (session && !document().undo_)
      session->SendParagraphChange(CDocHandle(document(), *paragraph));
    if (IsPeersOwn()) paragraph->SetFlags(kAllParts);
  }
}

/// Puts the position back where the step began. Restored text has pushed it along, and the next
/// command would miss its word.
void UndoRecorder::ReturnToBeginning() {
  CParagraph* const paragraph = document().GetParagraphById(began_.paragraph);
  if (!paragraph || !before_.contains(began_.paragraph)) return;
  position.MoveTo(*paragraph, std::min(began_.index, paragraph->GetTextLength()));
}

/// Takes a step back in a shared session. Peers only follow paragraphs that are split and joined,
/// so they are restored in that way here too. Remaining differences in the text are sent as
/// changes.
void UndoRecorder::UndoWithPeers() {
  CEngDoc& doc = document();
  for (auto& event : events_ | std::views::reverse) {
    if (const auto* created = std::get_if<Created>(&event)) {
      if (CParagraph* const paragraph = doc.GetParagraphById(created->id)) {
        // The step may not have changed the paragraph before, so that is recorded now.
        if (paragraph->Previous()) OnChanging(*paragraph->Previous());
        CDocHandle at(doc, *paragraph);
        JoinWithPreviousParagraph(at);
      }
    } else if (const auto* removed = std::get_if<Removed>(&event)) {
      CParagraph* const previous = doc.GetParagraphById(removed->previous);
      if (!previous) continue;
      OnChanging(*previous);
      // What is left of its text goes along: no letter stands in two places.
      int index = previous->GetTextLength();
      for (const Letters::Place& place : doc.Get<Letters>().Find(removed->letters)) {
        if (place.paragraph == previous) index = std::min(index, place.index);
      }
      CDocHandle at(doc, *previous, index);
      SplitParagraph(at, false, removed->paragraph->GetId());
      at.GetParagraph().SetContent(removed->paragraph->GetContent());
      // The next split sends them. Of words that stand several times, others might come back here.
      doc.Get<Letters>().NameAll(at.GetParagraph(), removed->letters);
    }
  }
}

}  // namespace quorvex
