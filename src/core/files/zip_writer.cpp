#include <algorithm>
#include <fstream>
#include <utility>

#include <sys/stat.h>
#include <zip.h>

#include "core/files/files.h"
#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/files/zip_archive.h"
#include "core/time/clock.h"
#include "core/time/time_text.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

zip_fileinfo InfoFor(std::time_t modified) {
  const std::tm local = LocalTime(modified);
  zip_fileinfo info{};
  info.tmz_date.tm_sec = local.tm_sec;
  info.tmz_date.tm_min = local.tm_min;
  info.tmz_date.tm_hour = local.tm_hour;
  info.tmz_date.tm_mday = local.tm_mday;
  info.tmz_date.tm_mon = local.tm_mon;
  info.tmz_date.tm_year = local.tm_year + 1900;
  info.external_fa = 0100644u << 16;  // Unix permissions of an ordinary file
  return info;
}

}  // namespace

struct ZipWriter::Handle {
  explicit Handle(fs::path path)
      : target(std::move(path)),
        replacement(target),
        archive(zipOpen64(replacement.temporary().c_str(), APPEND_STATUS_CREATE)) {}
  ~Handle() {
    if (archive != nullptr) zipClose(archive, nullptr);
  }

  Result Failed() {
    broken = true;
    if (Result reason = replacement.Flush(); !reason) return reason;
    return Result::Failure(PathText(target) + " could not be written. Is the disk full?");
  }

  Result StartItem(std::string_view name, std::time_t modified, bool large) {
    constexpr unsigned kMadeOnUnix = 3 << 8 | 20, kNameIsUtf8 = 1 << 11;
    std::string slashed(name);
    std::ranges::replace(slashed, '\\', '/');
    const zip_fileinfo info = InfoFor(modified);
    const int started = zipOpenNewFileInZip4_64(
        archive, NameFromText(slashed).c_str(), &info, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED,
        Z_DEFAULT_COMPRESSION, 0, -MAX_WBITS, DEF_MEM_LEVEL, Z_DEFAULT_STRATEGY, nullptr, 0,
        kMadeOnUnix, kNameIsUtf8, large);
    return started == ZIP_OK ? Result::Ok() : Failed();
  }

  Result Write(std::string_view content) {
    const auto size = static_cast<unsigned>(content.size());
    return zipWriteInFileInZip(archive, content.data(), size) == ZIP_OK ? Result::Ok() : Failed();
  }

  Result EndItem() { return zipCloseFileInZip(archive) == ZIP_OK ? Result::Ok() : Failed(); }

  Result Finish() {
    const bool closed =
        archive != nullptr && zipClose(std::exchange(archive, nullptr), nullptr) == ZIP_OK;
    if (closed && !broken) return replacement.Commit();
    Result failure = Failed();
    replacement.Discard();
    return failure;
  }

  fs::path target;
  FileReplacement replacement;
  zipFile archive;
  bool broken = false;
};

ZipWriter::ZipWriter(fs::path path) : handle_(std::make_unique<Handle>(std::move(path))) {}
ZipWriter::~ZipWriter() = default;

Result ZipWriter::AddFile(const fs::path& file, std::string_view name, const ByteWatch& watch) {
  std::ifstream source(file, std::ios::binary);
  struct stat status {};
  if (!source || stat(file.c_str(), &status) != 0 || !S_ISREG(status.st_mode)) {
    return Result::Failure(PathText(file) + " can't be read.");
  }
  constexpr off_t kZip64From = 0xF0000000;  // below 4 GB, with room for what compressing may add
  const Result started = handle_->StartItem(name, status.st_mtime, status.st_size >= kZip64From);
  if (!started) return started;
  std::string piece(1 << 18, '\0');
  do {
    source.read(piece.data(), static_cast<std::streamsize>(piece.size()));
    if (source.bad()) return handle_->Failed();
    const Result written =
        handle_->Write({piece.data(), static_cast<std::size_t>(source.gcount())});
    if (!written) return written;
    if (watch && !watch(static_cast<std::size_t>(source.gcount()))) {
      handle_->broken = true;
      return GivenUp();
    }
  } while (source);
  return handle_->EndItem();
}

Result ZipWriter::AddContent(std::string_view content, std::string_view name) {
  const auto now = GetUnixTime();
  if (const Result started = handle_->StartItem(name, now, false); !started) return started;
  if (const Result written = handle_->Write(content); !written) return written;
  return handle_->EndItem();
}

Result ZipWriter::Close() { return handle_->Finish(); }

}  // namespace quorvex
