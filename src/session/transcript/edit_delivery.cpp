#include "session/transcript/edit_delivery.h"

#include <algorithm>

#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/sharing/paragraph_list.h"
#include "session/shared/shared_session.h"

namespace quorvex {

using namespace session_word;
using namespace std::chrono_literals;

namespace {

constexpr char16_t kAuthor[] = u"author";
constexpr char16_t kForAuthor[] = u"forauthor";
constexpr char16_t kNumber[] = u"seq";
/// The author has the host's answer to all before this one.
constexpr char16_t kOldest[] = u"seqfirst";

constexpr auto kFirstPatience = 1s;
constexpr auto kOverdue = 4s;
constexpr std::size_t kMostAuthors = 1024;
constexpr std::size_t kLongestAuthor = 32;
constexpr std::size_t kMostRefusals = 10'000;

}  // namespace

// A guest -----------------------------------------------------------------------------------------

EditOutbox::EditOutbox(SharedSession& session) : session_(session), author_(MakeRandomMark()) {}

void EditOutbox::Add(Edit edit) {
  if (edits_.empty()) StartWaiting();
  edits_.push_back(std::move(edit));
  SendNew();
}

void EditOutbox::StartWaiting() {
  waits_since_ = Clock::Get().Steady();
  patience_ = kFirstPatience;
}

void EditOutbox::SendNew() {
  for (; sent_ < edits_.size() && session_.IsOnline(); ++sent_) {
    SessionMessage message = edits_[sent_].message;
    message.insert({{kAuthor, author_},
                    {kNumber, IntToWideText(first_number_ + sent_)},
                    {kOldest, IntToWideText(first_number_)}});
    session_.SendCommand(edits_[sent_].command, message);
  }
}

void EditOutbox::Pump(Time now) {
  if (!edits_.empty() && now >= waits_since_ + patience_ && session_.HasRoom()) {
    // Ever more seldom: a host that lags is not helped by hearing everything twice.
    patience_ = std::chrono::ceil<std::chrono::seconds>(now - waits_since_) +
                std::min<std::chrono::seconds>(patience_, kOverdue);
    sent_ = 0;
  }
  SendNew();
}

void EditOutbox::SendAgain() {
  sent_ = 0;
  StartWaiting();
}

bool EditOutbox::IsOverdue() const {
  return !edits_.empty() && Clock::Get().Steady() > waits_since_ + kOverdue;
}

std::vector<EditOutbox::Edit> EditOutbox::OnReceipt(const SessionMessage& receipt) {
  if (TextIn(receipt, kForAuthor) != author_) return {};
  const std::vector<int> listed = ReadIdList(TextIn(receipt, kNewData));
  const std::set<int> numbers(listed.begin(), listed.end());
  const int last = NumberIn(receipt, kNumber);
  std::vector<Edit> refused;
  for (; !edits_.empty() && first_number_ <= last; ++first_number_) {
    if (numbers.contains(first_number_)) refused.push_back(std::move(edits_.front()));
    edits_.pop_front();
    if (sent_ > 0) --sent_;
    StartWaiting();
  }
  return refused;
}

// Those who hear it -------------------------------------------------------------------------------

bool EditReceipts::Admit(const SessionMessage& message) {
  const std::u16string& name = TextIn(message, kAuthor);
  if (name.empty()) return true;
  const int number = NumberIn(message, kNumber);
  const int oldest = NumberIn(message, kOldest);
  if (name.size() > kLongestAuthor || oldest < 1 || number < oldest) return false;
  if (authors_.size() >= kMostAuthors && !authors_.contains(name)) authors_.clear();

  Author& author = authors_[name];
  author.user = TextIn(message, kUser);
  author.is_due = session_.IsHost();
  author.last = std::max(author.last, oldest - 1);
  author.refused.erase(author.refused.begin(), author.refused.lower_bound(oldest));
  // What another guest has missed, it gets from the host.
  const bool is_next = session_.IsHost() ? number - 1 == author.last : number > author.last;
  if (is_next) author.last = number;
  return is_next;
}

void EditReceipts::Refuse(const SessionMessage& message) {
  const auto found = authors_.find(TextIn(message, kAuthor));
  if (found == authors_.end() || !session_.IsHost()) return;
  Author& author = found->second;
  if (author.refused.size() < kMostRefusals) author.refused.insert(author.last);
}

void EditReceipts::Send() {
  for (auto& [name, author] : authors_) {
    if (!std::exchange(author.is_due, false)) continue;
    session_.SendCommand(kSend,
                         {{kType, u"receipt"},
                          {kUser, author.user},
                          {kForAuthor, name},
                          {kNumber, IntToWideText(author.last)},
                          {kNewData, BuildIdList({author.refused.begin(), author.refused.end()})}});
  }
}

}  // namespace quorvex
