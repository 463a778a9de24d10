#include "writers/dictionaries/stentura_files.h"

#include <utility>

#include "writers/dictionaries/little_endian.h"

namespace quorvex {
namespace {

using namespace little_endian;

constexpr std::size_t kRootSlots = 256;
constexpr std::size_t kRootTableSize = kRootSlots * kLong;

// In a word:
constexpr int kKeyByteShift = 24;
constexpr std::uint32_t kOffsetBits = 0x3FFFFF;
constexpr std::uint32_t kBucketFlag = 0x800000;
constexpr std::uint32_t kTextFlags = 0xC00000;

// In the count that begins a record:
constexpr std::uint32_t kWordCountBits = 0x3FFF;
constexpr std::uint32_t kHasText = 0x4000;
constexpr std::uint32_t kIsBucket = 0x8000;

class TreeWriter {
 public:
  std::optional<StenturaFiles> Write(const StenturaNode& root) {
    files_.nodes.assign(kRootTableSize, '\0');
    for (const StenturaNode& child : root.children) {
      const std::uint32_t word = WriteNode(child);
      Put(files_.nodes, child.key_byte * kLong, kLong, word);
    }
    if (std::max(files_.nodes.size(), files_.texts.size()) > kOffsetBits + 1) return std::nullopt;
    return std::move(files_);
  }

 private:
  std::uint32_t WriteNode(const StenturaNode& node) {
    const std::size_t reference = node.is_bucket ? WriteBucket(node) : WriteInnerNode(node);
    return static_cast<std::uint32_t>(std::size_t{node.key_byte} << kKeyByteShift | reference);
  }

  std::size_t WriteBucket(const StenturaNode& bucket) {
    const std::size_t offset = files_.texts.size();
    Append(files_.texts, kShort, kIsBucket | bucket.tails.size());
    for (const StenturaTail& tail : bucket.tails) WriteTail(tail);
    return kBucketFlag | offset;
  }

  std::size_t WriteInnerNode(const StenturaNode& node) {
    std::string words;
    for (const StenturaNode& child : node.children) Append(words, kLong, WriteNode(child));
    const bool has_text = !node.tails.empty();
    if (has_text) {
      Append(words, kLong, kTextFlags | files_.texts.size());
      WriteTail(node.tails.front());
    }
    const std::size_t offset = files_.nodes.size();
    Append(files_.nodes, kShort, words.size() / kLong | (has_text ? kHasText : 0));
    files_.nodes += words;
    return offset;
  }

  void WriteTail(const StenturaTail& tail) {
    for (const std::string* part : {&tail.remainder, &tail.text}) {
      Append(files_.texts, kByte, part->size());
      files_.texts += *part;
    }
  }

  StenturaFiles files_;
};

/// Reads on from a place in a file, and remembers when it has run off the end.
class Record {
 public:
  Record(std::string_view file, std::size_t offset) : file_(file), start_(offset), at_(offset) {}

  std::uint32_t Number(std::size_t size) { return Get(Bytes(size), 0, size); }
  StenturaTail Tail() {
    std::string remainder(Bytes(Number(kByte)));
    return {std::move(remainder), std::string(Bytes(Number(kByte)))};
  }
  bool IsWhole() const { return at_ <= file_.size(); }
  std::size_t size() const { return at_ - start_; }

 private:
  std::string_view Bytes(std::size_t count) {
    at_ += count;
    return IsWhole() ? file_.substr(at_ - count, count) : std::string_view();
  }

  std::string_view file_;
  std::size_t start_;
  std::size_t at_;
};

class TreeReader {
 public:
  explicit TreeReader(const StenturaFiles& files)
      : files_(files), unread_(files.nodes.size() + files.texts.size()) {}

  std::optional<StenturaNode> Read() {
    StenturaNode root;
    Record table(files_.nodes, 0);
    for (std::size_t slot = 0; slot < kRootSlots; ++slot) {
      const std::uint32_t word = table.Number(kLong);
      if (!table.IsWhole() || !LoadChild(root, word, 1)) return std::nullopt;
    }
    return root;
  }

 private:
  bool LoadChild(StenturaNode& parent, std::uint32_t word, std::size_t depth) {
    if (word == 0) return true;
    if (depth > kStenturaMostBytes) return false;
    StenturaNode& node = parent.children.emplace_back();
    node.key_byte = static_cast<std::uint8_t>(word >> kKeyByteShift);
    node.is_bucket = (word & kTextFlags) == kBucketFlag;
    const std::size_t offset = word & kOffsetBits;
    return node.is_bucket ? LoadBucket(node, offset, depth) : LoadLevel(node, offset, depth);
  }

  bool LoadBucket(StenturaNode& bucket, std::size_t offset, std::size_t depth) {
    Record record(files_.texts, offset);
    const std::uint32_t count = record.Number(kShort);
    if ((count & kIsBucket) == 0) return false;
    for (std::uint32_t i = 0; i < count - kIsBucket; ++i) {
      StenturaTail tail = record.Tail();
      if (tail.text.empty()) continue;
      if ((depth + tail.remainder.size()) % kStenturaStrokeBytes != 0) return false;
      bucket.tails.push_back(std::move(tail));
    }
    return Count(record);
  }

  bool LoadLevel(StenturaNode& node, std::size_t offset, std::size_t depth) {
    Record record(files_.nodes, offset);
    const std::uint32_t header = record.Number(kShort);
    const bool has_text = (header & kHasText) != 0 && depth % kStenturaStrokeBytes == 0;
    std::vector<std::uint32_t> words(header & kWordCountBits);
    for (std::uint32_t& word : words) word = record.Number(kLong);
    if (!Count(record)) return false;
    for (const std::uint32_t word : words) {
      if (has_text && (word & kTextFlags) == kTextFlags) return LoadText(node, word & kOffsetBits);
      if (!LoadChild(node, word, depth + 1)) return false;
    }
    return true;
  }

  bool LoadText(StenturaNode& node, std::size_t offset) {
    Record record(files_.texts, offset);
    node.tails.push_back({{}, record.Tail().text});
    return record.IsWhole();
  }

  /// Counts a record as read. A tree has each record once, so words that lead in a circle ask for
  /// more than the files hold; false then.
  bool Count(const Record& record) {
    if (!record.IsWhole() || record.size() > unread_) return false;
    unread_ -= record.size();
    return true;
  }

  const StenturaFiles& files_;
  std::size_t unread_;
};

}  // namespace

std::optional<StenturaFiles> WriteStenturaTree(const StenturaNode& root) {
  return TreeWriter().Write(root);
}

std::optional<StenturaNode> ReadStenturaTree(const StenturaFiles& files) {
  return TreeReader(files).Read();
}

}  // namespace quorvex
