#pragma once

#include <optional>
#include <string>
#include <vector>

#include "document/eng_doc.h"
#include "realtime/outputs.h"
#include "translation/translation_host.h"

namespace quorvex {

/// What somebody reads who is connected to an output of live text.
struct Receiver {
  std::vector<std::string> lines{""};
  std::string received;  ///< everything, with "<" for a backspace and "|" for a new line

  /// Without blanks at the ends of lines.
  std::vector<std::string> Page() const;
};

/// Translates with one such output.
class ReceiverHost : public TranslationHost {
 public:
  /// Caption encoders (kOutCC) can't take text back.
  void Connect(const CUserSet& user, int type = 99);
  RealtimeOutputs* outputs() override { return outputs_ ? &*outputs_ : nullptr; }

  Receiver receiver;

 private:
  std::optional<RealtimeOutputs> outputs_;
};

/// The lines of a transcript as they have to be shown.
std::vector<std::string> PageOf(const CEngDoc& document);

}  // namespace quorvex
