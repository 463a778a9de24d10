#include "session/transcript/edit_delivery.h"

#include <algorithm>
#include <ranges>

#include "core/net/json_value.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/sharing/paragraph_list.h"
#include "session/shared/shared_session.h"

namespace quorvex {

using namespace session_word;
using namespace std::chrono_literals;

namespace {

constexpr char16_t kForAuthor[] = u"forauthor";
constexpr char16_t kNumber[] = u"seq";
/// The author's first edit without a receipt: the host's answer to all before it has arrived.
constexpr char16_t kOldest[] = u"seqfirst";
/// Says that more edits of the same step follow.
constexpr char16_t kMore[] = u"seqmore";

// In the file of a copy, besides these.
constexpr char16_t kEdits[] = u"edits";
constexpr char16_t kNumbered[] = u"numbered";  ///< so many of them have the author's numbers
constexpr char16_t kCommand[] = u"cmd";
constexpr char16_t kText[] = u"text";
constexpr int kMostKept = 10'000'000;

/// With an edit's number: what wasn't taken of it.
constexpr char16_t kRefusedPart[] = u"refused";
constexpr std::size_t kLongestPart = 500;

constexpr auto kFirstPatience = 1s;
constexpr auto kOverdue = 4s;
/// For so long after a letter that wasn't taken, the next one may make a word of it that is.
constexpr auto kNextLetter = 1s;
constexpr std::size_t kMostAuthors = 1024;
constexpr std::size_t kLongestAuthor = 32;
constexpr std::size_t kMostRefusals = 10'000;
constexpr std::size_t kLongestStep = 50'000;
/// So many characters of unfinished steps are held: guests must not fill the host's memory.
constexpr std::size_t kMostHeld = 100'000'000;

bool NeedsItsStep(const EditOutbox::Edit& edit) {
  const std::u16string& type = TextIn(edit.message, kType);
  return type == u"split" || type == u"join" || type.ends_with(u"steno");
}

std::size_t CountCharacters(const SessionMessage& message) {
  std::size_t count = 500;  // what the shortest takes in memory
  for (const auto& [key, value] : message) count += value.size();
  return count;
}

}  // namespace

void PutTextChange(const TextChange& change, SessionMessage& message) {
  message[kPosition] = IntToWideText(change.index);
  message[kTextBefore] = change.before;
  message[kOldData] = change.old_text;
  message[kNewData] = change.new_text;
  message[kTextBehind] = change.behind;
  message[kLetters] = WriteLetterIds(change.letters);
  message[kNewLetters] = WriteLetterIds(change.new_letters);
  message[kOriginals] = WriteLetterIds(change.originals);
  if (change.replaced != 0) message[kReplaced] = WriteLetterIds({change.replaced});
}

TextChange GetTextChange(const SessionMessage& message) {
  TextChange change{NumberIn(message, kPosition), TextIn(message, kTextBefore),
                    TextIn(message, kOldData), TextIn(message, kNewData),
                    TextIn(message, kTextBehind)};
  // A split changes no text, and says something else there.
  if (TextIn(message, kType) == u"split") change.new_text = change.old_text;
  change.letters = ReadLetterIds(TextIn(message, kLetters), CountLetters(change.GetTextBefore()));
  const int count = CountLetters(change.new_text);
  change.new_letters = ReadLetterIds(TextIn(message, kNewLetters), count);
  change.originals = ReadLetterIds(TextIn(message, kOriginals), count);
  const LetterIds replaced = ReadLetterIds(TextIn(message, kReplaced), 1);
  if (!replaced.empty()) change.replaced = replaced.front();
  return change;
}

// A guest -----------------------------------------------------------------------------------------

EditOutbox::EditOutbox(SharedSession& session) : session_(session), author_(MakeRandomMark()) {}

void EditOutbox::Add(Edit edit) {
  if (edits_.empty()) StartWaiting();
  edits_.push_back(std::move(edit));
}

bool EditOutbox::Holds(std::u16string_view type) const {
  return std::ranges::any_of(
      edits_, [type](const Edit& edit) { return TextIn(edit.message, kType) == type; });
}

/// Makes one edit of the last two when both change one place: what somebody types without a
/// connection arrives in whole words, which the host can compare with her own.
void EditOutbox::JoinLast() {
  const std::size_t count = edits_.size();
  const bool is_single = count == complete_ + 1 && complete_ > 0;
  if (!is_single || first_number_ + static_cast<int>(count) - 2 <= last_number_) return;
  if (count > 2 && edits_[count - 3].message.contains(kMore)) return;
  Edit& first = edits_[count - 2];
  Edit& second = edits_[count - 1];
  const std::u16string& type = TextIn(first.message, kType);
  if (first.paragraph != second.paragraph || type != TextIn(second.message, kType)) return;
  if (type == u"mod") {
    const auto both = JoinChanges(GetTextChange(first.message), GetTextChange(second.message));
    if (!both) return;
    PutTextChange(*both, first.message);
  } else if (type == u"header") {
    first.message[kProperties] = TextIn(second.message, kProperties);
    first.message[kLabel] = TextIn(second.message, kLabel);
  } else {
    return;
  }
  first.text = std::move(second.text);
  edits_.pop_back();
}

void EditOutbox::EndStep() {
  JoinLast();
  std::vector<Edit*> step;
  bool belongs_together = false;
  for (; complete_ < edits_.size(); ++complete_) {
    Edit& edit = edits_[complete_];
    if (edit.paragraph != 0) step.push_back(&edit);
    belongs_together |= NeedsItsStep(edit);
  }
  if (belongs_together && step.size() <= kLongestStep) {
    step.pop_back();
    for (Edit* const edit : step) edit->message[kMore] = u"1";
  }
  SendNew();
}

void EditOutbox::StartWaiting() {
  waits_since_ = Clock::Get().Steady();
  patience_ = kFirstPatience;
}

void EditOutbox::SendNew() {
  const std::size_t ready = earlier_ > 0 ? earlier_ : complete_;
  for (; sent_ < ready && session_.IsOnline(); ++sent_) {
    SessionMessage message = edits_[sent_].message;
    message.insert({{kAuthor, author_},
                    {kNumber, IntToWideText(first_number_ + sent_)},
                    {kOldest, IntToWideText(first_number_)}});
    session_.SendCommand(edits_[sent_].command, message);
    last_number_ = std::max(last_number_, first_number_ + static_cast<int>(sent_));
  }
}

void EditOutbox::Pump(Time now) {
  if (!edits_.empty() && now >= waits_since_ + patience_ && session_.HasRoom()) {
    // Everything is sent again, after ever longer waits: a host that lags is not helped by hearing
    // it twice.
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
  for (; complete_ > 0 && first_number_ <= last; ++first_number_) {
    if (numbers.contains(first_number_)) {
      const std::u16string& part = TextIn(receipt, kRefusedPart + IntToWideText(first_number_));
      if (!part.empty()) edits_.front().text = part;
      refused.push_back(std::move(edits_.front()));
    }
    edits_.pop_front();
    if (sent_ > 0) --sent_;
    --complete_;
    StartWaiting();
    if (earlier_ > 0 && --earlier_ == 0) {
      BeginNumbersAnew();
      break;
    }
  }
  return refused;
}

void EditOutbox::BeginNumbersAnew() {
  author_ = MakeRandomMark();
  first_number_ = 1;
  last_number_ = 0;
  sent_ = 0;
}

std::u16string EditOutbox::Write() const {
  if (complete_ == 0) return {};
  JsonValue::Array edits;
  for (const Edit& edit : edits_ | std::views::take(complete_)) {
    JsonValue::Object kept;
    kept[kCommand] = edit.command;
    kept[kMessage] = JsonValue::Object(edit.message.begin(), edit.message.end());
    kept[kParagraph] = edit.paragraph;
    kept[kText] = edit.text;
    edits.emplace_back(std::move(kept));
  }
  return JsonValue(JsonValue::Object{{kAuthor, author_},
                                     {kNumber, first_number_},
                                     {kNumbered, earlier_ > 0 ? earlier_ : complete_},
                                     {kRecord, TextIn(edits_.front().message, kRecord)},
                                     {kEdits, std::move(edits)}})
      .Stringify();
}

bool EditOutbox::AreFor(std::u16string_view kept, const std::u16string& record) {
  const auto parsed = ParseJson(kept, kMostKept);
  return parsed && (*parsed)[kRecord].AsString() == record;
}

/// The host knows them by their author and numbers, so each is made once, whatever had reached her.
void EditOutbox::GoOnWith(std::u16string_view kept) {
  const auto parsed = ParseJson(kept, kMostKept);
  if (!parsed || !edits_.empty()) return;
  author_ = (*parsed)[kAuthor].AsString();
  first_number_ = static_cast<int>((*parsed)[kNumber].AsNumber());
  for (const JsonValue& each : (*parsed)[kEdits].AsArray()) {
    Edit edit{.command = each[kCommand].AsString(),
              .paragraph = static_cast<int>(each[kParagraph].AsNumber()),
              .text = each[kText].AsString()};
    for (const auto& [key, value] : each[kMessage].AsObject()) edit.message[key] = value.AsString();
    edits_.push_back(std::move(edit));
  }
  complete_ = edits_.size();
  earlier_ = std::min(complete_, static_cast<std::size_t>((*parsed)[kNumbered].AsNumber()));
  last_number_ = first_number_ + static_cast<int>(earlier_) - 1;
  SendAgain();
}

// The host and the other guests -------------------------------------------------------------------

std::u16string EditReceipts::Write() const {
  std::u16string kept;
  for (const auto& [name, author] : authors_) {
    const bool is_mark = std::ranges::all_of(name, IsDigitChar);  // others could be anything
    if (!is_mark) continue;
    std::vector<int> numbers{author.GetLastDone()};
    for (const auto& [number, part] : author.refused) numbers.push_back(number);
    kept += name + u'=' + BuildIdList(numbers) + u';';
  }
  return kept;
}

void EditReceipts::Read(std::u16string_view kept) {
  while (!kept.empty()) {
    const std::u16string_view entry = kept.substr(0, kept.find(u';'));
    kept.remove_prefix(std::min(entry.size() + 1, kept.size()));
    const std::size_t end = std::min(entry.find(u'='), entry.size());
    const std::vector<int> numbers = ReadIdList(entry.substr(std::min(end + 1, entry.size())));
    if (numbers.empty()) continue;
    Author& author = authors_[std::u16string(entry.substr(0, end))];
    author.last = numbers.front();
    for (const int number : numbers | std::views::drop(1)) author.refused[number];
  }
}

bool EditReceipts::Admit(const SessionMessage& message) {
  const std::u16string& name = TextIn(message, kAuthor);
  if (name.empty()) return true;
  const int number = NumberIn(message, kNumber);
  const int oldest = NumberIn(message, kOldest);
  if (name.size() > kLongestAuthor || oldest < 1 || number < oldest) return false;
  if (authors_.size() >= kMostAuthors && !authors_.contains(name)) {
    authors_.clear();
    held_ = 0;
  }

  Author& author = authors_[name];
  author.user = TextIn(message, kUser);
  author.is_due = session_.IsHost();
  author.last = std::max(author.last, oldest - 1);
  author.refused.erase(author.refused.begin(), author.refused.lower_bound(oldest));
  // Only the host needs them without a gap: another guest gets from the host what it has missed.
  const bool is_next = session_.IsHost() ? number - 1 == author.last : number > author.last;
  if (is_next) author.last = number;
  return is_next;
}

std::vector<SessionMessage> EditReceipts::TakeStep(const SessionMessage& edit) {
  const auto found = authors_.find(TextIn(edit, kAuthor));
  if (found == authors_.end()) return {edit};
  std::vector<SessionMessage>& step = found->second.step;
  step.push_back(edit);
  held_ += CountCharacters(edit);
  if (!edit.contains(kMore)) {
    for (const SessionMessage& each : step) held_ -= CountCharacters(each);
    return std::exchange(step, {});
  }
  if (held_ > kMostHeld) ForgetSteps();
  return {};
}

/// Drops the steps that aren't complete. Their edits come again, since their authors have no
/// receipt.
void EditReceipts::ForgetSteps() {
  for (auto& [name, author] : authors_) {
    author.last = author.GetLastDone();
    author.step.clear();
  }
  held_ = 0;
}

int EditReceipts::Author::GetLastDone() const {
  return step.empty() ? last : NumberIn(step.front(), kNumber) - 1;
}

void EditReceipts::Refuse(const SessionMessage& message, const std::u16string& part) {
  const auto found = authors_.find(TextIn(message, kAuthor));
  if (found == authors_.end() || !session_.IsHost()) return;
  Author& author = found->second;
  if (author.refused.size() >= kMostRefusals) return;
  author.refused.emplace(NumberIn(message, kNumber), part.substr(0, kLongestPart));
}

void EditReceipts::Settle(const SessionMessage& edit, bool is_taken, bool goes_on) {
  const auto found = authors_.find(TextIn(edit, kAuthor));
  if (found == authors_.end()) return;
  Author& author = found->second;
  if (!goes_on) author.open.clear();
  if (!is_taken) {
    Refuse(edit);
    const int number = NumberIn(edit, kNumber);
    if (author.refused.contains(number)) author.open.push_back(number);
    author.last_refusal = Clock::Get().Steady();
    return;
  }
  for (const int number : std::exchange(author.open, {})) author.refused.erase(number);
}

void EditReceipts::Send() {
  const auto now = Clock::Get().Steady();
  for (auto& [name, author] : authors_) {
    const bool may_settle = !author.open.empty() && now < author.last_refusal + kNextLetter;
    if (may_settle || !std::exchange(author.is_due, false)) continue;
    SessionMessage receipt = {{kType, u"receipt"},
                              {kUser, author.user},
                              {kForAuthor, name},
                              {kNumber, IntToWideText(author.GetLastDone())}};
    std::vector<int> numbers;
    for (const auto& [number, part] : author.refused) {
      numbers.push_back(number);
      if (!part.empty()) receipt[kRefusedPart + IntToWideText(number)] = part;
    }
    receipt[kNewData] = BuildIdList(numbers);
    session_.SendCommand(kSend, receipt);
  }
}

}  // namespace quorvex
