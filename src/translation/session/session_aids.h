#pragma once

#include <string>

namespace quorvex {

class AutoBriefs;
class CEngDoc;
class CTranThread;
class DictionarySearch;

enum class AidsFor { kSession, kReader };

/// Grammar and Ardelis take part in the session from now on, and in a live one AutoBlocks and, if
/// the user wants them, briefs. Those are for who writes, and not for who only reads what was
/// written.
void StartAids(CTranThread& session, const DictionarySearch& search,
               AidsFor whom = AidsFor::kSession);
/// Says what the user has to know of it, if anything.
std::string EndAids(CTranThread& session);

/// None unless the transcript is being written live with automatic briefs. Not to be kept.
AutoBriefs* GetAutoBriefs(const CEngDoc& document);

}  // namespace quorvex
