#pragma once

#include <chrono>
#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <string>

#include "document/model/document_links.h"
#include "document/model/transcript_header.h"
#include "session/shared/session_message.h"
#include "session/transcript/edit_delivery.h"

namespace quorvex {

class CEngDoc;
class SharedSession;
struct LiveRewriting;

/// Tells the others of a session what happens to this copy. It hears of every change, whoever makes
/// it, and sends the difference from what they have.
class EditSender final : public SessionSink {
 public:
  EditSender(SharedSession& session, CEngDoc& document);
  ~EditSender();
  EditSender(const EditSender&) = delete;
  EditSender& operator=(const EditSender&) = delete;

  /// Sends all that has changed, as one step.
  void SendAll();
  /// Sends the cursor's place if it has moved, or in any case with `again`.
  void SendCursorPosition(bool again);
  void SendParagraphNumber(int old_id, int new_id);
  /// Sends a whole paragraph to one guest.
  void SendAssign(const CParagraph& paragraph, const std::u16string& recipient);

  /// Sends a guest's message to the host alone.
  void SendToHost(SessionMessage message);

  /// From now on a guest sends its changes: its copy has the paragraphs of the host's transcript,
  /// whose id is `record`, and the letters have the same names.
  void BeginToSpeak(std::u16string record, std::u16string sharing, std::u16string letter_names);
  /// The id of the host's transcript, also in the copies of the guests.
  const std::u16string& record() const { return record_; }
  /// A random id, new whenever a host shares its transcript anew. A guest has the one of its host.
  const std::u16string& sharing() const { return sharing_; }
  /// The mark of the letters' names in all copies. They hold when the host starts again.
  const std::u16string& letter_names() const { return letter_names_; }
  EditOutbox& outbox() { return outbox_; }
  bool speaks() const { return speaks_; }
  /// When this guest last changed something, which the host may not have yet.
  std::chrono::steady_clock::time_point last_edit() const { return last_edit_; }
  /// Whether the host's copy is being translated into, as the host has told this guest.
  bool is_host_translating = false;
  /// A peer's edits are being made. Live words that are written in front of them go out afterwards,
  /// so that he puts them there, too.
  bool takes_edits = false;
  /// A peer's new paragraph is being made. Live words that are written in front of it go out at
  /// once: the paragraph that they belong to is no longer the last one in his copy.
  bool takes_split = false;
  /// The paragraphs that a guest has changed since this was cleared.
  std::set<int> edited;

  /// The hash of the header that was last sent or received; none before the first.
  const std::optional<std::uint32_t>& header_mark() const { return header_mark_; }
  /// To be called when this copy has taken over a header. With `keeps_own`, it still differs in
  /// what the host hasn't answered yet, and will compare itself with the host's.
  void OnHeaderReceived(const std::string& xml, bool keeps_own);
  /// The header that this copy has last had from others.
  const std::string& received_header() const { return received_header_; }
  /// Sends the header, also when it hasn't changed.
  void SendDocHeaderAgain();

  // SessionSink
  bool CanSend() const override;
  bool IsOpen() const override { return true; }
  bool IsHost() const override;
  bool IsHostTranslating() const override { return is_host_translating; }
  void OnChanging(const CParagraph& paragraph, int part) override;
  void OnTypedLive(const CParagraph& paragraph) override;
  void SendDocHeader() override;
  void SendParagraphHeader(const CDocHandle& at) override;
  void SendParagraphChange(const CDocHandle& at) override;
  void SendSplit(const CDocHandle& at, int new_id, bool back_over_codes) override;
  void SendJoin(const CDocHandle& at) override;
  void SendAddSteno(const CDocHandle& at) override;

 private:
  bool LeaveToHost(const LiveRewriting& words);
  void SendPending();
  void SendChanges(CParagraph& paragraph);
  void SendAttributes(CParagraph& paragraph);
  void SendText(CParagraph& paragraph);
  void SendUnits(CParagraph& paragraph);
  void SendChangedHeader();
  void SendHeader();
  void SendEntries();
  bool IsLive(const CParagraph& paragraph) const;
  std::uint32_t GetTextHashToSend(const CParagraph& paragraph) const;
  void Send(const char16_t* type, const CParagraph& paragraph, std::uint32_t hash,
            SessionMessage message);
  void Broadcast(SessionMessage message, int paragraph = 0, std::u16string text = {});

  SharedSession& session_;
  CEngDoc& document_;
  bool speaks_;
  std::u16string record_;
  std::u16string sharing_ = MakeRandomMark();
  std::u16string letter_names_;
  EditOutbox outbox_;
  std::chrono::steady_clock::time_point last_edit_;

  std::set<int> changed_;
  std::set<int> changed_by_user_;  ///< those of them whose text the user has changed
  std::set<int> typed_live_;       ///< those in which he has typed at the live end
  // As the others have them, where they have changed.
  std::map<int, std::string> sent_units_;
  struct Properties {
    std::u16string all;
    std::u16string label;
  };
  std::map<int, Properties> sent_properties_;
  TranscriptHeader sent_header_;
  std::string last_header_;
  std::string received_header_;
  std::optional<std::uint32_t> header_mark_;
  bool is_header_due_ = false;
  std::size_t sent_entries_ = 0;
  std::u16string sent_on_air_;
  std::uint64_t seen_revision_ = 0;
  std::pair<int, int> sent_cursor_;
};

}  // namespace quorvex
