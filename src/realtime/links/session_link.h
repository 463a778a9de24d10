#pragma once

#include <memory>

#include "realtime/links/output_link.h"
#include "realtime/output_host.h"

namespace quorvex {

class CDocHandle;

/// The link to a networked session named after the transcript and the day. None when sessions can't
/// be reached, which the user has been told.
std::unique_ptr<OutputLink> MakeSessionLink(const OutputSettings& settings,
                                            const CDocHandle* position, const OutputHost& host);

}  // namespace quorvex
