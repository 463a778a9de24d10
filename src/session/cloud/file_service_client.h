#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/net/http.h"
#include "core/prompts.h"

namespace quorvex {

class JsonValue;

/// What the client needs of the windows. `MakeFileServiceLinks` of the main window fills it in.
struct FileServiceLinks {
  /// Shows the dialog for address, name and password; false when it was cancelled.
  std::function<bool()> edit_login;
  std::function<void(std::string_view text)> show_server_message;
  /// The wait after a network error. Each further error doubles it.
  std::chrono::milliseconds first_wait{500};
};

/// Lists, saves, loads, renames and deletes the texts that the cloud file service keeps for the
/// user, whose settings hold address, name and password.
///
/// Every call returns when it is done. The network is served by another thread meanwhile, under a
/// progress window that lets a translation go on and the user cancel.
class FileServiceClient {
 public:
  explicit FileServiceClient(FileServiceLinks links = {}) : links_(std::move(links)) {}

  bool ListFiles();
  /// LoadFile and SaveFile ask for a missing login first. Only SaveFile tells the user of a
  /// failure.
  bool LoadFile(const std::u16string& name);
  bool SaveFile(const std::u16string& name, const std::u16string& text);
  bool RenameFile(const std::u16string& name, const std::u16string& new_name);
  bool DeleteFile(const std::u16string& name);
  bool IsBusy() const { return !transfer_name_.empty(); }

  /// The names of the last list that came, sorted.
  const std::vector<std::u16string>& file_names() const { return file_names_; }
  /// The text that was loaded last.
  const std::u16string& data() const { return data_; }
  /// Why the last call failed; empty when the user cancelled it.
  const std::string& last_error() const { return last_error_; }
  /// Shows that error to the user, unless it is empty.
  void ShowLastError() const;

 private:
  class Transfer;

  bool Ask(std::u16string_view function, const std::u16string& name, int position,
           std::u16string_view text);
  bool HasLogin();
  bool LoadChunks();
  bool SaveChunks(std::u16string_view text);
  /// Sends a request. Returns the reply, or null when none came or it tells of an error.
  std::unique_ptr<JsonValue> Call(std::u16string_view function, const std::u16string& name,
                                  int position, std::u16string_view text);
  std::optional<std::string> Post(std::string body);
  std::unique_ptr<JsonValue> ParseResponse(std::string_view body, std::u16string_view function);
  std::optional<HttpReply> Await(const HttpRequest& request);
  bool Pause(std::chrono::milliseconds time);
  void Report(const std::string& error, std::string_view reply_body);
  bool Fail(std::string error);

  FileServiceLinks links_;
  std::vector<std::u16string> file_names_;
  std::u16string transfer_name_;
  std::u16string data_;
  std::string last_error_;
  std::unique_ptr<Progress> progress_;
  int position_ = 0;
};

}  // namespace quorvex
