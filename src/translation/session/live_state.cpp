#include "translation/session/live_state.h"

#include <algorithm>
#include <array>
#include <concepts>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <type_traits>

#include "core/text/base64.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "document/editing/paragraph_style.h"
#include "document/eng_doc.h"
#include "document/model/speakers.h"
#include "realtime/output_choices.h"
#include "realtime/outputs.h"
#include "settings/user_set.h"
#include "translation/globals/translations.h"
#include "translation/session/closing_block.h"
#include "translation/text/state_of_text.h"

namespace quorvex {
namespace {

/// What an output has missed while it was off alone, and the speaker whom its receiver shows last.
struct OutputMissedText {
  int place = 0;
  int type = 0;
  MissedText::Kept missed;
  std::u16string speaker;
};

/// Hands all that a value consists of to an archive, which writes or reads it. Whoever adds a
/// member to one of these names it here, too: it doesn't compile before.
template <class Archive, class Value>
void ExchangeMembers(Archive& archive, Value& value) {
  using T = std::remove_const_t<Value>;
  if constexpr (std::same_as<T, StrokeTime>) {
    auto& [hour, minute, second, hundredths] = value;
    archive(hour, minute, second, hundredths);
  } else if constexpr (std::same_as<T, AirMark>) {
    auto& [mark, switchings] = value;
    archive(mark, switchings);
  } else if constexpr (std::same_as<T, ParagraphTime>) {
    auto& [time, elapsed] = value;
    archive(time, elapsed);
  } else if constexpr (std::same_as<T, CTranEntry>) {
    auto& [code, kind, text, alt_text, lead_text, separator, conflict_data, time, strokes,
           text_type, takes_hidden_place, air_mark, is_counted, word_class, paragraph_format,
           number_format, group_digits, takes_group_word, group_word_is_last, space_before,
           space_after, glue, dash, capitalize_next, lowercase_next, capitalize_previous,
           lowercase_previous, takes_comma_away] = value;
    archive(code, kind, text, alt_text, lead_text, separator, conflict_data, time, strokes,
            text_type, takes_hidden_place, air_mark, is_counted, word_class, paragraph_format,
            number_format, group_digits, takes_group_word, group_word_is_last, space_before,
            space_after, glue, dash, capitalize_next, lowercase_next, capitalize_previous,
            lowercase_previous, takes_comma_away);
  } else if constexpr (std::same_as<T, WaitingUnit>) {
    auto& [unit, in_entry] = value;
    archive(unit, in_entry);
  } else if constexpr (std::same_as<T, GrammarState>) {
    auto& [flags, subject, register_mark, values] = value;
    archive(flags, subject, register_mark, values);
  } else if constexpr (std::same_as<T, NamedSpeaker>) {
    auto& [format, label] = value;
    archive(format, label);
  } else if constexpr (std::same_as<T, TranState>) {
    auto& [previous, held, conflict, behind_conflict, sentence_begins, capitals, glue, redact,
           letter_template, template_used, next_format, after_colloquy, guessed_paragraph,
           speaker_seen, question_examiner, answer_examiner, closing_mark, sentence, aside,
           before_script, silent_speaker, number_format, sticky_number_format, currency,
           singular_currency, currency_follows, number_closed, number_began_in_words,
           hyphen_behind_number, last_number, number_style, month_names, date, topic, question,
           grammar, last_text_time] = value;
    archive(previous, held, conflict, behind_conflict, sentence_begins, capitals, glue, redact,
            letter_template, template_used, next_format, after_colloquy, guessed_paragraph,
            speaker_seen, question_examiner, answer_examiner, closing_mark, sentence, aside,
            before_script, silent_speaker, number_format, sticky_number_format, currency,
            singular_currency, currency_follows, number_closed, number_began_in_words,
            hyphen_behind_number, last_number, number_style, month_names, date, topic, question,
            grammar, last_text_time);
  } else if constexpr (std::same_as<T, WrittenEntries::ModeChange>) {
    auto& [before, after] = value;
    archive(before, after);
  } else if constexpr (std::same_as<T, WrittenEntries::Command>) {
    auto& [strokes, was_typed, wrote_held_text] = value;
    archive(strokes, was_typed, wrote_held_text);
  } else if constexpr (std::same_as<T, WrittenEntries::Step>) {
    auto& [keys, mode, command, spelled] = value;
    archive(keys, mode, command, spelled);
  } else if constexpr (std::same_as<T, ParagraphAttributes>) {
    auto& [time, strokes, format, label, font, label_font, spacing, print_command] = value;
    archive(time, strokes, format, label, font, label_font, spacing, print_command);
  } else if constexpr (std::same_as<T, EntryHistory::Entry>) {
    auto& [number, strokes, before, has_text, text, erased, attributes, paragraph_strokes, begun,
           counts, starts] = value;
    archive(number, strokes, before, has_text, text, erased, attributes, paragraph_strokes, begun,
            counts, starts);
  } else if constexpr (std::same_as<T, EntryHistory::KeptEntry>) {
    auto& [entry, paragraphs, last_paragraphs, start, length, text] = value;
    archive(entry, paragraphs, last_paragraphs, start, length, text);
  } else if constexpr (std::same_as<T, SpeakersInText>) {
    auto& [next_format, after_colloquy, speaker_seen, examiner] = value;
    archive(next_format, after_colloquy, speaker_seen, examiner);
  } else if constexpr (std::same_as<T, FlushedWords>) {
    auto& [strokes, is_number] = value;
    archive(strokes, is_number);
  } else if constexpr (std::same_as<T, StenoKeys>) {
    archive(value.bytes);
  } else if constexpr (std::same_as<T, HiddenPlaces::Kind>) {
    auto& [begins_sentence, has_word] = value;
    archive(begins_sentence, has_word);
  } else if constexpr (std::same_as<T, HiddenPlaces::Place>) {
    auto& [keys, kind, is_hidden] = value;
    archive(keys, kind, is_hidden);
  } else if constexpr (std::same_as<T, HiddenPlaces::MissingStroke>) {
    auto& [keys, is_from_last_sentence] = value;
    archive(keys, is_from_last_sentence);
  } else if constexpr (std::same_as<T, HiddenPlaces::Kept>) {
    auto& [places, missing] = value;
    archive(places, missing);
  } else if constexpr (std::same_as<T, HeldParagraph::Word>) {
    auto& [number, begin, end] = value;
    archive(number, begin, end);
  } else if constexpr (std::same_as<T, HeldParagraph>) {
    auto& [time, text, words] = value;
    archive(time, text, words);
  } else if constexpr (std::same_as<T, WaitingText>) {
    auto& [paragraph, place] = value;
    archive(paragraph, place);
  } else if constexpr (std::same_as<T, MissedText::Switchings>) {
    auto& [off, on] = value;
    archive(off, on);
  } else if constexpr (std::same_as<T, MissedText::Kept>) {
    auto& [switchings, known_since, unclear] = value;
    archive(switchings, known_since, unclear);
  } else if constexpr (std::same_as<T, OutputMissedText>) {
    auto& [place, type, missed, speaker] = value;
    archive(place, type, missed, speaker);
  } else {
    static_assert(std::same_as<T, LiveState>);
    auto& [text, last, hidden, mode, ended_mode, is_mode_chosen, looks_back, written, returned,
           early, speakers, last_words, steps_for_reader, notes, unsent, late, is_switched_unheard,
           text_end] = value;
    archive(text, last, hidden, mode, ended_mode, is_mode_chosen, looks_back, written, returned,
            early, speakers, last_words, steps_for_reader, notes, unsent, late, is_switched_unheard,
            text_end);
  }
}

template <class Value>
constexpr bool kIsNumber = std::is_integral_v<Value> || std::is_enum_v<Value>;

class StateWriter {
 public:
  template <class... Values>
  void operator()(const Values&... values) {
    (Write(values), ...);
  }
  const std::string& bytes() const { return bytes_; }

 private:
  /// Seven bits in each byte, since most numbers are small; the lowest one is the sign.
  void WriteNumber(std::int64_t number) {
    auto rest = static_cast<std::uint64_t>(number) << 1 ^ static_cast<std::uint64_t>(number >> 63);
    for (; rest > 0x7F; rest >>= 7) bytes_ += static_cast<char>(rest | 0x80);
    bytes_ += static_cast<char>(rest);
  }
  template <class Value>
  void Write(const Value& value) {
    if constexpr (kIsNumber<Value>) {
      WriteNumber(static_cast<std::int64_t>(value));
    } else {
      ExchangeMembers(*this, value);
    }
  }
  void Write(const std::string& text) {
    WriteNumber(std::ssize(text));
    bytes_ += text;
  }
  void Write(const std::u16string& text) {
    WriteNumber(std::ssize(text));
    for (const char16_t unit : text) Write(unit);
  }
  template <class First, class Second>
  void Write(const std::pair<First, Second>& pair) {
    Write(pair.first);
    Write(pair.second);
  }
  template <class Value>
  void Write(const std::optional<Value>& value) {
    WriteNumber(value.has_value());
    if (value) Write(*value);
  }
  template <class Value, std::size_t kSize>
  void Write(const std::array<Value, kSize>& values) {
    for (const Value& value : values) Write(value);
  }
  template <class Value>
  void Write(const std::vector<Value>& values) {
    WriteNumber(std::ssize(values));
    for (const Value& value : values) Write(value);
  }

  std::string bytes_;
};

class StateReader {
 public:
  explicit StateReader(std::string_view bytes) : rest_(bytes) {}

  template <class... Values>
  void operator()(Values&... values) {
    (Read(values), ...);
  }
  /// Whether the values took up exactly these bytes. If not, the bytes hold something else.
  bool HasReadAll() const { return is_sound_ && rest_.empty(); }

 private:
  std::int64_t ReadNumber() {
    std::uint64_t number = 0;
    for (int shift = 0; shift < 64 && !rest_.empty(); shift += 7) {
      const auto byte = static_cast<unsigned char>(rest_.front());
      rest_.remove_prefix(1);
      number |= std::uint64_t{byte & 0x7Fu} << shift;
      if (byte <= 0x7F) return static_cast<std::int64_t>(number >> 1 ^ (0 - (number & 1)));
    }
    is_sound_ = false;
    return 0;
  }
  /// Reads how many things follow. Each takes at least a byte, so there can't be more than bytes.
  std::size_t ReadCount() {
    const std::int64_t count = ReadNumber();
    is_sound_ &= count >= 0 && count <= std::ssize(rest_);
    return is_sound_ ? static_cast<std::size_t>(count) : 0;
  }
  template <class Value>
  void Read(Value& value) {
    if constexpr (kIsNumber<Value>) {
      value = static_cast<Value>(ReadNumber());
    } else {
      ExchangeMembers(*this, value);
    }
  }
  void Read(std::string& text) {
    const std::size_t size = ReadCount();
    text = rest_.substr(0, size);
    rest_.remove_prefix(size);
  }
  void Read(std::u16string& text) {
    text.resize(ReadCount());
    for (char16_t& unit : text) Read(unit);
  }
  template <class First, class Second>
  void Read(std::pair<First, Second>& pair) {
    Read(pair.first);
    Read(pair.second);
  }
  template <class Value>
  void Read(std::optional<Value>& value) {
    value.reset();
    if (ReadNumber() != 0) Read(value.emplace());
  }
  template <class Value, std::size_t kSize>
  void Read(std::array<Value, kSize>& values) {
    for (Value& value : values) Read(value);
  }
  template <class Value>
  void Read(std::vector<Value>& values) {
    values.clear();
    // The memory grows with what is read: a damaged count must not ask for all there is.
    for (std::size_t count = ReadCount(); count > 0 && is_sound_; --count) {
      Read(values.emplace_back());
    }
  }

  std::string_view rest_;
  bool is_sound_ = true;
};

/// The last words that strokes have written, whatever others have put behind them.
std::optional<Translation> FindLastWords(CEngDoc& document) {
  CDocHandle end(document);
  end.MoveToDocumentEnd();
  std::optional<Translation> last = TranslationBefore(end);
  while (last && !last->IsVisible()) last = PreviousTranslation(*last);
  return last;
}

/// A hash by which the last words that strokes have written, and whoever speaks there, are
/// recognised later, whatever others have typed in front of them and behind them. The closing block
/// is taken out before anybody goes on.
std::uint32_t DescribeEnd(CEngDoc& document) {
  const std::optional<Translation> last = FindLastWords(document);
  if (!last) return 0;
  const std::optional<CDocHandle> block = FindClosingBlock(document);
  std::u16string words;
  int from = std::max(last->start, 0);
  for (const CParagraph* each = last->paragraph; each; each = each->Next(), from = 0) {
    const CodedText& text = each->text();
    const bool is_last = block && each == block->paragraph();
    const int end = is_last ? block->index() : text.size();
    for (int i = text.SkipCodes(from); i < end; i = text.NextText(i)) {
      const bool is_own = text.At(i) != u' ' && IsStrokeText(each->GetRunAttributesAt(i).type);
      if (is_own) words += text.At(i);
    }
    if (is_last) break;
  }
  return HashBytes(WideToUtf8(ToLowerW(words)));
}

void WriteState(CEngDoc& document, const LiveState& state) {
  StateWriter writer;
  writer(state);
  document.SetInfoString(DocInfoKey::kLiveState, StdStringToWString(EncodeBase64(writer.bytes())));
}

constexpr int kGone = -1;

/// Where the known outputs are now. An attorney may have left since, or come: receivers tell
/// viewers apart, and otherwise the old place does.
std::vector<int> FindPlaces(const RealtimeOutputs& outputs,
                            const std::vector<OutputMissedText>& known,
                            const std::vector<std::uint32_t>& receivers) {
  std::vector<int> places(known.size(), kGone);
  const auto find = [&](const auto& is_it) {
    for (std::size_t i = 0; i < known.size(); ++i) {
      for (int place = 0; place < outputs.size() && places[i] == kGone; ++place) {
        const bool is_free = std::ranges::find(places, place) == places.end();
        if (is_free && outputs[place].type() == known[i].type && is_it(i, place)) places[i] = place;
      }
    }
  };
  find([&](std::size_t i, int place) {
    return i < receivers.size() && IdentifyReceiver(outputs[place].settings()) == receivers[i];
  });
  find([&](std::size_t i, int place) { return place == known[i].place; });
  return places;
}

/// Viewers that the user has added since have nothing of the job: they would get single paragraphs
/// of it as corrections. Whoever comes to a session gets all of it.
void MissEarlierText(RealtimeOutputs& outputs, const std::vector<int>& known, CEngDoc& document) {
  for (int i = 0; i < outputs.size(); ++i) {
    const bool is_new = std::ranges::find(known, i) == known.end();
    const bool comes_to_session = outputs[i].settings().connection_type == kSession;
    if (!is_new || comes_to_session || !outputs[i].TakesRefreshes()) continue;
    const int now = document.CountSwitching();
    outputs[i].live_switch().missed().Recall(document, {.switchings = {{0, now}}});
  }
}

}  // namespace

void KeepLiveState(CEngDoc& document, LiveState state) {
  state.text_end = DescribeEnd(document);
  WriteState(document, state);
}

void KeepUnsentText(CEngDoc& document, const UnsentText& unsent) {
  if (unsent.empty()) return;
  WriteState(document, {.unsent = unsent, .text_end = ~DescribeEnd(document)});
}

std::optional<LiveState> FindLiveState(const CEngDoc& document) {
  // Names that speakers were given since stand behind it: see `RenameInLiveText`.
  const std::string kept = WStringToStdString(document.GetInfoString(DocInfoKey::kLiveState));
  const std::string bytes = DecodeBase64(kept.substr(0, kept.find('}')));
  StateReader reader(bytes);
  LiveState state;
  reader(state);
  if (!reader.HasReadAll()) return {};
  for (const auto& [old_name, new_name] : ListRenamedSince(document)) {
    state.text.RenameSpeaker(document.header(), old_name, new_name);
    for (EntryHistory::KeptEntry& last : state.last) {
      last.entry.before.RenameSpeaker(document.header(), old_name, new_name);
    }
  }
  // The user's list of currencies may be shorter by now.
  const int currencies = static_cast<int>(std::ssize(document.user().settings.numbers.currencies));
  const auto correct = [=](TranState& text) {
    if (text.currency >= currencies) text.currency = -1;
  };
  correct(state.text);
  for (EntryHistory::KeptEntry& kept : state.last) correct(kept.entry.before);
  return state;
}

bool FitsTextEnd(const LiveState& state, CEngDoc& document) {
  return state.text_end == DescribeEnd(document);
}

std::u16string ReadLiveEnd(const CDocHandle& at) {
  CDocHandle end(at);
  end.MoveToDocumentEnd();
  const std::optional<Translation> last = TranslationBefore(end);
  const bool is_here = last && last->paragraph == at.paragraph();
  return at.GetParagraph().GetText().substr(is_here ? std::max(last->start, 0) : 0);
}

SpeakersInText ReadLastSpeakers(CEngDoc& document) {
  const std::optional<Translation> last = FindLastWords(document);
  if (!last) return {};
  SpeakersInText speakers = ReadSpeakers({document, document.GetLastParagraph()});
  const int next = FindContinuationFormat({document, *last->paragraph});
  if (next != kFixedFormat) speakers.next_format = next;
  return speakers;
}

void KeepOutputsOff(CEngDoc& document, bool all_are_off, const RealtimeOutputs* outputs) {
  const std::string alone = outputs != nullptr ? DescribeSwitchedOff(*outputs) : std::string();
  document.SetInfoString(DocInfoKey::kLiveOutputIsOff,
                         Utf8ToWide((all_are_off ? "1" : "0") + alone));
}

void SwitchOffAgain(RealtimeOutputs& outputs, const CEngDoc& document) {
  const std::string off = WideToUtf8(document.GetInfoString(DocInfoKey::kLiveOutputIsOff));
  SwitchOffAgain(outputs, off.substr(std::min(off.find(' '), off.size())));
}

void KeepMissedText(CEngDoc& document, RealtimeOutputs& outputs) {
  std::vector<OutputMissedText> all;
  std::vector<std::uint32_t> receivers;
  for (int i = 0; i < outputs.size(); ++i) {
    const OutputSwitch& live = outputs[i].live_switch();
    all.push_back({i, outputs[i].type(), live.missed().GetKept(), live.FindSpeakerAbove()});
    receivers.push_back(IdentifyReceiver(outputs[i].settings()));
  }
  StateWriter writer;
  if (!all.empty()) writer(all, receivers);
  document.SetInfoString(DocInfoKey::kMissedText, StdStringToWString(EncodeBase64(writer.bytes())));
}

void RecallMissedText(RealtimeOutputs& outputs, CEngDoc& document) {
  const std::string bytes =
      DecodeBase64(WStringToStdString(document.GetInfoString(DocInfoKey::kMissedText)));
  StateReader reader(bytes);
  std::vector<OutputMissedText> all;
  std::vector<std::uint32_t> receivers;
  reader(all);
  if (!reader.HasReadAll()) reader(receivers);  // older jobs lack them
  if (!reader.HasReadAll()) return;
  const std::vector<int> places = FindPlaces(outputs, all, receivers);
  for (std::size_t k = 0; k < all.size(); ++k) {
    const OutputMissedText& known = all[k];
    const bool is_there = places[k] != kGone;
    const bool has_all = known.missed.switchings.empty() && known.missed.unclear.empty();
    if (!is_there && has_all && known.type == kOutLaw) continue;
    for (int i = 0; i < outputs.size(); ++i) {
      // Any that is new may be the one.
      const bool may_be_it =
          is_there ? i == places[k] : std::ranges::find(places, i) == places.end();
      if (!may_be_it) continue;
      OutputSwitch& live = outputs[i].live_switch();
      live.missed().Recall(document, known.missed);
      if (!outputs[i].TakesRefreshes()) live.GoOnUnder(is_there ? known.speaker : u"");
    }
  }
  MissEarlierText(outputs, places, document);
}

}  // namespace quorvex
