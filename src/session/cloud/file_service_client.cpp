#include "session/cloud/file_service_client.h"

#include <future>
#include <set>
#include <thread>

#include "command_ids.h"
#include "core/log.h"
#include "core/net/json_value.h"
#include "core/resources.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/text/surrogates.h"
#include "settings/cloud_login.h"
#include "settings/user_set.h"
#include "string_ids/cloud.h"
#include "string_ids/core.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;

constexpr std::u16string_view kList = u"listfiles";
constexpr std::u16string_view kSave = u"savefile";
constexpr std::u16string_view kLoad = u"loadfile";
constexpr std::u16string_view kRename = u"renamefile";
constexpr std::u16string_view kDelete = u"deletefile";
constexpr std::string_view kLoginRefused = "NOT_FOUND";

constexpr int kEndOfStream = -1;
constexpr std::size_t kChunkLength = 65536;
/// Longer than any transcript: a server that never ends a file must not fill the memory.
constexpr std::size_t kLongestFile = 32 << 20;
constexpr int kAttempts = 4;
constexpr std::size_t kLoggedOfReply = 200;
constexpr auto kTimeLimit = 60s;
constexpr auto kLookEvery = 10ms;

const GeneralSettings& Settings() { return GetUserSet().settings.general; }

std::string RequestBody(std::u16string_view function, const std::u16string& name, int position,
                        std::u16string_view text) {
  JsonValue::Object request{{u"func", std::u16string(function)},
                            {u"licenseid", u""},
                            {u"email", StdStringToWString(Settings().trellis_email)},
                            {u"password", StdStringToWString(Settings().trellis_password)},
                            {u"machineid", u"0"}};
  if (!name.empty()) {
    request[u"sessionid"] = name;
    request[u"streampos"] = IntToWideText(position);
    request[u"stream"] = std::u16string(text);
  }
  return WideToUtf8(JsonValue(std::move(request)).Stringify());
}

HttpRequest RequestTo(std::string address, std::string body) {
  while (address.ends_with('/')) address.pop_back();
  HttpRequest request;
  request.url = NarrowToUtf8(address) + "/trellislink";
  request.body = std::move(body);
  request.content_type = "text/plain";
  request.headers = {"Accept: */*"};
  request.time_limit = kTimeLimit;
  request.follows_redirects = !ToLowerCase(address).starts_with("https:");
  request.uses_proxy = false;
  return request;
}

bool StandsAt(const JsonValue& reply, std::int64_t position) {
  const std::u16string& said = reply[u"streampos"].AsString();
  return !said.empty() && WideTextToInt64(said) == position;
}

/// The piece of text to send next. It never ends inside a character: half of one has no UTF-8.
std::u16string_view ChunkAt(std::u16string_view text, std::size_t position) {
  std::u16string_view chunk = text.substr(position, kChunkLength);
  if (chunk.size() == kChunkLength && IsHighSurrogate(chunk.back())) chunk.remove_suffix(1);
  return chunk;
}

}  // namespace

/// Keeps the client busy as long as it lives, however the transfer ends.
class FileServiceClient::Transfer {
 public:
  Transfer(FileServiceClient& client, std::u16string name) : client_(client) {
    client_.transfer_name_ = std::move(name);
    client_.position_ = 0;
    client_.last_error_.clear();
  }
  ~Transfer() {
    client_.progress_.reset();
    client_.transfer_name_.clear();
  }
  Transfer(const Transfer&) = delete;
  Transfer& operator=(const Transfer&) = delete;

 private:
  FileServiceClient& client_;
};

// --- What callers ask for

bool FileServiceClient::ListFiles() { return Ask(kList, {}, 0, {}); }

bool FileServiceClient::RenameFile(const std::u16string& name, const std::u16string& new_name) {
  return Ask(kRename, name, 0, new_name);
}

bool FileServiceClient::DeleteFile(const std::u16string& name) {
  return Ask(kDelete, name, kEndOfStream, {});
}

bool FileServiceClient::Ask(std::u16string_view function, const std::u16string& name, int position,
                            std::u16string_view text) {
  if (IsBusy()) return false;
  const Transfer transfer(*this, std::u16string(function));
  progress_ = StartProgress(str::kCloudStorage, str::kCloudWaiting);
  const auto reply = Call(function, name, position, text);
  if (!reply) return false;
  const JsonValue& list = (*reply)[u"sessionlist"];
  if (function == kList && !list.IsNull()) {
    std::set<std::u16string> names;
    for (const JsonValue& listed : list.AsArray()) names.insert(listed.AsString());
    file_names_.assign(names.begin(), names.end());
  }
  return true;
}

bool FileServiceClient::LoadFile(const std::u16string& name) {
  if (IsBusy() || name.empty()) return false;
  const Transfer transfer(*this, name);
  data_.clear();
  if (!HasLogin()) return false;
  progress_ = StartProgress(cmd::kImportFile, str::kImporting);
  if (LoadChunks()) return true;
  data_.clear();
  return false;
}

bool FileServiceClient::SaveFile(const std::u16string& name, const std::u16string& text) {
  if (IsBusy() || name.empty()) return false;
  {
    const Transfer transfer(*this, name);
    if (!HasLogin()) return false;
    progress_ = StartProgress(cmd::kExportFile, str::kExporting);
    progress_->SetRange(0, std::ssize(text));
    if (SaveChunks(text)) return true;
  }
  ShowLastError();
  return false;
}

void FileServiceClient::ShowLastError() const {
  if (last_error_ == kLoginRefused) {
    ShowAlert(str::kCloudLoginRefused);
  } else if (!last_error_.empty()) {
    ShowAlert(str::kCloudError, Buttons::kOk, last_error_);
  }
}

bool FileServiceClient::HasLogin() {
  return EnsureCloudStorageLogin(Settings(),
                                 [this] { return links_.edit_login && links_.edit_login(); });
}

// --- Chunks

bool FileServiceClient::LoadChunks() {
  for (;;) {
    const auto reply = Call(kLoad, transfer_name_, position_, {});
    if (!reply) return false;
    const std::u16string& chunk = (*reply)[u"stream"].AsString();
    if (data_.size() + chunk.size() > kLongestFile) return Fail("file too long");
    data_ += chunk;
    if (!StandsAt(*reply, std::ssize(data_))) return Fail("load failed");
    if (chunk.empty()) return true;
    position_ = static_cast<int>(data_.size());
  }
}

bool FileServiceClient::SaveChunks(std::u16string_view text) {
  for (;;) {
    const std::u16string_view chunk = ChunkAt(text, static_cast<std::size_t>(position_));
    const int start = chunk.empty() ? kEndOfStream : position_;
    const int next = start + static_cast<int>(chunk.size());
    const auto reply = Call(kSave, transfer_name_, start, chunk);
    if (!reply) return false;
    if (!StandsAt(*reply, next)) return Fail("save failed");
    if (chunk.empty()) return true;
    position_ = next;
  }
}

// --- One request

std::unique_ptr<JsonValue> FileServiceClient::Call(std::u16string_view function,
                                                   const std::u16string& name, int position,
                                                   std::u16string_view text) {
  const std::optional<std::string> body = Post(RequestBody(function, name, position, text));
  return body ? ParseResponse(*body, function) : nullptr;
}

std::unique_ptr<JsonValue> FileServiceClient::ParseResponse(std::string_view body,
                                                            std::u16string_view function) {
  const auto fail = [this](std::string error) {
    Fail(std::move(error));
    return nullptr;
  };
  std::unique_ptr<JsonValue> reply = ParseJson(body);
  if (!reply) return fail("Failed to parse response");
  const JsonValue& answered = (*reply)[u"func"];
  const JsonValue& status = (*reply)[u"status"];
  if (answered.IsNull() || status.kind() != JsonValue::kNumber) {
    return fail("function/status missing");
  }
  if (status.AsNumber() != 0) {
    const std::string error = WStringToStdString((*reply)[u"err"].AsString());
    return fail(error.empty() ? "status " + WStringToStdString(status.Stringify()) : error);
  }
  if (answered.AsString() != function) {
    return fail("unknown function: " + WStringToStdString(answered.AsString()));
  }
  return reply;
}

std::optional<std::string> FileServiceClient::Post(std::string body) {
  const std::string address = TrimBlanks(Settings().trellis_url);
  if (address.empty()) {
    Fail(LoadResString(str::kCloudHasNoAddress));
    return std::nullopt;
  }
  const HttpRequest request = RequestTo(address, std::move(body));
  std::chrono::milliseconds wait = links_.first_wait;
  for (int attempt = 1;; ++attempt, wait *= 2) {
    std::optional<HttpReply> reply = Await(request);
    if (!reply) break;
    if (reply->Ok()) return std::move(reply->body);
    if (reply->status != 0) {
      Report(TrimBlanks(IntToString(reply->status) + " " + reply->status_text), reply->body);
      return std::nullopt;
    }
    Report(reply->error, {});
    if (attempt == kAttempts) return std::nullopt;
    if (!Pause(wait)) break;
  }
  last_error_.clear();  // cancelled
  return std::nullopt;
}

/// Sends a request and waits for the reply. Nothing when the user cancels; the thread that sends it
/// then ends by itself.
std::optional<HttpReply> FileServiceClient::Await(const HttpRequest& request) {
  if (!progress_->Advance(position_)) return std::nullopt;
  std::packaged_task<HttpReply()> send([request] { return SendHttp(request); });
  std::future<HttpReply> reply = send.get_future();
  std::thread(std::move(send)).detach();
  while (reply.wait_for(kLookEvery) != std::future_status::ready) {
    if (!progress_->Advance(position_)) return std::nullopt;
  }
  return reply.get();
}

bool FileServiceClient::Pause(std::chrono::milliseconds time) {
  const auto end = std::chrono::steady_clock::now() + time;
  while (std::chrono::steady_clock::now() < end) {
    if (!progress_->Advance(position_)) return false;
    std::this_thread::sleep_for(kLookEvery);
  }
  return true;
}

void FileServiceClient::Report(const std::string& error, std::string_view reply_body) {
  Fail("HTTP error: " + error);
  if (links_.show_server_message) links_.show_server_message(last_error_);
  // An error page may quote the request, and with it the password and testimony.
  const bool quotes_request = reply_body.find("password") != reply_body.npos ||
                              reply_body.find("stream") != reply_body.npos;
  const std::string logged(quotes_request ? "" : reply_body.substr(0, kLoggedOfReply));
  WriteLog(TrimBlanks(last_error_ + " " + logged));
}

bool FileServiceClient::Fail(std::string error) {
  last_error_ = std::move(error);
  return false;
}

}  // namespace quorvex
