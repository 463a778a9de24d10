#include "writers/machines/midi_keyboard.h"

#include <utility>

#include "core/log.h"
#include "core/text/strings.h"
#include "writers/links/midi_input.h"
#include "writers/links/port_log.h"
#include "writers/machines/wire_values.h"

namespace quorvex {
namespace {

using namespace wire;

constexpr int kSecondMichela = 37;

constexpr int kNoteOff = 0x80;
constexpr int kNoteOn = 0x90;
constexpr int kFirstClockByte = 0xF8;  ///< these may stand anywhere, also inside a message

constexpr int kKeysOfHand = 10;
constexpr int kLeftHand = 48;
constexpr int kRightHand = 63;

int NoteKey(int note) {
  if (note >= kLeftHand && note < kLeftHand + kKeysOfHand) return kFirstKey + note - kLeftHand;
  if (note < kRightHand || note >= kRightHand + kKeysOfHand) return kNoKey;
  return kFirstKey + kKeysOfHand + note - kRightHand;
}

}  // namespace

CWriterMD::CWriterMD(WriterOptions options)
    : MachineWriter(std::move(options)), ends_at_first_release_(options_.type == kSecondMichela) {}

void CWriterMD::Open(bool resume) {
  const bool is_stored =
      options_.mode == WriterMode::kFolder || options_.mode == WriterMode::kMemory;
  is_stored ? SetState(State::kReady) : MachineWriter::Open(resume);
}

void CWriterMD::OpenLink() { UseLink(std::make_unique<MidiInput>(options_.midi_device)); }

/// Drops what was played before: it is no testimony.
bool CWriterMD::BeginRealtime() {
  DiscardInput();
  return true;
}

void CWriterMD::Listen() {
  if (const auto byte = AwaitByte(kIdle)) AddByte(*byte);
}

void CWriterMD::OnLinkLost() {
  status_ = 0;
  note_.reset();
  held_ = chord_ = {};
}

void CWriterMD::AddByte(std::uint8_t byte) {
  if (byte >= kFirstClockByte) return;
  if (byte & 0x80) {
    status_ = byte & 0xF0;  // on any channel
    note_.reset();
  } else if (status_ == kNoteOn || status_ == kNoteOff) {
    if (const auto note = std::exchange(note_, std::nullopt)) return AddEvent(status_, *note, byte);
    note_ = byte;
  }
}

void CWriterMD::AddEvent(int status, int note, int velocity) {
  if (IsPortLogOn()) {
    WriteLog("MIDI: " + IntToString(status) + "/" + IntToString(velocity) + "/" +
             IntToString(note) + "\n");
  }
  const bool is_down = status == kNoteOn && velocity > 0;
  held_.Set(NoteKey(note), is_down);
  if (is_down) return chord_.Set(NoteKey(note));
  if (ends_at_first_release_) held_ = {};
  if (held_.IsEmpty() && !chord_.IsEmpty()) AddStroke(std::exchange(chord_, {}));
}

}  // namespace quorvex
