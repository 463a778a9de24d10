#include "writers/session_link.h"

namespace quorvex {
namespace {

SessionLinkMaker& Maker() {
  static SessionLinkMaker maker;
  return maker;
}

}  // namespace

void SetSessionLink(SessionLinkMaker maker) { Maker() = std::move(maker); }

std::unique_ptr<HostLink> OpenSessionLink() { return Maker() ? Maker()() : nullptr; }

}  // namespace quorvex
