// A session server for trials, on this computer's own address:
//
//   session_server CERTIFICATE.pem [PORT]
//
// The certificate is made for "localhost" unless it is there, with its key beside it. The program's
// profile needs "Server=localhost:PORT" and "Certificate=" that file in [User Info]. The server
// prints its port, and takes these lines:
//
//   drop PERCENT       loses so many of the messages between users
//   delay MILLISECONDS holds every reply back
//   cut                breaks all connections
//   stall 1, stall 0   stops reading, and goes on
//   abandon            ends the sessions whose host is away
//   say TEXT           to all guests, such as HOST_LAGGING
//   announce ADDRESS   as a server on the local network does
//   view SESSION PASSWORD OFFSET FILE    joins, and writes the stream from that offset on

#include <fstream>
#include <iostream>
#include <random>
#include <sstream>

#include "core/text/base64.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "session/peer/hub_server.h"

namespace quorvex {
namespace {

constexpr int kDiscoveryPort = 4520;

void View(SessionHub& hub, std::istream& words) {
  std::string session, password, path;
  int offset = 0;
  words >> session >> password >> offset >> path;
  const auto file = std::make_shared<std::ofstream>(path, std::ios::binary);
  const int viewer = hub.Connect([file, offset](const std::string& text) {
    const auto reply = ParseJson(text);
    const JsonValue& data = (*reply)[u"data"];
    const int position = WStringToInt(data[u"streampos"].AsString());
    if (data[u"stream"].IsNull() || position < offset) return;
    file->seekp(position - offset);
    *file << DecodeBase64(WideToUtf8(data[u"stream"].AsString())) << std::flush;
  });
  const std::string begin = R"({"sessionid":")" + session + R"(","func":)";
  hub.Receive(viewer, begin + R"("session_open","data":{"sessionflags":"2","username":"Viewer",)" +
                          R"("password":")" + password + "\"}}");
  hub.Receive(viewer, begin + R"("session_cmd","cmd":"send","data":{"msgtype":"getcache",)" +
                          R"("licenseid":"SESSION_OWNER","cachepos":")" + IntToString(offset) +
                          "\"}}");
}

void Obey(HubServer& server, const std::string& line) {
  std::istringstream words(line);
  std::string order;
  words >> order;
  const std::string rest = TrimBlanks(line.substr(order.size()));
  const int number = StringToInt(rest);
  if (order == "cut") return server.Cut();
  if (order == "stall") return server.Stall(number != 0);
  if (order == "delay") return server.Delay(std::chrono::milliseconds(number));
  if (order == "announce") return AnnounceServer(rest, kDiscoveryPort);
  server.WithHub([&](SessionHub& hub) {
    if (order == "abandon") hub.GiveUpOnHosts();
    if (order == "say") hub.Announce(Utf8ToWide(rest));
    if (order == "view") View(hub, words);
    if (order == "drop") {
      hub.loses = [number, random = std::minstd_rand()]() mutable {
        return static_cast<int>(random() % 100) < number;
      };
    }
  });
}

}  // namespace
}  // namespace quorvex

int main(int argc, char** argv) {
  using namespace quorvex;
  if (argc < 2) {
    std::cerr << "usage: session_server CERTIFICATE.pem [PORT]\n";
    return 2;
  }
  std::filesystem::path certificate = argv[1];
  if (!exists(certificate))
    certificate = MakeCertificate(certificate.replace_extension(), "localhost");
  HubServer server(certificate, argc > 2 ? StringToInt(argv[2]) : 0);
  std::cout << server.port() << std::endl;
  for (std::string line; std::getline(std::cin, line);) Obey(server, line);
}
