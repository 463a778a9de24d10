#include <algorithm>
#include <charconv>
#include <limits>
#include <optional>

#include "core/net/json_value.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

/// Reads one JSON text. Libraries refuse a whole message for a single surrogate; this parser keeps
/// it.
class JsonParser {
 public:
  JsonParser(std::u16string_view text, int most_values) : rest_(text), values_left_(most_values) {}

  std::optional<JsonValue> ParseAll() {
    std::optional<JsonValue> value = ParseValue(0);
    SkipBlanks();
    return rest_.empty() ? std::move(value) : std::nullopt;
  }

 private:
  static constexpr int kMaxDepth = 100;

  std::optional<JsonValue> ParseValue(int depth) {
    SkipBlanks();
    if (rest_.empty() || depth > kMaxDepth || values_left_-- == 0) return std::nullopt;
    if (Take(u"null")) return JsonValue();
    if (Take(u"true")) return JsonValue(true);
    if (Take(u"false")) return JsonValue(false);
    if (Take(u"[")) return ParseArray(depth);
    if (Take(u"{")) return ParseObject(depth);
    if (rest_.front() == u'"') return ParseString();
    return ParseNumber();
  }

  std::optional<JsonValue> ParseArray(int depth) {
    JsonValue::Array items;
    if (TakeSign(u"]")) return items;
    do {
      std::optional<JsonValue> item = ParseValue(depth + 1);
      if (!item) return std::nullopt;
      items.push_back(std::move(*item));
    } while (TakeSign(u","));
    if (!TakeSign(u"]")) return std::nullopt;
    return items;
  }

  std::optional<JsonValue> ParseObject(int depth) {
    JsonValue::Object members;
    if (TakeSign(u"}")) return members;
    do {
      SkipBlanks();
      const std::optional<std::u16string> name = ParseString();
      if (!name || !TakeSign(u":")) return std::nullopt;
      std::optional<JsonValue> member = ParseValue(depth + 1);
      if (!member) return std::nullopt;
      members.insert_or_assign(*name, std::move(*member));
    } while (TakeSign(u","));
    if (!TakeSign(u"}")) return std::nullopt;
    return members;
  }

  std::optional<std::u16string> ParseString() {
    if (!Take(u"\"")) return std::nullopt;
    std::u16string text;
    while (!rest_.empty()) {
      const auto plain = std::ranges::find_if(rest_, IsSignInString) - rest_.begin();
      text += rest_.substr(0, plain);
      rest_.remove_prefix(plain);
      if (Take(u"\"")) return text;
      if (!Take(u"\\") || !ParseEscape(text)) return std::nullopt;
    }
    return std::nullopt;
  }

  static bool IsSignInString(char16_t c) { return c == u'"' || c == u'\\'; }

  bool ParseEscape(std::u16string& text) {
    constexpr std::u16string_view kLetters = u"\"\\/bfnrt", kMeanings = u"\"\\/\b\f\n\r\t";
    if (rest_.empty()) return false;
    const char16_t letter = rest_.front();
    rest_.remove_prefix(1);
    if (letter == u'u') return ParseUnit(text);
    const std::size_t which = kLetters.find(letter);
    if (which == kLetters.npos) return false;
    text += kMeanings[which];
    return true;
  }

  bool ParseUnit(std::u16string& text) {
    const std::string digits = WStringToStdString(rest_.substr(0, 4));
    if (digits.size() < 4 || digits.find_first_not_of("0123456789ABCDEFabcdef") != digits.npos) {
      return false;
    }
    text += static_cast<char16_t>(HexPairToByte(digits) << 8 | HexPairToByte(digits.substr(2)));
    rest_.remove_prefix(4);
    return true;
  }

  std::optional<JsonValue> ParseNumber() {
    const std::size_t length = std::min(rest_.find_first_not_of(u"+-.0123456789Ee"), rest_.size());
    const std::string text = WStringToStdString(rest_.substr(0, length));
    // from_chars also reads "01", "1." and ".5", which are no JSON.
    const std::size_t first = text.starts_with('-') ? 1 : 0;
    const std::size_t point = text.find('.');
    const auto digit_at = [&text](std::size_t i) {
      return i < text.size() && IsDigitChar(text[i]);
    };
    if (!digit_at(first) || (text[first] == '0' && digit_at(first + 1)) ||
        (point != text.npos && !digit_at(point + 1))) {
      return std::nullopt;
    }
    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    rest_.remove_prefix(length);
    return number;
  }

  void SkipBlanks() {
    rest_.remove_prefix(std::min(rest_.find_first_not_of(u" \t\r\n"), rest_.size()));
  }

  bool Take(std::u16string_view expected) {
    if (!rest_.starts_with(expected)) return false;
    rest_.remove_prefix(expected.size());
    return true;
  }

  bool TakeSign(std::u16string_view sign) {
    SkipBlanks();
    return Take(sign);
  }

  std::u16string_view rest_;
  int values_left_;
};

}  // namespace

std::unique_ptr<JsonValue> ParseJson(std::string_view utf8) {
  return ParseJson(Utf8ToWide(utf8), std::numeric_limits<int>::max());
}

std::unique_ptr<JsonValue> ParseJson(std::u16string_view text, int most_values) {
  std::optional<JsonValue> value = JsonParser(text, most_values).ParseAll();
  return value ? std::make_unique<JsonValue>(std::move(*value)) : nullptr;
}

}  // namespace quorvex
