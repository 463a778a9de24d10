#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "document/files/companions.h"
#include "document/job/doc_info.h"
#include "document/model/doc_handle.h"
#include "document/model/document_links.h"
#include "document/model/paragraph_chain.h"
#include "document/model/transcript_header.h"

namespace quorvex {

class ChangeBatch;
class CUserSet;
class Pagination;
class UndoRecorder;

/// A named mark in a transcript.
struct CMarker {
  std::string label;
  StayingPosition position;
};

/// What has changed and isn't in a file yet.
struct UnsavedChanges {
  bool header = false;
  std::map<int, bool> paragraphs;  ///< by id; false: deleted

  bool empty() const { return !header && paragraphs.empty(); }
};

/// A transcript: a chain of paragraphs and the records they refer to. It knows what has changed,
/// whoever changed it. Everything that does more than keep this state together lives in files of
/// its own and works on a document or a position (CDocHandle).
class CEngDoc final : private ParagraphKeeper {
 public:
  /// One empty paragraph, and the user's own layout, formats, fonts and labels.
  explicit CEngDoc(const CUserSet& user);
  CEngDoc();  ///< of the program's user
  ~CEngDoc();
  CEngDoc(const CEngDoc&) = delete;
  CEngDoc& operator=(const CEngDoc&) = delete;

  const CUserSet& user() const { return user_; }
  const std::filesystem::path& GetPath() const { return path_; }
  void SetPath(std::filesystem::path path) { path_ = std::move(path); }

  // Paragraphs ------------------------------------------------------------------------------------

  CParagraph& GetFirstParagraph() const { return chain_.first(); }
  CParagraph& GetLastParagraph() const { return chain_.last(); }
  int GetParagraphCount() const { return chain_.size(); }
  /// Also by the id that a peer used for it. None when there is no such paragraph.
  CParagraph* GetParagraphById(int id) const;

  /// An empty paragraph behind another. It gets the next free id unless `id` is a free one.
  CParagraph& CreateParagraph(CParagraph& after, int id = 0);
  int TakeParagraphId() { return chain_.TakeNextId(); }
  /// Positions in it move to the start of the next paragraph, from the last one to the end of the
  /// previous. The first paragraph of a document stays, and loses only its text.
  void RemoveParagraph(CParagraph& paragraph);
  bool RenumberParagraph(int id, int new_id);
  /// The chain becomes that of these ids, each of them a possible one and named once. Paragraphs
  /// that it lacks are made, empty; positions in those that go move into the next one that stays,
  /// or into the first. No undo step can hold this.
  void ArrangeParagraphs(const std::vector<int>& ids);
  void AddIdAlias(int peer_id, int id) { id_aliases_[peer_id] = id; }

  /// All paragraphs in their order, for files and comparisons.
  std::vector<ParagraphContent> GetParagraphs() const;
  /// Replaces all paragraphs, as after reading a file: nothing counts as changed. Positions move to
  /// the document's start. An empty list gives one empty paragraph.
  void SetParagraphs(std::vector<ParagraphContent> paragraphs);

  // Records ---------------------------------------------------------------------------------------

  const TranscriptHeader& header() const { return header_; }
  /// For changing it, at once: the header counts as changed and all lines are laid out anew.
  TranscriptHeader& EditHeader();
  /// The same for a part that no line depends on.
  TranscriptHeader& EditHeaderKeepingLayout();

  /// The first one for a number that there isn't.
  const PghFormatData& GetPghFormat(int number) const;
  const FontEntry& GetFont(int number) const;
  /// Empty for a number that there isn't.
  std::u16string GetPghLabel(int number) const;

  std::u16string GetInfoString(DocInfoKey key) const;
  int GetInfoInt(DocInfoKey key) const;
  void SetInfoString(DocInfoKey key, std::u16string_view text);
  void SetInfoInt(DocInfoKey key, std::int64_t value);
  const std::map<DocInfoKey, std::u16string>& info() const { return info_; }

  std::u16string GetUserData(std::u16string_view key) const;
  /// Characters below the blank become blanks, in the key too.
  void SetUserData(std::u16string_view key, std::u16string_view value);

  const std::vector<CMarker>& markers() const { return markers_; }
  std::vector<CMarker>& EditMarkers();

  /// Where editing was last done. Saved, and shown first when the transcript is opened.
  CDocHandle& edit_position() { return *edit_position_; }
  const CDocHandle& edit_position() const { return *edit_position_; }

  /// Whether this block of session audio has arrived.
  bool TestIndexBit(int block) const;
  void SetIndexBit(int block);
  const std::vector<bool>& audio_blocks() const { return audio_blocks_; }
  void SetAudioBlocks(std::vector<bool> blocks) { audio_blocks_ = std::move(blocks); }

  /// Milliseconds between the transcript's clock and its recording.
  int time_offset() const { return time_offset_; }
  void SetTimeOffset(int milliseconds) { time_offset_ = milliseconds; }

  // Unsaved changes -------------------------------------------------------------------------------

  const UnsavedChanges& changes() const { return changes_; }
  /// Hands the marks to whoever writes them now. When writing fails they go back with
  /// ReturnChanges, which keeps what was changed meanwhile.
  UnsavedChanges TakeChanges();
  void ReturnChanges(const UnsavedChanges& changes);
  /// Who makes the changes of this moment.
  ChangeOrigin GetChangeOrigin() const override { return origin_; }
  /// Another number after every change of text, strokes, header or information.
  std::uint64_t revision() const { return revision_; }
  void MarkParagraphChanged(int id, bool exists = true);
  void SetFormatChanged(bool changed = true);

  bool IsSavingDisabled() const { return saving_disabled_; }
  void DisableSaving() { saving_disabled_ = true; }
  void AllowSaving() { saving_disabled_ = false; }
  /// Says once that changes to a read-only transcript will be lost.
  void WarnReadOnly();
  /// The same in other words.
  void WarnReadOnly(int message);

  // Corrections that the realtime outputs lack ----------------------------------------------------

  /// What text that is written now is for. Unknown while nothing is translated.
  AirMark GetAirMark() const override { return air_mark_; }
  void SetAirMark(AirMark mark) { air_mark_ = mark; }

  /// Paragraphs, by id, that the user or a peer has changed meanwhile. Saving leaves them.
  const std::set<int>& corrections() const { return corrections_; }
  bool IsCorrected(const CParagraph& paragraph) const {
    return corrections_.contains(paragraph.GetId());
  }
  /// To be called when the outputs have the paragraph as it is now, or can't be given it again.
  void ForgetCorrection(const CParagraph& paragraph) { corrections_.erase(paragraph.GetId()); }

  // Lines and pages -------------------------------------------------------------------------------

  Pagination& pagination() const { return *pagination_; }
  /// To be called when settings have changed that lines depend on: the characters after which a
  /// line may break, the format of print commands.
  void OnSettingsChanged();
  const PghFormatData& print_command_format() const { return *print_command_format_; }

  // The world above -------------------------------------------------------------------------------

  void AddObserver(DocumentObserver& observer) { observers_.push_back(&observer); }
  void RemoveObserver(DocumentObserver& observer);
  /// Within a ChangeBatch they hear of it at its end.
  void UpdateAllViews(UpdateHint hint, const CDocHandle* at = nullptr) const;

  void SetSession(SessionSink* session) { session_ = session; }
  /// Sends the header to the peers.
  void SyncSession() const;
  /// The session, while this side may speak in it; else none.
  SessionSink* GetSendingSession() const;
  bool IsSessionGuest() const;
  void SetTranslation(TranslationSink* translation);
  TranslationSink* translation() const { return translation_; }
  bool IsRealtimeAttached() const { return translation_ && translation_->IsRunning(); }
  /// Whether a translation writes into the transcript, also that of the host who shares it.
  bool TakesLiveStrokes() const;
  /// Names the cursor of the first window that shows the document. What it leaves behind goes out.
  void SetCursor(const CDocHandle* cursor) { cursor_ = cursor; }
  const CDocHandle* cursor() const { return cursor_; }

  /// An object that lives as long as the document, made from it when first asked for.
  template <typename T>
  T& Get() {
    if (T* found = companions_.Find<T>()) return *found;
    return companions_.Add<T>(*this);
  }
  template <typename T>
  T* Find() const {
    return companions_.Find<T>();
  }
  Companions& companions() { return companions_; }

 private:
  friend class ChangeBatch;
  friend class ChangeScope;
  friend class UndoRecorder;

  void BeforeChange(const CParagraph& paragraph, ParagraphPart part) override;
  std::uint64_t AfterChange(const CParagraph& paragraph, ParagraphPart part) override;
  void OnTextMoved(const TextMove& move) override;
  void MarkCorrected(const CParagraph& paragraph);
  void MarkGapCorrected(const CParagraph& paragraph);
  void OnLinked(CParagraph& paragraph);
  std::unique_ptr<CParagraph> Unlink(CParagraph& paragraph);

  const CUserSet& user_;
  std::filesystem::path path_;

  ParagraphChain chain_;
  std::map<int, int> id_aliases_;
  TranscriptHeader header_;
  std::map<DocInfoKey, std::u16string> info_;
  std::vector<bool> audio_blocks_;
  int time_offset_ = 0;

  ChangeOrigin origin_ = ChangeOrigin::kUser;
  UnsavedChanges changes_;
  std::set<int> corrections_;
  ParagraphTime time_before_change_ = {};
  AirMark air_mark_ = AirMark::kUnknown;
  std::uint64_t revision_ = 0;
  bool saving_disabled_ = false;
  bool warned_ = false;

  std::unique_ptr<PghFormatData> print_command_format_;
  std::unique_ptr<Pagination> pagination_;
  UndoRecorder* undo_ = nullptr;

  std::vector<DocumentObserver*> observers_;
  ChangeBatch* batch_ = nullptr;
  SessionSink* session_ = nullptr;
  TranslationSink* translation_ = nullptr;
  const CDocHandle* cursor_ = nullptr;

  std::vector<CMarker> markers_;
  std::unique_ptr<CDocHandle> edit_position_;
  Companions companions_;
};

}  // namespace quorvex
