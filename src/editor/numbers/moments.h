#pragma once

#include <ctime>

#include "document/model/doc_handle.h"

namespace quorvex {

/// The time at which the text at the position was written, on the day of the job. For a job that is
/// still being written it is the present time.
std::time_t GetMomentOfText(const CDocHandle& at);
/// As above for forms, which may be filled in later: the day is that of the job's notes or, without
/// any, today.
std::time_t GetMomentOfNotes(const CDocHandle& at);

}  // namespace quorvex
