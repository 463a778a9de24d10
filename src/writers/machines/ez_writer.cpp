#include "writers/machines/ez_writer.h"

#include <algorithm>

#include "writers/machines/wire_values.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;
using namespace wire;

constexpr int kMostGreetings = 11;
constexpr int kMostQuestions = 3;  ///< in a row that bring nothing
constexpr int kZerosOfEnd = 8;
constexpr auto kPause = 100ms;

bool IsSync(std::uint8_t byte) { return (byte & 0x7E) == 0x7E; }
/// The top bit may be a parity bit.
bool IsZero(std::uint8_t byte) { return (byte & 0x7F) == 0; }

}  // namespace

void CWriterEZ::Converse() {
  if (options_.mode != WriterMode::kMemory) return FollowWriting();
  Download("EZWriter", [this] { return ReadMemory(); });
}

bool CWriterEZ::Greet() {
  for (int attempt = 0; attempt < kMostGreetings; ++attempt) {
    Send("B");
    if (!AwaitMark('B', kPause)) continue;
    Send("\n\n\n");
    DiscardUntilQuiet(10ms);
    return true;
  }
  return false;
}

bool CWriterEZ::BeginRealtime() {
  if (!Connect()) return false;
  Send("S\n\n\n");  // its echo holds no sync byte, and so is passed over
  return true;
}

void CWriterEZ::Listen() {
  if (!IsSync(AwaitByte(kIdle).value_or(0))) return;
  const std::string stroke = AwaitBytes(kPlainStrokeSize, kFrameSilence);
  if (stroke.size() == kPlainStrokeSize) AddStroke(PlainKeys(stroke));
}

bool CWriterEZ::ReadMemory() {
  Send("R\n\n\n");
  Pause(kPause);
  // The echo goes, but no stroke that follows it closely.
  while (Await(0ms) && !IsSync(input().front()) && !IsZero(input().front())) AwaitByte(0ms);
  for (int questions = 0; questions < kMostQuestions; ++questions) {
    const int before = downloaded_.strokes();
    ReceiveStrokes(questions == 0 ? 10s : 2s);
    if (HasSentAll()) return true;
    if (downloaded_.strokes() > before) questions = 0;
  }
  return false;
}

/// Out of the memory, strokes may also come without their sync byte.
void CWriterEZ::ReceiveStrokes(Time silence) {
  std::string unmarked;
  for (int zeros = 0; zeros < kZerosOfEnd;) {
    const std::optional<std::uint8_t> byte = AwaitByte(silence);
    if (!byte) return;
    zeros = IsZero(*byte) ? zeros + 1 : 0;
    if (IsSync(*byte)) {
      unmarked.clear();
      ReceiveMarkedStroke();
    } else if ((unmarked += static_cast<char>(*byte)).size() == kPlainStrokeSize) {
      if (!std::ranges::all_of(unmarked, IsZero)) downloaded_.Add(PlainKeys(unmarked));
      unmarked.clear();
    }
    ShowProgress(downloaded_.strokes());
  }
}

void CWriterEZ::ReceiveMarkedStroke() {
  const std::string stroke = AwaitBytes(kPlainStrokeSize, 2s);
  if (stroke.size() < kPlainStrokeSize) return downloaded_.MarkIncomplete();
  downloaded_.Add(PlainKeys(stroke));
}

bool CWriterEZ::HasSentAll() {
  Send("M");
  const Deadline deadline = After(1s);
  while (AwaitBefore(deadline) && !IsSync(input().front())) {
    const std::uint8_t answer = *AwaitByte(0ms);
    if (!IsZero(answer)) return (answer & 0x7F) == 'M';
  }
  return false;
}

std::vector<EzStoredNotes::Stroke> EzStoredNotes::Decode(const std::filesystem::path&,
                                                         std::string_view content) {
  constexpr std::size_t kHeaderSize = 1024;
  constexpr std::size_t kRecordSize = 4;
  std::vector<Stroke> strokes;
  for (std::size_t at = kHeaderSize; at + kRecordSize <= content.size(); at += kRecordSize) {
    strokes.push_back({PlainKeys(content.substr(at + 1))});
  }
  return strokes;
}

}  // namespace quorvex
