#pragma once

#include <QIcon>
#include <map>

#include "windows/kit/folder_listing.h"

namespace quorvex {

/// The icons of files: those of the commands that open them, or else those of the system.
class FileIcons {
 public:
  const QIcon& Of(const FileEntry& entry);

 private:
  std::map<QString, QIcon> by_extension_;
};

}  // namespace quorvex
