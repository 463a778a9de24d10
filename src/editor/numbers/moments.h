#pragma once

#include <ctime>

#include "document/model/doc_handle.h"

namespace quorvex {

/// When the text at the position was written, on the day of the job; now, while that goes on.
std::time_t GetMomentOfText(const CDocHandle& at);
/// The same for forms, which may be filled in later: the day is that of the job's notes, or today.
std::time_t GetMomentOfNotes(const CDocHandle& at);

}  // namespace quorvex
