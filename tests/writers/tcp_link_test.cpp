#include "writers/links/tcp_link.h"

#include <gtest/gtest.h>

#include "writers/links/tcp_connection.h"
#include "writers/links/tcp_listener.h"
#include "writers/pump.h"

namespace quorvex {
namespace {

/// If a receiver is switched off, the sender has to know which text can't have arrived.
TEST(TcpLink, KnowsWhatThePeerHasNotGot) {
  const std::string text(16 << 20, 'x');  // more than the network buffers
  for (const bool reads : {true, false}) {
    SCOPED_TRACE(reads);
    std::shared_ptr<TcpConnection> deaf;
    std::size_t got = 0;
    TcpLink reader({.received = [&](const std::string& bytes) { got += bytes.size(); }});
    TcpListener listener;
    ASSERT_TRUE(listener.Listen("", 0, [&](std::shared_ptr<TcpConnection> caller) {
      reads ? reader.Take(std::move(caller)) : deaf.swap(caller);
    }));

    std::size_t lacking = 1;
    bool ended = false;
    TcpLink sender({.disconnected = [&] {
      if (!ended) lacking = sender.lost();
      ended = true;
    }});
    sender.Connect("127.0.0.1", listener.port(), "login\r");
    ASSERT_TRUE(PumpUntil([&] { return sender.state() == LinkState::kConnected; }));
    ASSERT_TRUE(sender.Send(text));
    PumpUntil([&] { return reads ? got == text.size() + 6 : deaf != nullptr; });
    PumpFor(std::chrono::milliseconds(50));
    reader.Close();
    deaf = nullptr;
    ASSERT_TRUE(PumpUntil([&] { return ended; }));
    if (reads) {
      EXPECT_EQ(lacking, 0u);
    } else {
      EXPECT_GT(lacking, text.size() / 4);
      EXPECT_LT(lacking, text.size());
    }
  }
}

TEST(TcpLink, BringsItsLastWordsToAPeerThatIsStillTalking) {
  const std::string text(4 << 20, 'x');
  std::size_t got = 0;
  TcpLink peer({.received = [&](const std::string& bytes) { got += bytes.size(); }});
  TcpListener listener;
  ASSERT_TRUE(listener.Listen("", 0, [&](auto caller) { peer.Take(std::move(caller)); }));
  TcpLink link;
  link.Connect("127.0.0.1", listener.port());
  const auto connected = [&] {
    return link.state() == LinkState::kConnected && peer.state() == LinkState::kConnected;
  };
  ASSERT_TRUE(PumpUntil(connected));
  peer.Send(text);
  link.Send(text);
  link.Close();
  PumpUntil([&] { return peer.state() == LinkState::kClosed; });
  EXPECT_EQ(got, text.size());
}

TEST(TcpListener, SaysWhyAPortCantBeOpened) {
  TcpListener first, second;
  ASSERT_TRUE(first.Listen("", 0, {}));
  EXPECT_FALSE(second.Listen("", first.port(), {}));
  EXPECT_FALSE(second.Listen("", -1, {}));
  EXPECT_FALSE(second.Listen("no address", 0, {}));
  EXPECT_EQ(second.port(), 0);
}

}  // namespace
}  // namespace quorvex
