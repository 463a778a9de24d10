#include "core/net/tcp_watch.h"

#include <utility>

#include <linux/sockios.h>
#include <linux/tcp.h>
#include <netinet/in.h>
#include <sys/ioctl.h>
#include <sys/socket.h>

namespace quorvex {

void WatchOverConnection(int socket, std::chrono::milliseconds limit) {
  const auto set = [socket](int level, int option, int value) {
    setsockopt(socket, level, option, &value, sizeof value);
  };
  set(IPPROTO_TCP, TCP_NODELAY, 1);
  set(SOL_SOCKET, SO_KEEPALIVE, 1);
  set(IPPROTO_TCP, TCP_KEEPIDLE, 1);
  set(IPPROTO_TCP, TCP_KEEPINTVL, 1);
  set(IPPROTO_TCP, TCP_USER_TIMEOUT, static_cast<int>(limit.count()));
}

bool TcpWatch::IsMute(int socket, std::chrono::milliseconds patience) {
  tcp_info info{};
  socklen_t size = sizeof info;
  int on_the_way = 0;
  if (getsockopt(socket, IPPROTO_TCP, TCP_INFO, &info, &size) != 0) return false;
  ioctl(socket, SIOCOUTQ, &on_the_way);
  const bool was_waiting = std::exchange(on_the_way_, on_the_way) > 0;
  const bool is_stuck = std::exchange(confirmed_, info.tcpi_bytes_acked) == info.tcpi_bytes_acked;
  const bool is_unanswered = info.tcpi_probes > 0 && info.tcpi_last_ack_recv >= patience.count();
  return (was_waiting && is_stuck) || is_unanswered;
}

}  // namespace quorvex
