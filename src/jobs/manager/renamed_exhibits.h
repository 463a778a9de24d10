#pragma once

#include <vector>

#include "jobs/files/file_engine.h"

namespace quorvex {

/// To be called when files were renamed together. Has the transcripts among them name their
/// exhibits and pictures as those are called now: the next delivery would lack them.
void FollowRenamedExhibits(const std::vector<FileTransfer>& renamed);

}  // namespace quorvex
