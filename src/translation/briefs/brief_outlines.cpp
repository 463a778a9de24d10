#include "translation/briefs/brief_outlines.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "dictionary/dix_entry.h"
#include "settings/user_settings.h"

namespace quorvex {

namespace {

constexpr int kAsterisk = 11;  // bit of the keys
constexpr int kMostLetters = 7;
constexpr std::size_t kFewestWordsForInitials = 3;

class Outlines {
 public:
  explicit Outlines(const TranslationSettings& settings)
      : layout_(settings.writer_language), fewest_keys_(settings.brief_min_keys) {}

  void Add(std::string_view letters, int strokes) {
    StenoKeys keys = DigitsToNumberStroke(letters, layout_);
    if (BitString::CountSetBits(KeyBytes(keys)) < fewest_keys_) return;
    AddRepeated(keys, strokes);
    keys.Set(kAsterisk);
    if (layout_ == kStandardLayout || strokes > 1) AddRepeated(keys, strokes);
  }

  std::vector<std::string> all;

 private:
  void AddRepeated(const StenoKeys& keys, int strokes) {
    std::string key;
    for (int i = 0; i < strokes; ++i) AppendKeys(key, keys);
    if (std::ranges::find(all, key) == all.end()) all.push_back(std::move(key));
  }

  const LayoutId layout_;
  const int fewest_keys_;
};

void AddInitials(Outlines& outlines, const std::string& letters) {
  std::vector<std::size_t> starts{0};
  for (std::size_t i = 0; i < letters.size(); ++i) {
    if (letters[i] == ' ') starts.push_back(i + 1);
  }
  if (starts.size() < kFewestWordsForInitials) return;
  for (std::size_t longer = 0; longer < starts.size(); ++longer) {
    std::string initials;
    for (std::size_t word = 0; word < starts.size(); ++word) {
      initials += letters.substr(starts[word], word < longer ? 2 : 1);
    }
    outlines.Add(initials, 1);
  }
}

}  // namespace

BriefTheory::BriefTheory(const std::vector<std::string>& lines, int retries, LayoutId layout) {
  int plain_marks = 0, number_marks = 0;
  for (const std::string& line : lines) {
    std::string rest = line.empty() ? line : line.substr(1);
    if (line.starts_with('-') && !rest.empty()) forbidden.push_back(rest);
    if (line.starts_with('=')) fixed.push_back(StenoTextToKeys(rest, layout));
    if (!line.starts_with('+')) continue;
    if (const std::size_t blank = rest.find(' '); blank != std::string::npos) {
      needs_several_strokes = true;
      rest.erase(blank, 1);
    }
    const bool is_for_numbers = rest.find('#') != std::string::npos;
    if ((is_for_numbers ? number_marks : plain_marks)++ != retries) continue;
    (is_for_numbers ? number_mark : plain_mark) = StenoTextToKeys(rest, layout);
  }
}

bool BriefTheory::Mark(std::string& key, LayoutId layout, bool allows_numbers) const {
  if (layout != kTextLayout) {
    const bool is_number = KeysAt(key, 0).HasNumberBar();
    if (is_number && (number_mark.empty() || !allows_numbers)) return false;
    const StenoKeys mark = KeysAt(is_number ? number_mark : plain_mark, 0);
    for (std::size_t i = 0; i < key.size(); ++i)
      key[i] |= static_cast<char>(mark.bytes[i % kKeyBytes]);
    if (BitString::CountSetBits(key) == 0) return false;
  }
  if (needs_several_strokes && StrokeCount(key) < 2) return false;
  const std::string steno = KeysToStenoText(layout, key, ' ');
  return std::ranges::none_of(
      forbidden, [&](const std::string& piece) { return steno.find(piece) != std::string::npos; });
}

std::string BriefLetters(std::string phrase, bool allows_numbers) {
  ReplaceAll(phrase, "{~}", " ");
  if (!allows_numbers) {
    std::erase_if(phrase, [](char c) { return c == '.' || c == '-' || IsDigitChar(c); });
  }
  ReplaceAll(phrase, "  ", " ");
  std::erase_if(phrase, [](char c) { return c == '.' || c == '?'; });
  // A word that was broken off is not said again.
  if (phrase.ends_with('-') || phrase.find("--") != std::string::npos) return {};
  return TrimBlanks(phrase);
}

std::string BriefText(std::string phrase, bool allows_numbers) {
  for (char digit = '1'; allows_numbers && digit <= '9'; ++digit) {
    ReplaceAll(phrase, std::string("{~}") + digit, std::string("{#N}") + digit);
  }
  return phrase;
}

std::vector<std::string> BuildOutlines(const std::string& letters,
                                       const TranslationSettings& settings) {
  Outlines outlines(settings);
  AddInitials(outlines, letters);
  for (const int strokes : {1, 2}) {
    for (int count = std::max(settings.brief_min_keys, 1); count <= kMostLetters; ++count) {
      outlines.Add(std::string_view(letters).substr(0, static_cast<std::size_t>(count)), strokes);
    }
  }
  return std::move(outlines.all);
}

}  // namespace quorvex
