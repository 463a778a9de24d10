#pragma once

namespace quorvex {

class CEngDoc;
class RealtimeOutputs;

/// Whether the user has stopped another job off the record today. To be called before that one is
/// forgotten (`KeepLiveJob`).
///
/// Whoever begins this job right behind it with one button doesn't think of output, and her words
/// may come among a colleague's captions: then it begins as the same job would go on, off the
/// record.
bool FollowOutputOfLastJob(CEngDoc& document, const RealtimeOutputs& outputs, bool one_button);

/// Whether a colleague may be writing on the same captions now, since the user has just stopped a
/// job off the record.
bool MayRestFromCaptions(const RealtimeOutputs& outputs);

}  // namespace quorvex
