#include "audio/speech/sp_engine.h"

#include "settings/user_set.h"
#include "writers/writer_options.h"

namespace quorvex {

CSpEngine* GetSpeechEngine() {
  static CSpEngine engine;
  return GetUserSet().settings.translation.current_writer == kSpeechWriter ? &engine : nullptr;
}

}  // namespace quorvex
