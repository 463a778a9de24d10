#pragma once

#include <boost/asio/executor_work_guard.hpp>
#include <boost/asio/io_context.hpp>
#include <chrono>
#include <thread>

#include "core/post.h"

namespace quorvex {

/// The one thread that serves all network links. Handlers run on it and must not wait; what they
/// find out goes to the engine through `Post`.
class NetworkThread {
 public:
  /// The first call starts the thread.
  static NetworkThread& Get();

  boost::asio::io_context& context() { return context_; }

 private:
  NetworkThread();
  ~NetworkThread();

  boost::asio::io_context& context_;  ///< never freed: links may outlive the thread
  boost::asio::executor_work_guard<boost::asio::io_context::executor_type> keep_running_;
  std::thread thread_;
};

/// Runs a task on the engine's thread after a while. Objects that the task refers to may be gone by
/// then.
void PostAfter(std::chrono::milliseconds wait, Post::Task task);

}  // namespace quorvex
