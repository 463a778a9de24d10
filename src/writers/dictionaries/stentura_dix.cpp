#include "writers/dictionaries/stentura_dix.h"

#include <utility>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/steno/steno_codec.h"
#include "core/text/strings.h"
#include "writers/dictionaries/stentura_files.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

// The writer has the 22 keys first and the two marks behind them, where the program has the marks
// in front.
constexpr int kMarks = 2;
constexpr KeyBits kWriterNumberBar = 2;
constexpr KeyBits kWriterCommand = 1;
constexpr int kWriterBits = 24;
constexpr int kLostBits = StenoKeys::kBits - kWriterBits;

/// The bytes of a key; none unless the text is whole strokes.
std::string HexToBytes(std::string_view hex) {
  constexpr std::string_view kDigits = "0123456789ABCDEFabcdef";
  if (hex.size() % (2 * kStenturaStrokeBytes) != 0) return {};
  if (hex.find_first_not_of(kDigits) != std::string_view::npos) return {};
  std::string bytes;
  for (std::size_t at = 0; at < hex.size(); at += 2) {
    bytes += static_cast<char>(HexPairToByte(hex.substr(at, 2)));
  }
  return bytes;
}

std::string BytesToStrokeKeys(std::string_view bytes) {
  std::string keys;
  for (; bytes.size() >= kStenturaStrokeBytes; bytes.remove_prefix(kStenturaStrokeBytes)) {
    KeyBits written = 0;
    for (const unsigned char byte : bytes.substr(0, kStenturaStrokeBytes)) {
      written = written << 8 | byte;
    }
    StenoKeys stroke = FromBits(written >> kMarks << kLostBits);
    stroke.Set(StenoKeys::kNumberBar, (written & kWriterNumberBar) != 0);
    AppendKeys(keys, stroke);
  }
  return keys;
}

}  // namespace

std::string CStenturaDix::StrokeKeysToHex(std::string_view keys) {
  std::string hex;
  for (std::size_t i = 0; i < StrokeCount(keys); ++i) {
    const StenoKeys stroke = KeysAt(keys, i);
    const KeyBits written = ToBits(stroke) >> kLostBits << kMarks |
                            (stroke.HasNumberBar() ? kWriterNumberBar : 0) |
                            (stroke.IsCommand() ? kWriterCommand : 0);
    for (int shift = kWriterBits - 8; shift >= 0; shift -= 8) {
      hex += ByteToHex(static_cast<std::uint8_t>(written >> shift));
    }
  }
  return hex;
}

std::string CStenturaDix::HexToStrokeKeys(std::string_view hex_key) {
  return BytesToStrokeKeys(HexToBytes(hex_key));
}

Result CStenturaDix::Open(const fs::path& base) {
  *this = {};
  node_path_ = StoredPath(PathText(base).append(kNodeExtension));
  text_path_ = StoredPath(PathText(base).append(kTextExtension));
  StenturaFiles files;
  Result read = ReadOrMake(node_path_, files.nodes);
  if (read) read = ReadOrMake(text_path_, files.texts);
  if (!read || files.nodes.empty() || files.texts.empty()) return read;
  std::optional<StenturaNode> root = ReadStenturaTree(files);
  if (!root) return Result::Failure(PathText(node_path_) + " or its text file is damaged.");
  root_ = std::move(*root);
  return Result::Ok();
}

Result CStenturaDix::ReadOrMake(const fs::path& path, std::string& content) {
  if (PathExists(path)) return ReadWholeFile(path, content);
  made_.push_back(path);
  return ReplaceFile(path, {});
}

bool CStenturaDix::AddEntry(std::string_view hex_key, std::string_view text) {
  const std::string key = HexToBytes(hex_key);
  if (key.empty() || std::max(key.size(), text.size()) > kStenturaMostBytes) return false;
  AddToStenturaTree(root_, key, std::string(text));
  entries_.reset();
  modified_ = true;
  return true;
}

Result CStenturaDix::Save() {
  if (!modified_) return Result::Ok();
  const Result written = WriteFiles();
  modified_ = !written;
  for (const fs::path& path : std::exchange(made_, {})) {
    if (!written) DeleteFileForced(path);
  }
  return written;
}

Result CStenturaDix::WriteFiles() {
  const std::optional<StenturaFiles> files = WriteStenturaTree(root_);
  too_large_ = !files;
  if (too_large_) return Result::Failure("The dictionary is too large for a Stentura writer.");
  FileReplacement nodes(node_path_);
  FileReplacement texts(text_path_);
  nodes.Write(files->nodes);
  texts.Write(files->texts);
  // One is of no use without the other: both are on the disk before either takes its place.
  Result result = nodes.Flush();
  if (result) result = texts.Commit();
  return result ? nodes.Commit() : result;
}

const std::vector<StenturaTail>& CStenturaDix::Entries() {
  if (!entries_) entries_ = CollectEntries(root_);
  return *entries_;
}

int CStenturaDix::GetEntryCount() { return static_cast<int>(Entries().size()); }

bool CStenturaDix::ReadNext(std::string& keys, std::string& text) {
  if (next_ >= Entries().size()) return false;
  const StenturaTail& entry = Entries()[next_++];
  keys = BytesToStrokeKeys(entry.remainder);
  text = entry.text;
  ConvertWriterText(text);
  return true;
}

}  // namespace quorvex
