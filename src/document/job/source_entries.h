#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/steno/steno.h"

namespace quorvex {

class CEngDoc;
struct StoredParagraph;

/// What some strokes of a transcript were translated to.
struct SourceEntry {
  LayoutId layout = kStandardLayout;
  std::string key;  ///< six bytes for each stroke
  std::string text;
  std::string conflict_data = {};
  bool is_guess = false;    ///< no dictionary had the stroke
  bool is_spelled = false;  ///< the stroke wrote its letters in a mode for that
  /// The time (see `FrameOfDay`) of the stroke that used it first, if the strokes had meant
  /// something else before.
  int since = 0;

  /// Whether these words are the letters that were spelled.
  bool Spells(std::string_view words) const;
  bool operator==(const SourceEntry&) const = default;
};

/// What a transcript was written from: `document.Get<SourceEntries>()`. "3,000" doesn't tell which
/// words gave it, and whoever edits for a reporter has no dictionary that does.
class SourceEntries {
 public:
  explicit SourceEntries(const CEngDoc&) {}

  void Add(const SourceEntry& entry);
  void Add(const std::vector<SourceEntry>& entries);
  /// Adds those of another transcript, where strokes have changed their meanings at other times.
  void AddOthers(std::vector<SourceEntry> entries);
  void Clear();

  /// In the order in which they were used first. It only grows.
  const std::vector<SourceEntry>& all() const { return all_; }
  /// The one with the longest key that these strokes begin with. Of those with the same key the one
  /// that was used last, or an `earlier` one as far as there are any.
  const SourceEntry* FindLongest(std::string_view keys, LayoutId layout,
                                 std::size_t earlier = 0) const;
  /// What was written for a stroke that no dictionary had: its steno, or what it was taken for.
  /// That may be something else at each place.
  const SourceEntry* FindGuess(std::string_view key, LayoutId layout,
                               std::size_t earlier = 0) const;
  /// The entry by which a stroke has spelled these words. None when they stand for an outline.
  const SourceEntry* FindSpelled(std::string_view key, LayoutId layout,
                                 const std::function<std::string()>& read_words) const;

 private:
  const SourceEntry* Find(const std::string& place, std::size_t earlier) const;

  std::vector<SourceEntry> all_;
  std::unordered_map<std::string, std::vector<std::size_t>> places_;  ///< by kind, layout and key
  std::size_t longest_key_ = 0;
};

/// None when it has no such list yet.
std::vector<SourceEntry> GetSourceEntries(const CEngDoc& document);

/// Those whose strokes stand in these paragraphs: a file tells nothing of words that were deleted.
std::vector<SourceEntry> FindUsed(const std::vector<SourceEntry>& entries,
                                  const std::vector<StoredParagraph>& paragraphs);

}  // namespace quorvex
