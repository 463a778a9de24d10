#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <variant>
#include <vector>

#include "document/model/doc_handle.h"
#include "document/sharing/letter_ids.h"

namespace quorvex {

/// The data of a CUndo: the paragraphs as they were before the step, those that were created and
/// removed, and how text has moved.
class UndoRecorder {
 public:
  explicit UndoRecorder(const CDocHandle& at) : position(at) {}
  ~UndoRecorder() { Stop(); }
  UndoRecorder(const UndoRecorder&) = delete;
  UndoRecorder& operator=(const UndoRecorder&) = delete;

  /// Begins to record. If another step is recording already, the changes become part of that one.
  void Start();
  void Stop();
  bool Undo();
  /// False when the paragraphs are the same as before the step.
  bool HasChanged() const;
  /// Whether the paragraphs are still as the step has left them.
  bool IsUntouched() const;

  // Called by the document while the step is recording.
  void OnChanging(const CParagraph& paragraph);
  void OnTextMoved(const TextMove& move) { events_.emplace_back(move); }
  void OnCreated(const CParagraph& paragraph) { events_.emplace_back(Created{paragraph.GetId()}); }
  void OnRemoved(std::unique_ptr<CParagraph> paragraph, const CParagraph* previous);
  /// Adds a change outside the paragraphs, which only its maker can take back. Does nothing while
  /// no step is recording.
  static void OnUndo(CEngDoc& document, std::function<void()> take_back);

  CDocHandle position;

 private:
  struct CUndoData {
    ParagraphContent content;
    std::optional<std::uint64_t> revision;  ///< as the step left it; none: has later live text
    LetterIds letters = {};                 ///< of a shared transcript
  };
  struct Place {
    int paragraph;
    int index;
  };
  struct Created {
    int id;
  };
  struct Removed {
    std::unique_ptr<CParagraph> paragraph;
    int previous;
    LetterIds letters;
  };

  CEngDoc& document() const { return position.GetDocument(); }
  /// Whether the changes of this moment are a peer's. Then other peers need not be told when his
  /// step is taken back.
  bool IsPeersOwn() const;
  SessionSink* peers() const;
  /// Whether each removed paragraph can return: the one behind which it stood must exist or return
  /// before it.
  bool HasPlaceForRemoved() const;
  bool IsAsLeft(int id) const;
  int FindEarlierOwnerOfEnd(int id) const;
  ParagraphContent GetEarlierContent(int id) const;
  const ParagraphContent* FindWorkedOn() const;
  /// Whether live text goes on in a paragraph of the step.
  bool WasAtLiveEnd() const { return live_ || was_at_live_end_; }
  /// Adds to the content that will be restored what a translation has written since the step, or
  /// others in a session have corrected beside a cut or a seam. False when that isn't possible.
  bool KeepLaterWork();
  // undo_among_others.cpp
  /// Takes the step's own letters back in the paragraphs in which others have worked since, and
  /// parts those that it has joined. False, without any change, when they have changed the same
  /// words.
  bool TakeBackAmongOthers();
  struct Restoration;
  std::vector<int> FindJoined() const;
  std::optional<Restoration> Plan(std::vector<int> ids) const;
  void Restore(const Restoration& plan);

  /// Whether others may write among what the step changes, a running translation or peers.
  bool FollowsLetters() const;
  LetterIds GetLetters(const CParagraph& paragraph) const;
  void Forget();
  void MoveBack(const TextMove& move);
  void TakeBack(const Created& created);
  void TakeBack(Removed& removed);
  void RestoreContents();
  void ReturnToBeginning();
  /// Whether the step has made or removed any.
  bool HasOtherParagraphs() const;
  /// The paragraphs that the step has changed, made or removed. Those of one set have exchanged
  /// text.
  std::vector<std::set<int>> FindChangedTogether() const;
  void UndoWithPeers();

  Place began_{};              ///< place of `position` when the step began
  std::u16string day_on_air_;  ///< of the air marks that the step has recorded
  int sent_by_hand_ = 0;       ///< how often text had been sent by hand
  std::map<int, CUndoData> before_;
  std::map<int, std::uint64_t> after_;  ///< revisions of the paragraphs when recording ended
  std::map<int, CUndoData> left_;  ///< the same paragraphs at that time, if letters are followed
  /// The paragraph in which a translation was writing, as it was when the step ended.
  std::optional<ParagraphContent> live_;
  bool was_at_live_end_ = false;  ///< the same in a guest's copy, where the host writes
  std::vector<std::variant<TextMove, Created, Removed>> events_;
  std::vector<std::function<void()>> take_backs_;
};

}  // namespace quorvex
