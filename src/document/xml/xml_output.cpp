#include "document/xml/xml_output.h"

#include <charconv>
#include <xercesc/util/PlatformUtils.hpp>
#include <xercesc/util/XMLUni.hpp>

#include "core/text/surrogates.h"

namespace quorvex::xml {
namespace {

constexpr char16_t kReplacement = 0xFFFD;

/// The index of the first unit from `from` on that XML can't hold; the text's length if there is
/// none.
std::size_t FindForbidden(std::u16string_view text, std::size_t from) {
  for (std::size_t i = from; i < text.size(); ++i) {
    const char16_t c = text[i];
    if (c >= 0x20 && c < 0xD800) continue;
    if (IsHighSurrogate(c) && i + 1 < text.size() && IsLowSurrogate(text[i + 1])) {
      ++i;
      continue;
    }
    if (c == '\t' || c == '\n' || c == '\r' || (c >= 0xE000 && c < 0xFFFE)) continue;
    return i;
  }
  return text.size();
}

}  // namespace

void PrepareLibrary() {
  // The library is never shut down, since other threads may still use it when the program ends.
  static const bool ready = (xercesc::XMLPlatformUtils::Initialize(), true);
  static_cast<void>(ready);
}

XmlOutput::XmlOutput(bool only_ascii) {
  PrepareLibrary();
  formatter_.emplace(
      only_ascii ? xercesc::XMLUni::fgUSASCIIEncodingString : xercesc::XMLUni::fgUTF8EncodingString,
      xercesc::XMLUni::fgVersion1_0, static_cast<xercesc::XMLFormatTarget*>(this),
      xercesc::XMLFormatter::NoEscapes, xercesc::XMLFormatter::UnRep_CharRef);
  text_ = R"(<?xml version="1.0" encoding="UTF-8" standalone="no" ?>)";
}

void XmlOutput::Open(std::u16string_view name) {
  EndTag();
  text_ += '<';
  Name(name);
  in_tag_ = true;
}

void XmlOutput::Attribute(std::u16string_view name, std::u16string_view value) {
  text_ += ' ';
  Name(name);
  text_ += "=\"";
  Escaped(value, xercesc::XMLFormatter::AttrEscapes);
  text_ += '"';
}

void XmlOutput::Attribute(std::u16string_view name, std::int64_t value) {
  char digits[24];
  const auto end = std::to_chars(digits, digits + sizeof digits, value).ptr;
  text_ += ' ';
  Name(name);
  text_ += "=\"";
  text_.append(digits, end);
  text_ += '"';
}

void XmlOutput::Text(std::u16string_view text) {
  if (text.empty()) return;
  EndTag();
  Escaped(text, xercesc::XMLFormatter::CharEscapes);
}

void XmlOutput::Close(std::u16string_view name) {
  if (in_tag_) {
    text_ += "/>";
    in_tag_ = false;
    return;
  }
  text_ += "</";
  Name(name);
  text_ += '>';
}

void XmlOutput::EndTag() {
  if (in_tag_) text_ += '>';
  in_tag_ = false;
}

void XmlOutput::Escaped(std::u16string_view text, xercesc::XMLFormatter::EscapeFlags escapes) {
  for (std::size_t at = 0; at < text.size();) {
    const std::size_t end = FindForbidden(text, at);
    if (end > at) formatter_->formatBuf(text.data() + at, end - at, escapes);
    if (end < text.size()) {
      const char16_t stand_in = text[end] < 0x20 ? u' ' : kReplacement;
      formatter_->formatBuf(&stand_in, 1, escapes);
    }
    at = end + 1;
  }
}

}  // namespace quorvex::xml
