#include "writers/links/known_peers.h"

#include <map>
#include <utility>

#include "core/post.h"
#include "core/prompts.h"

namespace quorvex {
namespace {

bool IsThisComputer(const std::string& address) {
  return address.starts_with("127.") || address == "::1" || address.starts_with("::ffff:127.");
}

}  // namespace

struct PeerCheck::Answers {
  std::map<std::string, bool> by_address;
  bool asking = false;
};

PeerCheck::PeerCheck(KnownPeers known)
    : known_(std::move(known)), answers_(std::make_shared<Answers>()) {}

bool PeerCheck::IsWelcome(const std::string& address) {
  if (IsThisComputer(address) || (known_.contains && known_.contains(address))) return true;
  const auto answer = answers_->by_address.find(address);
  if (answer != answers_->by_address.end()) return answer->second;
  // The next stranger can call again: nobody shall fill the screen with questions.
  if (std::exchange(answers_->asking, true)) return false;
  Post::Get().Send([answers = answers_, add = known_.add, address] {
    if (answers.use_count() == 1) return;  // nobody listens any more
    const int choice = Prompts::Get().ShowText(
        "The computer " + address +
            " wants to send strokes, dictionary entries and audio to this one. Do you know it and "
            "want to receive them?",
        Buttons::kYesNoSafe);
    answers->asking = false;
    answers->by_address[address] = choice == Answer::kYes;
    if (choice == Answer::kYes && add) add(address);
  });
  return false;
}

}  // namespace quorvex
