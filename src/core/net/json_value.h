#pragma once

#include <concepts>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace quorvex {

/// A JSON value of the session service's messages. Texts are 16-bit units, as transcripts count
/// them: a message may hold half a surrogate pair, whose other half follows in the next one.
class JsonValue {
 public:
  enum Kind { kNull = 0, kString = 1, kBool = 2, kNumber = 3, kArray = 4, kObject = 5 };
  using Array = std::vector<JsonValue>;
  using Object = std::map<std::u16string, JsonValue, std::less<>>;

  JsonValue() = default;
  JsonValue(std::u16string text) : value_(std::move(text)) {}
  JsonValue(const char16_t* text) : value_(std::u16string(text)) {}
  JsonValue(const char*) = delete;  // it would convert to bool
  JsonValue(std::same_as<bool> auto value) : value_(value) {}
  JsonValue(double value) : value_(value) {}
  template <std::integral Number>
  requires(!std::same_as<Number, bool> && !std::same_as<Number, char16_t>) JsonValue(Number value)
      : value_(static_cast<double>(value)) {}
  JsonValue(Array items) : value_(std::move(items)) {}
  JsonValue(Object members) : value_(std::move(members)) {}

  Kind kind() const { return static_cast<Kind>(value_.index()); }
  bool IsNull() const { return kind() == kNull; }

  // The value as this type. When it is of another kind, the result is empty, false or 0.
  const std::u16string& AsString() const;
  bool AsBool() const;
  double AsNumber() const;
  const Array& AsArray() const;
  const Object& AsObject() const;
  /// A member of an object; null when there is none.
  const JsonValue& operator[](std::u16string_view name) const;

  /// The value as JSON without blanks; NaN and infinity become null.
  std::u16string Stringify() const;

 private:
  void AppendTo(std::u16string& json) const;

  std::variant<std::monostate, std::u16string, bool, double, Array, Object> value_;
};

/// Reads JSON in UTF-8. Null when the text isn't valid, goes on behind the value or is nested too
/// deeply.
std::unique_ptr<JsonValue> ParseJson(std::string_view utf8);
/// As above, for text from others: it is refused, too, when it holds more than `most_values`
/// values.
std::unique_ptr<JsonValue> ParseJson(std::u16string_view text, int most_values);

}  // namespace quorvex
