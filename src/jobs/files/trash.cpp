#include "jobs/files/trash.h"

#include <cctype>
#include <cerrno>
#include <cstdlib>
#include <ctime>
#include <optional>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "core/time/time_text.h"
#include "jobs/files/file_steps.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

struct Trash {
  fs::path folder;
  fs::path top;  ///< of a disk that may be plugged in elsewhere next time; empty for the home's
};

fs::path RealFolder(const fs::path& folder) {
  std::error_code error;
  const fs::path real = fs::weakly_canonical(folder, error);
  return error ? folder : real;
}

/// The disk that a path lies on, or would lie on once it is made.
dev_t DiskOf(fs::path path) {
  struct stat status {};
  while (stat(path.c_str(), &status) != 0 && path.has_relative_path()) path = path.parent_path();
  return status.st_dev;
}

fs::path HomeTrash() {
  const char* data = std::getenv("XDG_DATA_HOME");
  if (data != nullptr && *data == '/') return fs::path(data) / "Trash";
  const char* home = std::getenv("HOME");
  return home != nullptr ? fs::path(home) / ".local/share/Trash" : fs::path();
}

/// Whether the folder is the user's own. Somebody else may have made one of that name to get at his
/// files.
bool IsOwnFolder(const fs::path& folder) {
  struct stat status {};
  return lstat(folder.c_str(), &status) == 0 && S_ISDIR(status.st_mode) &&
         status.st_uid == geteuid();
}

std::optional<Trash> FindTrash(const fs::path& folder) {
  const dev_t disk = DiskOf(folder);
  if (const fs::path home = HomeTrash(); !home.empty() && DiskOf(home) == disk) {
    return Trash{home, {}};
  }
  fs::path top = folder;
  while (top.has_relative_path() && DiskOf(top.parent_path()) == disk) top = top.parent_path();
  const fs::path own = top / (".Trash-" + std::to_string(geteuid()));
  if (PathExists(own) ? IsOwnFolder(own) : !IsReadOnly(top)) return Trash{own, top};
  return std::nullopt;
}

std::string PercentEncoded(const fs::path& path) {
  constexpr std::string_view kPlain = "/-_.~";
  std::string encoded;
  for (const char c : path.native()) {
    const auto byte = static_cast<unsigned char>(c);
    const bool is_plain = (byte < 0x80 && std::isalnum(byte)) || kPlain.find(c) != kPlain.npos;
    encoded += is_plain ? std::string(1, c) : '%' + ByteToHex(byte);
  }
  return encoded;
}

std::string Describe(const Trash& trash, const fs::path& file) {
  const std::tm now = LocalTime(GetUnixTime());
  char date[32];
  std::strftime(date, sizeof date, "%Y-%m-%dT%H:%M:%S", &now);
  const fs::path stored = trash.top.empty() ? file : file.lexically_relative(trash.top);
  return "[Trash Info]\nPath=" + PercentEncoded(stored) + "\nDeletionDate=" + date + "\n";
}

/// Claims a name in the recycle bin: whoever makes its description first has the name. Returns
/// errno, or 0.
int WriteDescription(const fs::path& path, const std::string& text) {
  const int descriptor = open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
  if (descriptor < 0) return errno;
  const bool whole = write(descriptor, text.data(), text.size()) == std::ssize(text);
  close(descriptor);
  if (!whole) unlink(path.c_str());
  return whole ? 0 : ENOSPC;
}

Result Prepare(const Trash& trash) {
  if (Result made = MakeDirectory(trash.folder.parent_path()); !made) return made;
  mkdir(trash.folder.c_str(), 0700);
  if (Result made = MakeDirectory(trash.folder / "info"); !made) return made;
  return MakeDirectory(trash.folder / "files");
}

Result LinkOrCopy(const fs::path& file, const fs::path& kept) {
  std::error_code error;
  // Of a link it is the target that will be replaced, so that is copied.
  if (fs::is_symlink(file, error)) return CopyFileWhole(file, kept);
  fs::create_hard_link(file, kept, error);
  return error ? CopyFileWhole(file, kept) : Result::Ok();
}

/// Puts a file into the recycle bin under a free name. `put` brings it there.
Result PutIntoTrash(const fs::path& path, Result (*put)(const fs::path&, const fs::path&)) {
  const fs::path file = RealFolder(path.parent_path()) / path.filename();
  const std::optional<Trash> trash = FindTrash(file.parent_path());
  if (!trash) return Result::Failure(PathText(file) + " lies on a disk without a recycle bin.");
  if (Result prepared = Prepare(*trash); !prepared) return prepared;
  for (int number = 1;; ++number) {
    const std::string name = file.stem().native() +
                             (number == 1 ? "" : "." + std::to_string(number)) +
                             file.extension().native();
    const fs::path kept = trash->folder / "files" / name;
    const fs::path description = trash->folder / "info" / (name + ".trashinfo");
    const int error =
        PathExists(kept) ? EEXIST : WriteDescription(description, Describe(*trash, file));
    if (error == EEXIST) continue;
    if (error != 0) return FailureAt(file, "moved to the recycle bin", error);
    Result moved = put(file, kept);
    if (!moved) unlink(description.c_str());
    return moved;
  }
}

}  // namespace

bool HasTrash(const fs::path& folder) { return FindTrash(RealFolder(folder)).has_value(); }

Result MoveToTrash(const fs::path& file) { return PutIntoTrash(file, RenameWithoutReplacing); }

Result KeepInTrash(const fs::path& file) { return PutIntoTrash(file, LinkOrCopy); }

}  // namespace quorvex
