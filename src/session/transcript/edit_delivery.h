#pragma once

#include <chrono>
#include <deque>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "document/sharing/text_change.h"
#include "session/net/requests.h"

namespace quorvex {

class SharedSession;

// Only the guest itself has its edits, so none may get lost on the way to the host. They are
// numbered, and sent again until the host has said of each whether it was taken.

/// The guest who has made an edit. His user id may be another after a break.
inline constexpr char16_t kAuthor[] = u"author";

void PutTextChange(const TextChange& change, SessionMessage& message);
TextChange GetTextChange(const SessionMessage& message);

/// A guest's edits that the host hasn't answered yet.
class EditOutbox {
 public:
  using Time = std::chrono::steady_clock::time_point;

  struct Edit {
    std::u16string command;
    SessionMessage message;
    int paragraph = 0;    ///< where the user finds the edit; 0 when it is in none
    std::u16string text;  ///< around the edit, as the user left it
  };

  explicit EditOutbox(SharedSession& session);

  /// Adds an edit, which leaves with the step that it belongs to.
  void Add(Edit edit);
  /// Makes one step of the edits since the last call. Edits that split, join or move strokes only
  /// make sense together with the rest of their step: whoever gets them waits for its last one.
  void EndStep();
  void Pump(Time now);
  /// Sends again what was on its way and may have been lost.
  void SendAgain();
  /// Takes an answer of the host. Returns the edits that the host has refused.
  std::vector<Edit> OnReceipt(const SessionMessage& receipt);

  /// The edits as the copy's file keeps them; empty if there are none.
  std::u16string Write() const;
  /// Goes on with those that an earlier program has left.
  void GoOnWith(std::u16string_view kept);
  /// Whether such edits are for this transcript of the host's.
  static bool AreFor(std::u16string_view kept, const std::u16string& record);

  bool empty() const { return edits_.empty(); }
  bool Holds(std::u16string_view type) const;
  /// Whether the host should have answered long ago.
  bool IsOverdue() const;

 private:
  void JoinLast();
  void SendNew();
  void StartWaiting();
  void BeginNumbersAnew();

  SharedSession& session_;
  std::u16string author_;  ///< a user's id may be another after a break; this stays
  std::deque<Edit> edits_;
  /// So many come from an earlier program, under its mark and numbers. The host may have had later
  /// ones of that, so the new edits wait until these are answered, and get other numbers.
  std::size_t earlier_ = 0;
  int first_number_ = 1;
  std::size_t sent_ = 0;
  std::size_t complete_ = 0;  ///< so many edits belong to steps that have ended
  int last_number_ = 0;       ///< of the edits that have ever been sent
  Time waits_since_;
  std::chrono::seconds patience_{};
};

/// Lets each edit of a guest through once, however often it was sent. The host's also keeps them in
/// order, and answers them.
class EditReceipts {
 public:
  explicit EditReceipts(SharedSession& session) : session_(session) {}

  /// What the host has had and refused, for her transcript's files: an edit that is in the text
  /// comes again when her receipt was lost with her program.
  std::u16string Write() const;
  void Read(std::u16string_view kept);

  /// False for an edit that has been here before, or has overtaken a lost one.
  bool Admit(const SessionMessage& message);
  /// Gathers the edits of a step: returns all of them with the last one, and nothing before.
  std::vector<SessionMessage> TakeStep(const SessionMessage& edit);
  /// Notes that an admitted edit didn't fit into the transcript. The next receipt says so, and what
  /// wasn't taken if that isn't the whole edit.
  void Refuse(const SessionMessage& message, const std::u16string& part = {});
  /// Notes that an edit was taken or refused together with those before it if it `goes_on` from
  /// them, whatever was said of those.
  void Settle(const SessionMessage& edit, bool is_taken, bool goes_on);
  /// Sends the receipts that are due, unless the next edit may settle what they would say.
  void Send();

 private:
  struct Author {
    int GetLastDone() const;

    std::u16string user;
    int last = 0;
    std::map<int, std::u16string> refused;  ///< until the author has heard of it
    std::vector<int> open;  ///< the last refused edits, which one that goes on from them may settle
    std::chrono::steady_clock::time_point last_refusal;
    std::vector<SessionMessage> step;  ///< its edits so far, while more are to come
    bool is_due = false;
  };

  void ForgetSteps();

  SharedSession& session_;
  std::map<std::u16string, Author> authors_;
  std::size_t held_ = 0;  ///< characters of steps that aren't complete
};

}  // namespace quorvex
