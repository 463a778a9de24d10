#include "core/net/tcp_watch.h"

#include <boost/asio.hpp>
#include <thread>

#include <gtest/gtest.h>
#include <linux/filter.h>

namespace quorvex {
namespace {

using namespace std::chrono_literals;
using boost::asio::ip::tcp;

TEST(TcpWatch, TellsAMutePeerFromASlowOrIdleOne) {
  boost::asio::io_context io;
  tcp::acceptor acceptor(io, {boost::asio::ip::address_v4::loopback(), 0});
  // A slow peer's computer tells of small progress only when its buffer is small.
  acceptor.set_option(boost::asio::socket_base::receive_buffer_size(8192));
  struct Case {
    const char* peer;
    bool is_sent_text;
    bool reads;
    bool is_unplugged;
    bool is_mute;
    tcp::socket near, far;
    TcpWatch watch;
  } cases[] = {
      {"idle", false, true, false, false, tcp::socket(io), tcp::socket(io), {}},
      {"slow", true, true, false, false, tcp::socket(io), tcp::socket(io), {}},
      {"hanging", true, false, false, true, tcp::socket(io), tcp::socket(io), {}},
      {"unplugged while idle", false, true, true, true, tcp::socket(io), tcp::socket(io), {}},
  };
  sock_filter drop_all = BPF_STMT(BPF_RET | BPF_K, 0);
  const sock_fprog filter = {1, &drop_all};
  for (Case& c : cases) {
    c.near.connect(acceptor.local_endpoint());
    acceptor.accept(c.far);
    c.near.non_blocking(true);
    c.far.non_blocking(true);
    WatchOverConnection(c.near.native_handle(), 20s);
    if (!c.is_unplugged) continue;
    setsockopt(c.far.native_handle(), SOL_SOCKET, SO_ATTACH_FILTER, &filter, sizeof filter);
  }
  constexpr int kLooks = 8;
  constexpr int kLooksForDoubt = 4;
  for (int look = 0; look < kLooks; ++look) {
    for (auto time = 0ms; time < TcpWatch::kInterval; time += 10ms) {
      std::this_thread::sleep_for(10ms);
      std::array<char, 4000> bytes{};
      boost::system::error_code would_wait;
      for (Case& c : cases) {
        if (c.is_sent_text) c.near.write_some(boost::asio::buffer(bytes), would_wait);
        if (c.reads) c.far.read_some(boost::asio::buffer(bytes, 1000), would_wait);
      }
    }
    for (Case& c : cases) {
      const bool is_mute = c.watch.IsMute(c.near.native_handle());
      if (look < kLooksForDoubt && c.is_mute) continue;
      EXPECT_EQ(is_mute, c.is_mute) << c.peer;
    }
  }
}

}  // namespace
}  // namespace quorvex
