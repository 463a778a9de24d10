#pragma once

#include <chrono>
#include <deque>
#include <map>
#include <set>
#include <string>

#include "document/sharing/paragraph_list.h"
#include "session/shared/session_message.h"
#include "session/transcript/edit_delivery.h"

namespace quorvex {

class CEngDoc;
class EditSender;
class SharedSession;

/// Makes every guest's copy that of the host again, whatever was lost or has crossed:
///
///   guest: "recon"      host: "recon" with the list of its paragraphs
///   guest: "pghlist"    host: "dochdr", and "assign" for each paragraph that differs
///
/// A guest begins this when it joins, when a change doesn't fit, and when the host's "check", a
/// number for the whole transcript that comes every few seconds, is not its own.
class Resynchronizer {
 public:
  using Time = std::chrono::steady_clock::time_point;

  Resynchronizer(SharedSession& session, CEngDoc& document, EditSender& sender)
      : session_(session), document_(document), sender_(sender) {}

  /// Does what is due, as long as the connection has room. The changes of this copy must have been
  /// sent before.
  void Pump(Time now);
  /// Compares the copies as soon as possible.
  void CompareSoon();
  /// To be called when a change that came from this user didn't fit into the copy here.
  void OnOutOfStep(const std::u16string& user);
  /// To be called when another guest has changed something. The host's next "check" may not know of
  /// it yet.
  void OnGuestEdit();

  void OnRecon(const SessionMessage& message);
  void OnParagraphList(const SessionMessage& message);
  void OnAssign(const SessionMessage& message);
  void OnCheck(const SessionMessage& message);
  void OnReceipt(const SessionMessage& message);

  /// Whether the host has all that this guest has done.
  bool IsAllDelivered() const;
  /// Whether the guest's own text could not be kept, and must not be replaced.
  bool must_leave() const { return must_leave_; }

 private:
  void PumpHost(Time now);
  void PumpGuest(Time now);
  void SendRequestedParagraphs();
  void TakeList(const SessionMessage& message);
  bool KeepWhatIsNotTheHosts(const SessionMessage& message);
  bool HasEarlierEdits(const SessionMessage& message) const;
  void TellOfRefusals();
  bool WritesAmong(const LetterIds& letters);
  std::uint32_t ComputeDigest();
  bool HasEditsUnderWay(Time now) const;

  SharedSession& session_;
  CEngDoc& document_;
  EditSender& sender_;
  ParagraphDigest digest_;

  // The host
  struct Request {
    std::deque<int> paragraphs;
    bool is_long = false;  ///< the transcript goes on meanwhile, so it is compared again
  };
  std::map<std::u16string, Request> requests_;
  std::set<std::u16string> lists_due_;
  Time next_list_;
  Time next_check_;
  bool was_translating_ = false;

  // A guest
  bool wants_list_ = false;
  bool must_leave_ = false;
  std::vector<EditOutbox::Edit> refused_;  ///< edits of which the user has yet to hear
  int last_wanted_ = 0;                    ///< of the paragraphs asked for, the one that comes last
  Time next_request_;
  Time last_guest_edit_;
};

}  // namespace quorvex
