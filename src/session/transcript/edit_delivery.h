#pragma once

#include <chrono>
#include <deque>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "session/net/requests.h"

namespace quorvex {

class SharedSession;

// Nobody but a guest has that guest's edits, so none may get lost on its way. They are numbered,
// and sent until the host has said of each that it has taken it or not.

/// A guest's edits of which the host has said nothing yet.
class EditOutbox {
 public:
  using Time = std::chrono::steady_clock::time_point;

  struct Edit {
    std::u16string command;
    SessionMessage message;
    int paragraph = 0;    ///< where the user finds it; 0: in none
    std::u16string text;  ///< around it, as the user left it
  };

  explicit EditOutbox(SharedSession& session);

  /// Adds an edit, which leaves with the step that it belongs to.
  void Add(Edit edit);
  /// Makes one step of the edits since the last one. Those that split, join or move strokes only
  /// make sense together: whoever hears them waits for the last one.
  void EndStep();
  void Pump(Time now);
  /// Sends again what was on its way and may have been lost.
  void SendAgain();
  /// Returns the edits that the host has not taken.
  std::vector<Edit> OnReceipt(const SessionMessage& receipt);

  bool empty() const { return edits_.empty(); }
  /// Whether the host should have answered long ago.
  bool IsOverdue() const;

 private:
  void SendNew();
  void StartWaiting();

  SharedSession& session_;
  const std::u16string author_;  ///< a user's id may be another after a break; this stays
  std::deque<Edit> edits_;
  int first_number_ = 1;
  std::size_t sent_ = 0;
  std::size_t complete_ = 0;  ///< so many belong to steps that have ended
  Time waits_since_;
  std::chrono::seconds patience_{};
};

/// Lets each edit of a guest through once. The host also keeps their order, and answers them.
class EditReceipts {
 public:
  explicit EditReceipts(SharedSession& session) : session_(session) {}

  /// False for an edit that has been here before, or has overtaken a lost one.
  bool Admit(const SessionMessage& message);
  /// Returns all edits of a step with its last one, and none before.
  std::vector<SessionMessage> TakeStep(const SessionMessage& edit);
  /// Notes that an edit which was admitted has no place here.
  void Refuse(const SessionMessage& message);
  void Send();

 private:
  struct Author {
    int GetLastDone() const;

    std::u16string user;
    int last = 0;
    std::set<int> refused;             ///< until the author has heard of it
    std::vector<SessionMessage> step;  ///< of which more is to come
    bool is_due = false;
  };

  void ForgetSteps();

  SharedSession& session_;
  std::map<std::u16string, Author> authors_;
  std::size_t held_ = 0;  ///< characters of steps that aren't complete
};

}  // namespace quorvex
