// The sound devices of PulseAudio and PipeWire.

#include <algorithm>
#include <chrono>
#include <mutex>
#include <thread>

#include <pulse/pulseaudio.h>

#include "audio/devices/sound_system.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;

constexpr std::uint32_t kServersChoice = UINT32_MAX;
constexpr pa_usec_t kFragment = 20 * PA_USEC_PER_MSEC;
constexpr pa_usec_t kOutputQueue = 400 * PA_USEC_PER_MSEC;

/// A connection with the thread that serves it. Whatever belongs to it is used under its lock.
class Server {
 public:
  Server() {
    pa_context_connect(context_, nullptr, PA_CONTEXT_NOAUTOSPAWN, nullptr);
    pa_threaded_mainloop_start(loop_);
    WaitUntil([this] { return IsReady() || !PA_CONTEXT_IS_GOOD(pa_context_get_state(context_)); });
  }
  ~Server() {
    pa_threaded_mainloop_stop(loop_);
    pa_context_disconnect(context_);
    pa_context_unref(context_);
    pa_threaded_mainloop_free(loop_);
  }
  Server(const Server&) = delete;
  Server& operator=(const Server&) = delete;

  void lock() { pa_threaded_mainloop_lock(loop_); }
  void unlock() { pa_threaded_mainloop_unlock(loop_); }
  pa_context* context() const { return context_; }
  bool IsReady() const { return pa_context_get_state(context_) == PA_CONTEXT_READY; }

  /// Waits for some seconds at most. The library's own waiting has no limit, and a server can hang.
  void WaitUntil(const std::function<bool()>& condition) {
    const auto end = std::chrono::steady_clock::now() + 8s;
    for (; std::chrono::steady_clock::now() < end; std::this_thread::sleep_for(1ms)) {
      const std::lock_guard locked(*this);
      if (condition()) return;
    }
  }

 private:
  pa_threaded_mainloop* loop_ = pa_threaded_mainloop_new();
  pa_context* context_ = pa_context_new(pa_threaded_mainloop_get_api(loop_), "Quorvex");
};

class Stream {
 public:
  Stream(std::shared_ptr<Server> server, const char* title, const pa_sample_spec& samples)
      : server_(std::move(server)), samples_(samples) {
    const std::lock_guard locked(*server_);
    stream_ = pa_stream_new(server_->context(), title, &samples_, nullptr);
  }
  ~Stream() {
    if (stream_ == nullptr) return;
    const std::lock_guard locked(*server_);
    pa_stream_set_read_callback(stream_, nullptr, nullptr);
    pa_stream_disconnect(stream_);
    pa_stream_unref(stream_);
  }
  Stream(const Stream&) = delete;
  Stream& operator=(const Stream&) = delete;

  bool Connect(const std::function<int()>& connect) {
    if (const std::lock_guard locked(*server_); stream_ == nullptr || connect() < 0) return false;
    server_->WaitUntil([this] { return pa_stream_get_state(stream_) != PA_STREAM_CREATING; });
    return IsReady();
  }
  bool IsReady() {
    const std::lock_guard locked(*server_);
    return pa_stream_get_state(stream_) == PA_STREAM_READY;
  }

  Server& server() const { return *server_; }
  pa_stream* get() const { return stream_; }
  std::uint32_t BytesOf(pa_usec_t time) const { return pa_usec_to_bytes(time, &samples_); }
  std::size_t frame_size() const { return pa_frame_size(&samples_); }

 private:
  std::shared_ptr<Server> server_;
  pa_sample_spec samples_;
  pa_stream* stream_;
};

pa_sample_spec SamplesOf(const WaveFormat& format) {
  pa_sample_format_t coding = format.bits == 8 ? PA_SAMPLE_U8 : PA_SAMPLE_S16LE;
  if (format.codec == WaveFormat::kMuLaw) coding = PA_SAMPLE_ULAW;
  if (format.codec == WaveFormat::kALaw) coding = PA_SAMPLE_ALAW;
  return {coding, static_cast<std::uint32_t>(format.rate),
          static_cast<std::uint8_t>(format.channels)};
}

const char* OrDefault(const std::string& device) {
  return device.empty() ? nullptr : device.c_str();
}

class Input final : public SoundInput {
 public:
  Input(std::shared_ptr<Server> server, const WaveFormat& format, SoundSystem::Listener listener)
      : listener_(std::move(listener)),
        silence_(format.SilenceByte()),
        stream_(std::move(server), "Recording", SamplesOf(format)) {}

  bool Connect(const std::string& device) {
    return stream_.Connect([&] {
      const pa_buffer_attr buffer{kServersChoice, kServersChoice, kServersChoice, kServersChoice,
                                  stream_.BytesOf(kFragment)};
      pa_stream_set_read_callback(stream_.get(), OnSound, this);
      // Without DONT_MOVE the server puts another microphone in the place of an unplugged one.
      const int flags = PA_STREAM_ADJUST_LATENCY | PA_STREAM_DONT_MOVE;
      return pa_stream_connect_record(stream_.get(), OrDefault(device), &buffer,
                                      static_cast<pa_stream_flags_t>(flags));
    });
  }
  bool IsLost() override { return !stream_.IsReady(); }
  std::string GetDeviceName() override {
    const std::lock_guard locked(stream_.server());
    const char* const name = pa_stream_get_device_name(stream_.get());
    return name ? name : "";
  }

 private:
  static void OnSound(pa_stream* stream, std::size_t, void* self) {
    const Input& input = *static_cast<Input*>(self);
    const void* bytes = nullptr;
    for (std::size_t size = 0; pa_stream_peek(stream, &bytes, &size) == 0 && size > 0;) {
      if (bytes != nullptr) {
        input.listener_({static_cast<const char*>(bytes), size});
      } else {
        input.listener_(std::string(size, input.silence_));
      }
      pa_stream_drop(stream);
    }
  }

  SoundSystem::Listener listener_;
  char silence_;
  Stream stream_;
};

class Output final : public SoundOutput {
 public:
  Output(std::shared_ptr<Server> server, const pa_sample_spec& samples)
      : stream_(std::move(server), "Playback", samples) {}
  ~Output() override {
    const std::lock_guard locked(stream_.server());
    if (drain_ != nullptr) pa_operation_unref(drain_);
  }

  bool Connect(const std::string& device) {
    return stream_.Connect([&] {
      const std::uint32_t fragment = stream_.BytesOf(kFragment);
      const pa_buffer_attr buffer{kServersChoice, stream_.BytesOf(kOutputQueue), fragment, fragment,
                                  kServersChoice};
      // Testimony must not move from unplugged headphones to the loudspeakers.
      const int flags = PA_STREAM_EARLY_REQUESTS | PA_STREAM_DONT_MOVE;
      return pa_stream_connect_playback(stream_.get(), OrDefault(device), &buffer,
                                        static_cast<pa_stream_flags_t>(flags), nullptr, nullptr);
    });
  }
  bool IsLost() override { return !stream_.IsReady(); }
  bool HasRoom() override { return GetRoom() > 0; }
  void Write(std::span<const std::int16_t> samples) override {
    const std::lock_guard locked(stream_.server());
    pa_stream_write(stream_.get(), samples.data(), samples.size_bytes(), nullptr, 0,
                    PA_SEEK_RELATIVE);
  }
  std::int64_t CountQueuedFrames() override {
    const std::size_t queue = stream_.BytesOf(kOutputQueue);
    return static_cast<std::int64_t>((queue - std::min(GetRoom(), queue)) / stream_.frame_size());
  }
  bool Drain() override {
    const std::lock_guard locked(stream_.server());
    if (drain_ == nullptr) drain_ = pa_stream_drain(stream_.get(), nullptr, nullptr);
    return drain_ == nullptr || pa_operation_get_state(drain_) != PA_OPERATION_RUNNING;
  }

 private:
  std::size_t GetRoom() {
    const std::lock_guard locked(stream_.server());
    const std::size_t room = pa_stream_writable_size(stream_.get());
    return room == static_cast<std::size_t>(-1) ? 0 : room;
  }

  Stream stream_;
  pa_operation* drain_ = nullptr;
};

using Devices = std::vector<SoundDevice>;

void AddSource(pa_context*, const pa_source_info* source, int, void* devices) {
  if (source == nullptr || source->monitor_of_sink != PA_INVALID_INDEX) return;
  static_cast<Devices*>(devices)->push_back(
      {source->name, source->description ? source->description : ""});
}

void AddSink(pa_context*, const pa_sink_info* sink, int, void* devices) {
  if (sink == nullptr) return;
  static_cast<Devices*>(devices)->push_back(
      {sink->name, sink->description ? sink->description : ""});
}

class PulseSoundSystem final : public SoundSystem {
 public:
  Devices ListInputs() override { return List(pa_context_get_source_info_list, AddSource); }
  Devices ListOutputs() override { return List(pa_context_get_sink_info_list, AddSink); }

  std::unique_ptr<SoundInput> OpenInput(const std::string& device, const WaveFormat& format,
                                        Listener listener) override {
    if (!Connect()) return nullptr;
    auto input = std::make_unique<Input>(server_, format, std::move(listener));
    if (!input->Connect(device)) return nullptr;
    return input;
  }

  std::unique_ptr<SoundOutput> OpenOutput(const std::string& device, int rate,
                                          int channels) override {
    if (!Connect()) return nullptr;
    const pa_sample_spec samples{PA_SAMPLE_S16NE, static_cast<std::uint32_t>(rate),
                                 static_cast<std::uint8_t>(channels)};
    auto output = std::make_unique<Output>(server_, samples);
    if (!output->Connect(device)) return nullptr;
    return output;
  }

  int GetError() override {
    if (!server_) return 0;
    const std::lock_guard locked(*server_);
    return pa_context_errno(server_->context());
  }

 private:
  bool IsConnected() {
    if (!server_) return false;
    const std::lock_guard locked(*server_);
    return server_->IsReady();
  }

  bool Connect() {
    if (!IsConnected()) server_ = std::make_shared<Server>();
    return IsConnected();
  }

  template <class Ask, class Add>
  Devices List(Ask ask, Add add) {
    Devices devices;
    if (!Connect()) return devices;
    std::unique_lock locked(*server_);
    pa_operation* const listing = ask(server_->context(), add, &devices);
    if (listing == nullptr) return devices;
    locked.unlock();
    const auto is_over = [&] { return pa_operation_get_state(listing) != PA_OPERATION_RUNNING; };
    server_->WaitUntil(is_over);
    locked.lock();
    if (!is_over()) pa_operation_cancel(listing);
    pa_operation_unref(listing);
    return devices;
  }

  std::shared_ptr<Server> server_;
};

}  // namespace

std::unique_ptr<SoundSystem> MakeSoundSystem() { return std::make_unique<PulseSoundSystem>(); }

}  // namespace quorvex
