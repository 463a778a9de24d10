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

/// A place in a transcript that the user has named.
struct CMarker {
  std::string label;
  StayingPosition position;
};

/// The changes that aren't saved yet.
struct UnsavedChanges {
  bool header = false;
  std::map<int, bool> paragraphs;  ///< by id; false for a paragraph that was deleted

  bool empty() const { return !header && paragraphs.empty(); }
};

/// A transcript: a chain of paragraphs and the records they refer to. It knows what has changed,
/// whoever changed it. Everything that does more than keep this state together lives in files of
/// its own and works on a document or a position (CDocHandle).
class CEngDoc final : private ParagraphKeeper {
 public:
  /// Makes a transcript of one empty paragraph, with the user's own layout, formats, fonts and
  /// labels.
  explicit CEngDoc(const CUserSet& user);
  CEngDoc();  ///< for the user of the program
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
  /// The paragraph with this id, or with the id that a peer uses for it; null when there is none.
  CParagraph* GetParagraphById(int id) const;

  /// Makes an empty paragraph behind another. Its id is the next free one unless `id` gives a free
  /// one.
  CParagraph& CreateParagraph(CParagraph& after, int id = 0);
  /// Whether a paragraph with this id may have been here, as one that an undone edit brings back.
  bool HadParagraph(int id) const { return id < chain_.next_id(); }
  int TakeParagraphId() { return chain_.TakeNextId(); }
  /// Removes a paragraph. Positions in it move to the start of the next one or, from the last
  /// paragraph, to the end of the previous. The first paragraph of a document stays and only loses
  /// its text.
  void RemoveParagraph(CParagraph& paragraph);
  bool RenumberParagraph(int id, int new_id);
  /// Makes the document consist of the paragraphs with these ids, in this order. Each id has to be
  /// valid and to occur once. Missing paragraphs are made, empty. Positions in a paragraph that is
  /// removed move to the next one that stays, or to the first. This can't be undone.
  void ArrangeParagraphs(const std::vector<int>& ids);
  void AddIdAlias(int peer_id, int id) { id_aliases_[peer_id] = id; }

  /// All paragraphs in their order, for files and comparisons.
  std::vector<ParagraphContent> GetParagraphs() const;
  /// Replaces all paragraphs, as after reading a file: nothing counts as changed. Positions move to
  /// the document's start. An empty list gives one empty paragraph.
  void SetParagraphs(std::vector<ParagraphContent> paragraphs);

  // Records ---------------------------------------------------------------------------------------

  const TranscriptHeader& header() const { return header_; }
  /// The header, to be changed at once. It counts as changed from now on, and all lines are laid
  /// out anew.
  TranscriptHeader& EditHeader();
  /// As EditHeader, for parts of the header that don't affect any line.
  TranscriptHeader& EditHeaderKeepingLayout();
  /// Replaces all labels. Only paragraphs with one that is another now count as corrected.
  void SetLabels(std::vector<std::u16string> labels);

  /// The format with this number; the first one when there is none.
  const PghFormatData& GetPghFormat(int number) const;
  const FontEntry& GetFont(int number) const;
  /// The label with this number; empty when there is none.
  std::u16string GetPghLabel(int number) const;

  std::u16string GetInfoString(DocInfoKey key) const;
  int GetInfoInt(DocInfoKey key) const;
  void SetInfoString(DocInfoKey key, std::u16string_view text);
  void SetInfoInt(DocInfoKey key, std::int64_t value);
  const std::map<DocInfoKey, std::u16string>& info() const { return info_; }

  std::u16string GetUserData(std::u16string_view key) const;
  /// Stores a text under a key. Control characters in both become blanks.
  void SetUserData(std::u16string_view key, std::u16string_view value);

  const std::vector<CMarker>& markers() const { return markers_; }
  std::vector<CMarker>& EditMarkers();

  /// Where the user last edited. It is saved, and shown first when the transcript is opened.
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
  /// Returns the unsaved changes and clears them, for whoever writes them now. If writing fails,
  /// ReturnChanges adds them to what has been changed meanwhile.
  UnsavedChanges TakeChanges();
  void ReturnChanges(const UnsavedChanges& changes);
  /// Who makes the changes of this moment.
  ChangeOrigin GetChangeOrigin() const override { return origin_; }
  /// A number that is different after every change of text, strokes, header or information.
  std::uint64_t revision() const { return revision_; }
  void MarkParagraphChanged(int id, bool exists = true);
  void SetFormatChanged(bool changed = true);

  bool IsSavingDisabled() const { return saving_disabled_; }
  void DisableSaving() { saving_disabled_ = true; }
  void AllowSaving() { saving_disabled_ = false; }
  /// Says once that changes to a read-only transcript will be lost.
  void WarnReadOnly();
  /// As above, with another message.
  void WarnReadOnly(int message);

  // Corrections that the realtime outputs lack ----------------------------------------------------

  /// The mark for text that is written now: whether it goes to the outputs. Unknown in a transcript
  /// that has none today.
  AirMark GetAirMark() const override { return air_mark_; }
  void SetAirMark(AirMark mark) { air_mark_ = mark.After(switchings_); }
  /// For text that takes the place of what bore this mark.
  void TakeAirMark(AirMark mark) { air_mark_ = mark; }
  /// To be called when a single output is switched on or off. What is written from now on bears the
  /// new number.
  int CountSwitching() {
    air_mark_.switchings = ++switchings_;
    return switchings_;
  }
  /// While nothing is translated: whether the last words were off the record.
  bool EndsOffAir() const override { return ends_off_air_; }
  void SetEndsOffAir(bool ends_off_air) { ends_off_air_ = ends_off_air; }

  /// Ids of paragraphs that the user or a peer has changed since the outputs got them. They are
  /// saved, and outlast the session.
  const std::set<int>& corrections() const { return corrections_; }
  bool IsCorrected(const CParagraph& paragraph) const {
    return corrections_.contains(paragraph.GetId());
  }
  /// To be called when the outputs have the paragraph as it is now, or can't be given it again.
  void ForgetCorrection(const CParagraph& paragraph);
  void ForgetCorrections() { corrections_.clear(); }
  void AddCorrection(const CParagraph& paragraph) { corrections_.insert(paragraph.GetId()); }

  // Lines and pages -------------------------------------------------------------------------------

  Pagination& pagination() const { return *pagination_; }
  /// To be called when settings that affect lines have changed: the characters behind which a line
  /// may break, or the format of print commands.
  void OnSettingsChanged();
  const PghFormatData& print_command_format() const { return *print_command_format_; }

  // Observers, sessions and translations ----------------------------------------------------------

  void AddObserver(DocumentObserver& observer) { observers_.push_back(&observer); }
  void RemoveObserver(DocumentObserver& observer);
  /// Tells all observers of a change. During a ChangeBatch they are told at its end.
  void UpdateAllViews(UpdateHint hint, const CDocHandle* at = nullptr) const;

  void SetSession(SessionSink* session) { session_ = session; }
  /// Sends the header to the peers of a shared session.
  void SyncSession() const;
  /// The shared session, if this side may send changes in it; otherwise null.
  SessionSink* GetSendingSession() const;
  bool IsSessionGuest() const;
  void SetTranslation(TranslationSink* translation) { translation_ = translation; }
  TranslationSink* translation() const { return translation_; }
  bool IsRealtimeAttached() const { return translation_ && translation_->IsRunning(); }
  /// Whether a translation writes into the transcript, also that of the host who shares it.
  bool TakesLiveStrokes() const;
  /// Sets the cursor of the first window that shows the document. Edits are sent when this cursor
  /// leaves their paragraph.
  void SetCursor(const CDocHandle* cursor) { cursor_ = cursor; }
  const CDocHandle* cursor() const { return cursor_; }

  /// The document's object of this type. It is made when first asked for and lives as long as the
  /// document.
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
  void CorrectEarlierLine(const CParagraph& paragraph, bool is_corrected);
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
  bool was_shown_before_change_ = false;
  AirMark air_mark_ = AirMark::kUnknown;
  std::uint16_t switchings_ = 0;  ///< of single outputs
  bool ends_off_air_ = false;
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
