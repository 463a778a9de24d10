#include "realtime/links/tcp_text_link.h"

#include "core/log.h"
#include "core/text/strings.h"
#include "settings/values/output_settings.h"

namespace quorvex {

namespace {

/// How many bytes may wait for the network. More of them wait in the output's own queue.
constexpr std::size_t kEnough = 64 * 1024;
constexpr std::size_t kMostReceived = 1024;

}  // namespace

std::string LoginText(const OutputSettings& settings) {
  if (settings.login_name.empty()) return {};
  return settings.login_name + '\r' + settings.login_password + '\r';
}

TcpTextLink::TcpTextLink(const OutputSettings& settings)
    : host_(settings.address),
      port_(settings.port),
      login_(LoginText(settings)),
      link_({.received =
                 [this](const std::string& bytes) {
                   received_ += bytes;
                   if (received_.size() > kMostReceived) {
                     received_.erase(0, received_.size() - kMostReceived);
                   }
                 },
             .disconnected = [this] { OnDisconnected(); }}) {}

void TcpTextLink::OnDisconnected() {
  if (link_.lost() > 0) {
    WriteLog("Socket send error: " + IntToString(link_.failure().number));
  }
  undelivered_ += link_.lost();
}

std::string TcpTextLink::DescribeFailure() const {
  return link_.IsMute() ? "No answer" : link_.failure().text;
}

std::string TcpTextLink::receiver() const { return host_ + ':' + IntToString(port_); }

void TcpTextLink::Pump(Time /*now*/) {
  // Once it has been told to connect, the network thread looks after the connection.
  if (link_.state() == LinkState::kClosed) link_.Connect(host_, port_, login_);
}

OutputLink::State TcpTextLink::state() const {
  return link_.state() == LinkState::kConnected ? State::kConnected : State::kConnecting;
}

bool TcpTextLink::TakesBytes() const {
  // What the system holds for a receiver that has fallen asleep can't be redacted any more.
  const bool has_to_wait = holds_back_ && link_.IsMute();
  return !has_to_wait && link_.waiting() <= kEnough;
}

bool TcpTextLink::Send(std::string_view bytes) {
  return TakesBytes() && link_.Send(std::string(bytes));
}

}  // namespace quorvex
