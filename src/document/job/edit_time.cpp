#include "document/job/edit_time.h"

#include <chrono>

#include "core/time/clock.h"
#include "document/files/saving.h"

namespace quorvex {
namespace {

struct EditTime {
  explicit EditTime(CEngDoc&) : counted_up_to(Clock::Get().Steady()) {}
  std::chrono::steady_clock::time_point counted_up_to;
};

}  // namespace

void StartEditTime(CEngDoc& document) {
  document.Get<EditTime>().counted_up_to = Clock::Get().Steady();
}

int UpdateTimeEdited(CEngDoc& document) {
  EditTime& time = document.Get<EditTime>();
  const auto seconds =
      std::chrono::floor<std::chrono::seconds>(Clock::Get().Steady() - time.counted_up_to);
  time.counted_up_to += seconds;
  const QuietChange quiet(document);
  const int edited =
      document.GetInfoInt(DocInfoKey::kTimeEdited) + static_cast<int>(seconds.count());
  document.SetInfoInt(DocInfoKey::kTimeEdited, edited);
  return edited;
}

}  // namespace quorvex
