#pragma once

#include <optional>
#include <string>
#include <vector>

#include "document/eng_doc.h"
#include "realtime/outputs.h"
#include "translation/translation_host.h"

namespace quorvex {

/// What a person reads in the window of the CART output.
struct Receiver {
  std::vector<std::string> lines{""};
  std::string received;  ///< all that was sent: "<" erases, "|" begins a line

  /// The lines without blanks at their ends, and without the empty one that was there at first.
  std::vector<std::string> Page() const;
};

/// Sends the translated text to such a receiver.
class ReceiverHost : public TranslationHost {
 public:
  /// If `type` is `kOutCC`, the outputs begin with a caption encoder, which can't take text back.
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

/// The lines that a receiver has to show for this transcript.
std::vector<std::string> PageOf(const CEngDoc& document);
/// The same for a viewer that takes corrections: nothing that was off the record, and no empty
/// line.
std::vector<std::string> PageOnAir(const CEngDoc& document);

}  // namespace quorvex
