#include "session/shared/shared_session.h"

#include <algorithm>

#include "core/files/path_text.h"
#include "core/log.h"
#include "core/text/code_page.h"
#include "core/time/clock.h"
#include "document/eng_doc.h"
#include "session/transcript/shared_transcript.h"
#include "settings/user_set.h"
#include "string_ids/session.h"
#include "string_ids/settings.h"

namespace quorvex {

using namespace session_word;
using namespace std::chrono_literals;

namespace {

constexpr auto kBetweenAttempts = 500ms;
/// So many requests of a transcript's host may wait: a server that takes none must not fill the
/// memory.
constexpr std::size_t kMostWaiting = 20'000;
/// With no more than this waiting in the connection, half of what it calls a backlog, what has no
/// hurry may be sent too.
constexpr int kLittleWaiting = 16;

}  // namespace

SharedSession::SharedSession(std::shared_ptr<SessionService> service)
    : service_(std::move(service)) {}

SharedSession::~SharedSession() { Close(); }

SharedSession* FindOpenSession(const CEngDoc& document) {
  SharedSession* const session = document.Find<SharedSession>();
  return session && session->IsOpen() ? session : nullptr;
}

std::u16string SharedSession::GetOwnName() const {
  return Utf8ToWide(NameFromText(service_->user().settings.general.user_name));
}

// Opening and closing -----------------------------------------------------------------------------

void SharedSession::CheckName() {
  if (!name_.empty()) service_->connection().SessionCheck(name_);
}

bool SharedSession::Create(CEngDoc* document) { return !is_open_ && Open(document, true); }

bool SharedSession::Join(std::u16string name, CEngDoc* document, bool opened_for_this) {
  if (is_open_) return false;
  name_ = std::move(name);
  closes_when_refused_ = opened_for_this;
  return Open(document, false);
}

bool SharedSession::Open(CEngDoc* document, bool as_host) {
  if (name_.empty()) return false;
  is_host_ = as_host;
  if (service_->FindPeerByName(name_) || !AskToOpen()) {
    is_host_ = false;
    service_->host().ShowNotice(as_host ? str::kErrorCreatingSession : str::kErrorJoiningSession,
                                {});
    return false;
  }
  WriteLog("Opening session " + WideToUtf8(name_));
  is_open_ = true;
  if (as_host) stream_.GoOnBehind(service_->stream_ends.Find(name_));
  document_ = document;
  if (document) transcript_ = std::make_unique<SharedTranscript>(*this, *document);
  service_->sessions_[name_] = this;
  service_->host().OnSessionAdded(*this);
  return true;
}

bool SharedSession::AskToOpen() {
  const int as_host =
      flags_ | (is_public_ ? kPublicSession : 0) | (password_.empty() ? 0 : kSessionHasPassword);
  return service_->connection().SessionOpen(name_, GetOwnName(), password_,
                                            is_host_ ? as_host : kJoinSession);
}

void SharedSession::Close() {
  if (!is_open_) return;
  WriteLog("Disconnecting session");
  if (is_host_) service_->stream_ends.Note(name_, stream_.GetEnd());
  if (transcript_) transcript_->Close();
  if (is_member_) std::ranges::move(waiting_, std::back_inserter(service_->last_words_));
  // The server may be about to agree to a session that it hasn't answered yet: end that one, too.
  if (is_member_ || !is_confirmed_) {
    service_->last_words_.push_back(BuildRequest(u"session_disconnect", {{u"sessionid", name_}}));
  }
  service_->SendLastWords();
  service_->sessions_.erase(name_);

  transcript_.reset();
  waiting_.clear();
  users_.clear();
  hosts_.clear();
  followed_host_.clear();
  first_host_name_.clear();
  next_attempt_.reset();
  is_open_ = is_host_ = is_public_ = is_confirmed_ = is_member_ = closes_when_refused_ = false;
  service_->host().OnSessionClosed(*this);
  service_->Report(u"Session " + name_ + u" closed");
}

void SharedSession::Leave() {
  const bool has_copy = document_ && !is_host_;
  Close();
  if (has_copy) service_->host().CloseTranscriptSoon(*document_);
}

// The connection ----------------------------------------------------------------------------------

bool SharedSession::IsOnline() const {
  const auto is_present = [this](const std::u16string& id) { return users_.contains(id); };
  return is_member_ && service_->IsConnected() &&
         (is_host_ || hosts_.empty() || std::ranges::any_of(hosts_, is_present));
}

void SharedSession::OnConnection(bool connected) {
  if (connected) {
    if (!is_member_ && !AskToOpen()) next_attempt_ = Clock::Get().Steady();
    return;
  }
  if (is_member_) service_->Report(u"Session " + name_ + u" interrupted");
  GoOffline();
}

void SharedSession::GoOffline() {
  is_member_ = false;
  next_attempt_.reset();
  SetUsers({});
  // After the break, guests fetch what they lack and send their own edits again.
  if (is_host_ || transcript_) waiting_.clear();
}

void SharedSession::OnOpened() {
  if (std::exchange(is_member_, true)) return;
  next_attempt_.reset();
  service_->Report(u"Session " + name_ + u" opened");
  if (transcript_) transcript_->CompareSoon();
  if (!std::exchange(is_confirmed_, true)) return service_->host().OnSessionConfirmed(*this);
  stream_.CatchUp();
}

void SharedSession::OnRefused(const std::u16string& error) {
  if (is_member_) return;
  const bool is_password = error == u"BAD_PASSWORD";
  // After a restart of the server, guests may be back before their host: they try again.
  if (is_confirmed_ && !is_password) {
    next_attempt_ = Clock::Get().Steady() + kBetweenAttempts;
    return;
  }
  service_->Report(u"Session error:" + error);
  service_->host().ShowNotice(is_password ? str::kIncorrectPassword : 0, error);
  const bool closes_transcript = closes_when_refused_ && !is_confirmed_;
  is_confirmed_ = true;  // the server has opened nothing that Close would have to end
  closes_transcript ? Leave() : Close();
  if (on_refused) on_refused();
}

void SharedSession::OnSentAway() {
  // When this side is no member, this answers the end of an earlier session of the same name.
  if (!std::exchange(is_member_, false)) return;
  service_->host().ShowNotice(str::kNoLongerInSession, name_);
  Close();
}

void SharedSession::Pump() {
  const Time now = Clock::Get().Steady();
  if (next_attempt_ && now >= *next_attempt_ && AskToOpen()) next_attempt_.reset();
  SendWaiting();
  stream_.FlushStream();
  if (transcript_) transcript_->Pump(now);
}

// Sending -----------------------------------------------------------------------------------------

bool SharedSession::SendCommand(std::u16string_view command, const SessionMessage& message) {
  if (!IsOnline()) return false;
  SendWhenOnline(command, message);
  return true;
}

void SharedSession::SendWhenOnline(std::u16string_view command, const SessionMessage& message) {
  if (!is_open_) return;
  const bool is_fetched_later = is_host_ && transcript_;  // guests compare and fetch what they lack
  if (is_fetched_later && waiting_.size() >= kMostWaiting) return SendWaiting();
  std::ranges::move(BuildSessionCommands(name_, command, message), std::back_inserter(waiting_));
  SendWaiting();
}

void SharedSession::SendWaiting() {
  ServerConnection& connection = service_->connection();
  while (!waiting_.empty() && IsOnline() && !connection.IsSendRingFull() &&
         connection.QueueMessage(waiting_.front())) {
    waiting_.pop_front();
  }
}

bool SharedSession::HasRoom() const {
  const ServerConnection& connection = service_->connection();
  return IsOnline() && waiting_.empty() && !connection.IsMute() &&
         connection.CountWaiting() <= kLittleWaiting;
}

void SharedSession::SendGlobal(std::string_view packet) {
  SendWhenOnline(kBroadcast, {{kGlobal, BytesToText(packet)}});
}

// Receiving ---------------------------------------------------------------------------------------

void SharedSession::HandleMessage(std::u16string_view command, const SessionMessage& message) {
  if (!is_member_) return;
  if (command == kUsers) return SetUsers(message);
  if (command != kBroadcast && command != kSend) return;
  if (LongMessages::IsPart(message)) {
    const std::size_t most = is_host_ ? kMostFromGuest : kMostFromHost;
    const std::optional<SessionMessage> whole = long_messages_.Add(message, most);
    if (whole && !LongMessages::IsPart(*whole)) HandleMessage(command, *whole);
    return;
  }
  const std::u16string& sender = TextIn(message, kUser);
  const std::u16string& type = TextIn(message, kType);
  if (transcript_) {
    transcript_->HandleMessage(message);
    if (transcript_->MustLeave()) return Leave();
  }
  const bool has_stream = message.contains(kStream) && type != u"playdata";
  if (is_host_) {
    if (type == u"getcache") stream_.SendOwnerStream(sender, NumberIn(message, kCachePosition));
  } else if ((has_stream || message.contains(kStroke)) && IsTheHost(sender)) {
    stream_.Receive(message);
  }
  if (message.contains(kGlobal) && on_global) TakeGlobal(message);
  if (message.contains(kMessage)) ShowChat(message);
}

}  // namespace quorvex
