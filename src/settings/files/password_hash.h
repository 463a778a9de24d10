#pragma once

#include <string>
#include <string_view>

namespace quorvex {

/// A password of which only a salted hash is kept.
class PasswordHash {
 public:
  /// Takes the stored form. Files of earlier versions hold the password itself, which becomes a
  /// hash at once.
  static PasswordHash FromStored(std::string_view stored);
  const std::string& ToStored() const { return stored_; }

  void Set(std::string_view password);
  bool Matches(std::string_view password) const;
  bool IsEmpty() const { return stored_.empty(); }

 private:
  std::string stored_;
};

}  // namespace quorvex
