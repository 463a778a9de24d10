#include "translation/session/entry_finder.h"

#include <algorithm>
#include <set>
#include <span>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/model/entry_names.h"
#include "document/model/stroke_identity.h"
#include "document/model/translation_moves.h"
#include "document/notes/begun_paragraphs.h"

namespace quorvex {

namespace {

/// Whether a stroke has written a mark, such as a comma.
bool HasMark(const CParagraph& paragraph, int stroke) {
  const CodedText& text = paragraph.text();
  for (int i = text.SkipCodes(0); i < text.size(); i = text.NextText(i)) {
    if (paragraph.GetStrokeNumberAt(i).end() <= stroke) continue;
    if (paragraph.GetStrokeNumberAt(i).first > stroke) break;
    const bool is_written = IsStrokeText(paragraph.GetRunAttributesAt(i).type);
    if (is_written && !IsSpaceOrLockspace(text.At(i))) return true;
  }
  return false;
}

/// How much strokes have written the words of an entry, and not what their later or earlier one
/// has. An ending may have changed its last letter: "hope" in "hoped", "happy" in "happiness".
int RateWords(const DixEntry& entry, const CParagraph& paragraph, int first_stroke, int last) {
  std::u16string written, words;
  const CodedText& text = paragraph.text();
  for (int i = text.SkipCodes(0); i < text.size(); i = text.NextText(i)) {
    const StrokeRange strokes = paragraph.GetStrokeNumberAt(i);
    if (strokes.first > last) break;
    if (strokes.end() > first_stroke && IsWordChar(text.At(i))) written += text.At(i);
  }
  std::string shown = entry.text;
  ReplaceAll(shown, "{U:", "");  // words that the program has put together or guessed
  bool is_command = false;
  for (const char16_t c : StdStringToWString(shown)) {
    if (c == u'{' || c == u'}') is_command = c == u'{';
    if (!is_command && IsWordChar(c)) words += c;
  }
  written = ToLowerW(written);
  words = ToLowerW(words);
  if (written == words) return 3;
  const auto differ = std::ranges::mismatch(written, words).in1 - written.begin();
  return differ + 1 >= std::ssize(written) && differ + 1 >= std::ssize(words) ? 2 : 1;
}

}  // namespace

const DixEntry* EntryFinder::Find(const CParagraph& paragraph, const StrokeRange& strokes) {
  const LayoutId layout = paragraph.GetStrokeUnit(strokes.first).layout;
  std::vector<std::pair<const DixEntry**, const DixEntry*>> found;  // the likeliest first
  for (std::string keys = ReadKeys(paragraph, strokes); !keys.empty();
       keys.resize(keys.size() - kKeyBytes)) {
    const auto known = meanings_.find({layout, keys});
    if (known == meanings_.end() || known->second.empty()) continue;
    const int stroke = strokes.first + static_cast<int>(StrokeCount(keys)) - 1;
    const std::span<const Meaning> meanings = FindKnownThen(known->second, paragraph, stroke);
    const DixEntry*& last = in_force_.at(&known->second).last;
    found.emplace_back(&last, last);
    for (const Meaning& each : meanings) {
      if (&each != last) found.emplace_back(&last, &each);
    }
  }
  if (found.empty()) return nullptr;
  const auto rate = [&](const auto& each) { return Rate(*each.second, paragraph, strokes.first); };
  const auto [last, entry] =
      found.size() == 1 ? found[0] : *std::ranges::max_element(found, {}, rate);
  return *last = entry;
}

/// The meanings that a stroke may have had when it was written. Without a word of its own it had
/// the last one.
std::span<const Meaning> EntryFinder::FindKnownThen(const std::vector<Meaning>& meanings,
                                                    const CParagraph& paragraph, int stroke) {
  InForce& in_force = in_force_.try_emplace(&meanings, InForce{&meanings[0]}).first->second;
  // A global gives strokes another meaning that were written before.
  if (std::ranges::count(meanings, 0, &Meaning::since) > 1) return meanings;
  const int time = FrameOfDay(IdentifyStroke(paragraph.GetStrokeUnit(stroke)));
  while (in_force.known < meanings.size() && time >= meanings[in_force.known].since) {
    in_force.last = &meanings[in_force.known++];
  }
  const BegunParagraphs::Place* const place = paragraphs_.FindPlace(paragraph, stroke);
  const bool has_word = place && place->has_word && stroke + 1 >= paragraph.GetStrokes();
  return std::span(meanings).first(has_word ? in_force.known : 0);
}

const EntryBeginning& EntryFinder::Read(const DixEntry& entry) {
  const auto [place, is_new] = beginnings_.try_emplace(&entry);
  if (is_new) place->second = ReadBeginning(transcript_, entry.text);
  return place->second;
}

/// How much of what the entry writes stands there.
int EntryFinder::Rate(const DixEntry& entry, const CParagraph& paragraph, int first_stroke) {
  const EntryBeginning& beginning = Read(entry);
  if (paragraph.IsPrintCommand()) return beginning.is_print_command ? 1 : 0;
  const int last = first_stroke + static_cast<int>(StrokeCount(entry.key)) - 1;
  const BegunParagraphs::Place* const place = paragraphs_.FindPlace(paragraph, last);
  if (!beginning.is_paragraph) {
    if (!place || place->has_word != beginning.has_word || beginning.is_print_command) return 0;
    if (!place->has_word && !HasMark(paragraph, last)) return 0;
    return RateWords(entry, paragraph, first_stroke, last);
  }
  std::span<const BegunParagraph> begun = paragraphs_.Find(paragraph, last);
  // Whoever is named behind somebody who has said nothing takes his paragraph.
  const bool takes_place = begun.empty() && place && !place->has_word &&
                           place->paragraph != BegunParagraphs::kNone && !HasMark(paragraph, last);
  if (takes_place) begun = {&paragraphs_[place->paragraph], 1};
  if (begun.empty()) return 0;
  // With a by-line, there are two. Others that follow the first word say nothing of the beginning.
  const auto spoken = std::ranges::find_if(begun, &BegunParagraph::has_words);
  if (spoken != begun.end()) begun = {begun.begin(), spoken + 1};
  const std::set<std::string> names = ListShownNames(transcript_, beginning.name);
  const auto is_named = [&](const BegunParagraph& each) {
    return beginning.name.empty() ? !each.speaker.empty() : names.contains(each.speaker);
  };
  const int next = transcript_.GetPghFormat(beginning.format).next;  // if he has spoken before
  const bool has_format = std::ranges::any_of(begun, [&](const BegunParagraph& each) {
    return each.format == beginning.format || each.format == next;
  });
  const bool has_name = std::ranges::any_of(begun, is_named) != beginning.name.empty();
  // It may be a by-line since.
  if (takes_place) return has_name && (has_format || !beginning.name.empty()) ? 1 : 0;
  return 4 + has_format + has_name;
}

}  // namespace quorvex
