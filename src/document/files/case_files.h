#pragma once

#include <filesystem>

namespace quorvex {

class CEngDoc;

/// Brings the notes and recordings of a job to where it looks for them, and those of a case with
/// its dictionary. They lie elsewhere when the transcript or the folder of its case was renamed
/// where folders are shown, and when an earlier version kept them together with those of all jobs.
/// A case that begins as a copy of another one gets a copy of its dictionary, and hears what was
/// recorded until then.
void BringFilesOfJob(const CEngDoc& document);

/// Whether notes that lie with those of all jobs may be those of this transcript of a case, as
/// earlier versions had it.
bool MayHaveFilesAmongJobs(const std::filesystem::path& transcript);

}  // namespace quorvex
