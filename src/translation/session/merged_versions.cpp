#include "translation/session/merged_versions.h"

#include <algorithm>
#include <array>
#include <ranges>
#include <string>
#include <utility>

#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/eng_doc.h"
#include "document/files/transcript_file.h"
#include "document/model/copied_paragraph.h"
#include "document/sharing/text_change.h"
#include "document/sharing/words_of_text.h"

namespace quorvex {
namespace {

/// Paragraphs that follow each other in one version.
using Passage = std::vector<CParagraph*>;

bool AreSame(const CParagraph& one, const CParagraph& other) {
  return one.attributes() == other.attributes() && one.GetText() == other.GetText() &&
         one.units().all() == other.units().all();
}

bool AreSame(const Passage& one, const Passage& other) {
  return std::ranges::equal(one, other,
                            [](const auto* a, const auto* b) { return AreSame(*a, *b); });
}

void Append(Passage& passage, const Passage& next) {
  passage.insert(passage.end(), next.begin(), next.end());
}

/// What the three versions have at one place.
struct Place {
  Passage common;
  Passage later;
  Passage own;

  bool IsEmpty() const { return common.empty() && later.empty() && own.empty(); }
  bool IsOneParagraph() const {
    return common.size() == 1 && later.size() == 1 && own.size() == 1 &&
           own.front()->GetId() == common.front()->GetId();
  }
  void Add(const Place& next) {
    Append(common, next.common);
    Append(later, next.later);
    Append(own, next.own);
  }
};

class VersionMerge {
 public:
  VersionMerge(CEngDoc& transcript, const CEngDoc& common, const CEngDoc& later,
               const CParagraph* end)
      : transcript_(transcript),
        common_(common),
        later_(later),
        end_(end),
        copier_(later, transcript, true, 0) {}

  std::vector<CDocHandle> Merge() {
    for (const Place& place : FindPlaces()) Merge(place);
    return std::move(left_);
  }

 private:
  bool IsWanted(const CParagraph& later) const { return !end_ || later.IsBefore(*end_); }

  /// The paragraphs that all three have part the versions. Where text may have moved over their
  /// borders, as when somebody has split one, they belong together.
  std::vector<Place> FindPlaces() const {
    std::vector<Place> places;
    std::array<CParagraph*, 3> next = {&common_.GetFirstParagraph(), &later_.GetFirstParagraph(),
                                       &transcript_.GetFirstParagraph()};
    const auto take_up_to = [&](const std::array<CParagraph*, 3>& ends) {
      Place between;
      const std::array passages = {&between.common, &between.later, &between.own};
      for (std::size_t i = 0; i < next.size(); ++i) {
        for (; next[i] && next[i] != ends[i]; next[i] = next[i]->Next()) {
          if (i != 1 || IsWanted(*next[i])) passages[i]->push_back(next[i]);
        }
      }
      return between;
    };
    const auto add = [&places](const Place& between, const Place& shared) {
      const auto last = [](const Passage& passage) { return passage.back(); };
      const auto first = [](const Passage& passage) { return passage.front(); };
      const bool goes_on = !places.empty() && HaveTakenText(between, places.back(), last);
      if (!goes_on && !between.IsEmpty()) places.push_back({});
      if (!between.IsEmpty()) places.back().Add(between);
      if (between.IsEmpty() || !HaveTakenText(between, shared, first)) places.push_back({});
      places.back().Add(shared);
    };
    for (CParagraph* at = &common_.GetFirstParagraph(); at; at = at->Next()) {
      const std::array<CParagraph*, 3> shared = {at, later_.GetParagraphById(at->GetId()),
                                                 transcript_.GetParagraphById(at->GetId())};
      const auto is_ahead = [&](std::size_t i) {
        return shared[i] && next[i] && !shared[i]->IsBefore(*next[i]);
      };
      if (!is_ahead(1) || !is_ahead(2) || !IsWanted(*shared[1])) continue;
      const Place between = take_up_to(shared);
      for (CParagraph*& each : next) each = each->Next();
      add(between, {{shared[0]}, {shared[1]}, {shared[2]}});
    }
    add(take_up_to({}), {});
    return places;
  }

  /// Whether text of what differs between two paragraphs may have gone to one of these.
  template <class Next>
  static bool HaveTakenText(const Place& between, const Place& beside, Next next) {
    const auto may_have = [&](Passage Place::*version) {
      return !AreSame(between.*version, between.common) && !beside.IsEmpty() &&
             !AreSame(*next(beside.*version), *next(beside.common));
    };
    return may_have(&Place::later) || may_have(&Place::own);
  }

  void Merge(const Place& place) {
    const bool is_settled = AreSame(place.later, place.common) || AreSame(place.later, place.own);
    if (!is_settled && AreSame(place.own, place.common)) return Take(place);
    if (!is_settled && place.IsOneParagraph()) {
      MergeWords(*place.common.front(), *place.later.front(), *place.own.front());
    } else if (!is_settled) {
      CParagraph* const here = !place.own.empty() ? place.own.front() : last_;
      left_.emplace_back(transcript_, here ? *here : transcript_.GetFirstParagraph());
    }
    if (!place.own.empty()) last_ = place.own.back();
  }

  void Take(const Place& place) {
    Passage left = place.own;
    for (const CParagraph* later : place.later) {
      auto same = std::ranges::find(left, later->GetId(), &CParagraph::GetId);
      if (!last_ && same == left.end()) same = left.begin();  // the first of all can't be removed
      CParagraph& own = same != left.end() ? **same : MakeParagraph();
      if (same != left.end()) left.erase(same);
      Copy(*later, own);
      last_ = &own;
    }
    for (CParagraph* gone : left) transcript_.RemoveParagraph(*gone);
  }

  CParagraph& MakeParagraph() {
    if (last_) return transcript_.CreateParagraph(*last_);
    CDocHandle first(transcript_);
    MakeParagraphBefore(first);
    return first.GetParagraph();
  }

  void Copy(const CParagraph& later, CParagraph& own) {
    CDocHandle at(transcript_, own);
    CopyAttributes(later_, later, at, true);
    // Places in what is the same stay there, and those who read along keep that.
    const std::u16string text = copier_.Copy(later, false);
    std::vector<TextReplacement> changes = FindEachDifference(own.GetText(), text);
    for (const TextReplacement& change : changes | std::views::reverse) {
      own.EraseText(change.index, change.erased);
      own.InsertText(change.text, change.index);
    }
    ParagraphContent content = own.GetContent();
    content.attributes.time = later.GetTimeStamp();
    content.text = text;
    content.units = later.units().all();
    own.SetContent(content);
  }

  /// Both have changed the paragraph. Words that only the later version has changed are taken.
  void MergeWords(const CParagraph& common, const CParagraph& later, CParagraph& own) {
    TakeAttributes(common, later, own);
    const WordsOfText was(common.GetText());
    const WordsOfText theirs(later.GetText());
    const WordsOfText ours(own.GetText());
    const std::vector<bool> redacted_before = ListRedacted(common.GetText());
    const std::vector<bool> redacted_there = ListRedacted(later.GetText());
    // From the last to the first, so that the places in front stay.
    for (const auto& [old, there, here] : PairWords(was, theirs, ours) | std::views::reverse) {
      const std::u16string_view text = theirs.Get(there);
      const bool is_redacted = HoldsRedacted(redacted_there, there);
      const bool is_taken = text != was.Get(old) && text != ours.Get(here);
      const int letters = here.end - here.start;
      CDocHandle at(transcript_, own,
                    letters > 0 ? ours.GetCodesEnd(here.start) : ours.GetCodesStart(here.start));
      if (is_taken && ours.Get(here) == was.Get(old)) {
        Replace(at, letters, text, is_redacted ? kRedactedText : kTypedText);
        continue;
      }
      if (is_taken) left_.push_back(at);
      // What takes the place of redacted words is redacted, too.
      if (is_redacted && letters > 0 && !HoldsRedacted(redacted_before, old)) {
        CDocHandle end(at);
        end.MoveChars(letters);
        RedactText(at, end);
      }
    }
  }

  /// The same words in all three versions, and what stands between them, by their letters.
  static std::vector<std::array<TextStretch, 3>> PairWords(const WordsOfText& common,
                                                           const WordsOfText& later,
                                                           const WordsOfText& own) {
    const std::vector<int> in_later = MatchWords(common, later);
    const std::vector<int> in_own = MatchWords(common, own);
    std::vector<std::array<TextStretch, 3>> pairs;
    std::array<int, 3> done = {0, 0, 0};
    const auto add_up_to = [&](const std::array<int, 3>& words) {
      const auto stretch = [&](const WordsOfText& version, std::size_t i) {
        return TextStretch{version.GetFirstLetter(done[i]), version.GetFirstLetter(words[i])};
      };
      pairs.push_back({stretch(common, 0), stretch(later, 1), stretch(own, 2)});
      done = words;
    };
    for (int word = 0; word < common.count(); ++word) {
      if (in_later[word] == -1 || in_own[word] == -1) continue;
      add_up_to({word, in_later[word], in_own[word]});
      add_up_to({word + 1, in_later[word] + 1, in_own[word] + 1});
    }
    add_up_to({common.count(), later.count(), own.count()});
    return pairs;
  }

  static bool HoldsRedacted(const std::vector<bool>& redacted, TextStretch letters) {
    return std::find(redacted.begin() + letters.start, redacted.begin() + letters.end, true) !=
           redacted.begin() + letters.end;
  }

  static void Replace(CDocHandle& at, int letters, std::u16string_view text, int type) {
    if (text.empty()) {
      DeleteChars(at, letters);
    } else if (letters == 0) {
      InsertTypedText(at, text, type);
    } else {
      ReplaceWithTypedText(at, letters, text, type);
    }
  }

  void TakeAttributes(const CParagraph& common, const CParagraph& later, CParagraph& own) {
    const auto get_look = [](const CParagraph& paragraph) {
      ParagraphAttributes look = paragraph.attributes();
      look.time = {};
      look.strokes = 0;
      return look;
    };
    if (get_look(later) == get_look(common) || get_look(later) == get_look(own)) return;
    CDocHandle at(transcript_, own);
    if (get_look(own) == get_look(common)) {
      CopyAttributes(later_, later, at, false);
    } else {
      left_.push_back(at);
    }
  }

  CEngDoc& transcript_;
  const CEngDoc& common_;
  const CEngDoc& later_;
  const CParagraph* const end_;
  TextCopier copier_;
  CParagraph* last_ = nullptr;  ///< of the transcript, in front of the next place
  std::vector<CDocHandle> left_;
};

}  // namespace

VersionConflicts MergeVersions(CEngDoc& transcript, const CEngDoc& common, const CEngDoc& later,
                               const CParagraph* end) {
  VersionConflicts conflicts;
  conflicts.names = MergeHeaderXml(transcript, GetHeaderXml(common), GetHeaderXml(later));
  // What only the program keeps there would tell nobody anything.
  std::erase_if(conflicts.names, [](const std::u16string& name) {
    return name.empty() || name.find(u" = ") != name.npos;
  });
  conflicts.places = VersionMerge(transcript, common, later, end).Merge();
  return conflicts;
}

}  // namespace quorvex
