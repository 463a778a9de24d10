// What peers of a shared session compare and exchange of a paragraph.

#include <algorithm>
#include <bit>
#include <cstring>

#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/model/header_limits.h"
#include "document/model/paragraph.h"

namespace quorvex {

namespace {

constexpr int kSpanMargin = 5;

// Adds a value to a hash. Peers have to get the same result, so neither the steps nor the types may
// change.
void MixIn(std::uint32_t& hash, std::uint32_t value) {
  hash ^= (hash << 6) + (hash >> 2) + value + 0x9E3779B9u;
}

}  // namespace

std::u16string CParagraph::BuildPropertyString() const {
  std::u16string result;
  const auto add = [&](std::u16string_view key, std::int64_t value) {
    result += key;
    result += IntToWideText(value);
  };
  add(u"t", TimeBytesToMs(attributes_.time.time));
  add(u"/e", attributes_.time.elapsed);
  add(u"/p", attributes_.strokes);
  add(u"/f", attributes_.format);
  add(u"/l", attributes_.label);
  add(u"/s", attributes_.spacing);
  add(u"/c", attributes_.print_command);
  add(u"/b", attributes_.label_font);
  add(u"/n", attributes_.font);
  return result;
}

ParagraphAttributes ReadPropertyString(std::u16string_view properties,
                                       ParagraphAttributes result) {
  for (const std::u16string& property : SplitString(properties, u'/')) {
    if (property.empty()) continue;
    const int value = WStringToInt(std::u16string_view(property).substr(1));
    switch (property.front()) {
      case u't':
        result.time.time = MsToTimeBytes(value);
        break;
      case u'e':
        result.time.elapsed = CorrectTime(value);
        break;
      case u'p':
        result.strokes = value;
        break;
      case u'f':
        result.format = value;
        break;
      case u'l':
        result.label = value;
        break;
      case u's':
        result.spacing = static_cast<std::uint16_t>(value);
        break;
      case u'c':
        result.print_command = static_cast<std::uint16_t>(value);
        break;
      case u'b':
        result.label_font = value;
        break;
      case u'n':
        result.font = value;
        break;
      default:
        break;
    }
  }
  return result;
}

std::uint32_t CParagraph::GetTextHash() const {
  std::uint32_t hash = 0;
  for (const char16_t unit : BuildPropertyString()) MixIn(hash, unit);
  for (const char16_t unit : sent_text_) MixIn(hash, unit);
  return hash == 0 ? 1 : hash;
}

std::uint32_t CParagraph::GetUnitsHash() const { return HashBytes(GetUnitBytes()); }

std::uint32_t HashBytes(std::string_view bytes) {
  std::uint32_t hash = 0;
  for (const char byte : bytes) {
    MixIn(hash, static_cast<std::uint32_t>(static_cast<std::int8_t>(byte)));
  }
  return hash;
}

static_assert(std::endian::native == std::endian::little, "units travel as they lie in memory");

std::string CParagraph::GetUnitBytes(int first, int count) const {
  const int end = count == -1 ? GetUnitCount() : first + count;
  if (first < 0 || end < first || end > GetUnitCount()) return {};
  std::string bytes((end - first) * sizeof(ParagraphUnit), '\0');
  if (!bytes.empty()) std::memcpy(bytes.data(), units_.all().data() + first, bytes.size());
  return bytes;
}

void CParagraph::AppendUnitBytes(std::string_view bytes) {
  std::vector<ParagraphUnit> units(bytes.size() / sizeof(ParagraphUnit));
  if (units.empty()) return;
  std::memcpy(static_cast<void*>(units.data()), bytes.data(), units.size() * sizeof(ParagraphUnit));
  AppendUnits(units);
}

void CParagraph::SetFlags(int parts) {
  // The text is compared first, which costs less than copying it: lists call this for all
  // paragraphs of a transcript while strokes are waiting.
  if ((parts & kTextPart) && sent_text_ != GetText()) TakeSentSnapshot();
  sent_ |= parts;
}

void CParagraph::SetSentText(std::u16string text) { sent_text_ = std::move(text); }

CParagraph::ChangedSpan CParagraph::GetChangedSpan() const {
  const std::u16string& now = GetText();
  const std::u16string& sent = sent_text_;
  const auto [now_differs, sent_differs] =
      std::mismatch(now.begin(), now.end(), sent.begin(), sent.end());
  std::size_t start = now_differs - now.begin();
  std::size_t now_end = now.size();
  std::size_t sent_end = sent.size();
  while (now_end > start && sent_end > start && now[now_end - 1] == sent[sent_end - 1]) {
    --now_end;
    --sent_end;
  }
  for (int i = 0; i < kSpanMargin; ++i) {
    if (now_end < now.size() && sent_end < sent.size()) {
      ++now_end;
      ++sent_end;
    }
    if (start > 0) --start;
  }
  // The stretch must not begin or end within a code. In a copy that differs, half a code would
  // become part of another one.
  while (start > 0 && IsCodeDigit(now[start])) --start;
  while (now_end < now.size() && sent_end < sent.size() && IsCodeDigit(now[now_end])) {
    ++now_end;
    ++sent_end;
  }
  return {static_cast<int>(start), sent.substr(start, sent_end - start),
          now.substr(start, now_end - start)};
}

}  // namespace quorvex
