#pragma once

#include <functional>
#include <memory>

#include "writers/links/host_link.h"

namespace quorvex {

/// Opens a networked session for a writer that listens to one; null without a connection to the
/// server. Sessions belong to a folder above this one, which sets this at start-up.
using SessionLinkMaker = std::function<std::unique_ptr<HostLink>()>;
void SetSessionLink(SessionLinkMaker maker);
std::unique_ptr<HostLink> OpenSessionLink();

}  // namespace quorvex
