#pragma once

#include <chrono>
#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "session/shared/long_messages.h"
#include "session/shared/session_message.h"
#include "session/shared/session_service.h"
#include "session/shared/session_stream.h"

namespace quorvex {

class CDocHandle;
class SharedTranscript;

/// One named session on the service: a transcript that several people edit, or what a realtime
/// output publishes. A transcript's session belongs to its document; outputs and writers own
/// theirs. It outlasts the connection: after a break it is opened again by itself.
class SharedSession {
 public:
  explicit SharedSession(std::shared_ptr<SessionService> service);
  ~SharedSession();
  SharedSession(const SharedSession&) = delete;
  SharedSession& operator=(const SharedSession&) = delete;

  SessionService& service() const { return *service_; }
  CEngDoc* GetDocument() const { return document_; }
  /// None unless the session is open and has a document.
  SharedTranscript* transcript() const { return transcript_.get(); }
  SessionStream& stream() { return stream_; }

  // Opening and closing ---------------------------------------------------------------------------

  const std::u16string& GetName() const { return name_; }
  const std::u16string& GetPassword() const { return password_; }
  int GetFlags() const { return flags_; }
  void SetName(std::u16string name) { name_ = std::move(name); }
  void SetPassword(std::u16string password) { password_ = std::move(password); }
  void SetPublic(bool is_public) { is_public_ = is_public; }
  /// What the session is for: see SessionFlags.
  void SetFlags(int flags) { flags_ = flags; }

  /// Asks the server whether the name is free. The answer goes to SharingHost::OnNameChecked.
  void CheckName();
  /// Opens the session as its host. When the server can't be asked, tells the user and returns
  /// false.
  bool Create(CEngDoc* document);
  /// Opens the session as a guest. With `opened_for_this`, the transcript is closed again when the
  /// server refuses.
  bool Join(std::u16string name, CEngDoc* document, bool opened_for_this = false);
  /// Called after the server has refused to open the session and it was closed.
  std::function<void()> on_refused;
  void Close();

  bool IsOpen() const { return is_open_; }
  bool IsHost() const { return is_host_; }
  /// Whether the server has agreed to open it, if only on an earlier connection.
  bool IsConfirmed() const { return is_confirmed_; }
  bool CanSend() const { return is_open_ && (is_host_ || is_confirmed_); }
  /// Whether what is sent now gets through, also to the host.
  bool IsOnline() const;

  // Sending ---------------------------------------------------------------------------------------

  /// Sends a message. Sends nothing and returns false unless the session is online.
  bool SendCommand(std::u16string_view command, const SessionMessage& message);
  /// Sends a message as soon as the session is online.
  void SendWhenOnline(std::u16string_view command, const SessionMessage& message);
  /// Whether so little is waiting that messages without hurry may be sent now. While the server
  /// doesn't answer they wait here, where they can still be redacted.
  bool HasRoom() const;
  /// Sends a dictionary entry to the other stations of a session of strokes.
  void SendGlobal(std::string_view packet);
  /// Gets the dictionary entries that other stations send.
  std::function<void(std::string packet)> on_global;

  // Users -----------------------------------------------------------------------------------------

  struct User {
    std::u16string id;
    std::u16string name;
    int color_slot = 0;
    const CDocHandle* cursor = nullptr;  ///< not to be kept

    /// The name with page and line of the cursor: "Ann Lee 12/7".
    std::u16string Describe() const;
  };
  std::vector<User> GetUsers() const;
  /// The user with this id. One that isn't there has no name and the first colour.
  User GetUser(const std::u16string& id) const;
  std::u16string GetUsersText() const;
  /// Whether the user is the host whom this side follows. Until the server's list has named a host,
  /// anybody may be it.
  bool IsTheHost(const std::u16string& id) const { return hosts_.empty() || id == followed_host_; }
  /// Whether the user is an alternate provider, whom this side doesn't follow.
  bool IsAnotherHost(const std::u16string& id) const {
    return hosts_.contains(id) && (is_host_ || id != followed_host_);
  }
  bool CanRemove(const std::u16string& id) const { return is_host_ && !hosts_.contains(id); }

  // Each of these shows its line among the server's messages, and says there when it was not sent.
  void SendChat(const std::u16string& text);
  void SendPrivateChat(const User& to, const std::u16string& text);
  void Remove(const User& user);

  // What the service has heard --------------------------------------------------------------------

  void Pump();
  void OnConnection(bool connected);
  void OnOpened();
  void OnRefused(const std::u16string& error);
  /// The server has ended this side's part in the session.
  void OnSentAway();
  void HandleMessage(std::u16string_view command, const SessionMessage& message);

 private:
  using Time = std::chrono::steady_clock::time_point;

  bool Open(CEngDoc* document, bool as_host);
  bool AskToOpen();
  void GoOffline();
  void SendWaiting();
  /// Closes the session and, at a guest's, the copy of the transcript.
  void Leave();
  std::u16string GetOwnName() const;

  // shared_session_users.cpp
  void SetUsers(const SessionMessage& users);
  void ChooseHost();
  void ShowOwnLine(const std::u16string& text, bool was_sent);
  void ShowChat(const SessionMessage& message);
  void TakeGlobal(const SessionMessage& message);
  void OnHostGone();

  const std::shared_ptr<SessionService> service_;
  std::u16string name_;
  std::u16string password_;
  int flags_ = 0;
  bool is_public_ = false;

  bool is_open_ = false;
  bool is_host_ = false;
  bool is_confirmed_ = false;
  bool is_member_ = false;  ///< the server has let it in on the present connection
  bool closes_when_refused_ = false;
  std::optional<Time> next_attempt_;
  Time next_global_{};

  SessionMessage users_;            ///< names by id
  std::set<std::u16string> hosts_;  ///< as last known: they stay while the host is away
  std::u16string followed_host_;
  std::u16string first_host_name_;
  std::deque<std::string> waiting_;  ///< requests for which the connection has no room yet
  LongMessages long_messages_;
  SessionStream stream_{*this};
  CEngDoc* document_ = nullptr;
  std::unique_ptr<SharedTranscript> transcript_;
};

/// The session that a transcript takes part in; none unless it is open.
SharedSession* FindOpenSession(const CEngDoc& document);

}  // namespace quorvex
