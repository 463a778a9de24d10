#include "writers/machines/text_writers.h"

#include <utility>

#include "writers/machines/wire_values.h"

namespace quorvex {
namespace {

using namespace wire;

constexpr std::size_t kLongestText = 256;

/// Adds the strokes of a text. There may be several, which run together when what stands between
/// them is lost.
void AddStenoText(CWriter& writer, std::string_view text) {
  const std::string run = StenoTextToKeys(text, writer.options().layout);
  for (std::size_t i = 0; i < StrokeCount(run); ++i) {
    writer.AddStroke(PlainKeys(std::string_view(run).substr(i * kKeyBytes)));
  }
}

}  // namespace

void CWriterAC::Listen() {
  std::string line;
  for (auto byte = AwaitByte(kIdle); byte && byte != '\n' && byte != '\r';
       byte = AwaitByte(kFrameSilence)) {
    if (*byte >= ' ' && line.size() < kLongestText) line += static_cast<char>(*byte);
  }
  AddStenoText(*this, line);
}

void CWriterFN::Listen() {
  constexpr std::size_t kTextAt = 2;  // behind the brace stands a character that means nothing here
  const std::optional<std::uint8_t> byte = AwaitByte(kIdle);
  if (byte == '{' || byte == '}') {
    const std::string frame = std::exchange(frame_, byte == '{' ? "{" : "");
    if (frame.size() > kTextAt) AddStenoText(*this, frame.substr(kTextAt));
  } else if (byte && !frame_.empty() && frame_.size() < kLongestText) {
    frame_ += static_cast<char>(*byte);
  }
}

FoniksStoredNotes::FoniksStoredNotes(WriterOptions options) : NotesFileReader(std::move(options)) {
  stored_names_ = StoredNames::kShort;
}

std::vector<FoniksStoredNotes::Stroke> FoniksStoredNotes::Decode(const std::filesystem::path&,
                                                                 std::string_view content) {
  std::vector<Stroke> strokes;
  for (std::size_t open = content.find('{'); open != content.npos;) {
    const std::size_t end = content.find_first_of("{}\n", open + 1);
    if (ByteAt(content, end) == '}') {
      const std::string run =
          StenoTextToKeys(content.substr(open + 1, end - open - 1), kStandardLayout);
      for (std::size_t at = 0; at < run.size(); at += kKeyBytes) {
        strokes.push_back({PlainKeys(std::string_view(run).substr(at))});
      }
    }
    open = content.find('{', end);
  }
  return strokes;
}

void CWriterGJ::Listen() {
  constexpr int kLetters = 32;
  constexpr int kKeys = 22;
  StenoKeys keys;
  for (auto byte = AwaitByte(kIdle); byte && byte != ' '; byte = AwaitByte(kFrameSilence)) {
    const int key = (*byte - 'A') & (kLetters - 1);
    if (key < kKeys) keys.Set(kFirstKey + key);
  }
  if (!keys.IsEmpty()) AddStroke(keys);
}

}  // namespace quorvex
