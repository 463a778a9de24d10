#pragma once

namespace quorvex {

class CEngDoc;

/// Brings the notes and recordings of a job to where it looks for them, and those of a case with
/// its dictionary. They lie elsewhere when the transcript or the folder of its case was renamed
/// where folders are shown, and when an earlier version kept them together with those of all jobs.
/// A case that begins as a copy of another one gets a copy of its dictionary.
void BringFilesOfJob(const CEngDoc& document);

}  // namespace quorvex
