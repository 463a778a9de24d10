#include "writers/dictionaries/steno_dict.h"

#include <cstring>
#include <utility>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "writers/dictionaries/little_endian.h"

namespace quorvex {
namespace {

using namespace little_endian;

// The header. Two more bytes belong to the writer.
constexpr std::size_t kTableAt = 0;
constexpr std::size_t kTableEndAt = 4;  ///< of the room for the table, which may hold fewer slots
constexpr std::size_t kCountAt = 8;
constexpr std::size_t kHeaderSize = 14;

constexpr std::size_t kStrokeSize = sizeof(StrokeBytes4);

std::string_view KeyOf(const StenoDictEntry& entry) {
  return {reinterpret_cast<const char*>(entry.strokes().data()),
          entry.strokes().size() * kStrokeSize};
}

void AppendRecord(std::string& image, const StenoDictEntry& entry) {
  Append(image, kByte, entry.strokes().size());
  image += KeyOf(entry);
  Append(image, kShort, entry.GetText().size());
  for (const char16_t unit : entry.GetText()) Append(image, kShort, unit);
}

bool Succeeded(const Result& result) {
  if (result) return true;
  WriteLog(result.reason());
  return ReportPassportError();
}

}  // namespace

// --- The file

bool StenoDict::Open(const std::filesystem::path& path) {
  if (!Close()) return false;
  path_ = path;
  made_ = !PathExists(path);
  if (Succeeded(made_ ? ReplaceFile(path, {}) : ReadWholeFile(path, image_)) && ParseHeader()) {
    return true;
  }
  image_.clear();
  return false;
}

bool StenoDict::ParseHeader() {
  if (image_.empty()) {
    image_.resize(kHeaderSize + kLong);
    Put(image_, kTableAt, kLong, kHeaderSize);
    Put(image_, kTableEndAt, kLong, image_.size());
  }
  const std::size_t table = Field(kTableAt);
  const std::size_t end = Field(kTableEndAt);
  const bool is_sound =
      table >= kHeaderSize && table + Field(kCountAt) * kLong <= end && end <= image_.size();
  return is_sound || ReportPassportError();
}

bool StenoDict::Close() {
  const std::string image = std::exchange(image_, {});
  if (!std::exchange(changed_, false) || Succeeded(ReplaceFile(path_, image))) return true;
  if (made_) DeleteFileForced(path_);
  return false;
}

std::size_t StenoDict::Field(std::size_t at) const { return Get(image_, at, kLong); }

void StenoDict::SetField(std::size_t at, std::size_t value) {
  Put(image_, at, kLong, value);
  changed_ = true;
}

std::size_t StenoDict::Slot(int index) const { return Field(kTableAt) + kLong * index; }

std::optional<StenoDict::Record> StenoDict::RecordAt(std::size_t offset) const {
  const std::size_t strokes = Get(image_, offset, kByte);
  const std::size_t key_end = offset + kByte + strokes * kStrokeSize;
  const std::size_t length = Get(image_, key_end, kShort);
  const std::size_t end = key_end + kShort + length * kShort;
  if (offset < kHeaderSize || strokes == 0 || strokes > StenoDictEntry::kMostStrokes ||
      length > StenoDictEntry::kLongestText || end > image_.size()) {
    return std::nullopt;
  }
  const std::string_view image = image_;
  return Record{image.substr(offset, end - offset),
                image.substr(offset + kByte, strokes * kStrokeSize),
                image.substr(key_end + kShort, length * kShort)};
}

// --- Reading

int StenoDict::GetCount() const { return static_cast<int>(Field(kCountAt)); }

std::string_view StenoDict::KeyAt(int index) const {
  if (index < 0 || index >= GetCount()) return {};
  const std::size_t offset = Field(Slot(index));
  if (offset >= image_.size()) return {};
  return std::string_view(image_).substr(offset + kByte, Get(image_, offset, kByte) * kStrokeSize);
}

bool StenoDict::ReadEntry(int index, StenoDictEntry& entry) const {
  entry.Clear();
  if (index < 0 || index >= GetCount()) return ReportPassportError();
  const std::optional<Record> record = RecordAt(Field(Slot(index)));
  if (!record) return ReportPassportError();
  for (std::size_t at = 0; at < record->key.size(); at += kStrokeSize) {
    StrokeBytes4 stroke;
    std::memcpy(stroke.bytes.data(), &record->key[at], kStrokeSize);
    entry.AddStroke(stroke);
  }
  std::u16string text;
  for (std::size_t at = 0; at < record->text.size(); at += kShort) {
    text += static_cast<char16_t>(Get(record->text, at, kShort));
  }
  return entry.SetText(text);
}

int StenoDict::PlaceOf(std::string_view key) const {
  int low = 0;
  int high = GetCount();
  if (KeyAt(high - 1) < key) return high;  // entries mostly come in order
  while (low < high) {
    const int middle = low + (high - low) / 2;
    if (KeyAt(middle) < key) {
      low = middle + 1;
    } else {
      high = middle;
    }
  }
  return low;
}

int StenoDict::FindIndex(const StenoDictEntry& entry, bool exact) const {
  const std::string_view key = KeyOf(entry);
  const int place = PlaceOf(key);
  return !exact || (!key.empty() && KeyAt(place) == key) ? place : -1;
}

int StenoDict::FindLongestMatch(StenoDictEntry& entry, bool& more) const {
  more = false;
  StenoDictEntry head = entry;
  for (int count = entry.GetStrokeCount(); count > 0; --count) {
    head.SetStrokeCount(count);
    const int index = FindIndex(head, true);
    if (index < 0) continue;
    if (!ReadEntry(index, head)) return 0;
    more = count == entry.GetStrokeCount() && KeyAt(index + 1).starts_with(KeyOf(entry));
    entry.SetText(head.GetText());
    return count;
  }
  return 0;
}

// --- Changing

bool StenoDict::CanStore(const StenoDictEntry& entry) const {
  return (IsOpen() && !entry.strokes().empty() && !entry.GetText().empty()) ||
         ReportPassportError();
}

/// Makes room for one more entry. The table grows over the record behind it, which moves to the end
/// of the file.
bool StenoDict::MakeRoomInTable() {
  const std::size_t end = Field(kTableEndAt);
  if (end >= Slot(GetCount() + 1)) return true;
  const std::optional<Record> record = RecordAt(end);
  if (!record) return ReportPassportError();
  const int index = PlaceOf(record->key);
  if (index < GetCount() && Field(Slot(index)) == end) SetField(Slot(index), image_.size());
  SetField(kTableEndAt, end + record->whole.size());
  image_ += std::string(record->whole);
  return true;
}

bool StenoDict::AddEntry(const StenoDictEntry& entry) {
  if (!CanStore(entry)) return false;
  const int index = PlaceOf(KeyOf(entry));
  if (KeyAt(index) != KeyOf(entry)) {
    if (!MakeRoomInTable()) return false;
    const int count = GetCount();
    std::memmove(&image_[Slot(index + 1)], &image_[Slot(index)], kLong * (count - index));
    SetField(kCountAt, count + 1);
  }
  SetField(Slot(index), image_.size());
  AppendRecord(image_, entry);
  return true;
}

bool StenoDict::ReplaceAt(int index, const StenoDictEntry& entry) {
  if (index < 0 || index >= GetCount()) return ReportPassportError();
  if (!CanStore(entry)) return false;
  if (KeyAt(index) != KeyOf(entry)) DeleteAt(index);
  return AddEntry(entry);
}

void StenoDict::DeleteAt(int index) {
  const int count = GetCount();
  if (index < 0 || index >= count) return;
  std::memmove(&image_[Slot(index)], &image_[Slot(index + 1)], kLong * (count - index - 1));
  SetField(kCountAt, count - 1);
}

}  // namespace quorvex
