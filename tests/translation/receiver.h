#pragma once

#include <optional>
#include <string>
#include <vector>

#include "document/eng_doc.h"
#include "realtime/outputs.h"
#include "translation/translation_host.h"

namespace quorvex {

/// What somebody reads in the window of the CART output.
struct Receiver {
  std::vector<std::string> lines{""};
  std::string received;  ///< everything, with "<" for an erasure and "|" for a new line

  /// Without blanks at the ends of lines, and without the line that was there before the first.
  std::vector<std::string> Page() const;
};

/// Translates with that output.
class ReceiverHost : public TranslationHost {
 public:
  /// With `kOutCC`, a caption encoder that can't take text back comes first in the list.
  void Connect(const CUserSet& user, int type = kOutCART);
  RealtimeOutputs* outputs() override { return outputs_ ? &*outputs_ : nullptr; }

  Receiver receiver;

 private:
  struct : LessonSink {
    void OnText(std::string_view) override {}
    void OnStroke(std::string_view) override {}
  } encoder_;
  std::optional<RealtimeOutputs> outputs_;
};

/// The lines of a transcript as they have to be shown.
std::vector<std::string> PageOf(const CEngDoc& document);

}  // namespace quorvex
