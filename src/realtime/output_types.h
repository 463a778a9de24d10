#pragma once

#include <memory>
#include <string_view>

#include "realtime/out_real.h"

namespace quorvex {

/// What a receiver of some type can be told, each a bit of `OutputTypeInfo::options`.
enum OutputOption : unsigned {
  kEditsOption = 1,
  kBoxesOption = 2,
  kAttributeOption = 4,
  kForegroundOption = 8,
  kTimeoutOption = 0x10,
  kRowsOption = 0x20,
  kPreSendOption = 0x40,
  kEncoderOption = 0x80,
  kAudioOption = 0x100,
};

/// All that a type means outside its class.
struct OutputTypeInfo {
  OutputType type;
  std::unique_ptr<COutReal> (*make)(const OutputSettings& settings, OutputHost& host);
  int name;  ///< the string with which users know it
  unsigned options = 0;
  int usual_baud = 9600;                   ///< 0: whatever was set before
  bool sends_captions = false;             ///< to a decoder with a screen of its own
  bool is_for_captions = false;            ///< captioners take turns on it
  bool has_connection = true;              ///< false: the user chooses no connection
  std::string_view usual_channel = "CC1";  ///< or a teletext page
  std::string_view session = {};           ///< what the names of its networked sessions begin with
  int session_flags = 0;
};

/// An unknown type, as a newer version may have stored it, is a plain output.
const OutputTypeInfo& GetOutputType(int type);

}  // namespace quorvex
