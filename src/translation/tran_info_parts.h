#pragma once

#include <chrono>
#include <map>
#include <optional>
#include <set>

#include "realtime/outputs.h"
#include "translation/text/output_writer.h"
#include "translation/text/unit_placement.h"
#include "translation/text/unit_writer.h"
#include "translation/text/whole_captions.h"
#include "translation/tran_info.h"

namespace quorvex {

/// What the output stage works with. Only for its own sources.
struct CTranInfo::Parts {
  Parts(CTranInfo& stage, bool at_end)
      : writer(stage.at_, stage.host_, at_end,
               [&stage](OutputEvent event, const EventText& text, const CDocHandle* at,
                        Receivers receivers) {
                 stage.host_.outputs()->BroadcastToOutputs(text, event, at, receivers);
               }),
        units(stage, writer, stage.state_),
        placement(stage, units, stage.state_,
                  [&stage](const TranslatedEntry& entry) { stage.Apply(entry); }) {}

  OutputWriter writer;
  UnitWriter units;
  UnitPlacement placement;
  /// Each output that shows whole captions has its own, as if it were the only one.
  std::map<COutReal*, WholeCaptions> whole_captions;
  /// By when the last caption can still be shown. Output is off by now.
  std::optional<std::chrono::steady_clock::time_point> caption_ends;
  /// The text from here on waits until `RepeatParagraphs` has found out whose it is.
  std::optional<CDocHandle> unsettled;
  /// The ids of the label lines that it has brought back.
  std::set<int> lines;
};

inline bool BeginsSentence(const CTranEntry& unit) {
  return unit.IsParagraph() || unit.code == TranCode::kTerminalMark;
}

}  // namespace quorvex
