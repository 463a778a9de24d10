#include "session/shared/long_messages.h"

#include "core/net/json_value.h"
#include "core/text/strings.h"
#include "session/shared/session_message.h"

namespace quorvex {

using namespace session_word;

namespace {

constexpr char16_t kPart[] = u"part";
constexpr char16_t kPartsToCome[] = u"left";

constexpr std::size_t kLargestRequest = 60'000;  // the server adds to it, and readers take 65,536
constexpr std::size_t kUnitsInPart = 16'000;     // UTF-16 units, of up to three bytes each
constexpr std::size_t kMostSenders = 16;
constexpr int kMostValues = 100;

}  // namespace

std::vector<std::string> BuildSessionCommands(const std::u16string& session,
                                              std::u16string_view command,
                                              const SessionMessage& message) {
  std::vector<std::string> requests{BuildSessionCommand(session, command, &message)};
  if (requests.front().size() <= kLargestRequest) return requests;

  requests.clear();
  const auto text = JsonValue(JsonValue::Object(message.begin(), message.end())).Stringify();
  for (std::size_t start = 0; start < text.size(); start += kUnitsInPart) {
    SessionMessage part = {{kType, kPart},
                           {kPosition, IntToWideText(start)},
                           {kPartsToCome, IntToWideText((text.size() - start - 1) / kUnitsInPart)},
                           {kNewData, text.substr(start, kUnitsInPart)}};
    if (command == kSend) part[kUser] = TextIn(message, kUser);
    requests.push_back(BuildSessionCommand(session, command, &part));
  }
  return requests;
}

bool LongMessages::IsPart(const SessionMessage& message) { return TextIn(message, kType) == kPart; }

std::optional<SessionMessage> LongMessages::Add(const SessionMessage& part, std::size_t most) {
  const std::u16string& sender = TextIn(part, kUser);
  const int start = NumberIn(part, kPosition);
  if (begun_.size() >= kMostSenders && !begun_.contains(sender)) begun_.clear();
  std::u16string& text = begun_[sender];
  if (start == 0) text.clear();
  const std::u16string& more = TextIn(part, kNewData);
  const bool follows = start == std::ssize(text) && text.size() + more.size() <= most;
  if (follows) text += more;
  if (follows && NumberIn(part, kPartsToCome) > 0) return {};

  const auto whole = follows ? ParseJson(text, kMostValues) : nullptr;
  begun_.erase(sender);
  if (!whole) return {};
  SessionMessage message;
  for (const auto& [key, value] : whole->AsObject()) message[key] = value.AsString();
  message[kUser] = sender;  // the server's word counts, not an id that the sender has packed in
  return message;
}

}  // namespace quorvex
