#pragma once

#include <functional>
#include <memory>
#include <string>

#include "realtime/links/output_link.h"
#include "realtime/output_host.h"
#include "session/shared/shared_session.h"
#include "writers/links/host_link.h"

namespace quorvex {

// Shared sessions in the role of an output's or a writer's link. Both links are made before the
// user has been asked which session it shall be. Whoever asks holds a weak pointer, since the link
// may be gone when the answer comes.

/// The link of a realtime output, which hosts its session.
class SessionOutputLink final : public OutputLink {
 public:
  /// `take_global` gets the entries that the other stations of a session of strokes define.
  SessionOutputLink(std::shared_ptr<SessionService> service, const OutputSession& wanted,
                    std::function<void(std::string_view packet)> take_global);
  ~SessionOutputLink() override;

  /// Returns a function that runs `edit`, which lets the user name the session, and then creates
  /// the session unless `edit` returned false. It is to be called once, at a time when the user may
  /// be asked.
  using Edit = std::function<bool(SharedSession& session)>;
  std::function<void()> MakeOpener(Edit edit) const;

  std::string receiver() const override { return receiver_; }
  void Pump(Time /*now*/) override { Flush(); }
  State state() const override;
  std::string DescribeFailure() const override;
  bool Send(std::string_view bytes) override;
  bool KeepsCopy() const override { return true; }
  void Replace(std::size_t begin, std::string_view bytes) override {
    shared_->session.stream().Replace(begin, bytes);
  }
  bool TakesThemAlong() const override { return false; }
  std::size_t waiting() const override { return shared_->session.stream().waiting(); }
  void HoldNothingBack() override { holds_back_ = false; }
  void Flush() override { shared_->session.stream().FlushStream(holds_back_); }

  /// Sends a dictionary entry to the stations that get this one's strokes, if there are any.
  static void SendGlobal(std::string_view packet);

 private:
  struct Shared {
    explicit Shared(std::shared_ptr<SessionService> service) : session(std::move(service)) {}

    SharedSession session;
    bool was_asked = false;
  };

  const std::string receiver_;
  const std::shared_ptr<Shared> shared_;
  bool holds_back_ = true;
};

/// The link of a writer whose strokes are those of another station.
class SessionWriterLink final : public HostLink {
 public:
  explicit SessionWriterLink(std::shared_ptr<SessionService> service);
  ~SessionWriterLink() override { session_->Close(); }

  /// The session, which the user has yet to choose and join.
  std::weak_ptr<SharedSession> session() const { return session_; }

  void SetHandler(Handler handler) override { *handler_ = std::move(handler); }
  bool IsConnected() const override { return session_->CanSend(); }
  bool SendCommand(int command, std::string payload) override;

 private:
  const std::shared_ptr<SharedSession> session_;
  const std::shared_ptr<Handler> handler_ = std::make_shared<Handler>();
};

}  // namespace quorvex
