#pragma once

#include <mutex>
#include <vector>

#include "writers/machines/machine_writer.h"

namespace quorvex {

/// Stentura, Elan, Diamante and their kin on USB. The machine only answers: its files are opened
/// and read like those of a disk, and realtime is reading on in the file that is being written.
class CWriterSGU : public MachineWriter {
 public:
  using MachineWriter::MachineWriter;
  ~CWriterSGU() override { Close(); }

  bool OpenStoredFile(std::size_t index) override;
  void ReadStoredStrokes(int first, int count) override;
  void CloseNotesFile() override;

 protected:
  void OpenLink() override;
  void Converse() override;
  bool Greet() override;
  bool BeginRealtime() override;
  void Listen() override;
  void FetchLast() override;
  bool CanRepeat() const override { return true; }
  void OnLinkLost() override { is_file_open_ = false; }

 private:
  enum class Opening { kOpen, kRefused, kNoAnswer };

  /// The whole reply; empty when none came.
  std::string SendCommand(std::string_view command, std::string_view payload = {});
  Opening OpenFile(std::string_view name);
  /// Nothing when the machine doesn't answer.
  std::optional<std::string> Read(std::int64_t offset, std::size_t count);

  // Realtime:
  using Strokes = std::vector<StenoKeys>;
  std::optional<Strokes> ReadKept(std::int64_t first, int count);
  bool OpenRealtimeFile();
  bool SkipToEnd();
  /// How many strokes came; nothing without an answer.
  std::optional<int> ReadOn(bool queue);
  bool TakeUpAgain();

  // Its memory:
  void ServeOrders();
  void Order(std::function<bool()> request);
  bool ReadMemory(int first, int count);

  std::uint32_t sequence_ = 0;
  bool is_reply_owed_ = false;  ///< one that was given up on may still come
  bool is_file_open_ = false;
  bool was_empty_ = false;  ///< all that the file holds has been written since the command
  std::int64_t next_record_ = 0;
  std::string last_records_;  ///< those before `next_record_`, to know the file again
  int silences_ = 0;
  std::string stored_name_;  ///< of the file in its memory that is being read
  int delivered_ = 0;        ///< strokes of that file; not every record is one

  std::mutex order_mutex_;
  std::function<bool()> order_;  ///< of the engine's thread; gives whether it was answered
};

}  // namespace quorvex
