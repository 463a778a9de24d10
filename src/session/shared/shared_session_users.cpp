// The people in a session, and what they and the server say.

#include <algorithm>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "dictionary/dix_entry.h"
#include "document/eng_doc.h"
#include "document/pages/line_numbers.h"
#include "document/sharing/user_positions.h"
#include "layout/pages/running_paragraphs.h"
#include "session/shared/shared_session.h"
#include "session/transcript/shared_transcript.h"
#include "settings/user_set.h"
#include "string_ids/session.h"
#include "writers/host_packets.h"

namespace quorvex {

using namespace session_word;

namespace {

/// The server puts this behind a host's name.
constexpr std::u16string_view kHostMark = u" (host)";

/// What a host remembers of the guests of a transcript. The password lets a guest in again who has
/// been removed, also under another name; the host is told then.
struct KnownGuests {
  explicit KnownGuests(CEngDoc& /*document*/) {}

  std::set<std::pair<std::u16string, std::u16string>> names;  ///< id and name
  std::set<std::u16string> removed_ids;
  std::set<std::u16string> removed_names;

  /// A server that has started again may give the ids to others, who have done nothing.
  void ForgetIds() {
    names.clear();
    removed_ids.clear();
    held_ = 0;
  }

  void Note(const std::u16string& id, const std::u16string& name) {
    constexpr std::size_t kMostHeld = 1'000'000;  // guests decide how many names, and how long
    if (names.contains({id, name})) return;
    held_ += id.size() + name.size() + 100;
    if (held_ <= kMostHeld) names.insert({id, name});
  }

 private:
  std::size_t held_ = 0;
};

}  // namespace

std::u16string SharedSession::User::Describe() const {
  if (!cursor) return name;
  return name + u' ' + CitePage(*cursor) + u'/' + IntToWideText(GetLineNumber(*cursor));
}

std::vector<SharedSession::User> SharedSession::GetUsers() const {
  std::vector<User> users;
  for (const auto& [id, name] : users_) {
    const int slot = static_cast<int>(users.size() % kColorCount);
    users.push_back({id, name, slot, document_ ? GetNamedPosition(*document_, id) : nullptr});
  }
  return users;
}

SharedSession::User SharedSession::GetUser(const std::u16string& id) const {
  const std::vector<User> users = GetUsers();
  const auto found = std::ranges::find(users, id, &User::id);
  return found == users.end() ? User{.id = id, .name = {}} : *found;
}

std::u16string SharedSession::GetUsersText() const {
  std::u16string text;
  for (const User& user : GetUsers()) text += u"  " + user.Describe() + u'\n';
  return text;
}

/// Follows the first host, known by name since the id may be another after a break. An alternate
/// host is followed only while the first one is away.
void SharedSession::ChooseHost() {
  const auto rank = [this](const std::u16string& id) {
    return std::pair(users_.at(id) == first_host_name_, id == followed_host_);
  };
  followed_host_ = *std::ranges::max_element(hosts_, {}, rank);
  if (first_host_name_.empty()) first_host_name_ = users_.at(followed_host_);
}

void SharedSession::SetUsers(const SessionMessage& users) {
  const bool was_online = IsOnline();
  const SessionMessage before = std::exchange(users_, users);
  for (auto& [id, name] : users_) name = OnOneLine(std::move(name));
  if (is_host_ && document_) {
    KnownGuests& guests = document_->Get<KnownGuests>();
    if (before.empty()) guests.ForgetIds();
    for (const auto& [id, name] : users_) {
      guests.Note(id, name);
      const bool was_removed =
          guests.removed_ids.contains(id) || guests.removed_names.contains(name);
      if (was_removed && !before.contains(id)) service_->Report(name + u" is back");
    }
  }
  std::set<std::u16string> hosts;
  for (const auto& [id, name] : users_) {
    if (name.ends_with(kHostMark)) hosts.insert(id);
  }
  if (!hosts.empty()) {
    hosts_ = std::move(hosts);
    ChooseHost();
  }
  if (transcript_) transcript_->OnUsers(users_);
  stream_.SendEndOfStrokes();
  if (!was_online && IsOnline()) {
    stream_.CatchUp();
    if (transcript_) transcript_->CompareSoon();
  }
  service_->host().OnUsersChanged();
}

// Chat --------------------------------------------------------------------------------------------

void SharedSession::ShowOwnLine(const std::u16string& text, bool was_sent) {
  service_->host().ShowServerMessage(was_sent ? text : text + u" (not sent)", GetOwnName(),
                                     service_->user().settings.display.user_color.front());
}

void SharedSession::SendChat(const std::u16string& text) {
  ShowOwnLine(text, SendCommand(kBroadcast, {{kUser, service_->own_id}, {kMessage, text}}));
}

void SharedSession::SendPrivateChat(const User& to, const std::u16string& text) {
  const std::u16string marked = u"(private from " + GetOwnName() + u") " + text;
  ShowOwnLine(u"[to " + to.name + u"] " + marked,
              users_.contains(to.id) && SendCommand(kSend, {{kUser, to.id}, {kMessage, marked}}));
}

void SharedSession::Remove(const User& user) {
  const bool was_sent = SendCommand(kRevoke, {{kUser, user.id}});
  service_->Report(user.name + (was_sent ? u" removed" : u" could not be removed"));
  if (!was_sent) return;
  std::set<std::u16string> names = {user.name};
  if (document_) {
    KnownGuests& guests = document_->Get<KnownGuests>();
    for (const auto& [id, name] : guests.names) {
      if (id == user.id) names.insert(name);
    }
    guests.removed_ids.insert(user.id);
    guests.removed_names.insert(names.begin(), names.end());
  }
  std::size_t refused = 0;
  for (const std::u16string& name : names) refused += service_->entry_offers.RefuseAllOf(name);
  if (refused > 0) {
    service_->Report(IntToWideText(std::int64_t(refused)) + u" dictionary entries taken back");
    service_->host().OnEntryOffered();
  }
}

/// An entry from another station can change words all over the transcript. So the host sees each
/// one that comes, and too many in a short time aren't taken: live words would have to wait.
void SharedSession::TakeGlobal(const SessionMessage& message) {
  constexpr auto kBetweenGlobals = std::chrono::seconds(1);
  constexpr int kGlobalsAtOnce = 20;  // so many may come together after a break
  const std::string packet = BytesIn(message, kGlobal);
  if (!is_host_) return on_global(packet);

  const Time now = Clock::Get().Steady();
  next_global_ = std::max(next_global_, now - kGlobalsAtOnce * kBetweenGlobals);
  const bool is_taken = next_global_ < now;
  if (const std::optional<HostEntry> entry = UnpackHostEntry(packet)) {
    DixEntry defined;
    defined.key = entry->keys;
    defined.SetLayout(service_->user().settings.translation.writer_language);
    const std::string line = DixEntryStenoText(defined) + " = " + entry->text;
    const char16_t* const outcome = !IsHarmlessEntryText(entry->text) ? u": not taken"
                                    : is_taken                        ? u""
                                               : u": not taken, since too many come";
    const User from = GetUser(TextIn(message, kUser));
    service_->host().ShowServerMessage(
        OnOneLine(StdStringToWString(line)) + outcome, from.name,
        service_->user().settings.display.user_color[from.color_slot]);
  }
  if (!is_taken) return;
  next_global_ += kBetweenGlobals;
  on_global(packet);
}

void SharedSession::ShowChat(const SessionMessage& message) {
  const std::u16string& text = TextIn(message, kMessage);
  SharingHost& host = service_->host();
  if (message.contains(kUser)) {
    const User from = GetUser(TextIn(message, kUser));
    return host.ShowServerMessage(OnOneLine(text), from.name,
                                  service_->user().settings.display.user_color[from.color_slot]);
  }
  // Without a sender it is the server that speaks.
  if (text == u"HOST_DISCONNECTED") return OnHostGone();
  const bool is_lagging = text == u"HOST_LAGGING";
  if (is_lagging || text == u"HOST_NORMAL") {
    service_->Report(is_lagging ? u"*** HOST LAGGING ***" : u"Host OK");
    // The notice asks guests to stop editing.
    if (!is_host_) host.ShowNotice(is_lagging ? str::kHostIsLagging : str::kHostCaughtUp, name_);
  }
  host.ShowServerMessage(text, {}, 0);
}

void SharedSession::OnHostGone() {
  if (is_host_) return;
  service_->host().ShowNotice(str::kHostDisconnected, name_);
  if (document_) {
    is_member_ = false;
    return Leave();
  }
  // A session without a transcript waits for strokes: the other station may only be starting again.
  GoOffline();
  next_attempt_ = Clock::Get().Steady();
}

}  // namespace quorvex
