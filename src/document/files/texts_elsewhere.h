#pragma once

#include <filesystem>

namespace quorvex {

/// Where a text or PDF of a transcript belongs: in the folder for jobs, or in that of its case. Two
/// people may send transcripts of one name, which lie elsewhere. The second one's file then stands
/// beside her transcript, and takes nobody's place.
std::filesystem::path FindPlaceOfOutput(const std::filesystem::path& transcript,
                                        const std::filesystem::path& name);

}  // namespace quorvex
