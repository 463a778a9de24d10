#include "session/peer/simulated_network.h"

#include <algorithm>
#include <stdexcept>

#include "core/post.h"
#include "core/text/code_page.h"
#include "session/net/net_string.h"

namespace quorvex {

using namespace std::chrono_literals;

SharedSession& Station::Share(CEngDoc& document, const std::u16string& password) {
  SharedSession& session = document.companions().Add<SharedSession>(service);
  session.SetName(u"job");
  session.SetPassword(password);
  session.Create(&document);
  return session;
}

SharedSession& Station::Join(CEngDoc& document, const std::u16string& password) {
  SharedSession& session = document.companions().Add<SharedSession>(service);
  session.SetPassword(password);
  session.Join(u"job", &document, true);
  return session;
}

void Station::ShowServerMessage(const std::u16string& text, const std::u16string& from, Color) {
  lines.push_back(WideToUtf8(from.empty() ? text : from + u": " + text));
}

void Station::ShowNotice(int id, const std::u16string& extra) {
  notices.emplace_back(id, WideToUtf8(extra));
}

Station& SimulatedNetwork::Add(const CUserSet& user) {
  Station& station = lines_.emplace_back(user).station;
  Run(longest_delay * 2 + 30ms);
  return station;
}

SimulatedNetwork::Line& SimulatedNetwork::LineOf(const Station& station) {
  return *std::ranges::find(lines_, &station, [](const Line& line) { return &line.station; });
}

void SimulatedNetwork::Put(Wire& wire, std::string text) {
  if (text.size() > kMostBytesRead) throw std::length_error("no frame holds this");
  const auto delay = std::chrono::milliseconds(random_() % (longest_delay.count() + 1));
  wire.emplace_back(clock_.Steady() + delay, std::move(text));
}

void SimulatedNetwork::Carry(Line& line) {
  const Time now = clock_.Steady();
  ServiceChannel& channel = line.station.service->connection().channel();
  if (line.client == 0 && now >= line.back) {
    line.client = hub.Connect([this, &line](const std::string& reply) { Put(line.down, reply); });
    channel.connected = true;
    Put(line.up, BuildRequest(u"connection_start"));
  }
  for (std::string request; channel.requests.Pop(request);) {
    if (line.client != 0) Put(line.up, request);
  }
  for (; !line.up.empty() && line.up.front().first <= now; line.up.pop_front()) {
    hub.Receive(line.client, line.up.front().second);
  }
  while (!line.down.empty() && line.down.front().first <= now &&
         channel.replies.Push(std::move(line.down.front().second))) {
    line.down.pop_front();
  }
}

void SimulatedNetwork::Run(std::chrono::milliseconds time) {
  for (; time > 0ms; time -= 10ms) {
    clock_.Advance(10ms);
    for (Line& line : lines_) {
      Carry(line);
      line.station.service->Pump();
    }
    Post::Get().Run();
  }
}

void SimulatedNetwork::Cut(const Station& station) {
  Line& line = LineOf(station);
  hub.Drop(std::exchange(line.client, 0));
  line.station.service->connection().channel().connected = false;
  line.up.clear();
  line.down = {{clock_.Steady(), std::string(kLocalFailureReply)}};
  line.back = clock_.Steady() + 2s;
}

void SimulatedNetwork::RestartServer() {
  for (const Line& line : lines_) Cut(line.station);
  hub.GiveUpOnHosts();
}

void SimulatedNetwork::Tell(const Station& station, const std::string& reply) {
  Put(LineOf(station).down, reply);
}

}  // namespace quorvex
