#pragma once

#include <chrono>
#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "session/transcript/edit_sender.h"
#include "session/transcript/resynchronizer.h"

namespace quorvex {

class CDixDoc;

/// A transcript's part in an open session: what the others say is done to it, as far as their role
/// allows.
class SharedTranscript {
 public:
  using Time = std::chrono::steady_clock::time_point;

  /// The dictionaries of the host that an entry can go to, besides those of the job, which have
  /// numbers from 0.
  static constexpr char16_t kMainDictionary[] = u"M";
  static constexpr char16_t kTranslationDictionary[] = u"T";

  SharedTranscript(SharedSession& session, CEngDoc& document);
  ~SharedTranscript();

  EditSender& sender() { return sender_; }

  void Pump(Time now);
  void CompareSoon() { resynchronizer_.CompareSoon(); }
  void OnUsers(const SessionMessage& users);
  void HandleMessage(const SessionMessage& message);
  /// Why this guest can't stay, in words for the user.
  const std::optional<std::u16string>& version_mismatch() const { return version_mismatch_; }

  /// A guest's new entry for a dictionary of the host.
  void SendEntry(std::string_view keys, std::string_view text, std::u16string_view dictionary);
  /// A guest asks for a block of the recording, and again until it comes.
  void SendPlay(int block);
  /// To all guests without a recipient.
  void SendAudio(const std::u16string& recipient, std::string_view bytes, int block);

 private:
  /// Nothing for a message that is no edit; else whether it fitted.
  std::optional<bool> ApplyEdit(const SessionMessage& message);
  void HandleAsHost(const SessionMessage& message);
  void HandleFromHost(const SessionMessage& message);
  void ApplyHeader(const SessionMessage& message);
  void ApplyParagraphNumber(const SessionMessage& message);
  void ApplySessionEntry(const SessionMessage& message);
  CDixDoc* FindDictionary(const std::u16string& selector);
  void AskForAudio(Time now);

  SharedSession& session_;
  CEngDoc& document_;
  EditSender sender_;
  Resynchronizer resynchronizer_;
  std::optional<std::u16string> version_mismatch_;
  Time next_cursor_;
  Time next_cursor_again_;
  std::map<int, Time> requested_blocks_;  ///< and when to ask for each next
};

}  // namespace quorvex
