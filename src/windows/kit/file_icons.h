#pragma once

#include <QIcon>
#include <map>

#include "windows/kit/folder_listing.h"

namespace quorvex {

/// The pictures of files: those of the commands that open them, else the system's.
class FileIcons {
 public:
  const QIcon& Of(const FileEntry& entry);

 private:
  std::map<QString, QIcon> by_extension_;
};

}  // namespace quorvex
