#pragma once

#include <memory>

#include "realtime/out_real.h"

namespace quorvex {

/// Type 7: no text, but every stroke as it is written, for another station that translates them
/// itself. Over TCP the recording can go along, and dictionary entries come back; other links get
/// the bare records of 16 bytes.
class COutRS : public COutReal {
 public:
  COutRS(const OutputSettings& settings, OutputHost& host)
      : COutReal(settings, host, ShownLetters::kAll) {}
  void OutputStroke(std::string_view stroke, bool is_on_air, bool takes_back) override;
  void Send(std::string_view /*bytes*/) override {}

 protected:
  void SendText(std::string_view /*text*/) override {}
  void SendStroke(std::string_view stroke) override;
  std::unique_ptr<OutputLink> MakeLink(std::string_view job_name) override;
};

}  // namespace quorvex
