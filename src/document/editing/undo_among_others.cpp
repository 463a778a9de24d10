#include <algorithm>
#include <ranges>
#include <utility>

#include "core/text/chars.h"
#include "document/editing/edit_places.h"
#include "document/editing/joined_text.h"
#include "document/editing/letter_case.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/editing/undo_recorder.h"
#include "document/eng_doc.h"
#include "document/sharing/letters.h"
#include "document/sharing/peer_text.h"

namespace quorvex {

namespace {

bool HaveOneSpeaker(const ParagraphAttributes& one, const ParagraphAttributes& other) {
  return one.format == other.format && one.label == other.label;
}

/// The strokes belong to the text, which may have others since.
void SetLook(CParagraph& paragraph, ParagraphAttributes attributes) {
  attributes.strokes = paragraph.GetStrokes();
  paragraph.SetAttributes(attributes);
}

/// Others have written on where another text ended. What they wrote begins a sentence now, or goes
/// on with a word, or closes a sentence that was closed before.
void MendSeam(CDocHandle seam) {
  seam.SkipToTextChar();
  const bool is_start = seam.IsAtParagraphTextStart();
  while (!seam.IsAtParagraphEnd() && seam.GetChar() == u' ' &&
         (is_start || seam.GetPreviousChar() == u' ')) {
    DeleteChars(seam, 1);
  }
  if (seam.IsAtParagraphEnd()) return;
  if (is_start) return CapitalizeSentenceStart(seam);
  const auto is_end = [](char16_t letter) { return IsOneOf(letter, u".?!"); };
  if (is_end(seam.GetChar()) && is_end(seam.GetPreviousChar())) return DeleteChars(seam, 1);
  SpaceSeam(seam);
}

}  // namespace

/// What becomes of one paragraph, in which others may have worked.
struct UndoRecorder::Restoration {
  std::vector<int> ids;                 ///< of the paragraphs before the step, which joined them
  std::vector<JoinedText::Part> parts;  ///< what they were; the last one may be somebody else's
  JoinedText joined;
  std::optional<ChangedPlace> place;
  bool has_other_look = false;
  bool has_other_end = false;
};

/// The paragraphs that have become one, in their order. None if the step has done something else.
std::vector<int> UndoRecorder::FindJoined() const {
  std::vector<int> joined;
  for (const auto& event : events_ | std::views::reverse) {
    if (std::holds_alternative<Created>(event)) return {};
    const auto* const removed = std::get_if<Removed>(&event);
    if (!removed) continue;
    if (joined.empty()) joined.push_back(removed->previous);
    const auto previous = std::ranges::find(joined, removed->previous);
    if (previous == joined.end()) return {};
    joined.insert(previous + 1, removed->paragraph->GetId());
  }
  return joined;
}

std::optional<UndoRecorder::Restoration> UndoRecorder::Plan(std::vector<int> ids) const {
  const auto found = ids.empty() ? left_.end() : left_.find(ids[0]);
  CParagraph* const paragraph = ids.empty() ? nullptr : document().GetParagraphById(ids[0]);
  if (found == left_.end() || !paragraph) return {};
  const auto& [left, revision, letters] = found->second;

  std::vector<JoinedText::Part> parts;
  for (const int id : ids) {
    const auto changed = before_.find(id);
    const auto removed = std::ranges::find_if(events_, [id](const auto& event) {
      const auto* const each = std::get_if<Removed>(&event);
      return each && each->paragraph->GetId() == id;
    });
    parts.push_back({GetEarlierContent(id), changed != before_.end()
                                                ? changed->second.letters
                                                : std::get<Removed>(*removed).letters});
  }
  Restoration plan{.ids = std::move(ids), .parts = parts, .joined = JoinedText(parts)};
  const ParagraphContent& wanted = plan.joined.content;
  if (wanted.units != left.units) return {};
  // A word whose stroke the reporter has taken back since stays away. Whole paragraphs come back
  // all the same, or they would be lost for one stroke.
  const std::vector<ParagraphUnit>& units = paragraph->units().all();
  const bool has_lost_strokes = std::ranges::mismatch(left.units, units).in1 != left.units.end();
  if (!peers() && plan.ids.size() == 1 && has_lost_strokes) return {};
  plan.has_other_look = wanted.attributes != left.attributes;
  plan.has_other_end = letters.empty() || plan.joined.letters.empty() ||
                       letters.back() != plan.joined.letters.back();
  if (letters.empty() && paragraph->GetTimeStamp() != left.attributes.time) {
    // Where nothing was left, somebody has begun to speak.
    plan.joined.cuts.push_back(static_cast<int>(wanted.text.size()));
    plan.parts.push_back({paragraph->GetContent()});
    plan.has_other_look = true;
  } else if (plan.has_other_look && !HaveOneSpeaker(paragraph->attributes(), left.attributes)) {
    return {};
  }
  if (left.text == wanted.text) return plan;
  // What was written behind live text is never another form of it.
  const int next = WasAtLiveEnd() ? 0 : paragraph->GetNextId();
  plan.place =
      MergePeerChange(document(), {.paragraph = plan.ids[0], .next = next, .is_undone = true},
                      {.old_text = left.text,
                       .new_text = wanted.text,
                       .letters = letters,
                       .new_letters = plan.joined.letters});
  if (!plan.place || plan.place->second.IsNothing()) return {};
  return plan;
}

void UndoRecorder::Restore(const Restoration& plan) {
  CEngDoc& doc = document();
  CParagraph& paragraph = *doc.GetParagraphById(plan.ids[0]);
  if (plan.place) {
    ReplaceText(*plan.place);
    if (peers()) doc.Get<EditPlaces>().OnUndone(plan.place->first.GetParagraph());
  }
  const JoinedText& joined = plan.joined;
  CodedText text;
  text.Replace(0, 0, joined.content.text);
  // Finds a place by the letter in front of it, which may stand elsewhere now.
  const auto find = [&](int index) {
    const int count = CountLetters(joined.content.text.substr(0, index));
    if (count == 0) return CDocHandle(doc, paragraph, index);
    const Letters::Place last = doc.Get<Letters>().Find({joined.letters[count - 1]})[0];
    if (!last.paragraph) return CDocHandle(doc, paragraph, index);
    return CDocHandle(doc, *last.paragraph, last.index + index - text.PreviousText(index));
  };
  std::optional<CDocHandle> seam;
  if (plan.has_other_end) {
    seam = find(text.size());
    seam->SkipToTextChar();
  }
  int began = plan.ids[0];
  for (std::size_t i = plan.parts.size() - 1; i > 0; --i) {
    CDocHandle at = find(joined.cuts[i - 1]);
    SplitParagraph(at, false);
    ParagraphAttributes look = plan.parts[i].content.attributes;
    if (i == plan.ids.size()) look.time = at.GetParagraph().GetTimeStamp();
    SetLook(at.GetParagraph(), look);
    at.GetParagraph().SetLabelAirMark(plan.parts[i].content.air.label());
    if (i < plan.ids.size() && began_.paragraph == plan.ids[i]) began = at.GetParagraphId();
  }
  if (plan.has_other_look) {
    SetLook(paragraph, plan.parts[0].content.attributes);
    paragraph.SetLabelAirMark(plan.parts[0].content.air.label());
  }
  if (seam) MendSeam(*seam);
  if (std::ranges::count(plan.ids, began_.paragraph) == 0) return;
  CParagraph& beginning = *doc.GetParagraphById(began);
  position.MoveTo(beginning, std::min(began_.index, beginning.GetTextLength()));
}

bool UndoRecorder::TakeBackAmongOthers() {
  std::vector<Restoration> plans;
  std::set<int> changed;
  const auto add = [&](std::vector<int> ids) {
    std::optional<Restoration> plan = Plan(std::move(ids));
    if (!plan) return false;
    changed.insert(plan->ids.begin(), plan->ids.end());
    plans.push_back(std::move(*plan));
    return true;
  };
  const bool has_joined = HasOtherParagraphs();
  if (has_joined && !add(FindJoined())) return false;
  for (const int id : after_ | std::views::keys) {
    if (changed.contains(id) || IsAsLeft(id)) continue;
    if (has_joined || !add({id})) return false;
  }
  for (const Restoration& each : plans) Restore(each);
  std::erase_if(before_, [&](const auto& each) { return changed.contains(each.first); });
  std::erase_if(events_, [&](const auto& event) {
    const auto* const move = std::get_if<TextMove>(&event);
    return !move || changed.contains(move->paragraph);
  });
  return true;
}

}  // namespace quorvex
