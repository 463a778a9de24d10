#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "writers/stenograph/stenograph_machine.h"

namespace quorvex {

/// Stentura, Elan, Diamante and their kin on USB.
class CWriterSGU : public StenographMachine {
 public:
  using StenographMachine::StenographMachine;
  ~CWriterSGU() override { Close(); }

  bool OpenStoredFile(std::size_t index) override;
  void ReadStoredStrokes(int first, int count) override;
  void CloseNotesFile() override;

 protected:
  void OpenLink() override;
  bool Greet() override;
  bool BeginRealtime() override;
  void Listen() override;
  void OnLinkLost() override {
    LoseTouch();
    is_file_open_ = false;
  }

  std::optional<std::vector<StoredNotes>> ListMemory() override;
  std::optional<Strokes> ReadKept(std::int64_t first, int count) override;
  int MostAtOnce() const override { return 64; }

 private:
  enum class Opening { kOpen, kRefused, kNoAnswer };

  /// Sends a command, and returns the whole reply; empty when none came.
  std::string SendCommand(std::string_view command, std::string_view payload = {});
  Opening OpenFile(std::string_view name);
  /// Reads bytes of the open file. Nothing when the machine doesn't answer.
  std::optional<std::string> Read(std::int64_t offset, std::size_t count);

  bool OpenRealtimeFile();
  bool TakeUpAgain();
  bool ReadMemory(int first, int count);

  std::uint32_t sequence_ = 0;
  bool is_reply_owed_ = false;  ///< one that was given up on may still come
  int silences_ = 0;
  bool is_file_open_ = false;     ///< one in its memory
  std::string stored_name_;       ///< of the one that is being read
  std::int64_t next_record_ = 0;  ///< of that file
  int delivered_ = 0;             ///< strokes of that file; not every record is one
};

}  // namespace quorvex
