#include <algorithm>
#include <fstream>

#include <fcntl.h>
#include <sys/stat.h>
#include <unzip.h>
#include <utf8.h>

#include "core/files/file_version.h"
#include "core/files/files.h"
#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/files/zip_archive.h"
#include "core/text/code_page.h"
#include "core/text/dos_text.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

std::time_t TimeOf(const tm_unz& date) {
  std::tm local{};
  local.tm_year = static_cast<int>(date.tm_year) - 1900;
  local.tm_mon = static_cast<int>(date.tm_mon);
  local.tm_mday = static_cast<int>(date.tm_mday);
  local.tm_hour = static_cast<int>(date.tm_hour);
  local.tm_min = static_cast<int>(date.tm_min);
  local.tm_sec = static_cast<int>(date.tm_sec);
  local.tm_isdst = -1;
  return std::mktime(&local);
}

/// Whether a name leads to a place below the folder that it is unpacked in.
bool StaysInside(std::string_view name) {
  if (name.ends_with('/')) name.remove_suffix(1);
  return std::ranges::all_of(SplitString(name, '/'), IsPlainFileName);
}

Result Damaged(const ZipItem& item) {
  return Result::Failure(item.name + " can't be unpacked: the archive is damaged or protected.");
}

}  // namespace

struct ZipReader::Handle {
  unzFile file;
  std::vector<unz64_file_pos> places;

  ~Handle() { unzClose(file); }

  /// Hands an item's content to `take` in pieces until that returns false. True when all was read
  /// and the checksum is right. If the library doesn't know the method of compression, the pieces
  /// are the compressed bytes.
  template <typename Take>
  bool Read(const ZipItem& item, Take take) {
    if (item.index >= places.size() || unzGoToFilePos64(file, &places[item.index]) != UNZ_OK ||
        unzOpenCurrentFile(file) != UNZ_OK) {
      return false;
    }
    std::string piece(1 << 18, '\0');
    int count;
    std::uint64_t size = 0;
    do {
      count = unzReadCurrentFile(file, piece.data(), static_cast<unsigned>(piece.size()));
      size += static_cast<std::uint64_t>(std::max(count, 0));
    } while (count > 0 && take(std::string_view(piece.data(), count)));
    return unzCloseCurrentFile(file) == UNZ_OK && count == 0 && size == item.size;
  }
};

ZipReader::ZipReader() = default;
ZipReader::~ZipReader() = default;

Result ZipReader::Open(const std::filesystem::path& path) {
  items_.clear();
  handle_.reset();
  const unzFile file = unzOpen64(path.c_str());
  if (file == nullptr) return Result::Failure(PathText(path) + " is no archive.");
  handle_.reset(new Handle{file, {}});
  int found = unzGoToFirstFile(file);
  for (; found == UNZ_OK; found = unzGoToNextFile(file)) {
    unz_file_info64 info;
    std::string name(1 << 16, '\0');
    unz64_file_pos place;
    if (unzGetCurrentFileInfo64(file, &info, name.data(), name.size(), nullptr, 0, nullptr, 0) !=
            UNZ_OK ||
        unzGetFilePos64(file, &place) != UNZ_OK) {
      return Result::Failure(PathText(path) + " is damaged.");
    }
    name.resize(info.size_filename);
    std::ranges::replace(name, '\\', '/');
    // The names in our own old archives are in the user's code page, those of other programs in
    // that of DOS.
    const bool is_dos = info.version >> 8 == 0;
    if (utf8::is_valid(name.begin(), name.end())) {
      name = TextFromName(name);
    } else if (is_dos) {
      name = TextFromName(WideToUtf8(DosToWide(name)));
    }
    items_.push_back({name, info.uncompressed_size, TimeOf(info.tmu_date), items_.size()});
    handle_->places.push_back(place);
  }
  return found == UNZ_END_OF_LIST_OF_FILE ? Result::Ok()
                                          : Result::Failure(PathText(path) + " is damaged.");
}

std::filesystem::path ZipReader::GetTarget(const ZipItem& item,
                                           const std::filesystem::path& folder) {
  return StaysInside(item.name) ? StoredPath(item.name, folder) : std::filesystem::path();
}

bool ZipReader::Read(const ZipItem& item, const std::function<bool(std::string_view piece)>& take) {
  return handle_ && handle_->Read(item, take);
}

bool ZipReader::IsSame(const ZipItem& item, const std::filesystem::path& file) {
  if (!handle_ || !IsRegularFile(file) || FileVersion::Of(file).size != item.size) return false;
  std::ifstream present(file, std::ios::binary);
  std::string there;
  return handle_->Read(item, [&](std::string_view piece) {
    there.resize(piece.size());
    return present.read(there.data(), std::ssize(there)) && there == piece;
  });
}

Result ZipReader::UnzipItemToFile(const ZipItem& item, const std::filesystem::path& folder,
                                  const ByteWatch& watch) {
  const std::filesystem::path target = GetTarget(item, folder);
  if (target.empty()) {
    return Result::Failure(item.name + " was not unpacked: its name leads out of the folder.");
  }
  if (item.name.ends_with('/')) return MakeDirectory(target);
  if (const Result made = MakeDirectory(target.parent_path()); !made) return made;

  FileReplacement file(target);
  bool written = true, wanted = true;
  const bool whole = handle_ && handle_->Read(item, [&](std::string_view piece) {
    written = file.Write(piece);
    wanted = !watch || watch(piece.size());
    return written && wanted;
  });
  if (!wanted) return GivenUp();
  if (written && !whole) return Damaged(item);
  const timespec times[] = {{item.modified, 0}, {item.modified, 0}};
  utimensat(AT_FDCWD, file.temporary().c_str(), times, 0);
  return file.Commit();
}

}  // namespace quorvex
