#include "realtime/output_types.h"

#include <algorithm>

#include "realtime/captions/out_cc.h"
#include "realtime/captions/out_co.h"
#include "realtime/captions/out_google.h"
#include "realtime/captions/out_lc.h"
#include "realtime/captions/out_tt.h"
#include "realtime/display_outputs.h"
#include "realtime/relay/out_key.h"
#include "realtime/relay/out_rs.h"
#include "realtime/viewer_outputs.h"
#include "string_ids/realtime.h"

namespace quorvex {
namespace {

template <class Type>
std::unique_ptr<COutReal> Make(const OutputSettings& settings, OutputHost& host) {
  return std::make_unique<Type>(settings, host);
}

constexpr int kTextSession = 0x10;
constexpr int kStrokeSession = 0x40;

constexpr unsigned kScreenOptions = kForegroundOption | kTimeoutOption | kRowsOption;
constexpr unsigned kCaptionOptions =
    kScreenOptions | kBoxesOption | kAttributeOption | kPreSendOption | kEncoderOption;

constexpr OutputTypeInfo kTypes[] = {
    {.type = kOutLaw,
     .make = Make<COutLaw>,
     .name = str::kOutputTrellisMobile,
     .options = kEditsOption | kAttributeOption,
     .usual_baud = 38400,
     .session = "TR-",
     .session_flags = kTextSession},
    {.type = kOutLA, .make = Make<COutLA>, .name = str::kOutputLegalAssistant},
    {.type = kOutLiveNote, .make = Make<COutCV>, .name = str::kOutputLivenote},
    {.type = kOutCaseView,
     .make = Make<COutCV>,
     .name = str::kOutputCaseview,
     .usual_baud = 2400,
     .session_flags = kTextSession},
    {.type = kOutCC,
     .make = Make<COutCC>,
     .name = str::kOutputClosedCaptioning,
     .options = kCaptionOptions,
     .usual_baud = 1200,
     .sends_captions = true,
     .is_for_captions = true},
    {.type = kOutSR,
     .make = Make<COutSR>,
     .name = str::kOutputSilentRadio,
     .options = kAttributeOption | kForegroundOption | kTimeoutOption,
     .usual_baud = 1200},
    {.type = kOutAnsi,
     .make = Make<COutAnsi>,
     .name = str::kOutputAnsi,
     .session_flags = kTextSession},
    {.type = kOutRS,
     .make = Make<COutRS>,
     .name = str::kOutputQuorvexKeyrelay,
     .options = kAudioOption,
     .session = "KR-",
     .session_flags = kStrokeSession},
    {.type = kOutKey,
     .make = Make<COutKey>,
     .name = str::kOutputKeyboardMacro,
     .has_connection = false},
    {.type = kOutDW,
     .make = Make<COutDW>,
     .name = str::kOutputTransluxDatawall,
     .options = kScreenOptions},
    {.type = kOutTT,
     .make = Make<COutTT>,
     .name = str::kOutputTeletext,
     .options = kCaptionOptions,
     .usual_baud = 0,
     .sends_captions = true,
     .is_for_captions = true,
     .usual_channel = "888"},
    {.type = kOutLC,
     .make = Make<COutLC>,
     .name = str::kOutputLedCaptionvisionDisplay,
     .options = kForegroundOption | kRowsOption | kPreSendOption,
     .is_for_captions = true},
    {.type = kOutInc,
     .make = Make<COutInc>,
     .name = str::kOutputIncrementalAscii,
     .options = kTimeoutOption | kRowsOption,
     .has_connection = false},
    {.type = kOutCO,
     .make = Make<COutCO>,
     .name = str::kOutputChyronCodi,
     .options = kBoxesOption | kTimeoutOption | kRowsOption,
     .usual_baud = 19200,
     .is_for_captions = true},
    {.type = kOutCART,
     .make = Make<COutCART>,
     .name = str::kOutputCartWindow,
     .has_connection = false},
    {.type = kOutGoogle,
     .make = Make<COutGoogle>,
     .name = str::kOutputYoutubeCaptioning,
     .is_for_captions = true,
     .has_connection = false},
};

}  // namespace

const OutputTypeInfo& GetOutputType(int type) {
  static constexpr OutputTypeInfo kUnknown = {.make = Make<COutReal>};
  const auto* const info = std::ranges::find(kTypes, type, &OutputTypeInfo::type);
  return info == std::end(kTypes) ? kUnknown : *info;
}

}  // namespace quorvex
