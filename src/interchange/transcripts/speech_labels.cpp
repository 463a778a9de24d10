#include "interchange/transcripts/speech_labels.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/model/formats.h"

namespace quorvex {
namespace {

std::u16string FindOwn(const TranscriptHeader& header, int format) {
  if (format >= std::ssize(header.formats)) return {};
  const auto label = static_cast<std::size_t>(header.formats[format].label);
  if (label >= header.labels.size()) return {};
  const std::u16string& own = header.labels[label];
  return own.substr(0, own.find_last_not_of(u" .:\x10") + 1);
}

std::size_t Measure(std::u16string_view text, std::u16string_view letter,
                    std::u16string_view own) {
  for (const std::u16string_view label : {letter, own}) {
    if (label.empty() || !text.starts_with(label)) continue;
    const std::u16string_view behind = text.substr(label.size());
    const std::size_t colon = behind.find_first_not_of(u" \x10");  // the French have a blank there
    const bool has_colon = label == own && colon <= 1 && behind[colon] == u':' &&
                           (colon + 1 == behind.size() || behind[colon + 1] == u' ');
    if (has_colon) return label.size() + colon + 1;
    if (behind.starts_with(u"  ") || behind.starts_with(u". ") || behind == u".") {
      return label.size() + 1;
    }
  }
  return 0;
}

}  // namespace

SpeechLabels::SpeechLabels(const TranscriptHeader& header)
    : question_(FindOwn(header, kQuestionFormat)), answer_(FindOwn(header, kAnswerFormat)) {}

std::size_t SpeechLabels::MeasureQuestion(std::u16string_view text) const {
  return Measure(text, u"Q", question_);
}

std::size_t SpeechLabels::MeasureAnswer(std::u16string_view text) const {
  return Measure(text, u"A", answer_);
}

std::u16string_view FindSpeaker(std::u16string_view text) {
  constexpr std::size_t kLongest = 39;
  constexpr int kFewestCapitals = 4;
  const std::size_t colon = text.find(u':');
  if (colon > kLongest || !IsUpperLetter(text.front())) return {};
  std::u16string_view name = text.substr(0, colon);
  const bool is_clock_time =
      IsDigitChar(name.back()) && colon + 1 < text.size() && IsDigitChar(text[colon + 1]);
  while (IsSpaceOrLockspace(name.back())) name.remove_suffix(1);
  const bool is_name = std::ranges::all_of(name, [](char16_t c) {
    return IsLetter(c) || IsDigitChar(c) || IsApostrophe(c) || IsOneOf(c, u".- ");
  });
  const auto capitals = std::ranges::count_if(name, [](char16_t c) { return IsUpperLetter(c); });
  return is_name && !is_clock_time && capitals >= kFewestCapitals ? name : std::u16string_view();
}

bool IsByLine(std::u16string_view speaker) {
  return (u" " + std::u16string(speaker) + u" ").find(u" BY ") != npos;
}

}  // namespace quorvex
