#include "document/files/side_files.h"

#include <string>

namespace quorvex {

namespace fs = std::filesystem;

fs::path WholePath(const fs::path& path) {
  std::error_code error;
  const fs::path whole = fs::weakly_canonical(fs::absolute(path, error), error);
  return error ? path : whole;
}

fs::path FindNameBeside(const fs::path& transcript, std::string_view remark) {
  constexpr std::size_t kRoom = 200;  // a longer name would leave no room for the remark
  const std::string start =
      transcript.stem().native().substr(0, kRoom) + " (" + std::string(remark) + " ";
  std::error_code error;
  for (int number = 1;; ++number) {
    const fs::path name = transcript.parent_path() /
                          (start + std::to_string(number) + ")" + transcript.extension().native());
    if (!fs::exists(name, error)) return name;
  }
}

}  // namespace quorvex
