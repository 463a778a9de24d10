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

#include "document/editing/joined_text.h"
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
  void OnCreated(const CParagraph& paragraph) {
    events_.emplace_back(Created{paragraph.GetId(), paragraph.GetPreviousId()});
  }
  void OnRemoved(std::unique_ptr<CParagraph> paragraph, const CParagraph* previous);
  /// Adds a change outside the paragraphs, which only its maker can take back. Does nothing while
  /// no step is recording.
  static void OnUndo(CEngDoc& document, std::function<void()> take_back);

  CDocHandle position;

 private:
  struct CUndoData {
    ParagraphContent content;
    std::uint64_t revision;
    LetterIds letters;  ///< if they are followed
  };
  struct Place {
    int paragraph;
    int index;
  };
  struct Created {
    int id;
    int previous;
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
  // undo_among_others.cpp
  /// Takes the step's own letters back in the paragraphs in which others have worked since, parts
  /// those that it has joined and joins those that it has cut. False, without any change, when they
  /// have changed the same words.
  bool TakeBackAmongOthers();
  struct Run;
  struct Restoration;
  std::vector<Run> FindRuns() const;
  JoinedText::Part GetBefore(int id) const;
  /// The letters that the step has taken away and that somebody has put elsewhere since.
  std::set<LetterId> FindMovedOn() const;
  JoinedText::Part GetLeft(int id) const;
  CParagraph* FindText(int id) const;
  std::optional<Restoration> Plan(Run run) const;
  void Restore(const Restoration& plan);

  /// Whether others may write among what the step changes, a running translation or peers.
  bool FollowsLetters() const;
  LetterIds GetLetters(const CParagraph& paragraph) const;
  void TakeNewIds();
  void Forget();
  void EndAirLines();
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
  int sittings_ = 0;           ///< how often realtime had gone on
  std::map<int, CUndoData> before_;
  std::map<int, std::uint64_t> after_;  ///< revisions of the paragraphs when recording ended
  /// The same paragraphs at that time, if letters are followed.
  std::map<int, JoinedText::Part> left_;
  bool was_at_live_end_ = false;  ///< whether live text went on in one of them
  std::set<LetterId> moved_on_;   ///< stay where they are when the step is taken back
  std::vector<std::variant<TextMove, Created, Removed>> events_;
  std::vector<std::function<void()>> take_backs_;
};

}  // namespace quorvex
