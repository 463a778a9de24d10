#pragma once

#include <algorithm>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "settings/files/settings_file.h"
#include "settings/files/settings_parts.h"
#include "settings/files/value_text.h"
#include "settings/keys/standard_keys.h"

namespace quorvex {

/// Turns a record into lines of a settings file by the table of keys. Its functions are the
/// counterparts of those of SettingsReader.
template <class R>
class SettingsWriter {
 public:
  SettingsWriter(std::vector<SettingsFile::Line>& lines, PartSet parts, LayoutId layout,
                 const R& record, std::string suffix = {})
      : lines_(lines),
        parts_(parts),
        layout_(layout),
        record_(record),
        suffix_(std::move(suffix)) {}

  bool Part(SettingsPart part, std::string_view marker) {
    if (!parts_.Has(part)) return false;
    if (!marker.empty()) Add(marker, "1");
    return true;
  }

  template <class Form = void, class Member>
  void Value(std::string_view key, Member member) {
    Add(key, Write<Form>(record_.*member));
  }
  /// Writes nothing: secrets are kept in a file of their own.
  template <class Member>
  void Secret(std::string_view, Member) {}
  template <class Member>
  void Override(std::string_view key, Member member) {
    Value(key, member);
  }
  void Whole(std::string_view key) { Add(key, Write<void>(record_)); }

  template <class Member>
  void Padded(std::string_view key, Member member) {
    Add(key, record_.*member + '|');
  }
  template <class Member>
  void Multiline(std::string_view key, Member member, char line_end) {
    std::string text;
    for (const char c : record_.*member) {
      if (c == '\n') {
        text += line_end;
      } else if (c != '\r') {
        text += c;
      }
    }
    Add(key, std::move(text));
  }
  template <class Member>
  void Strokes(std::string_view key, Member member) {
    Add(key, KeysToStenoText(layout_, record_.*member));
  }
  template <class... Members>
  void Bytes(std::string_view key, Members... members) {
    std::uint32_t number = 0;
    int shift = 0;
    ((number |= static_cast<std::uint32_t>(record_.*members) << shift, shift += 8), ...);
    Add(key, IntToString(number));
  }
  template <class... Members>
  void Characters(std::string_view key, Members... members) {
    Add(key, std::string{record_.*members...});
  }

  template <class Member>
  void Array(std::string_view key, Member member) {
    const auto& items = record_.*member;
    for (std::size_t i = 0; i < items.size(); ++i) AddNumbered(key, i, Write<void>(items[i]));
  }
  template <class Member>
  void Slots(std::string_view key, Member member) {
    const auto& items = record_.*member;
    Add(key, Write<void>(items[0]));
    for (std::size_t i = 1; i < items.size(); ++i) {
      AddNumbered(std::string(key) + suffix_, i, Write<void>(items[i]));
    }
  }
  template <class Member>
  void Colors(std::string_view key, Member member) {
    Array(key, member);
  }

  template <class Form = void, class Member>
  void List(std::string_view count_key, std::string_view item_key, Member member) {
    AddItems<Form>(count_key, item_key, record_.*member);
  }
  template <class Member>
  void ListOfAtLeast(std::size_t least, std::string_view count_key, std::string_view item_key,
                     Member member) {
    const auto& items = record_.*member;
    AddItems<void>(count_key, item_key, items);
    if (items.size() < least) {
      AddNumbered(item_key, items.size(), "");
      lines_.back().list = std::string(count_key) + suffix_;
    }
  }
  /// Writes the user's keys. Since loading begins with the program's own keys, those that the user
  /// took away are written without a command, or they would come back.
  template <class Member>
  void StandardKeyList(std::string_view count_key, std::string_view item_key, Member member) {
    auto keys = record_.*member;
    for (auto standard : StandardKeys(KeyTable::kStandard)) {
      const auto same = [&](const Accelerator& entry) { return entry.SameKeys(standard); };
      if (std::any_of(keys.begin(), keys.end(), same)) continue;
      standard.command = 0;
      keys.push_back(standard);
    }
    AddItems<void>(count_key, item_key, keys);
  }
  void Lines(std::string_view count_key, std::string_view item_key, SettingsList list) {
    AddItems<void>(count_key, item_key, record_.lists[list]);
  }
  void JoinedLines(std::string_view key, SettingsList list) {
    Add(key, JoinedText<'|'>::Write(record_.lists[list]));
  }

  template <class Member, class Keys>
  void Record(Member member, const Keys& keys) {
    WriteRecord(record_.*member, suffix_, keys);
  }
  template <class Member, class Keys>
  void Optional(std::string_view flag, Member member, const Keys& keys) {
    const auto& item = record_.*member;
    Add(flag, item ? "1" : "0");
    if (item) WriteRecord(*item, suffix_ + "-", keys);
  }
  template <class Member, class Keys>
  void Records(std::string_view count_key, Member member, const Keys& keys) {
    const auto& items = record_.*member;
    const ListOfLines list(*this, count_key, items.size());
    for (std::size_t i = 0; i < items.size(); ++i) {
      WriteRecord(items[i], IntToString(static_cast<std::int64_t>(i)), keys);
    }
  }
  template <class Member, class Keys>
  void Map(std::string_view count_key, std::string_view id_key, Member member, const Keys& keys) {
    const auto& items = record_.*member;
    const ListOfLines list(*this, count_key, items.size());
    std::size_t i = 0;
    for (const auto& [id, item] : items) {
      AddNumbered(id_key, i, Write<void>(id));
      WriteRecord(item, IntToString(static_cast<std::int64_t>(i)), keys);
      ++i;
    }
  }

  template <class Member>
  void Dictionaries(std::string_view count_key, Member member) {
    const auto& items = record_.*member;
    const ListOfLines list(*this, count_key, items.size());
    for (std::size_t i = 0; i < items.size(); ++i) {
      const auto number = IntToString(static_cast<std::int64_t>(i));
      Add(i == 0 ? "JobDictionary" : "User" + number + "Dictionary", items[i].name);
      Add("UseDix" + number, items[i].use ? "1" : "0");
    }
  }

 private:
  /// Marks the lines that are written while this lives, the one with the count first, as one list.
  class ListOfLines {
   public:
    ListOfLines(SettingsWriter& writer, std::string_view count_key, std::size_t count)
        : lines_(writer.lines_), begin_(lines_.size()) {
      writer.Add(count_key, IntToString(static_cast<std::int64_t>(count)));
    }
    ~ListOfLines() {
      for (std::size_t i = begin_; i < lines_.size(); ++i) lines_[i].list = lines_[begin_].key;
    }
    ListOfLines(const ListOfLines&) = delete;
    ListOfLines& operator=(const ListOfLines&) = delete;

   private:
    std::vector<SettingsFile::Line>& lines_;
    std::size_t begin_;
  };

  template <class Form, class T>
  static std::string Write(const T& value) {
    if constexpr (std::is_void_v<Form>) {
      return ValueText<T>::Write(value);
    } else {
      return Form::Write(value);
    }
  }

  void Add(std::string_view key, std::string value) {
    lines_.push_back({std::string(key) + suffix_, std::move(value)});
  }
  void AddNumbered(std::string_view key, std::size_t number, std::string value) {
    lines_.push_back(
        {std::string(key) + IntToString(static_cast<std::int64_t>(number)), std::move(value)});
  }

  template <class Form, class Items>
  void AddItems(std::string_view count_key, std::string_view item_key, const Items& items) {
    const ListOfLines list(*this, count_key, items.size());
    for (std::size_t i = 0; i < items.size(); ++i) AddNumbered(item_key, i, Write<Form>(items[i]));
  }

  template <class T, class Keys>
  void WriteRecord(const T& item, std::string suffix, const Keys& keys) {
    SettingsWriter<T> writer(lines_, parts_, layout_, item, std::move(suffix));
    keys(writer);
  }

  std::vector<SettingsFile::Line>& lines_;
  PartSet parts_;
  LayoutId layout_;
  const R& record_;
  std::string suffix_;
};

}  // namespace quorvex
