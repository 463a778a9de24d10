#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <xercesc/framework/XMLFormatter.hpp>

namespace quorvex::xml {

/// Prepares the XML library. Has to be called before anything of it is used; may be called again,
/// and from any thread.
void PrepareLibrary();

/// Writes elements and attributes as UTF-8 text. Names have to be ASCII. With `only_ascii` other
/// text becomes ASCII too, with numeric references for other letters.
class XmlOutput : private xercesc::XMLFormatTarget {
 public:
  explicit XmlOutput(bool only_ascii = false);

  void Open(std::u16string_view name);
  /// Adds an attribute to the element that was opened last. It must not have text or child elements
  /// yet.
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
  std::optional<xercesc::XMLFormatter> formatter_;  // constructed when the library is ready
  bool in_tag_ = false;
};

}  // namespace quorvex::xml
