#pragma once

#include <chrono>
#include <deque>
#include <map>
#include <set>
#include <string>

#include "document/sharing/paragraph_list.h"
#include "session/net/requests.h"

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

  /// Nothing may be waiting to be sent.
  void Pump(Time now);
  void CompareSoon();
  /// A change of this user didn't fit.
  void OnOutOfStep(const std::u16string& user);
  /// Another guest has changed something, which the host may not have had when it last spoke.
  void OnGuestEdit();

  void OnRecon(const SessionMessage& message);
  void OnParagraphList(const SessionMessage& message);
  void OnAssign(const SessionMessage& message);
  void OnCheck(const SessionMessage& message);

 private:
  void PumpHost(Time now);
  void PumpGuest(Time now);
  void SendRequestedParagraphs();
  void TakeList(const std::u16string& list);
  std::uint32_t ComputeDigest();
  bool HasEditsUnderWay(Time now) const;

  SharedSession& session_;
  CEngDoc& document_;
  EditSender& sender_;
  ParagraphDigest digest_;

  // The host
  struct Request {
    std::deque<int> paragraphs;
    bool is_long = false;  ///< the transcript has moved on by its end, so it is compared again
  };
  std::map<std::u16string, Request> requests_;
  std::set<std::u16string> lists_due_;
  Time next_list_;
  Time next_check_;

  // A guest
  bool wants_list_ = false;
  int last_wanted_ = 0;  ///< the paragraph that comes last
  Time next_request_;
  Time last_guest_edit_;
};

}  // namespace quorvex
