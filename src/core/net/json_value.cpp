#include "core/net/json_value.h"

#include <charconv>
#include <cmath>

#include "core/text/strings.h"
#include "core/text/surrogates.h"

namespace quorvex {
namespace {

template <typename Value, typename Variant>
const Value& ValueOrEmpty(const Variant& variant) {
  static const Value empty{};
  const Value* value = std::get_if<Value>(&variant);
  return value != nullptr ? *value : empty;
}

void AppendNumber(std::u16string& json, double number) {
  if (!std::isfinite(number)) {
    json += u"null";
    return;
  }
  // Whole numbers are written without an exponent, since peers read them as integers.
  constexpr double kExactIntegers = 1ll << 53;
  char text[32];
  const auto end = number == std::trunc(number) && std::abs(number) <= kExactIntegers
                       ? std::to_chars(text, std::end(text), static_cast<std::int64_t>(number)).ptr
                       : std::to_chars(text, std::end(text), number).ptr;
  json.append(text, end);
}

void AppendEscape(std::u16string& json, char16_t unit) {
  const std::string digits = ByteToHex(unit >> 8) + ByteToHex(unit & 0xFF);
  json += u"\\u";
  json.append(digits.begin(), digits.end());
}

void AppendQuoted(std::u16string& json, std::u16string_view text) {
  json += u'"';
  for (std::size_t i = 0; i < text.size(); ++i) {
    const char16_t c = text[i];
    const bool pair = IsHighSurrogate(c) && i + 1 < text.size() && IsLowSurrogate(text[i + 1]);
    if (pair) {
      json.append(text, i++, 2);
    } else if (c == u'"' || c == u'\\') {
      json += {u'\\', c};
    } else if (c == u'\n') {
      json += u"\\n";
    } else if (c == u'\r') {
      json += u"\\r";
    } else if (c == u'\t') {
      json += u"\\t";
    } else if (c < 0x20 || IsHighSurrogate(c) || IsLowSurrogate(c)) {
      AppendEscape(json, c);  // half a surrogate pair can't be written as UTF-8
    } else {
      json += c;
    }
  }
  json += u'"';
}

}  // namespace

const std::u16string& JsonValue::AsString() const { return ValueOrEmpty<std::u16string>(value_); }
bool JsonValue::AsBool() const { return ValueOrEmpty<bool>(value_); }
double JsonValue::AsNumber() const { return ValueOrEmpty<double>(value_); }
const JsonValue::Array& JsonValue::AsArray() const { return ValueOrEmpty<Array>(value_); }
const JsonValue::Object& JsonValue::AsObject() const { return ValueOrEmpty<Object>(value_); }

const JsonValue& JsonValue::operator[](std::u16string_view name) const {
  static const JsonValue null;
  const auto member = AsObject().find(name);
  return member != AsObject().end() ? member->second : null;
}

std::u16string JsonValue::Stringify() const {
  std::u16string json;
  AppendTo(json);
  return json;
}

void JsonValue::AppendTo(std::u16string& json) const {
  switch (kind()) {
    case kNull:
      json += u"null";
      break;
    case kString:
      AppendQuoted(json, AsString());
      break;
    case kBool:
      json += AsBool() ? u"true" : u"false";
      break;
    case kNumber:
      AppendNumber(json, AsNumber());
      break;
    case kArray:
      json += u'[';
      for (const JsonValue& item : AsArray()) {
        if (&item != &AsArray().front()) json += u',';
        item.AppendTo(json);
      }
      json += u']';
      break;
    case kObject:
      json += u'{';
      for (const auto& [name, member] : AsObject()) {
        if (&name != &AsObject().begin()->first) json += u',';
        AppendQuoted(json, name);
        json += u':';
        member.AppendTo(json);
      }
      json += u'}';
      break;
  }
}

}  // namespace quorvex
