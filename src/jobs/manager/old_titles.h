#pragma once

#include <vector>

#include "jobs/files/file_engine.h"

namespace quorvex {

/// Names the renamed or copied files that still hold their job's earlier name, if there are any. It
/// may be the name of a child, and whoever opens a PDF reads its title.
void TellOldTitles(const std::vector<FileTransfer>& renamed);

}  // namespace quorvex
