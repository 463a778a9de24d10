#pragma once

namespace quorvex {

class CEngDoc;

/// Brings the notes, recordings and dictionary of a case's job to where it looks for them. They lie
/// elsewhere when the folder of the case was renamed where folders are shown, and when an earlier
/// version kept them together with those of all jobs.
void BringFilesOfCase(const CEngDoc& document);

}  // namespace quorvex
