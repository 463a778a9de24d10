#include "session/net/requests.h"

#include <algorithm>
#include <climits>

#include "core/log.h"
#include "core/net/json_value.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"

namespace quorvex {

namespace {

JsonValue::Object ToJson(const SessionMessage& message) {
  return JsonValue::Object(message.begin(), message.end());
}

std::u16string ToText(const JsonValue& value) {
  if (value.kind() != JsonValue::kNumber) return value.AsString();
  return IntToWideText(static_cast<int>(std::clamp<double>(value.AsNumber(), INT_MIN, INT_MAX)));
}

}  // namespace

std::string BuildRequest(std::u16string_view name, const SessionMessage& parameters,
                         const SessionMessage* data) {
  JsonValue::Object request = ToJson(parameters);
  request.emplace(u"func", std::u16string(name));
  if (data) request[u"data"] = ToJson(*data);
  return WideToUtf8(JsonValue(std::move(request)).Stringify());
}

std::string BuildSessionCommand(const std::u16string& session, std::u16string_view command,
                                const SessionMessage* data) {
  return BuildRequest(u"session_cmd", {{u"sessionid", session}, {u"cmd", std::u16string(command)}},
                      data);
}

std::optional<ServiceReply> ParseReply(std::string_view text) {
  const std::unique_ptr<JsonValue> parsed = ParseJson(text);
  if (!parsed) {
    WriteLog("Failed to parse response from server in parseReply");
    return {};
  }
  const JsonValue& json = *parsed;
  if (json[u"func"].IsNull() || json[u"status"].kind() != JsonValue::kNumber) return {};
  ServiceReply reply{.request = json[u"func"].AsString(),
                     .ok = json[u"status"].AsNumber() == 0,
                     .error = json[u"err"].AsString(),
                     .session = json[u"sessionid"].AsString(),
                     .command = json[u"cmd"].AsString(),
                     .data = {}};
  for (const auto& [key, value] : json[u"data"].AsObject()) reply.data[key] = ToText(value);
  return reply;
}

}  // namespace quorvex
