#pragma once

#include <chrono>
#include <cstdint>
#include <deque>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "document/editing/undo.h"
#include "document/model/transcript_header.h"
#include "document/sharing/letter_ids.h"
#include "document/sharing/peer_place.h"
#include "session/shared/shared_session.h"
#include "session/transcript/edit_sender.h"
#include "session/transcript/resynchronizer.h"

namespace quorvex {

class CDixDoc;
struct DixEntry;

/// A transcript in an open session. Sends what changes in it, and makes the changes of the others
/// as far as their role allows.
class SharedTranscript {
 public:
  using Time = std::chrono::steady_clock::time_point;

  /// The dictionaries of the host that an entry can go to, besides those of the job, which have
  /// numbers from 0.
  static constexpr char16_t kMainDictionary[] = u"M";
  static constexpr char16_t kTranslationDictionary[] = u"T";
  /// Stands for the dictionary to which a guest has sent an entry that he takes back.
  static constexpr char16_t kTakenBack[] = u"back";

  SharedTranscript(SharedSession& session, CEngDoc& document);
  ~SharedTranscript();

  EditSender& sender() { return sender_; }

  void Pump(Time now);
  /// To be called when the connection, or the host, is back.
  void CompareSoon();
  /// Sends what is left to send. Tells a guest when the host will never get some of its edits.
  void Close();
  void OnUsers(const SessionMessage& users);
  void HandleMessage(const SessionMessage& message);
  /// Whether this guest can't stay in the session. The user has been told why.
  bool MustLeave() const { return has_other_version_ || resynchronizer_.must_leave(); }

  /// Sends a guest's new entry to the host, for the dictionary of hers that is named as above.
  void SendEntry(const DixEntry& entry, std::u16string_view dictionary);
  /// Asks the host for a block of the recording, and again until it comes.
  void SendPlay(int block);
  /// Sends a block of the recording, to all guests when no recipient is given.
  void SendAudio(const std::u16string& recipient, std::string_view bytes, int block);

 private:
  PeerResult ApplyEdit(const SessionMessage& message);
  void HandleStep(const std::vector<SessionMessage>& edits);
  void KeepErased(const std::vector<SessionMessage>& edits, CUndo step);
  void PutBackMoved(const std::vector<SessionMessage>& edits);
  bool IsTooMuch(const SessionMessage& message);
  bool RenumberLabel(SessionMessage& edit, const char16_t* properties_key,
                     const char16_t* label_key) const;
  bool NamesTheSameSpeaker(const SessionMessage& message, const char16_t* properties_key,
                           const char16_t* label_key) const;
  void HandleAsHost(const SessionMessage& message);
  void HandleFromHost(const SessionMessage& message);
  void ApplyHeader(const SessionMessage& message);
  void MergeGuestsHeader(const SessionMessage& message);
  void CompareVersions();
  void KeepNames(const std::vector<SpeakerEntry>& before);
  void TellOfHeader(const std::u16string& user, const TranscriptHeader& before);
  void ApplyParagraphNumber(const SessionMessage& message);
  bool WriteAnew(const LiveRewriting& words);
  bool ApplySessionEntry(const SessionMessage& message);
  void StoreGuestsEntry(const SharedSession::User& guest, const DixEntry& entry,
                        CDixDoc& dictionary);
  CDixDoc* FindDictionary(const std::u16string& selector);
  void AskForAudio(Time now);
  void SaveUndelivered(Time now);
  std::u16string WriteUndelivered();

  SharedSession& session_;
  CEngDoc& document_;
  EditSender sender_;
  Resynchronizer resynchronizer_;
  EditReceipts receipts_;
  struct Erased {
    LetterIds letters;
    std::vector<SessionMessage> edits;
    CUndo step;
  };
  std::deque<Erased> erased_;  ///< what guests have taken away last, and may put elsewhere
  bool has_other_version_ = false;
  Time next_save_;
  std::uint64_t saved_revision_ = 0;
  Time next_cursor_;
  Time next_cursor_again_;
  int entries_taken_ = 0;
  int words_rewritten_ = 0;
  std::size_t text_taken_ = 0;                          ///< characters that guests have added
  std::pair<std::u16string, Time> last_layout_change_;  ///< by whom and when
  std::map<int, Time> requested_blocks_;                ///< when to ask next, by block
};

}  // namespace quorvex
