#include "document/notes/deleted_sittings.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <set>
#include <string>
#include <utility>

#include "core/text/chars.h"
#include "document/eng_doc.h"
#include "document/model/stroke_identity.h"
#include "document/notes/begun_paragraphs.h"
#include "document/notes/identified_notes.h"
#include "document/notes/redacted_strokes.h"
#include "writers/notes/stroke_file.h"

namespace quorvex {
namespace {

/// Whoever mends a slip deletes a word or two. As many as these are an answer that was struck, or
/// what was moved elsewhere.
constexpr int kPassage = 4;

/// For each stroke that has been translated, whether it still has text. Those of deleted words may
/// stay in the paragraph in which the deletion began.
std::vector<bool> FindStrokesOfText(const CParagraph& paragraph) {
  std::vector<bool> has_text = FindStrokesWithText(paragraph);
  // The first ones may only have begun the paragraph, as those that name who speaks next.
  const auto words = has_text.begin() + paragraph.GetStrokes();
  const bool is_empty = std::ranges::find(has_text, true) == has_text.end();
  if (!is_empty || words == has_text.end()) std::fill(has_text.begin(), words, true);
  return has_text;
}

/// The same, but those of words that were typed anew count, too: without them, a new translation
/// would lack these words. What was typed stands at the next word's strokes or the last one's. More
/// strokes than it may have had are those of a passage that was struck beside it.
std::vector<bool> FindStrokesInUse(const CParagraph& paragraph) {
  const std::vector<bool> has_text = FindStrokesOfText(paragraph);
  const int count = static_cast<int>(has_text.size());
  std::vector<bool> is_used = has_text;
  const auto use_beside = [&](int stroke, int step, int words) {
    const int most = words * 3 / 2 + 4;
    int end = stroke;
    while (end >= 0 && end < count && !has_text[end]) end += step;
    if (std::abs(end - stroke) > most) return;
    for (; stroke != end; stroke += step) is_used[stroke] = true;
  };
  std::map<std::pair<int, int>, int> typed;  // words, by the strokes around them
  const CodedText& text = paragraph.text();
  bool is_in_word = false;
  for (int at = text.SkipCodes(0); at < text.size(); at = text.NextText(at)) {
    const bool is_stroke_text = IsStrokeText(paragraph.GetRunAttributesAt(at).type);
    const bool was_in_word = std::exchange(is_in_word, !is_stroke_text && IsWordChar(text.At(at)));
    if (!is_in_word || was_in_word) continue;
    const StrokeRange strokes = paragraph.GetStrokeNumberAt(at);
    ++typed[{strokes.first, strokes.end()}];
  }
  for (const auto& [strokes, words] : typed) {
    use_beside(strokes.first - 1, -1, words);
    use_beside(strokes.second, 1, words);
  }
  return is_used;
}

void AddWithText(const CParagraph& paragraph, std::set<std::string>& strokes) {
  const std::vector<bool> has_text = FindStrokesInUse(paragraph);
  std::size_t next = 0;
  for (const ParagraphUnit& stroke : paragraph.units().all()) {
    if (stroke.IsCounted()) ++next;
    // Commands and strokes that were taken back belong to the one before them, or the first one.
    const std::size_t number = std::max<std::size_t>(next, 1);
    if (number <= has_text.size() && has_text[number - 1]) {
      strokes.insert(IdentifyStroke(stroke));
    }
  }
}

std::set<std::string> ListStrokesWithText(const CEngDoc& transcript) {
  std::set<std::string> written;
  for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    AddWithText(*at, written);
  }
  return written;
}

/// The paragraphs that notes give. Of a struck "A. No." nothing is left.
struct GivenParagraphs {
  GivenParagraphs(const CEngDoc& again, const std::set<std::string>& written) {
    bool is_left = true;  // what only names somebody goes with his words
    for (const CParagraph* at = &again.GetLastParagraph(); at; at = at->Previous()) {
      const std::vector<bool> has_text = FindStrokesWithText(*at);
      std::vector<std::string> strokes, without_text;
      for (int i = 0; i < at->CountEntries(); ++i) {
        strokes.push_back(IdentifyStroke(at->GetStrokeUnit(i)));
        const bool writes = i >= std::ssize(has_text) || has_text[i];
        if (i < at->GetStrokes() || !writes) without_text.push_back(strokes.back());
      }
      if (HasWordsOfStrokes(*at) && !strokes.empty()) {
        is_left = false;
        for (std::size_t i = 0; i < std::min(strokes.size(), has_text.size()); ++i) {
          is_left |= has_text[i] && written.contains(strokes[i]);
        }
      }
      if (is_left) {
        silent.insert(without_text.begin(), without_text.end());
      } else {
        struck.insert(strokes.begin(), strokes.end());
      }
    }
  }

  std::set<std::string> struck;  ///< the strokes of those that were deleted as a whole
  /// Of the others, those that write nothing there, as whoever is named and says nothing, or that
  /// have begun them.
  std::set<std::string> silent;
};

/// Leaves only whole passages among the strokes that lack their text. Those that are `silent` part
/// none: they write nothing, or only name who speaks next.
void ForgetSlips(std::vector<bool>& lack_text, std::ptrdiff_t first, std::ptrdiff_t end,
                 const std::vector<bool>& silent) {
  while (first < end) {
    int strokes = 0;
    auto behind = first;
    for (; behind < end && (lack_text[behind] || silent[behind]); ++behind) {
      strokes += lack_text[behind];
    }
    if (strokes < kPassage) {
      std::fill(lack_text.begin() + first, lack_text.begin() + behind, false);
    }
    first = behind + 1;
  }
}

}  // namespace

std::set<std::string> FindDeletedSittings(const CEngDoc& transcript, const CEngDoc& again,
                                          const std::vector<TimedStroke>& notes) {
  std::set<std::string> written = ListStrokesWithText(transcript);
  // What somebody has moved while a machine wrote stands elsewhere without them.
  BegunParagraphs(transcript).TakePasted(BegunParagraphs(again), written);
  const GivenParagraphs given(again, written);
  const std::vector<std::string> strokes = IdentifyNotes(notes);
  std::vector<bool> lack_text, are_struck, are_silent;
  bool is_any_left = false;
  for (std::size_t i = 0; i < notes.size(); ++i) {
    are_struck.push_back(given.struck.contains(strokes[i]));
    are_silent.push_back(given.silent.contains(strokes[i]) ||
                         (notes[i].stroke.flags & kWroteNoText) != 0);
    const bool has_text = written.contains(strokes[i]);
    lack_text.push_back(are_struck.back() || !(has_text || are_silent.back()));
    is_any_left |= has_text && !are_silent.back();
  }
  // Otherwise later sittings may never have had their text.
  const bool had_all = transcript.GetInfoInt(DocInfoKey::kNotesInText) >= std::ssize(notes);
  is_any_left &= had_all;
  const auto begins_sitting = [](const TimedStroke& stroke) {
    return (stroke.stroke.flags & kBeginsSitting) != 0;
  };
  for (auto next = notes.begin(); next != notes.end();) {
    const auto behind = std::find_if(next + 1, notes.end(), begins_sitting);
    const auto first = next - notes.begin();
    const auto end = behind - notes.begin();
    const auto flags = lack_text.begin() + first;
    const auto flags_end = lack_text.begin() + end;
    // What is left of a deleted one, such as appearances, comes again.
    const bool is_deleted = 2 * std::count(flags, flags_end, true) > end - first;
    if (is_any_left && !had_all) std::fill(flags, flags_end, false);
    if (!is_deleted) {
      had_all ? ForgetSlips(lack_text, first, end, are_silent) : std::fill(flags, flags_end, false);
    }
    is_any_left |= !is_deleted;
    next = behind;
  }
  std::set<std::string> deleted;
  for (std::size_t i = 0; i < notes.size() && is_any_left; ++i) {
    if (lack_text[i] || (had_all && are_struck[i])) deleted.insert(strokes[i]);
  }
  return deleted;
}

std::vector<bool> FindPassagesOfOthers(const CEngDoc& transcript, std::vector<TimedStroke> notes) {
  std::set<std::string> known;
  for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    for (const ParagraphUnit& stroke : at->units().all()) known.insert(IdentifyStroke(stroke));
  }
  std::vector<bool> are_others;
  for (const std::string& stroke : IdentifyNotes(std::move(notes))) {
    are_others.push_back(!known.contains(stroke));
  }
  const auto first = std::ranges::find(are_others, false) - are_others.begin();
  const auto last = std::find(are_others.rbegin(), are_others.rend(), false).base();
  ForgetSlips(are_others, first, last - are_others.begin(), std::vector<bool>(are_others.size()));
  return are_others;
}

bool HoldsDeletedPassage(const CParagraph& first, const CParagraph& last) {
  int strokes = 0;
  for (const CParagraph* at = &first; at; at = at == &last ? nullptr : at->Next()) {
    for (const bool has_text : FindStrokesOfText(*at)) {
      strokes = has_text ? 0 : strokes + 1;
      if (strokes == kPassage) return true;
    }
  }
  return false;
}

}  // namespace quorvex
