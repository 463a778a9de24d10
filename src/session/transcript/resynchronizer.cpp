#include "session/transcript/resynchronizer.h"

#include <algorithm>
#include <unordered_set>

#include "core/log.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/editing/change_scope.h"
#include "document/eng_doc.h"
#include "document/sharing/letters.h"
#include "document/sharing/peer_edits.h"
#include "session/shared/shared_session.h"
#include "session/transcript/edit_sender.h"
#include "session/transcript/own_work.h"

namespace quorvex {

using namespace session_word;
using namespace std::chrono_literals;

namespace {

constexpr char16_t kHighHashes[] = u"highhashes";
/// "1" while a translation writes into the host's copy.
constexpr char16_t kTranslating[] = u"live";

constexpr auto kBetweenChecks = 2s;
/// A list takes a look at the whole transcript, while the host's reporter writes on.
constexpr auto kBetweenLists = 250ms;
constexpr auto kBetweenRequests = 1s;
/// For so long after an edit, its user is taken to be still at work, and another guest's edit to be
/// still on its way to the host.
constexpr auto kUnderWay = 700ms;

constexpr std::size_t kShortRequest = 16;
constexpr int kParagraphsInOneTurn = 200;
constexpr std::size_t kMostGuests = 256;

}  // namespace

void Resynchronizer::Pump(Time now) {
  if (session_.HasRoom()) session_.IsHost() ? PumpHost(now) : PumpGuest(now);
}

void Resynchronizer::CompareSoon() {
  wants_list_ = true;
  next_check_ = next_request_ = {};
}

void Resynchronizer::OnOutOfStep(const std::u16string& user) {
  wants_list_ = true;
  if (session_.IsHost() && lists_due_.size() < kMostGuests) lists_due_.insert(user);
}

void Resynchronizer::OnRecon(const SessionMessage& message) {
  if (!session_.IsHost()) return TakeList(message);
  // Guests ask without a list. A message with one is another host's answer: to answer that, too,
  // would never end.
  if (TextIn(message, kNewData).empty()) OnOutOfStep(TextIn(message, kUser));
}

std::uint32_t Resynchronizer::ComputeDigest() {
  return digest_.Compute(document_) ^ sender_.header_mark().value_or(0);
}

// The host ----------------------------------------------------------------------------------------

void Resynchronizer::PumpHost(Time now) {
  const bool is_translating = document_.IsRealtimeAttached();
  const bool has_news = std::exchange(was_translating_, is_translating) != is_translating;
  if (!lists_due_.empty() && now >= next_list_) {
    const std::u16string list = BuildParagraphHashList(document_);
    const std::u16string high_hashes = BuildHighHashes(document_);
    for (const std::u16string& guest : std::exchange(lists_due_, {})) {
      requests_.erase(guest);
      session_.SendCommand(kSend, {{kType, u"recon"},
                                   {kUser, guest},
                                   {kNewData, list},
                                   {kHighHashes, high_hashes},
                                   {kRecord, sender_.record()},
                                   {kLetters, document_.Get<Letters>().WriteAll()},
                                   {kSharing, sender_.sharing()},
                                   {kLetterNames, sender_.letter_names()},
                                   {kTranslating, IntToWideText(was_translating_)}});
    }
    next_list_ = now + kBetweenLists;
  }
  SendRequestedParagraphs();
  if ((now >= next_check_ || has_news) && session_.GetUsers().size() > 1) {
    session_.SendCommand(kBroadcast, {{kType, u"check"},
                                      {kHash, HashToText(ComputeDigest())},
                                      {kTranslating, IntToWideText(was_translating_)}});
    next_check_ = now + kBetweenChecks;
  }
}

void Resynchronizer::OnParagraphList(const SessionMessage& message) {
  sender_.SendDocHeaderAgain();
  std::vector<int> ids = ReadIdList(TextIn(message, kNewData));
  ids.resize(std::min<std::size_t>(ids.size(), document_.GetParagraphCount()));
  if (requests_.size() >= kMostGuests) return;
  requests_[TextIn(message, kUser)] = {{ids.begin(), ids.end()}, ids.size() > kShortRequest};
}

/// Sends paragraphs only as fast as the connection takes them, so that live text never waits behind
/// a long job.
void Resynchronizer::SendRequestedParagraphs() {
  int budget = kParagraphsInOneTurn;
  for (auto each = requests_.begin(); each != requests_.end(); each = requests_.erase(each)) {
    auto& [guest, request] = *each;
    for (; !request.paragraphs.empty(); request.paragraphs.pop_front()) {
      if (budget-- == 0 || !session_.HasRoom()) return;
      const CParagraph* const paragraph = document_.GetParagraphById(request.paragraphs.front());
      if (paragraph) sender_.SendAssign(*paragraph, guest);
    }
    if (request.is_long) lists_due_.insert(guest);
  }
}

// A guest -----------------------------------------------------------------------------------------

bool Resynchronizer::HasEditsUnderWay(Time now) const {
  return !sender_.outbox().empty() || now < sender_.last_edit() + kUnderWay;
}

bool Resynchronizer::IsAllDelivered() const { return sender_.outbox().empty() && refused_.empty(); }

void Resynchronizer::OnReceipt(const SessionMessage& message) {
  std::ranges::move(sender_.outbox().OnReceipt(message), std::back_inserter(refused_));
  wants_list_ |= !refused_.empty();
}

/// Called when the user pauses, and before other changes move the places of the refused edits.
void Resynchronizer::TellOfRefusals() {
  TellOfRefusedEdits(session_, document_, std::exchange(refused_, {}));
}

/// Saves the guest's own text when the host's is about to replace it and doesn't have all of it: a
/// host that has started again may have lost its last seconds, or share something else. False when
/// the text could not be saved.
bool Resynchronizer::KeepWhatIsNotTheHosts(const SessionMessage& message) {
  if (sender_.speaks() && TextIn(message, kSharing) == sender_.sharing()) return true;
  if (!LosesTextTo(document_, TextIn(message, kNewData))) return true;
  // What a host goes on with who has started again is only missing where she has lost letters.
  const bool goes_on = sender_.speaks() && TextIn(message, kLetterNames) == sender_.letter_names();
  if (goes_on && !document_.Get<Letters>().HasMoreThan(TextIn(message, kLetters))) return true;
  return (!sender_.speaks() && IsHostsText(document_)) ||
         KeepOwnText(session_, document_, HasEarlierEdits(message));
}

/// Whether this guest has edits for the host's transcript that an earlier program couldn't deliver.
bool Resynchronizer::HasEarlierEdits(const SessionMessage& message) const {
  return !sender_.speaks() &&
         EditOutbox::AreFor(document_.GetInfoString(DocInfoKey::kUndeliveredEdits),
                            TextIn(message, kRecord));
}

void Resynchronizer::OnGuestEdit() { last_guest_edit_ = Clock::Get().Steady(); }

void Resynchronizer::PumpGuest(Time now) {
  if (HasEditsUnderWay(now)) return;
  TellOfRefusals();
  if (!wants_list_ || now < next_request_) return;
  session_.SendCommand(kSend, {{kType, u"recon"}, {kUser, kOwner}});
  next_request_ = now + kBetweenRequests;
  wants_list_ = false;
}

void Resynchronizer::TakeList(const SessionMessage& message) {
  // The list doesn't know the edits that are on their way to the host yet: it would take them back
  // under the user's hands.
  wants_list_ = HasEditsUnderWay(Clock::Get().Steady());
  if (wants_list_) return;
  TellOfRefusals();
  sender_.is_host_translating = NumberIn(message, kTranslating) == 1;
  must_leave_ = !KeepWhatIsNotTheHosts(message);
  if (must_leave_) return;
  const std::optional<std::vector<int>> wanted =
      ReconcileParagraphList(document_, TextIn(message, kNewData), TextIn(message, kHighHashes));
  if (!wanted) return;
  const bool goes_on = HasEarlierEdits(message);
  const ChangeScope scope(document_, ChangeOrigin::kPeer);
  document_.Get<Letters>().ReadAll(TextIn(message, kLetters), *wanted);
  digest_.Forget();
  sender_.BeginToSpeak(TextIn(message, kRecord), TextIn(message, kSharing),
                       TextIn(message, kLetterNames));
  if (goes_on) {
    sender_.outbox().GoOnWith(document_.GetInfoString(DocInfoKey::kUndeliveredEdits));
    wants_list_ = true;  // the host's text will have them
  }
  sender_.edited.clear();
  last_wanted_ = wanted->empty() ? 0 : wanted->back();
  session_.SendCommand(kSend,
                       {{kType, u"pghlist"}, {kUser, kOwner}, {kNewData, BuildIdList(*wanted)}});
}

/// Whether the user has worked on letters since the list came that stand in another paragraph here
/// than at the host's.
bool Resynchronizer::WritesAmong(const LetterIds& letters) {
  if (sender_.edited.empty()) return false;
  const std::unordered_set<LetterId> all(letters.begin(), letters.end());
  return std::ranges::any_of(sender_.edited, [&](int id) {
    const CParagraph* const paragraph = document_.GetParagraphById(id);
    return paragraph && std::ranges::any_of(document_.Get<Letters>().Get(*paragraph),
                                            [&all](LetterId each) { return all.contains(each); });
  });
}

void Resynchronizer::OnAssign(const SessionMessage& message) {
  next_request_ = Clock::Get().Steady() + kBetweenRequests;  // more are coming
  const int id = NumberIn(message, kParagraph);
  const std::u16string& text = TextIn(message, kNewData);
  const LetterIds letters = ReadLetterIds(TextIn(message, kLetters), CountLetters(text));
  if (!sender_.speaks() || sender_.edited.contains(id) || WritesAmong(letters)) {
    wants_list_ = true;
    return;
  }
  ApplyAssign(document_, id, TextIn(message, kProperties), BytesIn(message, kSteno), text);
  if (const CParagraph* const paragraph = document_.GetParagraphById(id)) {
    const ChangeScope scope(document_, ChangeOrigin::kPeer);
    document_.Get<Letters>().NameAll(*paragraph, letters);
  }
  if (id == last_wanted_) WriteLog("Session: the host's paragraphs have been fetched");
}

void Resynchronizer::OnCheck(const SessionMessage& message) {
  sender_.is_host_translating = NumberIn(message, kTranslating) == 1;
  const Time now = Clock::Get().Steady();
  if (HasEditsUnderWay(now) || now < last_guest_edit_ + kUnderWay) return;
  wants_list_ |= !sender_.speaks() || HashIn(message) != ComputeDigest();
}

}  // namespace quorvex
