#pragma once

#include <atomic>
#include <chrono>
#include <cstddef>
#include <cstdint>
#include <deque>
#include <functional>
#include <istream>
#include <limits>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "core/steno/steno.h"
#include "writers/links/host_link.h"
#include "writers/links/serial_file.h"
#include "writers/links/writer_link.h"
#include "writers/rising_time.h"
#include "writers/stored_notes.h"
#include "writers/writer_exchange.h"
#include "writers/writer_options.h"

namespace quorvex {

class WaitingStrokes;

/// A source of strokes: a steno machine, its stored notes, another copy of the program. On its own
/// it is the writer "None"; every kind of machine derives from it.
///
/// Machines are spoken to on the writer's reader thread, so no call here waits for one: `Open`
/// returns at once and `state` tells how it went. Questions to the user come through `Post` and
/// `Prompts`. Everything is called on the engine's thread, but `AddStroke` and `GetStroke` may be
/// called on any.
class CWriter {
 public:
  enum class State {
    kClosed,
    kConnecting,
    kReady,   ///< strokes flow; a writer with stored notes has listed them
    kLost,    ///< strokes did flow but don't now; the driver goes on trying
    kFailed,  ///< the machine doesn't answer, which the user has been told
  };

  explicit CWriter(WriterOptions options = {});
  /// Ends the reader thread and waits for it. Taking leave of a machine that doesn't answer lasts
  /// up to two seconds: see `RetireWriter`.
  virtual ~CWriter();
  CWriter(const CWriter&) = delete;
  CWriter& operator=(const CWriter&) = delete;

  /// With `resume`, a transcript goes on and the user isn't asked where to start.
  virtual void Open(bool resume = false);
  /// Strokes that are still queued can be taken afterwards.
  virtual void Close();
  State state() const;
  /// Why no strokes come, in a few words: "no answer". Empty while all is well.
  std::string trouble() const;
  /// Whether strokes may have been written that can't be fetched any more.
  bool has_gap() const { return has_gap_; }
  /// How many strokes could not be fetched, as the numbers of the others show.
  std::int64_t missing() const { return missing_; }
  const WriterOptions& options() const { return options_; }

  // --- Strokes

  /// Takes the oldest stroke, which may bear the mark `kBehindGap`, and `kReadIn` if the machine
  /// has kept it while it wasn't heard. False when there is none; `stroke` stays as it was then.
  bool GetStroke(TimedStroke& stroke);
  bool HasStroke() const;
  /// Called on the engine's thread after strokes were queued, once for several: take them all. Also
  /// when `places` have changed.
  void SetOnStroke(std::function<void()> on_stroke);

  /// Lets what the machine has to ask wait until the user has answered other questions. It goes on
  /// keeping strokes meanwhile.
  void HoldQuestions(bool hold);

  /// Keeps queued strokes beside these notes until they are there, so that a crash costs none.
  void KeepFor(const std::filesystem::path& notes);
  /// To be called when all strokes that were taken are in the notes and no other is queued.
  void StopKeeping();
  /// Leaves them there for good, if any are queued and nothing else has them. Returns how many.
  int LeaveKept();
  /// To be called when another job begins than the interrupted one with these notes, for which this
  /// writer was opened. What the machine has kept until its first answer goes there, and the user
  /// is told. If that answer is still to come, what can be written until then is the new job's.
  void ReturnKept(const std::filesystem::path& notes);

  /// Queues a stroke that was written just now.
  void AddStroke(const StenoKeys& keys);
  /// Queues a stroke with a time of its own. See `RisingTime` for what becomes of it.
  void AddStroke(const StenoKeys& keys, const StrokeTime& time, std::int32_t milliseconds);
  /// Says that strokes may be missing before the next one, which bears a mark of it then.
  void MarkGap();
  /// Drops the queued strokes. The times of the next ones need not be later than theirs.
  void ForgetStrokes();
  /// Lets the caller correct the times of strokes that are still queued.
  void AdjustQueuedTimes(const std::function<void(TimedStroke&)>& adjust);

  /// Characters that the machine has sent as finished text since the last call.
  std::string TakeReceivedText();
  /// Whether such text also goes to the outputs and the caption preview.
  bool previews_text() const { return previews_text_; }

  /// The number that the machine gives to the stroke that `GetStroke` gives next. Nothing with
  /// machines that don't keep them.
  std::optional<std::int64_t> next_stroke() const;
  /// Where reading has ended in the files of other machines of this kind, and at last where it has
  /// begun in the present one.
  std::vector<WriterPlace> places() const;
  /// Whether that stroke may have been written before the user's command.
  bool IsNextDoubtful() const;
  /// Whether that stroke may belong to another job: a spare machine held it when it joined in.
  bool IsNextOlder() const;
  /// How many such strokes there are.
  std::int64_t older() const { return older_; }
  /// How many strokes it is to the first that jobs have, if the next one was written before that
  /// and the user has asked for it.
  std::optional<std::int64_t> CountBeforeNoted() const;
  /// Whether the machine has kept that stroke while it wasn't heard. Nothing while none is queued.
  std::optional<bool> IsNextKept() const;
  /// When the machine was certainly heard and had no more strokes. Nothing while some are on their
  /// way here, as it seems.
  std::optional<std::chrono::steady_clock::time_point> FindLastTouch() const;
  /// The number of the first stroke that was written since the machine answered. Nothing while that
  /// isn't known.
  std::optional<std::int64_t> FindFirstSinceLook() const;
  /// For how long strokes may have been written that can still come: the machine keeps them, and
  /// hasn't been heard since.
  std::chrono::steady_clock::duration GetUnheardTime() const;
  /// To be called when the session ends: what has been written by now belongs to it, though it may
  /// still be on its way.
  void AwaitLast();
  /// Whether a machine that answers, or did until this writer took over from another one, may still
  /// hold strokes that haven't come. After `AwaitLast`, only those from before it count.
  bool IsBehind() const;
  /// Rises with each answer of a machine that is asked for them.
  std::int64_t answers() const { return answers_; }

  // --- The link

  /// Leaves the port to others for a while; nothing is forgotten.
  virtual void SuspendLink();
  virtual void ResumeLink();
  /// The connection to another copy of the program; null for machines.
  HostLink* host_link() const { return host_link_.get(); }

  // --- Stored notes. In a writer's memory, requests take time: none is taken while `IsBusy`.

  std::vector<StoredNotes> stored_notes() const;
  bool IsBusy() const { return busy_; }
  /// Whether the last request got no answer. Reading past the end is answered with no strokes.
  bool HasRequestFailed() const { return request_failed_; }
  /// Lists another folder.
  void SetFolder(const std::filesystem::path& folder);
  /// The notes file that is being written, without its ending. What is copied gets its name.
  void SetTargetNotesName(std::string name) { target_notes_name_ = std::move(name); }
  /// Whether the shadows of the keys are copied under that name too, by writers that store them.
  void SetReadShadows(bool on) { read_shadows_ = on; }
  /// Opens stored notes. False when there are no such notes or they can't be opened.
  virtual bool OpenStoredFile(std::size_t index);
  /// Queues up to `count` strokes of the open notes.
  virtual void ReadStoredStrokes(int first, int count);
  virtual void CloseNotesFile();

  /// One step of the reader thread. Returns the time in which nothing is to be done unless a byte
  /// arrives. Tests call it by hand.
  virtual std::chrono::milliseconds Poll();

 protected:
  /// Connects what the options name. Machines with a link of their own give it to `UseLink`.
  virtual void OpenLink();
  void UseLink(std::unique_ptr<WriterLink> link);
  void StartReaderThread();
  /// To be called in the destructor of every class that starts the thread.
  void StopReaderThread();
  /// The reader thread's last act. May wait for the machine, at most two seconds.
  virtual void TakeLeave() {}
  /// Ends the reader thread's rest.
  void WakeReader();
  /// Rests until `WakeReader` or an answer of the user, whatever the link brings meanwhile.
  void Doze(std::chrono::milliseconds longest) { Rest(longest, -1); }
  bool IsSuspended() const { return suspended_; }
  bool IsStopping() const { return stopping_; }
  void SetState(State state);
  /// What the driver finds wrong with the machine; nothing when that is over. Changes are logged.
  void SetTrouble(std::string_view trouble);
  /// The same when the user doesn't know.
  void SetGap() {
    has_gap_ = true;
    MarkGap();
  }
  /// Strokes that could not be fetched any more, between others that have come.
  void AddMissing(std::int64_t strokes) {
    missing_ += strokes;
    MarkGap();
  }
  /// Queues strokes that the machine has kept until it was asked for them. `first` is the number of
  /// the first one, and so many are known to follow.
  void AddKeptStrokes(const std::vector<StenoKeys>& strokes, std::int64_t first,
                      std::int64_t following = 0);
  /// Says that the machine holds no further strokes. What comes within a second is live. Over a
  /// slow line the answer is old news, so `asked` says when the request for it went out, if one
  /// did.
  void SetCaughtUp(std::chrono::steady_clock::time_point asked = {});
  /// Whether the session waits for the last strokes: see `AwaitLast`.
  bool IsLastAwaited() const;
  /// Says how many strokes the machine held when it answered again. Later ones are live, though
  /// they come with the missed ones.
  void SetHeld(std::int64_t count);
  /// Says when the machine answered first, and how many strokes it held, or 0 if it didn't say.
  void SetFirstLook(std::int64_t end, std::chrono::steady_clock::time_point at);
  /// Names the first stroke that the machine is asked for.
  void BeginAt(std::int64_t number);
  void SetPlaces(std::vector<WriterPlace> places);
  /// See `RisingTime::GoOnBehind`.
  void GoOnBehind(const StrokeTime& last);
  /// Says that the machine held the strokes from `first` to `end` when it answered for the first
  /// time, and that nobody knows which of them are older than the user's command.
  void SetDoubtful(std::int64_t end, std::int64_t first = 0);
  /// Says that the strokes from `first` to `end` may belong to another job.
  void SetOlder(std::int64_t first, std::int64_t end);
  std::int64_t older_end() const;
  /// Says that the strokes from `first` to `end` are from before all that jobs have.
  void SetBeforeNoted(std::int64_t first, std::int64_t end);
  /// Says that the strokes from there on belong to no interrupted job: see `ReturnKept`.
  void SetCalledOff(std::int64_t first);
  /// Opens the port again after it was unplugged. False while there is none to speak through, and
  /// `trouble` says why.
  bool HasPort();

  /// Asks the user on the engine's thread; a later `Poll` finds the answer.
  void Ask(std::function<int()> question);
  std::optional<int> TakeAnswer();
  /// Shows a message there, while the reader thread goes on.
  void Tell(std::function<void()> message);

  void SetStoredNotes(std::vector<StoredNotes> notes);
  /// Seeks the open file and fills `buffer_` from there.
  void ReadStoredBytes(std::int64_t offset, std::size_t count);
  /// Turns `buffer_` into strokes; what is no whole one yet stays.
  virtual void DecodeBuffer();
  void AddReceivedText(std::string_view text);

  WriterOptions options_;
  std::unique_ptr<WriterLink> link_;  ///< never null
  std::unique_ptr<HostLink> host_link_;
  std::string buffer_;                         ///< bytes of a link or file that are not decoded yet
  std::unique_ptr<std::istream> stored_file_;  ///< null when none is open
  std::string stored_pattern_ = "*.*";
  StoredNames stored_names_ = StoredNames::kWhole;
  std::string target_notes_name_;
  bool read_shadows_ = true;
  std::atomic<bool> busy_ = false;
  std::atomic<bool> request_failed_ = false;
  std::atomic<bool> previews_text_ = false;
  std::atomic<std::int64_t> answers_ = 0;

 private:
  struct Desk;
  struct Range {
    std::int64_t first = 0;
    std::int64_t end = 0;
  };
  /// See `ReturnKept`.
  struct Return {
    std::filesystem::path notes;
    std::chrono::steady_clock::time_point since;
    std::int64_t end = std::numeric_limits<std::int64_t>::max();  ///< of the strokes that go there
    std::int64_t count = 0;                                       ///< that have gone there
  };
  friend void RetireWriter(std::unique_ptr<CWriter>, std::function<void(const TimedStroke&)>);

  void OpenSerialPort();
  void ListenToNetwork();
  void ChangeTrouble(std::string& part, std::string_view trouble);
  std::string OwnTrouble() const;
  void ReaderThreadProc();
  void Rest(std::chrono::milliseconds longest, int descriptor);
  void Queue(const StenoKeys& keys, const StrokeTime& time, std::int32_t milliseconds);
  bool IsNextIn(const Range& range) const;
  void TellOfStrokes();
  void ReturnReadIn();
  void EndReturn();

  std::atomic<State> state_ = State::kClosed;
  std::atomic<bool> has_gap_ = false;
  std::atomic<std::int64_t> missing_ = 0;
  std::atomic<std::int64_t> older_ = 0;
  std::atomic<bool> stopping_ = false;
  bool takes_over_ = false;  ///< from another writer of the same machine
  std::thread reader_;
  std::shared_ptr<Desk> desk_;  ///< where the reader and the engine's thread leave word

  std::mutex port_mutex_;  ///< guards who may open the port
  std::atomic<bool> suspended_ = false;
  std::chrono::steady_clock::time_point next_attempt_;

  mutable std::mutex mutex_;  ///< guards what follows
  std::deque<TimedStroke> queue_;
  std::unique_ptr<WaitingStrokes> kept_;  ///< null while the notes take strokes at once
  std::optional<Return> return_;          ///< until the machine has no more
  bool is_behind_gap_ = false;            ///< the next stroke that is queued
  RisingTime rising_time_;
  std::optional<std::int64_t> next_stroke_number_;
  std::optional<std::chrono::steady_clock::time_point> caught_up_;  ///< the machine had no more
  std::chrono::steady_clock::time_point touched_at_;                ///< see `FindLastTouch`
  std::chrono::steady_clock::time_point complete_at_;             ///< all that it had then has come
  std::optional<std::chrono::steady_clock::time_point> ended_;    ///< see `AwaitLast`
  std::int64_t held_ = std::numeric_limits<std::int64_t>::max();  ///< see `SetHeld`
  std::vector<WriterPlace> places_;
  Range doubtful_;                                                      ///< see `SetDoubtful`
  Range older_range_;                                                   ///< see `SetOlder`
  Range before_noted_;                                                  ///< see `SetBeforeNoted`
  std::int64_t called_off_ = std::numeric_limits<std::int64_t>::max();  ///< see `SetCalledOff`
  std::string received_text_;
  std::vector<StoredNotes> stored_notes_;
  std::string port_trouble_;
  std::string machine_trouble_;
};

/// Closes a writer without making the caller wait for its leave-taking. Take its strokes first;
/// those that still come meanwhile go to `on_late_stroke`, on the engine's thread.
void RetireWriter(std::unique_ptr<CWriter> writer,
                  std::function<void(const TimedStroke&)> on_late_stroke = {});

}  // namespace quorvex
