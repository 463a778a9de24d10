#include "realtime/relay/out_rs.h"

#include <cstddef>
#include <functional>
#include <span>

#include "core/text/strings.h"
#include "realtime/links/tcp_text_link.h"
#include "realtime/relay/audio_stream.h"
#include "writers/host_packets.h"
#include "writers/links/packet_link.h"

namespace quorvex {
namespace {

/// The link to another station. Its socket sees to it that every stroke arrives once, whatever
/// happens to the connection.
class StationLink : public OutputLink {
 public:
  StationLink(const COutReal& output, OutputHost& host) : output_(output), host_(host) {
    socket_.SetOnNewPeer([this] { audio_.StartAgain(); });
    socket_.SetHandler([&host](int command, std::string_view payload) {
      if (command == CEdSocket::kEntry && host.take_peer_entry) host.take_peer_entry(payload);
    });
  }

  std::string receiver() const override {
    return settings().address + ':' + IntToString(settings().port);
  }

  void Pump(Time now) override {
    if (socket_.state() == LinkState::kClosed) {
      socket_.Connect(settings().address, settings().port, LoginText(settings()));
    }
    if (!settings().audio || !host_.get_recording) return;
    const std::filesystem::path recording =
        output_.IsOpen() ? host_.get_recording() : std::filesystem::path();
    host_.sound_off_air.Follow(receiver(), recording, !output_.enabled(), now);
    audio_.Follow(recording, now);
    if (socket_.IsConnected()) audio_.StreamAudio(now);
  }

  State state() const override {
    return socket_.IsConnected() ? State::kConnected : State::kConnecting;
  }
  std::string DescribeFailure() const override {
    return socket_.IsConnected() ? "" : socket_.failure().text;
  }

  bool Send(std::string_view records) override {
    for (std::size_t at = 0; at < records.size(); at += sizeof(TimedStroke)) {
      socket_.SendCommand(CEdSocket::kStroke, std::string(records.substr(at, sizeof(TimedStroke))));
    }
    return true;
  }

  /// Audio that lags is no trouble while the job goes on, but at its end it is waited for.
  std::size_t waiting() const override {
    return output_.IsOpen() ? socket_.CountWaiting(false)
                            : socket_.CountWaiting(true) + audio_.CountRest();
  }

 private:
  const OutputSettings& settings() const { return output_.settings(); }

  void HideSoundOffAir(const std::filesystem::path& recording, std::uint64_t begin,
                       std::span<char> sound) const {
    const char silence = host_.get_silence ? host_.get_silence(recording) : '\0';
    host_.sound_off_air.Silence(receiver(), recording, begin, sound, silence);
  }

  const COutReal& output_;
  OutputHost& host_;
  CEdSocket socket_;
  AudioStream audio_{socket_, std::bind_front(&StationLink::HideSoundOffAir, this)};
};

}  // namespace

std::unique_ptr<OutputLink> COutRS::MakeLink(std::string_view job_name) {
  if (settings().connection_type != kTcp) return COutReal::MakeLink(job_name);
  return std::make_unique<StationLink>(*this, host());
}

void COutRS::OutputStroke(std::string_view stroke, bool is_on_air, bool takes_back) {
  if (lesson()) return Output(OutputEvent::kStroke, stroke);
  const bool is_on = is_on_air && enabled() && IsOpen();
  SentStrokes& sent = live_switch().sent_strokes();
  const bool is_behind_gap = !takes_back && is_on && sent.LacksLast();
  if (takes_back ? !sent.TakeBack(is_on) : !sent.Add(is_on)) return;
  constexpr std::size_t kLayoutAt = 1;
  std::string record(stroke);
  if (is_behind_gap) record[kLayoutAt] |= static_cast<char>(kBehindHeldBack);
  Output(OutputEvent::kStroke, record);
}

void COutRS::SendStroke(std::string_view stroke) {
  if (lesson()) return lesson()->OnStroke(stroke);
  COutReal::Send(stroke);
}

}  // namespace quorvex
