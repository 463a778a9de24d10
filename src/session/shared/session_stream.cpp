#include "session/shared/session_stream.h"

#include <algorithm>

#include "core/steno/steno.h"
#include "core/text/strings.h"
#include "session/shared/shared_session.h"

namespace quorvex {

using namespace session_word;

namespace {

constexpr char16_t kStreamId[] = u"streamid";

constexpr std::size_t kChunk = 32768;
constexpr std::size_t kStrokeBytes = sizeof(TimedStroke);
constexpr std::size_t kLongestCopy = std::size_t{16} << 20;  // weeks of testimony
constexpr std::size_t kMostRequesters = 256;

}  // namespace

SessionStream::SessionStream(SharedSession& session) : session_(session), id_(MakeRandomMark()) {}

void SessionStream::GoOnBehind(const StreamEnd& earlier) {
  if (session_.GetFlags() & kStrokeSession) return;  // stations begin those anew
  begin_ = earlier.place;
  earlier_reach_ = earlier.reach;
  stream_.clear();
  requests_.clear();
}

void SessionStream::AppendStream(std::string_view bytes) {
  if (session_.IsOpen()) pending_ += bytes;
}

void SessionStream::Replace(std::size_t begin, std::string_view bytes) {
  for (std::size_t i = begin; const char byte : bytes) {
    if (i >= stream_.size() + pending_.size()) return;
    (i < stream_.size() ? stream_[i] : pending_[i - stream_.size()]) = byte;
    ++i;
  }
}

void SessionStream::FlushStream(bool holds_back) {
  const bool has_strokes = session_.GetFlags() & kStrokeSession;
  const std::size_t least = has_strokes ? kStrokeBytes : 1;
  while (pending_.size() >= least && (holds_back ? session_.HasRoom() : session_.IsOnline())) {
    const std::string chunk = pending_.substr(0, has_strokes ? kStrokeBytes : kChunk);
    if (!has_strokes) {
      session_.service().stream_ends.NoteSending(session_.GetName(), FindEnd(),
                                                 FindEnd() + chunk.size());
    }
    session_.SendCommand(kBroadcast, {{has_strokes ? kStroke : kStream, BytesToText(chunk)},
                                      {kStreamPosition, IntToWideText(FindEnd())},
                                      {kStreamId, id_}});
    stream_ += chunk;
    pending_.erase(0, chunk.size());
  }
  for (auto& [requester, offset] : requests_) {
    for (; offset < FindEnd() && session_.HasRoom(); offset += kChunk) {
      SendChunk(requester, offset);
    }
  }
  std::erase_if(requests_, [this](const auto& each) { return each.second >= FindEnd(); });
}

void SessionStream::SendOwnerStream(const std::u16string& requester, int offset) {
  if (offset < 0 || requests_.size() >= kMostRequesters) return;
  const auto wanted = static_cast<std::size_t>(offset);
  // Who has more than there is has another stream, as from another day. After a crash, the end of
  // the earlier one may lie within this one: rather somebody gets a line twice than never.
  requests_[requester] = wanted > FindEnd() || wanted <= earlier_reach_ ? begin_ : wanted;
}

void SessionStream::SendEndOfStrokes() {
  if (!session_.IsHost() || !(session_.GetFlags() & kStrokeSession)) return;
  session_.SendCommand(
      kBroadcast, {{kStroke, {}}, {kStreamPosition, IntToWideText(FindEnd())}, {kStreamId, id_}});
}

void SessionStream::SendChunk(const std::u16string& recipient, std::size_t offset) {
  SessionMessage chunk = {
      {kStream, BytesToText(std::string_view(stream_).substr(offset - begin_, kChunk))},
      {kStreamPosition, IntToWideText(offset)},
      {kStreamId, id_}};
  if (recipient != kOwner) chunk[kUser] = recipient;
  session_.SendCommand(recipient == kOwner ? kBroadcast : kSend, chunk);
}

void SessionStream::CatchUp() {
  if (!session_.IsHost()) return AskForStrokes();
  requests_[kOwner] = FindEnd() - std::min(stream_.size(), kChunk);
}

void SessionStream::Receive(const SessionMessage& message) {
  const bool is_stroke = message.contains(kStroke);
  const std::string bytes = BytesIn(message, is_stroke ? kStroke : kStream);
  const int position = NumberIn(message, kStreamPosition);
  if (position < 0) return;
  const auto offset = static_cast<std::size_t>(position);
  if (on_strokes) {
    if (is_stroke && !message.contains(kStreamPosition)) return on_strokes(bytes);
    const std::u16string& id = TextIn(message, kStreamId);
    if (std::exchange(id_, id) != id && next_stroke_) next_stroke_ = 0;
    if (is_stroke && !next_stroke_) next_stroke_ = offset;
    ReceiveStrokes(offset, bytes);
  } else if (!is_stroke && offset + bytes.size() <= kLongestCopy) {
    stream_.resize(offset);
    stream_ += bytes;
  }
}

void SessionStream::ReceiveStrokes(std::size_t offset, std::string_view records) {
  if (!next_stroke_ || offset % kStrokeBytes != 0 || records.size() % kStrokeBytes != 0) return;
  if (offset > *next_stroke_) return AskForStrokes();
  records.remove_prefix(std::min(*next_stroke_ - offset, records.size()));
  *next_stroke_ += records.size();
  if (!records.empty()) on_strokes(std::string(records));
}

void SessionStream::AskForStrokes() {
  if (!next_stroke_) return;
  session_.SendCommand(
      kSend,
      {{kType, u"getcache"}, {kCachePosition, IntToWideText(*next_stroke_)}, {kUser, kOwner}});
}

}  // namespace quorvex
