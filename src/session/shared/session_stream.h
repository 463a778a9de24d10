#pragma once

#include <algorithm>
#include <cstddef>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "session/net/requests.h"
#include "session/shared/stream_ends.h"

namespace quorvex {

class SharedSession;

/// What a realtime output sends through its session. The host keeps all of it, so that whoever has
/// missed something can have it again. In a session of strokes the stream consists of stroke
/// records, and each travels in a message of its own, with its place in the stream.
class SessionStream {
 public:
  explicit SessionStream(SharedSession& session);

  /// The stream so far: what the host has sent, or what a guest has got.
  const std::string& bytes() const { return stream_; }
  std::size_t waiting() const { return pending_.size(); }

  // The host
  StreamEnd GetEnd() const { return {FindEnd(), std::max(FindEnd(), earlier_reach_)}; }
  /// Goes on behind the stream of an earlier session of this name, as after lunch: whoever has that
  /// finds the rest by its length. Nobody gets the earlier text again, since it may have been
  /// redacted meanwhile.
  void GoOnBehind(const StreamEnd& earlier);
  void AppendStream(std::string_view bytes);
  /// Puts other bytes in a part of what was appended, for whoever gets it from now on.
  void Replace(std::size_t begin, std::string_view bytes);
  /// Sends as much as the connection has room for; the rest waits for the next call. Without
  /// `holds_back`, all of it goes.
  void FlushStream(bool holds_back = true);
  void SendOwnerStream(const std::u16string& requester, int offset);

  /// Tells the stations how long the stream of strokes is. One that has just come can then tell
  /// that it misses a stroke, even if that is the very first one after this.
  void SendEndOfStrokes();

  // A guest
  /// Gets the records of strokes, each once and in order.
  std::function<void(std::string records)> on_strokes;
  void Receive(const SessionMessage& message);

  /// To be called when the connection is back: what may have been lost with it is sent, or asked
  /// for, again.
  void CatchUp();

 private:
  std::size_t FindEnd() const { return begin_ + stream_.size(); }
  void SendChunk(const std::u16string& recipient, std::size_t offset);
  void ReceiveStrokes(std::size_t offset, std::string_view records);
  void AskForStrokes();

  SharedSession& session_;
  /// Tells streams apart: a station that starts again begins another one under the session's old
  /// name.
  std::u16string id_;
  std::string pending_;
  std::string stream_;
  std::size_t begin_ = 0;          ///< the place of its first byte
  std::size_t earlier_reach_ = 0;  ///< how far receivers may have the stream before this one
  std::map<std::u16string, std::size_t> requests_;  ///< how far each requester has been served
  std::optional<std::size_t> next_stroke_;          ///< place in the stream; none before the first
};

}  // namespace quorvex
