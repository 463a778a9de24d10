#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "session/net/requests.h"

namespace quorvex {

// The messages that participants of a session send each other.

namespace session_word {

// Commands
inline constexpr char16_t kBroadcast[] = u"broadcast";
inline constexpr char16_t kSend[] = u"send";
inline constexpr char16_t kUsers[] = u"users";
inline constexpr char16_t kRevoke[] = u"revoke";
inline constexpr char16_t kList[] = u"list";

// Keys
inline constexpr char16_t kType[] = u"msgtype";
inline constexpr char16_t kUser[] = u"licenseid";  ///< the recipient; the server puts in the sender
inline constexpr char16_t kParagraph[] = u"pgh";
inline constexpr char16_t kNewParagraph[] = u"pghnew";
inline constexpr char16_t kNextParagraph[] = u"pghnext";
inline constexpr char16_t kPosition[] = u"pos";
inline constexpr char16_t kHash[] = u"crc";
inline constexpr char16_t kProperties[] = u"hdr";
inline constexpr char16_t kOldProperties[] = u"hdrold";  ///< those that the others have
inline constexpr char16_t kSteno[] = u"steno";
inline constexpr char16_t kOldData[] = u"olddata";
inline constexpr char16_t kNewData[] = u"newdata";
inline constexpr char16_t kTextBefore[] = u"before";  ///< the text in front of the old data
inline constexpr char16_t kTextBehind[] = u"behind";
inline constexpr char16_t kLetters[] = u"letters";        ///< see TextChange
inline constexpr char16_t kNewLetters[] = u"newletters";  ///< see TextChange
inline constexpr char16_t kOriginals[] = u"originals";    ///< see TextChange
inline constexpr char16_t kReplaced[] = u"replaced";      ///< see TextChange
inline constexpr char16_t kTypedLive[] = u"typedlive";    ///< see PeerPlace
inline constexpr char16_t kUndone[] = u"undone";          ///< see PeerPlace
inline constexpr char16_t kAudioBlock[] = u"wavbuf";
inline constexpr char16_t kStream[] = u"stream";
inline constexpr char16_t kStreamPosition[] = u"streampos";
inline constexpr char16_t kCachePosition[] = u"cachepos";
inline constexpr char16_t kStroke[] = u"stroke";
inline constexpr char16_t kGlobal[] = u"global";
inline constexpr char16_t kMessage[] = u"message";
inline constexpr char16_t kRecord[] = u"record";  ///< stands for one transcript of one host
/// Stands for one time that the host has shared it.
inline constexpr char16_t kSharing[] = u"sharing";
/// Stands for the names that its letters have.
inline constexpr char16_t kLetterNames[] = u"letternames";
inline constexpr char16_t kLabel[] = u"label";              ///< the text of the properties' label
inline constexpr char16_t kCopiedLabel[] = u"labelcopied";  ///< see PropertyChange
inline constexpr char16_t kOldLabel[] = u"labelold";  ///< the text of the old properties' label

/// Stands for the host where a user's id is expected.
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

/// The text of a key; empty when the message lacks the key.
const std::u16string& TextIn(const SessionMessage& message, std::u16string_view key);
int NumberIn(const SessionMessage& message, std::u16string_view key, int absent = 0);
/// The bytes of a key, which travel as Base64; empty when they can't be read.
std::string BytesIn(const SessionMessage& message, std::u16string_view key);
std::uint32_t HashIn(const SessionMessage& message);

std::u16string BytesToText(std::string_view bytes);
/// Puts blanks for line ends in what somebody says: a line after one could pass for somebody
/// else's.
std::u16string OnOneLine(std::u16string text);
/// The hash as it travels: all numbers are signed.
std::u16string HashToText(std::uint32_t hash);
/// A random number that tells one stream, author or sharing from another.
std::u16string MakeRandomMark();

}  // namespace quorvex
