#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <vector>

#include "writers/machines/machine_writer.h"
#include "writers/writer_exchange.h"

namespace quorvex {

/// Stentura, Elan, Diamante and their kin, on any cable. The machine only answers: its files are
/// opened and read like those of a disk, and realtime is reading on in the file that is being
/// written. A lost answer costs time but no stroke.
class StenographMachine : public MachineWriter {
 public:
  using MachineWriter::MachineWriter;

 protected:
  using Strokes = std::vector<StenoKeys>;

  void Converse() override;
  void FetchLast() override;
  bool CanRepeat() const override { return true; }

  // --- What the cable makes different

  /// The files in its memory; nothing when the machine falls silent.
  virtual std::optional<std::vector<StoredNotes>> ListMemory() = 0;
  /// Strokes of the realtime file, at its end fewer than asked for. Nothing without a good answer.
  virtual std::optional<Strokes> ReadKept(std::int64_t first, int count) = 0;
  virtual int MostAtOnce() const = 0;

  // --- Realtime

  /// Greets a machine, or gives it some time for its first stroke if it has no file yet. False when
  /// the user gives up.
  bool Reach();
  /// To be called when it has none. The user is told once, and nothing waits for him. The session
  /// gets all that the file will hold, also if the program dies before the machine tells of that.
  void SetEmpty();
  /// Passes over what the file holds. False when the machine falls silent.
  bool SkipToEnd();
  /// Goes to the first stroke of the session. The file has been read to its end.
  void GoToStart(const FirstLook& look, int most_unasked);
  /// Reads on in the file, and returns how many strokes came; nothing without a good answer.
  std::optional<int> ReadOn(bool queue);
  /// To be called after a silence. All that the machine holds when it answers again was written
  /// meanwhile.
  void LoseTouch();
  /// Whether the file is the one that was read so far. A machine that was switched off and on has
  /// begun a new one, in which the last strokes differ. Nothing when it falls silent.
  std::optional<bool> IsSameFile();
  void GoTo(std::int64_t stroke);
  /// Goes on in the file that the machine has now. False when it's silent.
  bool GoToOtherFile();

  // --- The files in its memory

  /// Gives the reader thread something to do for the engine's. `request` returns whether it was
  /// answered.
  void Order(std::function<bool()> request);

  static constexpr char kRealtimeName[] = "REALTIME.000";
  static constexpr char kNoStrokeYet[] = "write a stroke to connect";
  static constexpr int kMostSilences = 3;

  bool is_in_touch_ = false;      ///< no silence since the realtime file was opened or checked
  std::int64_t next_stroke_ = 0;  ///< of the realtime file
  std::int64_t listed_ = 0;       ///< so many strokes the machine says that it holds, if it does

 private:
  KeptStrokes Reader();
  std::optional<std::int64_t> CountHeld(std::int64_t at_least);
  void ServeOrders();

  /// Given when all that the file holds has been written since the command: whether it has begun.
  std::shared_ptr<std::atomic<bool>> has_first_stroke_;
  std::mutex order_mutex_;
  std::function<bool()> order_;  ///< of the engine's thread
};

}  // namespace quorvex
