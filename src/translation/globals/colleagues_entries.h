#pragma once

namespace quorvex {

class CEngDoc;

/// To be called when a transcript has been opened. If it has come back from a colleague without her
/// dictionaries, the job's dictionary is offered what she has defined in it: the words read right,
/// but the next strokes wouldn't write them.
void OfferColleaguesEntries(CEngDoc& document);

}  // namespace quorvex
