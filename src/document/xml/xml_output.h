#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <xercesc/framework/XMLFormatter.hpp>

namespace quorvex::xml {

/// Must be called before anything of the library is used; may be called again and from any thread.
void PrepareLibrary();

/// Writes elements and attributes into a text, in UTF-8. Names are plain ASCII, and with
/// `only_ascii` all else is too: other letters go by their numbers.
class XmlOutput : private xercesc::XMLFormatTarget {
 public:
  explicit XmlOutput(bool only_ascii = false);

  void Open(std::u16string_view name);
  /// Attributes belong to the element opened last, before it gets anything else.
  void Attribute(std::u16string_view name, std::u16string_view value);
  void Attribute(std::u16string_view name, std::int64_t value);
  void Text(std::u16string_view text);
  void Close(std::u16string_view name);

  std::string Take() { return std::move(text_); }

 private:
  void writeChars(const XMLByte* bytes, XMLSize_t count, xercesc::XMLFormatter*) override {
    text_.append(reinterpret_cast<const char*>(bytes), count);
  }
  void Name(std::u16string_view name) { text_.append(name.begin(), name.end()); }
  void EndTag();
  void Escaped(std::u16string_view text, xercesc::XMLFormatter::EscapeFlags escapes);

  std::string text_;
  std::optional<xercesc::XMLFormatter> formatter_;  // made once the library is ready
  bool in_tag_ = false;
};

}  // namespace quorvex::xml
