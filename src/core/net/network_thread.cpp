#include "core/net/network_thread.h"

#include <boost/asio/steady_timer.hpp>
#include <exception>
#include <memory>
#include <string>

#include "core/log.h"

namespace quorvex {

NetworkThread& NetworkThread::Get() {
  Post::Get();  // constructed before the thread, so destroyed after it
  static NetworkThread thread;
  return thread;
}

NetworkThread::NetworkThread()
    : context_(*new boost::asio::io_context), keep_running_(context_.get_executor()) {
  thread_ = std::thread([this] {
    while (!context_.stopped()) {
      try {
        context_.run();
      } catch (const std::exception& e) {
        WriteLog(std::string("Network handler failed: ") + e.what());
      }
    }
  });
}

NetworkThread::~NetworkThread() {
  context_.stop();
  thread_.join();
}

void PostAfter(std::chrono::milliseconds wait, Post::Task task) {
  auto timer = std::make_shared<boost::asio::steady_timer>(NetworkThread::Get().context(), wait);
  timer->async_wait([timer, task = std::move(task)](boost::system::error_code error) mutable {
    if (!error) Post::Get().Send(std::move(task));
  });
}

}  // namespace quorvex
