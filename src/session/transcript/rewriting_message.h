#pragma once

#include "document/sharing/live_rewriting.h"
#include "session/shared/session_message.h"

namespace quorvex {

/// A guest's `LiveRewriting` as it travels.
SessionMessage WriteRewriting(const LiveRewriting& words);
/// Without entries when the message makes no sense, or would have the host do something else than
/// write.
LiveRewriting ReadRewriting(const SessionMessage& message);

}  // namespace quorvex
