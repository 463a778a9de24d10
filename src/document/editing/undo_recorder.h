#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <variant>
#include <vector>

#include "document/model/doc_handle.h"

namespace quorvex {

/// What CUndo keeps of a step: the paragraphs as they were before it, what was created and removed,
/// and how text moved meanwhile.
class UndoRecorder {
 public:
  explicit UndoRecorder(const CDocHandle& at) : position(at) {}
  ~UndoRecorder() { Stop(); }
  UndoRecorder(const UndoRecorder&) = delete;
  UndoRecorder& operator=(const UndoRecorder&) = delete;

  /// Begins to record. A step that begins while another is recording becomes part of that one.
  void Start();
  void Stop();
  bool Undo();
  /// False when the paragraphs are again as they were before the step.
  bool HasChanged() const;
  /// Whether the paragraphs are still as the step left them.
  bool IsUntouched() const;

  // What the document tells it while it records.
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
    std::optional<std::uint64_t> revision;  ///< none: it has live text that it hadn't then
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
  };

  CEngDoc& document() const { return position.GetDocument(); }
  /// Whether a peer makes the changes of this moment: nobody has to follow when a step of his comes
  /// to nothing.
  bool IsPeersOwn() const;
  SessionSink* peers() const;
  /// Whether the paragraphs behind which the removed ones stood are there, or come back before
  /// them.
  bool HasPlaceForRemoved() const;
  bool IsAsLeft(int id) const;
  int FindEarlierOwnerOfEnd(int id) const;
  ParagraphContent GetEarlierContent(int id) const;
  /// Keeps what a translation has added since behind the text that comes back. False when it can't.
  bool KeepLiveText();
  void Forget();
  void MoveBack(const TextMove& move);
  void TakeBack(const Created& created);
  void TakeBack(Removed& removed);
  void RestoreContents();
  void ReturnToBeginning();
  void UndoWithPeers();

  Place began_{};  ///< where `position` was, before the text around it changed
  std::map<int, CUndoData> before_;
  std::map<int, std::uint64_t> after_;  ///< revisions when recording ended
  /// The paragraph that a translation was writing in, as the step left it.
  std::optional<ParagraphContent> live_;
  std::vector<std::variant<TextMove, Created, Removed>> events_;
  std::vector<std::function<void()>> take_backs_;
};

}  // namespace quorvex
