#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "writers/machines/download_progress.h"
#include "writers/machines/downloaded_notes.h"
#include "writers/machines/known_files.h"
#include "writers/writer.h"
#include "writers/writer_exchange.h"
#include "writers/writer_questions.h"

namespace quorvex {

/// A driver that is written as a conversation: it sends, awaits and pauses, one line after the
/// other, on the reader thread. Those calls keep the link open and the wait window alive, and they
/// end the conversation by an exception when the writer is closed or the user cancels. A pulled
/// cable is a silence.
///
/// A class that derives from this calls `Close` in its destructor.
class MachineWriter : public CWriter {
 public:
  using CWriter::CWriter;

  void Open(bool resume = false) override;
  std::chrono::milliseconds Poll() final;
  bool OpenStoredFile(std::size_t index) override;

 protected:
  using Time = std::chrono::milliseconds;
  using Deadline = std::chrono::steady_clock::time_point;

  /// How long a line may be quiet before the driver looks up.
  static constexpr Time kIdle{500};
  /// After such a silence nothing more of a frame comes.
  static constexpr Time kFrameSilence{200};
  static constexpr char kNoAnswer[] = "no answer";

  // --- What a driver does

  /// Everything from the open link on; by default `FollowWriting`, or nothing in a writer's memory.
  virtual void Converse();
  /// The handshake. False when the machine doesn't answer.
  virtual bool Greet() { return true; }
  /// Before realtime: greets, asks where to start. False when the user gives up.
  virtual bool BeginRealtime() { return true; }
  /// A step of realtime, which is repeated until the writer is closed.
  virtual void Listen();
  /// The last act of realtime, for machines that keep strokes until they are asked for them. Takes
  /// two seconds at most.
  virtual void FetchLast() {}
  /// The last words to the machine, in every mode.
  virtual void SayGoodbye() {}
  /// Whether strokes that went missing on the way can be asked for again.
  virtual bool CanRepeat() const { return false; }
  /// What was half received is of no use any more.
  virtual void OnLinkLost() {}

  void TakeLeave() override;
  /// Tells the writer that takes this one's place which stroke is the next, and what stands before.
  void LeaveOff(std::int64_t next, std::vector<StenoKeys> last_strokes = {});
  /// The number of the stroke with which the session begins in a machine that holds `end` strokes
  /// by now: where the writer before this one has ended, or what the user has written since the
  /// command. The user is asked, if that is wanted, when more than `most_unasked` strokes stand
  /// before it.
  std::int64_t ChooseStart(const FirstLook& look, std::int64_t end, int most_unasked,
                           const KeptStrokes& read,
                           const std::function<std::optional<std::int64_t>()>& count);
  /// The strokes before `known` that jobs have already.
  NotedStrokes FindNoted(std::int64_t known);
  /// The number of the stroke with which live text begins when the user has answered
  /// `AskWhereToStart` with a number. What he wants from before the noted strokes comes first.
  /// Nobody is sent any of the `held` strokes that the machine had before: some may have been off
  /// the record.
  std::int64_t GoWhereChosen(std::int64_t chosen, const NotedStrokes& noted, std::int64_t held,
                             const KeptStrokes& read);
  /// Begins with the machine's first stroke once more, when `next` was to be read next. Nobody is
  /// sent again what comes before that.
  void BeginAgain(std::int64_t next);
  /// Takes what was written behind an interrupted job to its notes when another one begins at
  /// stroke `end`, and tells the user if more than a few may be nobody's. To be called before
  /// `BeginAt`.
  void ReturnToOwner(std::int64_t end, const KeptStrokes& read);
  /// Lets the job of `place` go on in a machine that holds `end` strokes, and returns the number of
  /// the first: `known`, if it was found again. Nobody is sent what may be practice or private.
  std::int64_t GoOnWithJob(std::optional<std::int64_t> known, std::int64_t end);
  /// Lets the session begin with strokes that may be another job's, or practice, and returns the
  /// number of the first. Live text waits for no answer: the transcript has them all, but nobody is
  /// sent them, and the user is told.
  std::int64_t TakeOlder(std::int64_t first, std::int64_t end);
  /// The first look at a machine that has said at this time that it holds `end` strokes.
  FirstLook Look(std::int64_t end, Deadline at);
  /// Where the machine's strokes ended when it was used last.
  const std::optional<WriterPlace>& place();
  /// The number of the stroke with which the job goes on in this machine, which holds `strokes`
  /// from number `first` on: at `place`, or where it was left for the machine of that place.
  std::optional<std::int64_t> FindPlaceHere(std::int64_t first,
                                            const std::vector<StenoKeys>& strokes,
                                            const KeptStrokes& read);
  /// Where reading has ended in the file that the machine has now, and stroke 0 if it's new.
  WriterPlace FindLeft(const KeptStrokes& read) const;
  /// Tells the bookmark with which stroke reading begins in the present file, and what stands
  /// before it there, unless that is known.
  void SetBeginning(std::int64_t first, const KeptStrokes& read = {});
  /// Goes on in another file than before, since that machine was exchanged for a spare one of its
  /// kind, is back again, or was switched off. Returns the number of the next stroke: reading goes
  /// on where it was left, and begins in a new file with what can have been written since the
  /// machine before was heard. `count` says how many strokes the file holds, which is more than the
  /// number that it's given. Nothing when the machine is silent; then the file is still the same.
  std::optional<std::int64_t> ChangeFile(
      std::int64_t next, const KeptStrokes& read,
      const std::function<std::optional<std::int64_t>(std::int64_t)>& count);

  // --- Whole conversations

  /// Greets until the machine answers. False when the user gives up instead.
  bool Connect();
  /// Tells that the machine doesn't answer. False when the user gives up; the writer has failed.
  bool OfferRetry();
  void FollowWriting();
  /// Connects and lets `read` fill `downloaded_`; it returns false when the machine fell silent.
  /// `farewell` follows however that ends. What has come is listed under `name`.
  void Download(std::string_view name, const std::function<bool()>& read,
                const std::function<void()>& farewell = {});

  // --- The line

  /// Notices a lost link and opens it again. False while there is none.
  bool KeepLink();
  bool Send(std::string_view bytes);
  void SendByte(std::uint8_t byte) { Send(std::string(1, static_cast<char>(byte))); }
  /// Sends bytes with a pause behind each.
  void SendSlowly(std::string_view bytes, Time pause);
  void Pause(Time time);
  /// Whether something is there to read, or comes within `limit`. It stays there.
  bool Await(Time limit);
  std::optional<std::uint8_t> AwaitByte(Time limit);
  /// The next `count` bytes; fewer after a silence.
  std::string AwaitBytes(std::size_t count, Time silence);
  /// Passes over everything up to and with a byte. False when it doesn't come within `limit`.
  bool AwaitMark(std::uint8_t mark, Time limit);
  /// What `Await` has found and nobody has taken yet.
  std::string_view input() const { return std::string_view(input_).substr(taken_); }
  std::string TakeInput();
  void DiscardInput();
  /// Discards until the line has been quiet for so long; an endless babble only for some seconds.
  void DiscardUntilQuiet(Time silence);

  Deadline After(Time limit) const;
  static bool HasPassed(Deadline deadline);
  /// `Await`, for loops that have one deadline for all their waits.
  bool AwaitBefore(Deadline deadline);

  // --- The user

  int AskUser(std::function<int()> question);
  /// Rests until the engine's thread has something, but not for long.
  void AwaitWakening();
  /// Shows the wait window from now on; `total` is 0 when it isn't known.
  void ShowProgress(std::int64_t position, std::int64_t total = 0);

  bool resume_ = false;
  std::optional<std::int64_t> not_returned_;  ///< the first stroke of those for the place's owner
  bool is_owner_known_ = false;               ///< they are certainly the owner's
  KnownFiles known_files_;                    ///< of machines that keep their strokes
  /// How many strokes the machine held when it came onto the cable, if that is known before it's
  /// asked for them. What it holds beyond that is new.
  std::optional<std::int64_t> held_at_first_;
  DownloadedNotes downloaded_;

 private:
  struct Stopped {};
  struct Cancelled {};

  /// Waits for the link, for longer than the writer before this one takes to give the port free.
  bool WaitForLink();
  bool Receive(Time limit);
  void LookUp();
  void ListDownload(std::string_view name, std::string reason);

  std::string input_;
  std::size_t taken_ = 0;
  Deadline opened_at_;  ///< the user's command
  std::optional<WriterPlace> place_;
  bool has_taken_place_ = false;  ///< a later look would take the next writer's
  bool has_conversed_ = false;
  bool had_link_ = false;
  bool has_lost_link_ = false;
  bool has_looked_last_ = false;
  bool is_taking_leave_ = false;  ///< nothing interrupts the conversation
  std::optional<DownloadProgress> progress_;
};

}  // namespace quorvex
