#pragma once

#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "document/model/doc_handle.h"
#include "realtime/air_lines.h"
#include "realtime/output_event.h"
#include "realtime/scripts/script_command.h"

namespace quorvex {

class COutReal;
class RealtimeOutputs;

/// A display line of prepared text.
struct ScriptLine {
  struct Run {
    std::u16string text;
    int font = 0;
    std::vector<int> indexes = {};  ///< of the characters in their paragraph; none for a file
  };

  /// Reads the line that the position stands on, and with `whole` the rest of its paragraph.
  static std::vector<ScriptLine> Read(const CDocHandle& at, bool whole,
                                      AirScope scope = AirScope::kEverything,
                                      const IsMissedAt& is_missed = {});

  bool BeginsParagraph() const { return start.GetLineStart() <= 0; }
  /// The paragraph whose label stands in front of it; null when there is none.
  const CParagraph* FindLabel() const {
    return live_label || !BeginsParagraph() ? live_label : start.paragraph();
  }
  std::u16string GetText() const;
  /// Whether receivers are in plain text after this line: neither in a colour nor in italics, say.
  bool EndsPlainly() const;
  /// The line itself where it fits; else rows without a margin, made of its label and its words.
  std::vector<ScriptLine> FitInto(int columns) const;

  CDocHandle start;
  std::vector<Run> runs;
  /// Where the line stands in the live transcript, if it was put there: viewers are told of that
  /// page, line and time.
  std::optional<CDocHandle> on_record = {};
  bool is_bare = false;  ///< only the runs are shown: neither margin nor label is put in front
  /// Of the first line of live text: see `FindLabelOnAir`. It stays as long as the line is shown.
  const CParagraph* live_label = nullptr;
};

/// Turns prepared text into events, for all outputs of the user or for a single one.
class ScriptCaptions {
 public:
  explicit ScriptCaptions(RealtimeOutputs& outputs, Receivers receivers = Receivers::kAll)
      : outputs_(&outputs), receivers_(receivers) {}
  explicit ScriptCaptions(COutReal& output) : only_(&output) {}

  /// Sends commands that move or blank the captions. Others mean nothing to an output.
  void SendCommand(const ScriptCommand& command, const CDocHandle& at);
  /// Sends one caption, which stays on the screen until live text follows.
  void SendCaption(std::span<const ScriptLine> lines, CaptionMode style);

 private:
  void BeginCaption(const ScriptLine& line, CaptionMode style);
  void EndCaption(const CDocHandle& at);
  void BeginLine(const ScriptLine& line);
  void SendLine(const ScriptLine& line);
  void SendWord(std::u16string& word, const std::optional<CDocHandle>& place, const CDocHandle& at);
  void SendHead(const ScriptLine& line, int length);
  bool ChangesAttributes(const CDocHandle& at, int font);
  void Tell(OutputEvent event, const EventText& text = {}, const CDocHandle* at = nullptr);
  void TellPopOn(OutputEvent event, CaptionMode style, const CDocHandle* at = nullptr);
  void ForEachOutput(const std::function<void(COutReal& output)>& work) const;

  RealtimeOutputs* outputs_ = nullptr;
  Receivers receivers_ = Receivers::kAll;
  COutReal* only_ = nullptr;
  std::string attributes_;  ///< those in force; empty when the next ones must be sent in any case
  bool left_attributes_ = false;
};

}  // namespace quorvex
