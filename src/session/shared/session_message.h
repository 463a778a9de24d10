#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "session/net/requests.h"

namespace quorvex {

// What the participants of a session say to each other.

namespace session_word {

// Commands
inline constexpr char16_t kBroadcast[] = u"broadcast";
inline constexpr char16_t kSend[] = u"send";
inline constexpr char16_t kUsers[] = u"users";
inline constexpr char16_t kRevoke[] = u"revoke";
inline constexpr char16_t kList[] = u"list";

// Keys
inline constexpr char16_t kType[] = u"msgtype";
inline constexpr char16_t kUser[] = u"licenseid";  ///< to whom; the server makes it from whom
inline constexpr char16_t kParagraph[] = u"pgh";
inline constexpr char16_t kNewParagraph[] = u"pghnew";
inline constexpr char16_t kPosition[] = u"pos";
inline constexpr char16_t kHash[] = u"crc";
inline constexpr char16_t kProperties[] = u"hdr";
inline constexpr char16_t kSteno[] = u"steno";
inline constexpr char16_t kOldData[] = u"olddata";
inline constexpr char16_t kNewData[] = u"newdata";
inline constexpr char16_t kAudioBlock[] = u"wavbuf";
inline constexpr char16_t kStream[] = u"stream";
inline constexpr char16_t kStreamPosition[] = u"streampos";
inline constexpr char16_t kCachePosition[] = u"cachepos";
inline constexpr char16_t kStroke[] = u"stroke";
inline constexpr char16_t kGlobal[] = u"global";
inline constexpr char16_t kMessage[] = u"message";
inline constexpr char16_t kRecord[] = u"record";  ///< stands for one transcript of one host
inline constexpr char16_t kLabel[] = u"label";

/// In place of a user's id: the host.
inline constexpr char16_t kOwner[] = u"SESSION_OWNER";

}  // namespace session_word

/// What a session is for and how it is opened.
enum SessionFlags : int {
  kJoinSession = 0x02,
  kPublicSession = 0x04,
  kSessionHasPassword = 0x08,
  kTranscriptSession = 0x20,
  kStrokeSession = 0x40,
};

/// Empty when the message lacks the key.
const std::u16string& TextIn(const SessionMessage& message, std::u16string_view key);
int NumberIn(const SessionMessage& message, std::u16string_view key, int absent = 0);
/// Empty when it isn't Base64.
std::string BytesIn(const SessionMessage& message, std::u16string_view key);
std::uint32_t HashIn(const SessionMessage& message);

std::u16string BytesToText(std::string_view bytes);
/// What others say, without lines of its own that would seem to be somebody else's.
std::u16string OnOneLine(std::u16string text);
/// Signed, as all numbers are.
std::u16string HashToText(std::uint32_t hash);
/// Tells one stream, author or sharing from another.
std::u16string MakeRandomMark();

}  // namespace quorvex
