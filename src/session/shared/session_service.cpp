#include "session/shared/session_service.h"

#include <vector>

#include "core/resources.h"
#include "core/text/code_page.h"
#include "core/time/clock.h"
#include "session/shared/shared_session.h"
#include "string_ids/session.h"

namespace quorvex {

namespace {

constexpr Color kGrey = 0x808080;

std::u16string WithoutButtonCode(int id) {
  const std::string text = LoadResString(id);
  return StdStringToWString(text.substr(0, text.find('|')));
}

}  // namespace

SessionService::SessionService(const CUserSet& user, SharingHost& host)
    : user_(user), host_(&host) {
  connection_.SetStatusCallback([this](bool connected) { OnStatus(connected); });
  connection_.SetSessionCallback([this](const ServiceReply& reply) { OnSessionReply(reply); });
}

void SessionService::Stop() {
  static SharingHost nobody;
  host_ = &nobody;
  ForEachSession([](SharedSession& session) { session.Close(); });
  list_takers_.clear();
  connection_.Stop();
  entry_offers.FinishSaving();
}

void SessionService::Pump() {
  // Under the message box of a dictionary that can't be opened, the event loop calls this again.
  if (is_pumping_) return;
  struct Pumping {
    bool& flag;
    ~Pumping() { flag = false; }
  } const pumping{is_pumping_ = true};
  connection_.ProcessReplies();
  SendLastWords();
  ForEachSession([](SharedSession& session) { session.Pump(); });
  const auto now = Clock::Get().Steady();
  if (now < next_look_at_offers_) return;
  next_look_at_offers_ = now + std::chrono::seconds(1);
  if (entry_offers.GiveWayToHost()) host_->OnEntryOffered();
  entry_offers.Save();
}

SharedSession* SessionService::FindPeerByName(const std::u16string& name) const {
  const auto found = sessions_.find(name);
  return found == sessions_.end() ? nullptr : found->second;
}

/// Runs the action on every session, without those that it has closed meanwhile.
void SessionService::ForEachSession(const std::function<void(SharedSession&)>& action) {
  for (const auto& [name, session] : Sessions(sessions_)) {
    if (FindPeerByName(name) == session) action(*session);
  }
}

bool SessionService::AskForList(std::function<void(const SessionMessage&)> take) {
  if (!connection_.SessionCmd({}, session_word::kList)) return false;
  list_takers_.push_back(std::move(take));
  return true;
}

void SessionService::Report(const std::u16string& text) const {
  host_->ShowServerMessage(text, {}, kGrey);
}

void SessionService::SendLastWords() {
  for (; !last_words_.empty() && !connection_.IsSendRingFull(); last_words_.pop_front()) {
    connection_.QueueMessage(std::move(last_words_.front()));
  }
}

void SessionService::OnStatus(bool connected) {
  if (!connected) last_words_.clear();
  ForEachSession([connected](SharedSession& session) { session.OnConnection(connected); });
  for (std::size_t i = 0; connected && i < list_takers_.size(); ++i) {
    connection_.SessionCmd({}, session_word::kList);
  }
}

void SessionService::OnSessionReply(const ServiceReply& reply) {
  SharedSession* const session = FindPeerByName(reply.session);
  if (reply.request == u"session_check") {
    host_->OnNameChecked(reply.session, reply.ok);
  } else if (reply.request == u"session_open") {
    if (session) reply.ok ? session->OnOpened() : session->OnRefused(reply.error);
  } else if (reply.request == u"session_disconnect") {
    Report(reply.ok ? u"Session " + reply.session + u" disconnected"
                    : u"Session error:" + reply.error);
    if (session && reply.ok) session->OnSentAway();
  } else if (reply.request == u"session_cmd") {
    OnCommandReply(reply, session);
  }
}

void SessionService::OnCommandReply(const ServiceReply& reply, SharedSession* session) {
  if (reply.command == session_word::kList) {
    if (list_takers_.empty()) return;
    const auto take = std::move(list_takers_.front());
    list_takers_.pop_front();
    take(reply.data);
  } else if (reply.error == u"NOT_IN_THIS_SESSION") {
    Report(u"*** " + reply.session + u" " + WithoutButtonCode(str::kNotAMember) + u" ***");
    if (session) session->OnSentAway();
  } else if (session && reply.ok) {
    session->HandleMessage(reply.command, reply.data);
  }
}

}  // namespace quorvex
