#include "document/files/quiet_moment.h"

#include <utility>

namespace quorvex {
namespace {

constexpr std::chrono::minutes kLongRest(1);
constexpr std::chrono::seconds kShortRest(5);

}  // namespace

bool QuietMoment::HasCome(std::uint64_t revision, bool user_is_elsewhere, Steady now) {
  if (std::exchange(revision_, revision) != revision) changed_ = now;
  const bool was_elsewhere = std::exchange(user_is_elsewhere_, user_is_elsewhere);
  if (user_is_elsewhere && !was_elsewhere) saved_at_ = now - kLongRest;
  if (revision == saved_revision_) return false;
  if (!user_is_elsewhere) return now - changed_ >= kLongRest;
  return now - changed_ >= kShortRest || now - saved_at_ >= kLongRest;
}

void QuietMoment::Pass(std::uint64_t revision, Steady now) {
  saved_revision_ = revision;
  saved_at_ = now;
}

}  // namespace quorvex
