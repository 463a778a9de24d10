#include "writers/links/known_peers.h"

#include "core/post.h"
#include "core/prompts.h"

namespace quorvex {
namespace {

bool IsThisComputer(const std::string& address) {
  return address.starts_with("127.") || address == "::1" || address.starts_with("::ffff:127.");
}

}  // namespace

PeerCheck::PeerCheck(KnownPeers known)
    : known_(std::move(known)), answers_(std::make_shared<std::map<std::string, bool>>()) {}

bool PeerCheck::IsWelcome(const std::string& address) {
  if (IsThisComputer(address) || (known_.contains && known_.contains(address))) return true;
  const auto [answer, is_new] = answers_->try_emplace(address, false);
  if (!is_new) return answer->second;
  Post::Get().Send([answers = answers_, add = known_.add, address] {
    if (answers.use_count() == 1) return;  // nobody listens any more
    const int choice = Prompts::Get().ShowText(
        "The computer " + address +
            " wants to send strokes, dictionary entries and audio to this one. Do you know it and "
            "want to receive them?",
        Buttons::kYesNoSafe);
    if (choice != Answer::kYes) return;
    (*answers)[address] = true;
    if (add) add(address);
  });
  return false;
}

}  // namespace quorvex
