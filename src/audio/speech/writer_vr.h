#pragma once

#include "writers/writer.h"

namespace quorvex {

class CSpEngine;

/// The writer "Speech". It has no port and no thread: the speech engine queues its strokes, which
/// are of the text layout whatever keyboard the user has chosen.
class CWriterVR final : public CWriter {
 public:
  explicit CWriterVR(WriterOptions options);
  ~CWriterVR() override;

  void Open(bool resume = false) override;
  void Close() override {}

 private:
  CSpEngine* engine_ = nullptr;
};

/// Makes the writer known to CreateWriter.
void RegisterSpeechWriter();

}  // namespace quorvex
