#pragma once

#include <cstdint>
#include <string>

#include "settings/values/output_settings.h"

namespace quorvex {

class CEngDoc;
class COutReal;
class RealtimeOutputs;

// The user's list of outputs, as it is edited.

/// Where the text goes: ", COM1 38400", " P: 4000 (court.example)".
std::string DescribeConnection(const OutputSettings& output);
/// The name of the output's type, and its connection.
std::string DescribeOutput(const OutputSettings& output);

/// Gives the output another type, with the values that its receivers usually need.
void ChooseOutputType(OutputSettings& output, int type);

/// Adds an output at the end of the list. A serial port serves one output, so whichever had it
/// goes. Some types use none, whatever their settings say.
void AddOutput(RealtimeOutputs& outputs, const OutputSettings& output);
/// Asks for the name of the file in which an output that is writing a shared one goes on.
void RenameSharedFile(COutReal& output);
/// Gives an output other settings. With another type it moves to the end of the list. If it is
/// sending the text of `live`, it goes on with that.
void ChangeOutput(RealtimeOutputs& outputs, int index, const OutputSettings& output,
                  const CEngDoc* live);

/// Tells whose output it is, wherever that stands in the list. A number, since jobs that keep it
/// are handed on, and an address is nobody else's business.
std::uint32_t IdentifyReceiver(const OutputSettings& output);
/// The outputs that are off alone, each with its place, type and receiver.
std::string DescribeSwitchedOff(const RealtimeOutputs& outputs);
/// Switches them off again, wherever they stand now.
void SwitchOffAgain(RealtimeOutputs& outputs, const std::string& switched_off);

}  // namespace quorvex
