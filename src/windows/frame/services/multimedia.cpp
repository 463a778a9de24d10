#include "windows/frame/services/multimedia.h"

#include "audio/mm_thread.h"

namespace quorvex {

CMMThread* GetMultimediaThread() { return FindService<CMMThread>(); }

}  // namespace quorvex
