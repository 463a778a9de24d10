#pragma once

#include "windows/frame/services/services.h"

namespace quorvex {

class CMMThread;

/// The program's recording and playback (audio/mm_thread.h); null without the audio part.
CMMThread* GetMultimediaThread();

}  // namespace quorvex
