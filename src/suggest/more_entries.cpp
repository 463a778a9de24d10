#include "suggest/more_entries.h"

#include <algorithm>
#include <optional>

#include "core/language/affixes.h"
#include "core/language/words.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/dix_doc.h"
#include "dictionary/undo_group.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

// Affixes -----------------------------------------------------------------------------------------

enum class Affix { kPrefix, kSuffix };

/// A line of the user's list such as "^ed=-D,-Z": the affix, the keys that write it, and keys at
/// the word's outer end that forbid it (or, after a "+", that it needs).
struct IntegralRule {
  std::string affix, added_keys, tested_keys;

  explicit IntegralRule(std::string line) {
    const auto cut_at = [&line](char mark) {
      const std::size_t place = line.rfind(mark);
      if (place == std::string::npos) return std::string();
      std::string rest = line.substr(place + 1);
      line.resize(place);
      return rest;
    };
    tested_keys = cut_at(',');
    added_keys = cut_at('=');
    affix = std::move(line);
  }

  bool Is(Affix kind) const {
    return kind == Affix::kSuffix ? affix.starts_with('^') : affix.ends_with('^');
  }
  bool Allows(char outermost_key) const {
    return (tested_keys.find(outermost_key) != std::string::npos) == tested_keys.starts_with('+');
  }
};

/// The entry with the affix's keys in its first or last stroke. Nothing when that stroke has these
/// keys already.
std::optional<DixEntry> WithAffix(const DixEntry& entry, const IntegralRule& rule, Affix kind) {
  DixEntry affixed{.key = entry.key};
  affixed.SetLayout(entry.GetLayout());
  const StenoKeys added = KeysAt(StenoTextToKeys(rule.added_keys, entry.GetLayout()), 0);
  const std::size_t stroke = kind == Affix::kSuffix ? StrokeCount(entry.key) - 1 : 0;
  for (std::size_t i = 0; i < kKeyBytes; ++i) {
    char& keys = affixed.key[stroke * kKeyBytes + i];
    if (added.bytes[i] != 0 && (added.bytes[i] & ~keys) == 0) return {};
    keys = static_cast<char>(keys | added.bytes[i]);
  }
  if (added.IsEmpty()) return {};
  std::string affix = rule.affix;
  const std::string& word = entry.text;
  const std::size_t lost = std::min<std::size_t>(AttachSuffix(word, affix), word.size());
  affixed.text = kind == Affix::kSuffix ? word.substr(0, word.size() - lost) + affix
                                        : affix + word.substr(lost);
  return affixed;
}

// Other steno for the same sounds -----------------------------------------------------------------

/// Steno text in which each piece that has equivalents is replaced by a marker for their group. The
/// equivalents of a group are its members.
class MarkedSteno {
 public:
  MarkedSteno(const std::string& steno, bool is_text, const StringList& table)
      : is_text_(is_text), text_(StdStringToWString(steno)) {
    constexpr std::size_t kMostLines = 250;
    if (is_text) {
      text_ = u'/' + text_ + u'/';
      ReplaceAllW(text_, u"/", u"==");
    }
    if (table.empty()) return;
    delimiters_ = StdStringToWString(table.front());
    for (std::size_t line = std::min(table.size(), kMostLines) - 1; line > 0; --line) {
      groups_.push_back(SplitString(StdStringToWString(table[line]), u','));
    }
    while (MarkOnce()) {
    }
    chosen_.resize(markers_);
  }

  /// The steno text with the members that are chosen now in the place of the markers.
  std::string Spell() const {
    std::u16string steno;
    auto chosen = chosen_.begin();
    for (const char16_t c : text_) {
      steno += IsMarker(c) ? AsSought(GroupOf(c)[*chosen++]) : std::u16string(1, c);
    }
    if (is_text_) {
      ReplaceAllW(steno, u"==", u" ");
      steno = steno.substr(1, steno.size() - 2);
    }
    return WStringToStdString(steno);
  }

  /// Goes on to the next combination of members. False after the last one.
  bool ChooseNext() {
    auto chosen = chosen_.begin();
    for (const char16_t c : text_) {
      if (!IsMarker(c)) continue;
      if (++*chosen < GroupOf(c).size()) return true;
      *chosen++ = 0;
    }
    return false;
  }

 private:
  static constexpr char16_t kFirstMarker = 0xE000;  // in Unicode's private area
  static constexpr std::size_t kMostMarkers = 20;

  static bool IsMarker(char16_t c) { return c >= kFirstMarker; }
  const std::vector<std::u16string>& GroupOf(char16_t marker) const {
    return groups_[marker - kFirstMarker];
  }
  std::u16string AsSought(const std::u16string& member) const {
    return is_text_ ? u'=' + member + u'=' : member;
  }
  bool StandsAlone(std::size_t start, std::size_t end) const {
    const auto delimits = [this](char16_t c) {
      return delimiters_.find(c) != std::u16string::npos;
    };
    return start > 0 && delimits(text_[start - 1]) && (end == text_.size() || delimits(text_[end]));
  }

  bool MarkOnce() {
    const std::size_t before = markers_;
    for (std::size_t group = 0; group < groups_.size(); ++group) {
      for (const std::u16string& member : groups_[group]) {
        const std::u16string sought = AsSought(member);
        const std::size_t start = text_.find(sought);
        if (member.empty() || start == std::u16string::npos || markers_ == kMostMarkers) continue;
        if (!is_text_ && !StandsAlone(start, start + sought.size())) continue;
        text_.replace(start, sought.size(), 1, static_cast<char16_t>(kFirstMarker + group));
        ++markers_;
      }
    }
    return markers_ > before;
  }

  const bool is_text_;
  std::u16string text_;
  std::u16string delimiters_;
  std::vector<std::vector<std::u16string>> groups_;  ///< the table's lines, the last one first
  std::size_t markers_ = 0;
  std::vector<std::size_t> chosen_;  ///< the index of the chosen member for each marker
};

// -------------------------------------------------------------------------------------------------

class Derivation {
 public:
  Derivation(const DixEntry& entry, const MoreEntries& wanted, const CUserSet& user)
      : entry_(entry), wanted_(wanted), user_(user) {
    const bool is_word = std::ranges::all_of(entry.text, [](char c) { return IsWordChar(c); });
    if (!is_word && entry.GetLayout() != kTextLayout) wanted_.integral = false;
  }

  std::vector<DixEntry> Run() && {
    AddAllForms(entry_);
    if (wanted_.normalize) AddEquivalents();
    return std::move(found_);
  }

 private:
  bool IsFull() const { return found_.size() >= MoreEntries::kMost; }

  void AddAllForms(const DixEntry& entry) {
    AddWithMisstrokes(entry);
    AddIntegralForms(entry, Affix::kPrefix);
  }

  bool MaySlip(const StenoKeys& keys, int key) const {
    constexpr int kNumberBar = 1;
    const TranslationSettings& settings = user_.settings.translation;
    const StenoKeys prone = KeysAt(keys.Test(key) ? settings.drop_keys : settings.drag_keys, 0);
    return key != kNumberBar && prone.Test(key) &&
           (keys.Test(key - 2) || keys.Test(key - 1) || keys.Test(key + 1) || keys.Test(key + 2));
  }

  void AddWithMisstrokes(DixEntry entry) {
    constexpr int kMostSlips = 2;
    VaryStrokes(entry, 0, wanted_.misstrokes ? kMostSlips : 0);
  }

  void VaryStrokes(DixEntry& entry, std::size_t stroke, int slips) {
    if (IsFull()) return;
    if (slips == 0 || stroke == StrokeCount(entry.key)) {
      if (entry.key != entry_.key) found_.push_back(entry);
      return;
    }
    VaryStrokes(entry, stroke + 1, slips);
    const StenoKeys keys = KeysAt(entry.key, stroke);
    for (int key = 0; key < StenoKeys::kBits; ++key) {
      if (!MaySlip(keys, key)) continue;
      const int bit = static_cast<int>(stroke) * StenoKeys::kBits + key;
      BitString::Toggle(entry.key, bit);
      VaryStrokes(entry, stroke + 1, slips - 1);
      BitString::Toggle(entry.key, bit);
    }
  }

  void AddIntegralForms(const DixEntry& entry, Affix kind) {
    const std::string steno = KeysToStenoText(entry.GetLayout(), entry.key);
    if (!wanted_.integral || steno.empty() || entry.text.empty() || IsUpperLetter(entry.text[0]) ||
        std::ranges::any_of(entry.text, [](char c) { return IsDigitChar(c); })) {
      return;
    }
    if (kind == Affix::kPrefix) AddIntegralForms(entry, Affix::kSuffix);
    for (const std::string& line : user_.List(SettingsList::kOnestroke)) {
      const IntegralRule rule(line);
      if (IsFull() || !rule.Is(kind)) continue;
      if (!rule.Allows(kind == Affix::kSuffix ? steno.back() : steno.front())) continue;
      const std::optional<DixEntry> affixed = WithAffix(entry, rule, kind);
      if (!affixed) continue;
      if (SpellCheckWord(affixed->text)) AddWithMisstrokes(*affixed);
      if (kind == Affix::kPrefix) AddIntegralForms(*affixed, Affix::kSuffix);
    }
  }

  void AddEquivalents() {
    const LayoutId layout = entry_.GetLayout();
    MarkedSteno steno(KeysToStenoText(layout, entry_.key), layout == kTextLayout,
                      user_.List(SettingsList::kNorm));
    std::size_t tries = 0;
    do {
      DixEntry other = entry_;
      other.key = StenoTextToKeys(steno.Spell(), layout);
      if (!other.key.empty() && other.key != entry_.key) AddAllForms(other);
    } while (!IsFull() && ++tries <= MoreEntries::kMost && steno.ChooseNext());
  }

  const DixEntry& entry_;
  MoreEntries wanted_;
  const CUserSet& user_;
  std::vector<DixEntry> found_;
};

}  // namespace

std::vector<DixEntry> BuildSuggestions(const DixEntry& entry, const MoreEntries& wanted,
                                       const CUserSet& user) {
  if (entry.IsTextKey() || StrokeCount(entry.key) == 0) return {};
  return Derivation(entry, wanted, user).Run();
}

std::vector<DixEntry> AddSuggestedEntries(const std::vector<DixEntry>& entries,
                                          CDixDoc& dictionary) {
  std::vector<DixEntry> stored;
  {
    const UndoGroup group(dictionary);
    const CDixDoc::Batch batch(dictionary);
    int answer = CDixDoc::kOverwrite;
    for (const DixEntry& entry : entries) {
      bool is_stored = false;
      answer = dictionary.AddEntryWithPrompt(entry, answer, &is_stored);
      if (answer == CDixDoc::kCancelled) break;
      if (is_stored) stored.push_back(entry);
    }
  }
  dictionary.UpdateAllViews();
  return stored;
}

}  // namespace quorvex
