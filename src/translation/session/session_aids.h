#pragma once

#include <string>

namespace quorvex {

class AutoBriefs;
class CEngDoc;
class CTranThread;
class DictionarySearch;

enum class AidsFor { kSession, kReader };

/// Grammar and Ardelis take part in the session from now on. In a live one AutoBlocks do, too, and
/// briefs if the user wants them; but not when strokes are only translated for a reader.
void StartAids(CTranThread& session, const DictionarySearch& search,
               AidsFor whom = AidsFor::kSession);
/// Grammar and the others take no further part. Returns what the user has to be told of it, or
/// nothing.
std::string EndAids(CTranThread& session);

/// None unless the transcript is being written live with automatic briefs. Don't keep the pointer:
/// it ends with the session.
AutoBriefs* GetAutoBriefs(const CEngDoc& document);

}  // namespace quorvex
