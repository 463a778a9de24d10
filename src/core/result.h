#pragma once

#include <string>
#include <utility>

namespace quorvex {

/// Whether something worked and, if not, why: one sentence for the person at the screen. The
/// caller that can tell the user does so, once.
class [[nodiscard]] Result {
 public:
  static Result Ok() { return {}; }
  static Result Failure(std::string reason) {
    Result result;
    result.failed_ = true;
    result.reason_ = std::move(reason);
    return result;
  }

  explicit operator bool() const { return !failed_; }
  const std::string& reason() const { return reason_; }

 private:
  bool failed_ = false;
  std::string reason_;
};

}  // namespace quorvex
