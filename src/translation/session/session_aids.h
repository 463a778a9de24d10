#pragma once

namespace quorvex {

class AutoBriefs;
class CDixDoc;
class CEngDoc;
class CTranThread;

/// Grammar takes part in the session from now on, and in a live one AutoBlocks and, if the user
/// wants them, briefs.
void StartAids(CTranThread& session, CDixDoc* main_dictionary);
void EndAids(CTranThread& session);

/// None unless the transcript is being written live with automatic briefs. Not to be kept.
AutoBriefs* GetAutoBriefs(const CEngDoc& document);

}  // namespace quorvex
