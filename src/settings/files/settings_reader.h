#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "settings/files/settings_file.h"
#include "settings/files/settings_parts.h"
#include "settings/files/value_text.h"

namespace quorvex {

struct ReadingRules {
  PartSet parts = PartSet::All();
  bool keep_missing = false;          ///< what the file lacks keeps its value and gets no default
  bool merge = false;                 ///< rule lists keep the lines that the file doesn't replace
  LayoutId layout = kStandardLayout;  ///< keyboard layout of the file's steno text
};

/// The values that a record in the file has for the keys that it lacks.
template <class T>
T StoredDefault() {
  return T();
}
template <>
inline PrintSettings StoredDefault<PrintSettings>() {
  return PrintSettings::OfNewUser();
}

/// Reads a record from a settings file. The functions are called by the tables in settings_keys.h,
/// once for each key.
template <class R>
class SettingsReader {
 public:
  SettingsReader(SettingsFile& file, const ReadingRules& rules, R& record, const R& missing,
                 std::string suffix = {})
      : file_(file),
        rules_(rules),
        record_(record),
        missing_(missing),
        suffix_(std::move(suffix)) {}

  bool Part(SettingsPart part, std::string_view marker) {
    if (!rules_.parts.Has(part)) return false;
    Take(marker);
    return true;
  }

  template <class Form = void, class Member>
  void Value(std::string_view key, Member member) {
    if (const auto text = Take(key)) {
      record_.*member = Read<Form, Of<Member>>(*text);
    } else {
      Missing(member);
    }
  }
  template <class Member>
  void Secret(std::string_view key, Member member) {
    Value(key, member);
  }
  /// Reads a key that, if the file has it, replaces what an earlier key gave for the same member.
  template <class Member>
  void Override(std::string_view key, Member member) {
    if (const auto text = Take(key)) record_.*member = Read<void, Of<Member>>(*text);
  }
  void Whole(std::string_view key) {
    if (const auto text = Take(key)) record_ = Read<void, R>(*text);
  }

  /// Reads a text that ends in "|", which protects the blanks at its end.
  template <class Member>
  void Padded(std::string_view key, Member member) {
    auto text = Take(key);
    if (!text) return Missing(member);
    if (text->ends_with('|')) text->remove_suffix(1);
    record_.*member = std::string(*text);
  }
  /// Reads a text of several lines, whose ends are stored as `line_end`.
  template <class Member>
  void Multiline(std::string_view key, Member member, char line_end) {
    const auto text = Take(key);
    if (!text) return Missing(member);
    auto& target = record_.*member;
    target.clear();
    for (const char c : *text) {
      if (c == line_end) {
        target += "\r\n";
      } else {
        target += c;
      }
    }
  }
  template <class Member>
  void Strokes(std::string_view key, Member member) {
    if (const auto text = Take(key)) {
      record_.*member = EncodeStenoText(rules_.layout, *text);
    } else if (!rules_.keep_missing) {
      record_.*member =
          EncodeStenoText(rules_.layout, KeysToStenoText(kStandardLayout, missing_.*member));
    }
  }
  /// Reads one number whose bytes are the values of several members, the lowest byte first.
  template <class... Members>
  void Bytes(std::string_view key, Members... members) {
    const auto text = Take(key);
    if (!text) return (Missing(members), ...);
    auto number = static_cast<std::uint32_t>(StringToInt(*text));
    ((record_.*members = static_cast<std::uint8_t>(number), number >>= 8), ...);
  }
  template <class... Members>
  void Characters(std::string_view key, Members... members) {
    const auto text = Take(key);
    if (!text) return (Missing(members), ...);
    std::size_t i = 0;
    ((i < text->size() ? void(record_.*members = (*text)[i++]) : void()), ...);
  }

  template <class Member>
  void Array(std::string_view key, Member member) {
    for (std::size_t i = 0; i < (record_.*member).size(); ++i) {
      ReadSlot(Numbered(key, i), member, i);
    }
  }
  /// Reads an array whose first item has no number in its key: "Name", "Name1", "Name2".
  template <class Member>
  void Slots(std::string_view key, Member member) {
    for (std::size_t i = 0; i < (record_.*member).size(); ++i) {
      ReadSlot(i == 0 ? std::string(key) + suffix_ : Numbered(std::string(key) + suffix_, i),
               member, i);
    }
  }
  /// Reads colours; -1 stands for the default one.
  template <class Member>
  void Colors(std::string_view key, Member member) {
    for (std::size_t i = 0; i < (record_.*member).size(); ++i) {
      const auto name = Numbered(key, i);
      if (file_.Take(name) == "-1") {
        (record_.*member)[i] = (missing_.*member)[i];
      } else {
        ReadSlot(name, member, i);
      }
    }
  }

  /// Reads a list from a count key and numbered items. Without the count it ends before the first
  /// missing item.
  template <class Form = void, class Member>
  void List(std::string_view count_key, std::string_view item_key, Member member) {
    if (auto items = ReadItems<Form, ItemOf<Member>>(count_key, item_key)) {
      record_.*member = std::move(*items);
    } else {
      Missing(member);
    }
  }
  /// Reads a list that has at least `least` items: those that the file lacks come from the default
  /// list, or are new ones. An empty item behind the last one says that the list is shorter all the
  /// same.
  template <class Member>
  void ListOfAtLeast(std::size_t least, std::string_view count_key, std::string_view item_key,
                     Member member) {
    const auto total = Take(count_key);
    if (!total && !file_.Has(Numbered(item_key, 0))) return Missing(member);
    const auto stored = total ? ReadCount(*total) : kMostRecords;
    const auto count = std::max(stored, least);
    const auto& defaults = missing_.*member;
    std::vector<ItemOf<Member>> items;
    for (std::size_t i = 0; i < count; ++i) {
      if (const auto text = file_.Take(Numbered(item_key, i))) {
        if (i == stored && text->empty()) break;
        items.push_back(Read<void, ItemOf<Member>>(*text));
      } else if (i < least) {
        items.push_back(i < defaults.size() ? defaults[i] : ItemOf<Member>());
      } else {
        break;
      }
    }
    record_.*member = std::move(items);
  }

  template <class Member>
  void StandardKeyList(std::string_view count_key, std::string_view item_key, Member member) {
    List(count_key, item_key, member);
  }

  void Lines(std::string_view count_key, std::string_view item_key, SettingsList list) {
    SetLines(list, ReadItems<void, std::string>(count_key, item_key));
  }
  void JoinedLines(std::string_view key, SettingsList list) {
    const auto text = Take(key);
    SetLines(list, text ? std::optional(JoinedText<'|'>::Read(*text)) : std::nullopt);
  }

  /// Reads a record within this one.
  template <class Member, class Keys>
  void Record(Member member, const Keys& keys) {
    SettingsReader<Of<Member>> reader(file_, rules_, record_.*member, missing_.*member, suffix_);
    keys(reader);
  }
  /// Reads a record that is only there when its flag is 1. Its keys have a "-" behind the number.
  template <class Member, class Keys>
  void Optional(std::string_view flag, Member member, const Keys& keys) {
    using T = typename Of<Member>::value_type;
    (record_.*member).reset();
    const auto text = Take(flag);
    if (text && StringToInt(*text) != 0) record_.*member = ReadNew<T>(suffix_ + "-", keys);
  }
  /// Reads a list of records. The keys of each end in its number.
  template <class Member, class Keys>
  void Records(std::string_view count_key, Member member, const Keys& keys) {
    const auto total = Take(count_key);
    if (!total) return Missing(member);
    auto& items = record_.*member;
    items.clear();
    for (std::size_t i = 0; i < ReadCount(*total); ++i) {
      items.push_back(ReadNew<ItemOf<Member>>(Numbered("", i), keys));
    }
  }
  template <class Member, class Keys>
  void Map(std::string_view count_key, std::string_view id_key, Member member, const Keys& keys) {
    using M = Of<Member>;
    const auto ids = ReadItems<void, typename M::key_type>(count_key, id_key);
    if (!ids) return Missing(member);
    auto& items = record_.*member;
    items.clear();
    for (std::size_t i = 0; i < ids->size(); ++i) {
      items[(*ids)[i]] = ReadNew<typename M::mapped_type>(Numbered("", i), keys);
    }
  }

  /// Reads the dictionaries for new jobs. The first has a key of its own; files of other versions
  /// number it like the others.
  template <class Member>
  void Dictionaries(std::string_view count_key, Member member) {
    const auto total = Take(count_key);
    const auto first = Take("JobDictionary");
    if (!total && !first) return Missing(member);
    auto& items = record_.*member;
    items.assign(total ? ReadCount(*total) : 9, {});
    for (std::size_t i = 0; i < items.size(); ++i) {
      const auto numbered = Take(Numbered("User", i) + "Dictionary");
      const auto name = i == 0 && first ? first : numbered;
      if (name && *name != ".dix") items[i].name = *name;
      if (const auto use = Take(Numbered("UseDix", i))) items[i].use = StringToInt(*use) != 0;
    }
  }

 private:
  static constexpr std::size_t kMostRecords = 1000;  ///< the count of a damaged file may be larger

  static std::size_t ReadCount(std::string_view text) {
    return static_cast<std::size_t>(
        std::clamp(StringToInt(text), 0, static_cast<int>(kMostRecords)));
  }

  template <class Member>
  using Of = std::remove_cvref_t<decltype(std::declval<R&>().*std::declval<Member>())>;
  template <class Member>
  using ItemOf = typename Of<Member>::value_type;

  template <class Form, class T>
  static T Read(std::string_view text) {
    if constexpr (std::is_void_v<Form>) {
      return ValueText<T>::Read(text);
    } else {
      return Form::Read(text);
    }
  }

  static std::string Numbered(std::string_view key, std::size_t number) {
    return std::string(key) + IntToString(static_cast<std::int64_t>(number));
  }

  std::optional<std::string_view> Take(std::string_view key) {
    return suffix_.empty() ? file_.Take(key) : file_.Take(std::string(key) + suffix_);
  }

  template <class Member>
  void Missing(Member member) {
    if (!rules_.keep_missing) record_.*member = missing_.*member;
  }

  template <class Member>
  void ReadSlot(const std::string& key, Member member, std::size_t i) {
    if (const auto text = file_.Take(key)) {
      (record_.*member)[i] = Read<void, ItemOf<Member>>(*text);
    } else if (!rules_.keep_missing) {
      (record_.*member)[i] = (missing_.*member)[i];
    }
  }

  template <class T, class Keys>
  T ReadNew(std::string suffix, const Keys& keys) {
    auto rules = rules_;
    rules.keep_missing = false;
    const T missing = StoredDefault<T>();
    T item = missing;
    SettingsReader<T> reader(file_, rules, item, missing, std::move(suffix));
    keys(reader);
    return item;
  }

  template <class Form, class T>
  std::optional<std::vector<T>> ReadItems(std::string_view count_key, std::string_view item_key) {
    const auto total = Take(count_key);
    if (!total && !file_.Has(Numbered(item_key, 0))) return std::nullopt;
    const int count = total ? StringToInt(*total) : -1;
    std::vector<T> items;
    auto key = std::string(item_key);
    for (int i = 0; i != count; ++i) {
      key.resize(item_key.size());
      key += IntToString(i);
      const auto text = file_.Take(key);
      if (!text) break;
      items.push_back(Read<Form, T>(*text));
    }
    return items;
  }

  void SetLines(SettingsList list, std::optional<StringList> lines) {
    auto& target = record_.lists[list];
    if (!lines) {
      if (!rules_.keep_missing) target = missing_.lists[list];
      return;
    }
    if (rules_.merge) {
      target = MergeLines(list, std::move(target), std::move(*lines));
    } else {
      target = std::move(*lines);
    }
    if (IsSorted(list)) SortSettingsLines(target);
  }

  SettingsFile& file_;
  const ReadingRules& rules_;
  R& record_;
  const R& missing_;
  std::string suffix_;
};

}  // namespace quorvex
