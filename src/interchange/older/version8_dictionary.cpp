#include "interchange/older/version8_dictionary.h"

#include <set>

#include "interchange/dictionaries/entry_texts.h"
#include "interchange/other_systems/byte_cursor.h"
#include "interchange/other_systems/english_keys.h"

namespace quorvex {
namespace {

constexpr std::size_t kStrokeBytes = 3;
constexpr std::size_t kFirstTable = 56;
constexpr std::size_t kTables = 8;
constexpr std::size_t kLengthBytes = 2;

/// Eight tables, one behind the other, hold a byte each for every block: its first stroke, a byte
/// of no use, and its place in the file.
class C8DixFile {
 public:
  C8DixFile(std::string_view file, LayoutId layout) : file_(file), layout_(layout) {}

  ReadDictionary Read() {
    ByteCursor header(file_);
    const std::size_t blocks = header.TakeShort();
    capacity_ = header.TakeShort();
    if (!LeadsToBlocks(std::min(blocks, capacity_))) return {};
    // No byte is read twice: damaged blocks that overlap could make any number of entries.
    std::size_t unread = file_.size();
    std::set<std::size_t> seen;
    for (std::size_t block = 0; block < std::min(blocks, capacity_); ++block) {
      const std::size_t place = PlaceOf(block);
      if (!seen.insert(place).second) continue;
      ByteCursor in(file_, place);
      const std::size_t length = in.TakeShort();
      result_.is_cut_off = result_.is_cut_off || place + kLengthBytes + length > file_.size();
      const std::string_view bytes = in.Take(std::min(length, unread));
      unread -= bytes.size();
      ReadBlock(ByteCursor(bytes), JoinKeyBytes(Table(0, block), Table(1, block), Table(2, block)));
    }
    return std::move(result_);
  }

 private:
  /// Whether most of the tables' places are places of blocks. In a file of another kind that merely
  /// has this ending they lead anywhere.
  bool LeadsToBlocks(std::size_t blocks) const {
    std::size_t astray = 0;
    for (std::size_t block = 0; block < blocks; ++block) {
      const std::size_t place = PlaceOf(block);
      astray += place < kFirstTable + kTables * capacity_ || place >= file_.size();
    }
    return astray * 2 <= blocks;
  }

  std::uint8_t Table(std::size_t table, std::size_t block) const {
    return ByteAt(file_, kFirstTable + table * capacity_ + block);
  }

  std::size_t PlaceOf(std::size_t block) const {
    std::size_t place = 0;
    for (const std::size_t table : {7, 6, 5, 4}) place = place << 8 | Table(table, block);
    return place;
  }

  void ReadBlock(ByteCursor in, EnglishKeys first_stroke) {
    constexpr std::uint8_t kCountBits = 0x7F;
    constexpr std::size_t kMostStrokes = 85;
    while (!in.AtEnd()) {
      const std::size_t strokes = in.Take() & kCountBits;
      if (strokes == 0 || strokes > kMostStrokes) return;
      std::string key = KeyBytes(ToStenoKeys(first_stroke));
      for (std::size_t i = 1; i < strokes; ++i) {
        AppendKeys(key, ToStenoKeys(KeysInOrder(in.Take(kStrokeBytes))));
      }
      if (in.AtEnd() || in.left() <= static_cast<std::size_t>(in.Peek())) return;
      AddEntry(std::move(key), ByteCursor(in.Take(in.Take())));
    }
  }

  void AddEntry(std::string key, ByteCursor field) {
    DixEntry entry;
    entry.SetLayout(layout_);
    entry.key = std::move(key);
    field.TakeIf(0xF9);
    entry.text = UpToZero(field.TakeThrough(DixEntry::kAIDataMark));
    TextDixEntryToInternal(entry.text, true);
    if (!field.AtEnd()) entry.SetAIData(field.rest());
    if (!entry.text.empty()) result_.entries.push_back(std::move(entry));
  }

  std::string_view file_;
  LayoutId layout_;
  std::size_t capacity_ = 0;
  ReadDictionary result_;
};

}  // namespace

ReadDictionary ReadVersion8Dictionary(std::string_view file, LayoutId layout) {
  return C8DixFile(file, layout).Read();
}

}  // namespace quorvex
