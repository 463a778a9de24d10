#include "audio/speech/writer_vr.h"

#include "audio/speech/sp_engine.h"
#include "writers/writer_factory.h"

namespace quorvex {

CWriterVR::CWriterVR(WriterOptions options) : CWriter(std::move(options)) {
  options_.layout = kTextLayout;
}

CWriterVR::~CWriterVR() {
  if (engine_) engine_->RemoveWriter(*this);
}

void CWriterVR::Open(bool /*resume*/) {
  SetState(State::kReady);
  if (engine_ || options_.mode == WriterMode::kFolder || options_.mode == WriterMode::kMemory)
    return;
  engine_ = GetSpeechEngine();
  if (engine_) engine_->AddWriter(*this);
}

void RegisterSpeechWriter() {
  RegisterWriterDriver(WriterDriver::kSpeech, [](const WriterOptions& options) {
    return std::make_unique<CWriterVR>(options);
  });
}

}  // namespace quorvex
