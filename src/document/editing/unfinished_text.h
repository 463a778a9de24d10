#pragma once

#include <chrono>
#include <string>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

/// What is typed at the end of live text while people speak: `document.Get<UnfinishedText>()`.
/// Receivers that take no corrections get it whole, when it's finished.
class UnfinishedText {
 public:
  explicit UnfinishedText(CEngDoc& /*document*/) {}

  /// Some words, or a whole paragraph in which nobody has spoken: a heading, a parenthetical or the
  /// like.
  struct Text {
    CDocHandle first;     ///< letter
    CDocHandle last;      ///< the same; what another one types behind it is a text of its own
    std::u16string user;  ///< of the session; none at this computer
    std::chrono::steady_clock::time_point time = {};  ///< of the last key
    bool is_finished = false;
    bool mends_word = false;  ///< strokes have written its first word, which somebody changes
    /// They may have got that word, or what stands there, before. Then that stays as it was.
    bool may_be_sent = false;
    /// Strokes have come too soon behind a key of it to be of the same hand.
    bool is_of_colleague = false;
    /// For what was written when it was begun. Those who keep what they get had other words there
    /// if output was off, and so had an output that was off alone.
    AirMark mark = {};

    /// Whether somebody has erased it.
    bool IsGone() const;
    bool IsParagraph() const;
    CDocHandle FindLast() const;
    /// Whether letters that somebody has typed there belong to it.
    bool Takes(const CDocHandle& from, const CDocHandle& to, const std::u16string& typist,
               bool is_live) const;
    /// Whether somebody may go on typing it. `others_speak`: who has spoken before it has ended.
    bool IsInWork(bool others_speak = false) const;
  };

  /// To be called when a key or a peer has typed there, or erased in front of `end`. `is_live`: at
  /// the end of the transcript, as he sees it. Elsewhere it only counts in what hasn't gone out.
  void OnTyped(const CDocHandle& start, const CDocHandle& end, const std::u16string& user = {},
               bool is_live = true);
  /// The text that begins with this letter; null if there is none. Whoever writes it anew has to
  /// say where it begins then.
  Text* FindBegunAt(const CDocHandle& first);
  /// To be called when somebody moves the cursor. Within what he has typed he is about to mend it,
  /// and who returns to the end has left it.
  void OnCursorMoved(const CDocHandle& at, const std::u16string& user = {});
  /// To be called when the user at this computer presses Return behind what he has typed.
  void EndLine();

  /// What has still to go out, in the order in which it was begun.
  std::vector<Text> texts;
  /// A letter of each text that was begun, or gone on with after a rest, and that whole captions
  /// haven't shown yet.
  std::vector<CDocHandle> begun;

 private:
  Text* FindLast(const std::u16string& user);
  void BeginMending(const CDocHandle& last, const std::u16string& user);
};

}  // namespace quorvex
