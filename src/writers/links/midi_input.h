#pragma once

#include <mutex>
#include <string>
#include <vector>

#include "writers/links/writer_link.h"

namespace quorvex {

/// The raw MIDI devices that this computer has now.
std::vector<std::string> ListMidiDevices();

/// The bytes of a MIDI instrument as they come over its cable.
class MidiInput : public WriterLink {
 public:
  /// Without a path, the first device there is.
  explicit MidiInput(std::string path) : path_(std::move(path)) {}
  ~MidiInput() override { Close(); }

  bool OpenPort() override;
  void Close() override;
  bool IsAlive() const override { return descriptor() >= 0; }
  std::string DescribeLastError() const override { return why_not_; }
  bool WaitForInput(int milliseconds) override;
  std::string ReadAvailable() override;
  int descriptor() const override;

 private:
  const std::string path_;
  std::string why_not_;
  mutable std::mutex mutex_;
  int descriptor_ = -1;
};

}  // namespace quorvex
