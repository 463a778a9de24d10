#pragma once

#include <memory>
#include <optional>
#include <string>

#include "realtime/links/web_caption_link.h"
#include "realtime/out_real.h"

namespace quorvex {

/// Type 15: captions for a service on the web, at the address in "URL / Header". Every piece of
/// text bears the time at which it was written. Nothing can be taken back, so the name of whoever
/// speaks waits for his first word.
class COutGoogle : public COutReal {
 public:
  COutGoogle(const OutputSettings& settings, OutputHost& host)
      : COutReal(WithoutBackspaces(settings), host, ShownLetters::kAll) {}
  void Send(std::string_view text) override;
  /// Goes on with the numbers and the clock of an earlier output: the service drops requests with
  /// numbers that it has had.
  void TakeOver(const COutGoogle& earlier) { service_ = earlier.service_; }

 protected:
  std::string ToBytes(std::u16string_view text) const override;
  void SendText(std::string_view text) override;
  std::optional<std::string> MakeWord(std::string_view letters) const override;
  void Backspace() override {}
  void NewLine() override;
  void TakeBackNewLine() override {}
  void WriteText(std::string_view text, bool always) override;
  void SendWaitingHead() override;
  bool IsHeadWaiting(std::string_view head) const override { return waiting_head_ == head; }
  void TakeBackWaitingHead() override;
  void Reset() override;
  bool SendsHeader() const override { return false; }
  void DoTimedWork(Time now) override;
  std::unique_ptr<OutputLink> MakeLink(std::string_view job_name) override;
  std::string DescribeTrouble() const override { return service_->error; }

 private:
  static OutputSettings WithoutBackspaces(OutputSettings settings) {
    settings.allow_backspaces = 0;
    return settings;
  }
  void SendPiece(std::string_view text);
  void SendEntry(std::string_view text);
  std::string MakeStamp() const;

  std::shared_ptr<WebCaptionService> service_ = std::make_shared<WebCaptionService>();
  Time last_entry_{};
  std::optional<std::string> waiting_head_;
};

}  // namespace quorvex
