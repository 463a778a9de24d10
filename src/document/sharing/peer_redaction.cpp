#include "document/sharing/peer_redaction.h"

#include <algorithm>
#include <vector>

#include "core/text/chars.h"
#include "document/editing/pending_changes.h"
#include "document/editing/text_edit.h"
#include "document/eng_doc.h"
#include "document/model/stretch.h"
#include "document/sharing/lost_redactions.h"
#include "document/sharing/peer_paragraph.h"
#include "document/sharing/redacted_words.h"

namespace quorvex {

namespace {

/// Finds words that a peer has redacted in a copy that others have changed.
class RedactionSearch {
 public:
  RedactionSearch(CEngDoc& document, const PeerPlace& place, const RedactedWords& words)
      : document_(document), place_(place), words_(words) {}

  /// The places where the words stand now, with whatever has taken the place of some. When it can't
  /// be told which of like words they are, it's all of them: rather too much than too little.
  std::vector<Stretch> Find(const std::optional<CDocHandle>& named, const TextChange& change) {
    std::vector<TextStretch> missing{words_.all()};
    if (named) {
      const PeerParagraph paragraph(*named, place_.next, change.GetTextBefore());
      // When the next one has been joined to it, its end is another one's text.
      const bool ends_alike = place_.next == 0 || document_.GetParagraphById(place_.next);
      missing = AddPlace(paragraph, {.end = ends_alike});
    } else if (CParagraph* const home = FindHome()) {
      const PeerParagraph paragraph(CDocHandle(document_, *home));
      missing = AddPlace(paragraph, {.start = false, .end = false});
    }
    // The host's copy decides, and comes to the guests.
    if (!document_.IsSessionGuest()) {
      for (const TextStretch& each : missing) AddMoved(each);
    }
    return found_;
  }

  int like_places() const { return like_places_; }
  /// Whether the words all stand where the peer saw them.
  bool are_at_home() const { return are_at_home_; }

 private:
  std::vector<TextStretch> AddPlace(const PeerParagraph& paragraph,
                                    RedactedWords::SameEnds same_ends) {
    const CDocHandle* const cursor = document_.cursor();
    const RedactedWords::Place place =
        words_.FindPlace(paragraph.text(), cursor ? paragraph.FindIndex(*cursor) : -1, same_ends);
    home_ = paragraph.GetPlace(0).paragraph();
    are_at_home_ = place.is_whole;
    if (place.text.start < place.text.end) {
      found_.push_back({paragraph.GetPlace(place.text.start), paragraph.GetPlace(place.text.end)});
    }
    return place.missing;
  }

  void AddMoved(TextStretch missing) {
    std::vector<Stretch> sure;
    std::vector<Stretch> possible;
    ForEachChanged([&](CParagraph& paragraph) {
      for (const RedactedWords::Moved& each :
           words_.FindMoved(ReadWords(paragraph), missing, &paragraph == home_)) {
        (each.has_neighbours ? sure : possible)
            .push_back({CDocHandle(document_, paragraph, each.text.start),
                        CDocHandle(document_, paragraph, each.text.end)});
      }
    });
    const std::vector<Stretch>& all = sure.empty() ? possible : sure;
    if (all.size() > 1) like_places_ += static_cast<int>(all.size());
    if (all.empty() && !AddTorn(missing)) {
      AddSingle(missing);
      document_.Get<LostRedactions>().Add(words_.GetWords(missing));
    }
    std::ranges::copy(all, std::back_inserter(found_));
  }

  /// Adds the two parts of words that somebody has torn apart. False unless each can only be that:
  /// he may have deleted them all, and parts of them are like many words.
  bool AddTorn(TextStretch missing) {
    std::vector<Stretch> parts;
    int words = 0;
    for (const int step : {1, -1}) {
      int most = 0;
      std::vector<Stretch> longest;
      ForEachChanged([&](CParagraph& paragraph) {
        const RedactedWords::Part part =
            words_.FindMovedPart(ReadWords(paragraph), missing, step, &paragraph == home_);
        if (part.words == 0 || part.words < most) return;
        if (part.words > most) longest.clear();
        most = part.words;
        for (const TextStretch& place : part.places) {
          longest.push_back({CDocHandle(document_, paragraph, place.start),
                             CDocHandle(document_, paragraph, place.end)});
        }
      });
      if (longest.size() != 1) return false;
      parts.push_back(longest.front());
      words += most;
    }
    if (words < words_.CountWords(missing)) return false;
    std::ranges::copy(parts, std::back_inserter(found_));
    return true;
  }

  /// Adds those of the words that still have one beside them as the peer saw it.
  void AddSingle(TextStretch missing) {
    for (const TextStretch& word : words_.ListWords(missing)) {
      ForEachChanged([&](CParagraph& paragraph) {
        for (const RedactedWords::Moved& each :
             words_.FindMoved(ReadWords(paragraph), word, &paragraph == home_)) {
          if (!each.has_neighbour) continue;
          found_.push_back({CDocHandle(document_, paragraph, each.text.start),
                            CDocHandle(document_, paragraph, each.text.end)});
        }
      });
    }
  }

  /// The paragraph that has taken in the peer's one.
  CParagraph* FindHome() {
    int left = 300;  // to compare more would hold the host's strokes up
    CParagraph* home = nullptr;
    int most = 0;
    ForEachChanged([&](CParagraph& paragraph) {
      if (left-- <= 0) return;
      const int common = words_.CountCommonWords(ReadWords(paragraph));
      if (common == most) home = nullptr;
      if (common <= most) return;
      home = &paragraph;
      most = common;
    });
    return words_.AreMost(most) ? home : nullptr;
  }

  WordsOfText ReadWords(const CParagraph& paragraph) const {
    const CDocHandle* const cursor = document_.cursor();
    const bool types_here = cursor && cursor->paragraph() == &paragraph;
    return WordsOfText(ToLowerW(paragraph.GetText()), types_here ? cursor->index() : -1);
  }

  /// Words can only have gone where something has changed since the peer's copy was like this one.
  template <typename Action>
  void ForEachChanged(Action action) {
    for (CParagraph* each = &document_.GetFirstParagraph(); each; each = each->Next()) {
      if (place_.last_alike == 0 || each->revision() > place_.last_alike) action(*each);
    }
  }

  CEngDoc& document_;
  const PeerPlace& place_;
  const RedactedWords& words_;
  const CParagraph* home_ = nullptr;
  std::vector<Stretch> found_;
  int like_places_ = 0;
  bool are_at_home_ = false;
};

}  // namespace

std::optional<PeerResult> RedactLikePeer(CEngDoc& document, const std::optional<CDocHandle>& named,
                                         const PeerPlace& place, const TextChange& change) {
  const std::optional<RedactedWords> words = RedactedWords::In(change);
  if (!words) return {};
  RedactionSearch search(document, place, *words);
  const std::vector<Stretch> found = search.Find(named, change);
  for (const auto& [start, end] : found) {
    RedactText(start, end);
    for (CParagraph* each = start.paragraph(); each; each = each->Next()) {
      if (!IsPending(*each)) each->TakeSentSnapshot();
      document.Get<UrgentCorrections>().paragraphs.insert(each->GetId());
      if (each == end.paragraph()) break;
    }
  }
  const bool hides_more =
      !document.IsSessionGuest() && !search.are_at_home() &&
      document.Get<LostRedactions>().HideInMoved(change.GetTextAfter(), place.last_alike);
  return PeerResult{.is_done = !found.empty() || hides_more, .like_places = search.like_places()};
}

}  // namespace quorvex
