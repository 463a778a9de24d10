#pragma once

#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "realtime/out_real.h"

namespace quorvex {

// Programs on which attorneys read along.

/// Type 0. Commands stand between STX and ETX; running text stands outside.
class COutLaw : public COutReal {
 public:
  using COutReal::COutReal;
  bool CatchesUp() const override { return true; }
  bool TakesRefreshes() const override { return settings().apply_edits; }
  bool ShowsElsewhere(const CDocHandle& paragraph) const override;

 protected:
  void Backspace() override;
  void NewLine() override;
  /// Leaves the empty line there, since a correction takes it away.
  void TakeBackNewLine() override { has_empty_line_ = true; }
  void SendText(std::string_view text) override;
  void Reset() override;
  void SendBlock(std::string_view fields) override;
  void SendNewEntry(std::string_view entry) override;
  std::string MakeEmptyRecord(std::size_t length) const override;
  void BeginRefresh(std::string_view times) override;
  void EndRefresh() override;
  void SendMark() override;
  void SendTimecode(const StrokeTime& time) override;

 private:
  void SendCommand(const std::string& command);
  void SendFileName();
  void NotePlace(const CParagraph& paragraph, std::pair<int, int> place);
  void BeginNewLines(const StrokeTime& first);

  int page_sent_ = 0;
  bool has_empty_line_ = false;    ///< as the last one
  StrokeTime line_time_;           ///< of the last line
  std::string refresh_from_;       ///< the time of its last line
  std::string refresh_to_;         ///< empty when none is under way
  std::string to_after_midnight_;  ///< of the refresh before, if that began at midnight
  bool corrects_earlier_day_ = false;
  /// What the refresh replaces among the lines of earlier days, until the first new line comes.
  std::vector<LinesOnAir::Range> refreshed_parts_;
  /// Page and line at which each paragraph begins, as the viewer knows them.
  std::map<int, std::pair<int, int>> places_;
  /// The label of another paragraph that stands in front of each of them; mostly there is none.
  std::map<int, std::u16string> labels_;
};

/// Type 1. Every line is marked with its time.
class COutLA : public COutReal {
 public:
  using COutReal::COutReal;
  bool CatchesUp() const override { return true; }

 protected:
  void Backspace() override;
  void NewLine() override;
};

/// Types 2 and 3. Packed times separate the lines; the viewer numbers pages by what it is told.
class COutCV : public COutReal {
 public:
  using COutReal::COutReal;
  void Open(std::string_view job_name) override;
  bool CatchesUp() const override { return true; }

 protected:
  void SendText(std::string_view text) override;
  std::optional<std::string> MakeWord(std::string_view letters) const override;
  void NewLine() override;
  void Reset() override;

 private:
  void SendPage(int page);

  int page_sent_ = 0;
};

}  // namespace quorvex
