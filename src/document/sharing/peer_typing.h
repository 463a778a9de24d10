#pragma once

#include <chrono>
#include <cstdint>
#include <map>
#include <optional>
#include <string>

#include "document/model/doc_handle.h"

namespace quorvex {

/// What the other members of a session are typing just now: `document.Get<PeerTyping>()`. Whoever
/// types in the same place doesn't go on with their words, and doesn't write his into them.
class PeerTyping {
 public:
  explicit PeerTyping(CEngDoc& /*document*/) {}

  /// A stretch that a member has typed in one go, from the first letter to the last.
  struct Run {
    CDocHandle first;
    CDocHandle last;
    std::chrono::steady_clock::time_point time;
    std::uint64_t first_revision;  ///< of the document that has the first letter
  };

  void OnTyped(const std::u16string& user, const CDocHandle& first, const CDocHandle& last);
  void OnOtherChange(const std::u16string& user) { by_user_.erase(user); }
  /// A member has begun this paragraph at the end, and is about to type in it.
  void OnBegun(const CDocHandle& at);

  bool empty() const { return by_user_.empty(); }
  /// The stretch that has this letter; null if nobody has typed it within the last seconds.
  const Run* Find(const CDocHandle& letter) const;
  /// Whether a member has begun this paragraph, and is at work in it.
  bool IsBeingTyped(const CParagraph& paragraph) const;

 private:
  std::map<std::u16string, Run> by_user_;
  std::optional<CDocHandle> begun_;
  const CParagraph* begun_paragraph_ = nullptr;  ///< a delete stroke may have taken it back since
  std::chrono::steady_clock::time_point begun_time_;
};

}  // namespace quorvex
