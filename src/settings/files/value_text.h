#pragma once

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "settings/user_settings.h"

namespace quorvex {

/// How a value stands in the settings file. A type without a form of its own can't be stored.
template <class T>
struct ValueText;

template <std::integral T>
struct ValueText<T> {
  static T Read(std::string_view text) { return static_cast<T>(StringToInt(text)); }
  static std::string Write(T value) { return IntToString(static_cast<std::int32_t>(value)); }
};

template <>
struct ValueText<bool> {
  static bool Read(std::string_view text) { return StringToInt(text) != 0; }
  static std::string Write(bool value) { return value ? "1" : "0"; }
};

template <>
struct ValueText<char> {
  static char Read(std::string_view text) { return text.empty() ? '\0' : text.front(); }
  static std::string Write(char value) {
    return value == '\0' ? std::string() : std::string(1, value);
  }
};

template <class T>
struct ValueText<SharedValue<T>> {
  static SharedValue<T> Read(std::string_view text) { return ValueText<T>::Read(text); }
  static std::string Write(const SharedValue<T>& value) { return ValueText<T>::Write(value.Get()); }
};

template <>
struct ValueText<std::string> {
  static std::string Read(std::string_view text) { return std::string(text); }
  static std::string Write(const std::string& value) { return value; }
};

template <>
struct ValueText<std::u16string> {
  static std::u16string Read(std::string_view text) { return StdStringToWString(text); }
  static std::string Write(const std::u16string& value) { return WStringToStdString(value); }
};

/// A text of several lines in one value, such as a page's footer. A backslash stands for the end of
/// a line.
struct WideLinesText {
  static std::u16string Read(std::string_view text) {
    std::u16string lines = StdStringToWString(text);
    ReplaceAllW(lines, u"\\", u"\r\n");
    return lines;
  }
  static std::string Write(const std::u16string& lines) {
    std::string text = WStringToStdString(lines);
    std::erase(text, '\r');
    std::ranges::replace(text, '\n', '\\');
    return text;
  }
};

template <>
struct ValueText<PasswordHash> {
  static PasswordHash Read(std::string_view text) { return PasswordHash::FromStored(text); }
  static std::string Write(const PasswordHash& value) { return value.ToStored(); }
};

template <>
struct ValueText<FontEntry> {
  static FontEntry Read(std::string_view text) { return FontFromText(text); }
  static std::string Write(const FontEntry& value) { return FontToText(value); }
};

/// Records that have functions of their own for their stored form.
template <class T>
concept HasTextForm = requires(const T& value, std::string_view text) {
  { T::FromText(text) } -> std::convertible_to<T>;
  { value.ToText() } -> std::convertible_to<std::string>;
};

template <HasTextForm T>
struct ValueText<T> {
  static T Read(std::string_view text) { return T::FromText(text); }
  static std::string Write(const T& value) { return value.ToText(); }
};

/// The numbers of a record joined by "/", in the order in which `Numbers` hands them to its
/// visitor.
template <class Record, auto Numbers>
struct NumberFields {
  static Record Read(std::string_view text) {
    Record record;
    ReadInto(record, text);
    return record;
  }
  /// Numbers that the text lacks keep their value. Returns the text behind the numbers.
  static std::string_view ReadInto(Record& record, std::string_view text) {
    Numbers(record, [&](auto& number) {
      const auto slash = text.find('/');
      const auto field = text.substr(0, slash);
      if (!field.empty()) {
        number = static_cast<std::remove_reference_t<decltype(number)>>(StringToInt(field));
      }
      text.remove_prefix(slash == std::string_view::npos ? text.size() : slash + 1);
    });
    return text;
  }
  static std::string Write(const Record& record) {
    std::string text;
    Numbers(record, [&](const auto& number) {
      text += (text.empty() ? "" : "/") + IntToString(static_cast<std::int32_t>(number));
    });
    return text;
  }
};

inline constexpr auto kBoxLineNumbers = [](auto& line, auto&& visit) {
  visit(line.x);
  visit(line.y);
  visit(line.length);
  visit(line.thickness);
  visit(line.orientation);
  visit(line.lines);
  visit(line.separation);
  visit(line.floating);
};
template <>
struct ValueText<BoxLine> : NumberFields<BoxLine, kBoxLineNumbers> {};

inline constexpr auto kDialogNumbers = [](auto& layout, auto&& visit) {
  visit(layout.anchored);
  visit(layout.transparent);
  visit(layout.show_all);
  visit(layout.opacity);
  visit(layout.zoom);
  visit(layout.left);
  visit(layout.top);
  visit(layout.width_scale);
  visit(layout.height_scale);
};
template <>
struct ValueText<DialogLayout> : NumberFields<DialogLayout, kDialogNumbers> {};

inline constexpr auto kAcceleratorNumbers = [](auto& entry, auto&& visit) {
  visit(entry.flags);
  visit(entry.key);
  visit(entry.command);
};
template <>
struct ValueText<Accelerator> : NumberFields<Accelerator, kAcceleratorNumbers> {};

inline constexpr auto kPghNumbers = [](auto& format, auto&& visit) {
  visit(format.left);
  visit(format.right);
  visit(format.indent);
  visit(format.text);
  visit(format.align);
  visit(format.units);
  visit(format.spacing);
  visit(format.caps);
  visit(format.font);
  visit(format.label_font);
  visit(format.label);
  visit(format.base);
  visit(format.next);
  visit(format.line_height);
  visit(format.flags);
  for (auto& stop : format.tab_stops) visit(stop);
};
/// A paragraph format is stored as its numbers, then its name.
template <>
struct ValueText<PghFormatData> {
  using Fields = NumberFields<PghFormatData, kPghNumbers>;
  static PghFormatData Read(std::string_view text) {
    PghFormatData format;
    format.name = Fields::ReadInto(format, text).substr(0, PghFormatData::kMaxNameLength);
    return format;
  }
  static std::string Write(const PghFormatData& format) {
    return Fields::Write(format) + '/' + format.name;
  }
};

inline constexpr auto kFontNumbers = [](auto& font, auto&& visit) {
  visit(font.id);
  visit(font.height);
  visit(font.weight);
  visit(font.vertical);
  visit(font.italic);
  visit(font.underline);
  visit(font.strike_out);
  visit(font.color);
};
/// A font of the document's font table. FontToText would lose its offset and colour.
struct TableFontText {
  using Fields = NumberFields<FontEntry, kFontNumbers>;
  static FontEntry Read(std::string_view text) {
    FontEntry font;
    font.face = Fields::ReadInto(font, text).substr(0, FontEntry::kMaxFaceLength);
    return font;
  }
  static std::string Write(const FontEntry& font) { return Fields::Write(font) + '/' + font.face; }
};

template <>
struct ValueText<OutputSettings> {
  static OutputSettings Read(std::string_view text) {
    OutputSettings output;
    output.ReadText(text);
    return output;
  }
  static std::string Write(const OutputSettings& output) { return output.ToText(); }
};

/// An output as the user file shows it, without the login.
struct PublicOutputText : ValueText<OutputSettings> {
  static std::string Write(OutputSettings output) {
    output.header.clear();
    output.login_name.clear();
    output.login_password.clear();
    return output.ToText();
  }
};

/// A list kept as one value: items with a separator between them. A separator inside an item is
/// stored as 0x7F.
template <char kSeparator>
struct JoinedText {
  static std::vector<std::string> Read(std::string_view text) {
    if (text.empty()) return {};
    auto items = SplitString(text, kSeparator);
    for (auto& item : items) std::replace(item.begin(), item.end(), '\x7F', kSeparator);
    return items;
  }
  static std::string Write(std::vector<std::string> items) {
    for (auto& item : items) std::replace(item.begin(), item.end(), kSeparator, '\x7F');
    return JoinStrings(items, kSeparator);
  }
};

/// Ids of messages joined by "/", each once.
struct AlertListText {
  static std::vector<int> Read(std::string_view text) {
    std::vector<int> ids;
    for (const auto& id : JoinedText<'/'>::Read(text)) ids.push_back(StringToInt(id));
    return ids;
  }
  static std::string Write(const std::vector<int>& ids) {
    std::string text;
    for (auto id = ids.begin(); id != ids.end(); ++id) {
      if (std::find(ids.begin(), id, *id) != id) continue;
      text += (text.empty() ? "" : "/") + IntToString(*id);
    }
    return text;
  }
};

}  // namespace quorvex
