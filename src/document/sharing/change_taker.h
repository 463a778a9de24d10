#pragma once

namespace quorvex {

/// Which side's form is kept of what both have changed.
enum class Precedence { kOwn, kTheirs };

/// Changes values as a peer has changed them since both sides had `base`.
struct ChangeTaker {
  Precedence precedence;

  /// False if this side has given the value another form meanwhile, which stays.
  template <typename Value>
  bool operator()(const Value& base, const Value& theirs, Value& own) const {
    if (theirs == base || theirs == own) return true;
    if (own != base && precedence == Precedence::kOwn) return false;
    own = theirs;
    return true;
  }
};

}  // namespace quorvex
