#include "audio/speech/session/dictated_text.h"

#include <algorithm>

#include "core/text/strings.h"

namespace quorvex {
namespace {

std::string WrittenForm(const HeardWord& word) {
  return word.text.substr(0, word.text.find('\\', 1));
}

}  // namespace

std::string DictatedText::TextOf(const Utterance& utterance) {
  std::string text;
  for (const HeardWord& word : utterance.words) text += WrittenForm(word) + ' ';
  return text;
}

void DictatedText::Add(Utterance utterance, SpokenSound sound) {
  const auto length = static_cast<std::int32_t>(TextOf(utterance).size());
  kept_.push_back({std::move(utterance), sound, length_});
  length_ += length;
}

std::vector<std::pair<Utterance, std::int32_t>> DictatedText::ListBehind(
    std::int32_t position) const {
  std::vector<std::pair<Utterance, std::int32_t>> found;
  for (const Kept& each : kept_) {
    if (each.position > position) found.emplace_back(each.utterance, each.position);
  }
  return found;
}

std::vector<DictatedText::Words> DictatedText::FindWords(DictatedRange range) const {
  std::vector<Words> found;
  auto kept = std::ranges::upper_bound(kept_, range.start, {}, &Kept::position);
  if (kept != kept_.begin()) --kept;
  for (; kept != kept_.end() && kept->position < range.end; ++kept) {
    Words words{static_cast<std::size_t>(kept - kept_.begin())};
    std::int32_t position = kept->position;
    for (const HeardWord& word : kept->utterance.words) {
      words.first += position < range.start;
      words.end += position < range.end;
      position += static_cast<std::int32_t>(WrittenForm(word).size()) + 1;
    }
    if (words.first < words.end) found.push_back(words);
  }
  return found;
}

std::string DictatedText::Spell(const Words& words, const OtherReading* other) const {
  std::vector<std::string> pieces;
  for (int i = words.first; i < words.end;) {
    const bool is_other = other && other->first == i;
    pieces.push_back(is_other ? other->text : WrittenForm(kept_[words.kept].utterance.words[i]));
    i += is_other ? other->count : 1;
  }
  return JoinStrings(pieces, ' ');
}

std::vector<std::string> DictatedText::GetChoices(DictatedRange range) const {
  const std::vector<Words> found = FindWords(range);
  if (found.size() != 1) return {};
  const Words& words = found.front();
  const Kept& kept = kept_[words.kept];
  std::vector<std::string> choices;
  const auto add = [&](std::string text) {
    const bool is_new = std::ranges::count(choices, text) == 0;
    if (is_new && choices.size() < kMostChoices) choices.push_back(std::move(text));
  };
  const std::vector<OtherReading>& readings = kept.utterance.readings;
  for (std::size_t i = 0; i <= readings.size(); ++i) {
    if (i == kept.corrections) add(Spell(words));
    const bool fits = i < readings.size() && readings[i].first >= words.first &&
                      readings[i].count <= words.end - readings[i].first;
    if (fits) add(Spell(words, &readings[i]));
  }
  return choices;
}

bool DictatedText::Correct(DictatedRange range, const std::string& text) {
  const std::vector<Words> found = FindWords(range);
  if (found.size() != 1) return false;
  const Words& words = found.front();
  std::vector<OtherReading>& readings = kept_[words.kept].utterance.readings;
  readings.insert(readings.begin(), {words.first, words.end - words.first, text});
  ++kept_[words.kept].corrections;
  return true;
}

std::vector<SpokenSound> DictatedText::FindSound(DictatedRange range) const {
  constexpr int kMarginMs = 30;
  std::vector<SpokenSound> sounds;
  for (const Words& words : FindWords(range)) {
    const Kept& kept = kept_[words.kept];
    const std::vector<HeardWord>& all = kept.utterance.words;
    const auto sample_at = [&kept](std::int64_t ms) {
      return std::clamp<std::int64_t>(ms * kSpeechSamplesPerMs, 0, kept.sound.samples);
    };
    // An utterance keeps the pause behind it, which parts it from the next.
    const std::int64_t from = sample_at(std::int64_t{all[words.first].start} - kMarginMs);
    const std::int64_t to = words.end == std::ssize(all)
                                ? kept.sound.samples
                                : sample_at(std::int64_t{all[words.end - 1].end} + kMarginMs);
    if (from < to) sounds.push_back({kept.sound.offset + from * 2, to - from});
  }
  return sounds;
}

}  // namespace quorvex
