#pragma once

#include <filesystem>

#include "core/files/zip_archive.h"

namespace quorvex {

// A job's notes and recordings only grow. Those that come back from somebody who got them earlier
// may be the beginning of what is here: they bring nothing, and would take the rest away. So they
// are left out without a question.

bool IsEarlierPart(const std::filesystem::path& coming, const std::filesystem::path& present);
/// The same for a file of an archive.
bool IsEarlierPart(ZipReader& archive, const ZipItem& coming, const std::filesystem::path& present);

}  // namespace quorvex
