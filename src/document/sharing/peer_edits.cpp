#include "document/sharing/peer_edits.h"

#include <algorithm>

#include "document/editing/change_scope.h"
#include "document/editing/edit_places.h"
#include "document/editing/pending_changes.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/editing/undo.h"
#include "document/eng_doc.h"
#include "document/model/redaction.h"
#include "document/notes/redacted_strokes.h"
#include "document/sharing/user_positions.h"

namespace quorvex {

namespace {

constexpr int kUnitBytes = sizeof(ParagraphUnit);

/// During the life of this object, changes count as a peer's. The views are told once, at its end.
struct PeerChange {
  explicit PeerChange(CEngDoc& document) : batch(document), scope(document, ChangeOrigin::kPeer) {}

  ChangeBatch batch;
  ChangeScope scope;
};

std::optional<CDocHandle> FindPlace(CEngDoc& document, const PeerPlace& place, int least = 0) {
  CParagraph* const paragraph = document.GetParagraphById(place.paragraph);
  if (!paragraph) return {};
  return CDocHandle(document, *paragraph,
                    std::clamp(place.index, least, paragraph->GetTextLength()));
}

/// The place for live text, which belongs in the last paragraph, even if that is another one in
/// this copy.
CDocHandle FindLivePlace(CEngDoc& document, const std::optional<CDocHandle>& named) {
  if (named && named->IsLastParagraph()) return *named;
  CDocHandle end(document);
  end.MoveTo(document.GetLastParagraph(), document.GetLastParagraph().GetTextLength());
  return end;
}

bool IsPending(const CParagraph& paragraph) { return !paragraph.TestFlags(kTextPart); }

bool IsInStep(const std::optional<CDocHandle>& at, const PeerPlace& place) {
  return at && !IsPending(at->GetParagraph()) && at->GetParagraph().GetTextHash() == place.hash;
}

bool StandsHere(const CDocHandle& at, std::u16string_view text) {
  const std::u16string_view all = at.GetParagraph().GetText();
  return all.substr(std::clamp<int>(at.index(), 0, std::ssize(all))).starts_with(text);
}

std::optional<CDocHandle> LocateForPeer(CEngDoc& document, const std::optional<CDocHandle>& at,
                                        const PeerPlace& place, std::u16string_view text) {
  return LocateText(at ? &*at : nullptr, GetNamedPosition(document, place.user), text);
}

// Text --------------------------------------------------------------------------------------------

struct Difference {
  int index;
  int erased;
  std::u16string_view text;
};

/// Finds the part in which two texts differ. Only that is replaced, so that positions in the text
/// around it stay on their letters.
Difference FindDifference(const CDocHandle& at, std::u16string_view old_text,
                          std::u16string_view new_text) {
  // The difference has to consist of whole codes, since parts of two codes could make a third.
  const auto is_in_code = [](std::u16string_view text, std::size_t index) {
    return index < text.size() && IsCodeDigit(text[index]);
  };
  std::size_t same = std::ranges::mismatch(old_text, new_text).in1 - old_text.begin();
  while (same > 0 && (is_in_code(old_text, same) || is_in_code(new_text, same))) --same;
  old_text.remove_prefix(same);
  new_text.remove_prefix(same);
  const std::size_t most = std::min(old_text.size(), new_text.size());
  std::size_t behind = 0;
  while (behind < most && old_text.rbegin()[behind] == new_text.rbegin()[behind]) ++behind;
  while (behind > 0 && is_in_code(old_text, old_text.size() - behind)) --behind;
  old_text.remove_suffix(behind);
  new_text.remove_suffix(behind);
  const int erased = static_cast<int>(old_text.size());
  const int last = std::max(at.GetParagraph().GetTextLength() - erased, 0);
  return {std::clamp(at.index() + static_cast<int>(same), 0, last), erased, new_text};
}

/// To be called before a peer's difference is erased here.
void KeepStrokesOfRedacted(const CDocHandle& at, const Difference& difference) {
  const CDocHandle start(at.GetDocument(), at.GetParagraph(), difference.index);
  const CDocHandle end(at.GetDocument(), at.GetParagraph(), difference.index + difference.erased);
  if (HoldsRedacted(start, end)) RedactedStrokes::KeepDeleted(start, end);
}

void Replace(const CDocHandle& at, std::u16string_view old_text, std::u16string_view new_text) {
  const Difference difference = FindDifference(at, old_text, new_text);
  KeepStrokesOfRedacted(at, difference);
  at.GetParagraph().EraseText(difference.index, difference.erased);
  at.GetParagraph().InsertText(difference.text, difference.index);
}

bool PrecedesRedacted(const CDocHandle& at) {
  const CParagraph& paragraph = at.GetParagraph();
  const int letter = paragraph.text().SkipCodes(at.index());
  return letter < paragraph.GetTextLength() &&
         paragraph.GetRunAttributesAt(letter).type == kRedactedText;
}

/// Replaces text when this copy differs from the peer's. A guest may have made the change before
/// the host redacted the passage, and the type codes in his text would end the redaction.
void ReplaceInOtherCopy(const CDocHandle& at, std::u16string_view old_text,
                        std::u16string_view new_text) {
  const Difference difference = FindDifference(at, old_text, new_text);
  CDocHandle start(at.GetDocument(), at.GetParagraph(), difference.index);
  const CDocHandle end(at.GetDocument(), at.GetParagraph(), difference.index + difference.erased);
  const int type_code = start.GetParagraph().text().FindCode(start.index(), kTypeCode);
  const bool knows_types = type_code != -1 && type_code < end.index();
  if (at.GetDocument().IsSessionGuest() || knows_types) return Replace(at, old_text, new_text);

  if (HoldsRedacted(start, end) || BelongsToRedaction(start)) {
    KeepStrokesOfRedacted(at, difference);
    EraseChars(start, difference.erased);
    return InsertTypedText(start, difference.text, kRedactedText);
  }
  const bool was_redacted = PrecedesRedacted(end);
  Replace(at, old_text, new_text);
  CDocHandle behind(at.GetDocument(), at.GetParagraph(),
                    difference.index + static_cast<int>(difference.text.size()));
  if (was_redacted && !PrecedesRedacted(behind)) InsertTypeCode(behind, kRedactedText);
}

/// Whether a change would make a paragraph so long that it slows the host's writing down. Her live
/// text goes into paragraphs to which others may add, and every stroke reads the whole paragraph.
/// `replaced` comes from the peer and may be more than there is.
bool WouldHoldUpTheHost(const CDocHandle& at, std::ptrdiff_t replaced, std::ptrdiff_t added) {
  // As long as 40 minutes of a fast speaker with a code for each word, so such a paragraph can
  // still be corrected.
  constexpr std::ptrdiff_t kLongest = 60'000;
  const std::ptrdiff_t now = at.GetParagraph().GetTextLength();
  const std::ptrdiff_t then = std::max<std::ptrdiff_t>(now - replaced, 0) + added;
  return then > now && then > kLongest && !at.GetDocument().IsSessionGuest();
}

/// Replaces live text, which is never refused. If its place was edited in this copy, the second
/// half of the old text is looked for; if that isn't found either, the new text goes to the
/// paragraph's end.
void ReplaceLiveText(CDocHandle at, std::u16string_view old_text, std::u16string_view new_text) {
  if (const auto found = LocateText(&at, nullptr, old_text)) {
    return ReplaceInOtherCopy(*found, old_text, new_text);
  }
  const std::size_t half = old_text.size() / 2;
  old_text.remove_prefix(half);
  new_text.remove_prefix(std::min(half, new_text.size()));
  at.SetCharIndex(std::min(at.index() + static_cast<int>(half), at.GetParagraphLength()));
  const auto found = LocateText(&at, nullptr, old_text);
  if (!found) at.MoveToParagraphEnd();
  ReplaceInOtherCopy(found.value_or(at), old_text, new_text);
}

/// Notes that the peers have this change. If the paragraph also has changes of this side that
/// weren't sent yet, they stay marked as such.
void NoteAsSent(CParagraph& paragraph, std::u16string_view old_text, std::u16string_view new_text) {
  if (!IsPending(paragraph)) return paragraph.TakeSentSnapshot();
  std::u16string sent = paragraph.GetSentText();
  const std::size_t found = sent.rfind(old_text);
  if (found != sent.npos) paragraph.SetSentText(sent.replace(found, old_text.size(), new_text));
}

/// Applies attributes from a peer. Numbers that no paragraph can have are corrected, since they
/// could keep the layout from ever finishing.
void ApplyProperties(CParagraph& paragraph, std::u16string_view properties) {
  constexpr int kMostStrokes = 100'000;
  constexpr std::uint16_t kWidestSpacing = 100;
  paragraph.ApplyPropertyString(properties);
  ParagraphAttributes attributes = paragraph.attributes();
  attributes.strokes = std::clamp(attributes.strokes, 0, kMostStrokes);
  attributes.spacing = std::min(attributes.spacing, kWidestSpacing);
  paragraph.SetAttributes(attributes);
}

// Strokes -----------------------------------------------------------------------------------------

CParagraph* FindStrokesToChange(CEngDoc& document, const PeerPlace& place) {
  return place.hash == 0 ? &document.GetLastParagraph()
                         : document.GetParagraphById(place.paragraph);
}

/// The strokes of a running translation, without their times, which may be corrected.
std::vector<ParagraphUnit> GetLiveStrokes(const CEngDoc& document) {
  std::vector<ParagraphUnit> strokes;
  if (!document.IsRealtimeAttached()) return strokes;
  for (const CParagraph* each = &document.GetFirstParagraph(); each; each = each->Next()) {
    for (ParagraphUnit unit : each->units().all()) {
      unit.time = {};
      unit.milliseconds = 0;
      strokes.push_back(unit);
    }
  }
  return strokes;
}

void SetUnitBytes(CParagraph& paragraph, std::string_view units) {
  paragraph.RemoveUnitsFrom(0);
  paragraph.AppendUnitBytes(units);
}

}  // namespace

bool ApplyWhole(CEngDoc& document, bool moves_strokes, const std::function<bool()>& apply) {
  const PeerChange change(document);
  const auto strokes = moves_strokes ? GetLiveStrokes(document) : std::vector<ParagraphUnit>();
  CUndo step{CDocHandle(document)};
  {
    const auto recording = step.Record();
    if (apply() && (!moves_strokes || GetLiveStrokes(document) == strokes)) return true;
  }
  step.Undo();
  return false;
}

int FindTextNear(const CDocHandle& at, std::u16string_view text) {
  const std::u16string_view all = at.GetParagraph().GetText();
  const std::size_t index = std::clamp<int>(at.index(), 0, std::ssize(all));
  const std::size_t forward = all.find(text, index);
  const std::size_t back = all.rfind(text, index);
  if (back == all.npos) return forward == all.npos ? -1 : static_cast<int>(forward);
  return static_cast<int>(forward != all.npos && forward - index < index - back ? forward : back);
}

std::optional<CDocHandle> LocateText(const CDocHandle* at, const CDocHandle* other,
                                     std::u16string_view text) {
  for (const CDocHandle* const near : {at, other}) {
    const int index = near ? FindTextNear(*near, text) : -1;
    if (index != -1) return CDocHandle(near->GetDocument(), near->GetParagraph(), index);
  }
  return {};
}

bool ApplyTextChange(CEngDoc& document, const PeerPlace& place, std::u16string_view old_text,
                     std::u16string_view new_text) {
  if (old_text == new_text) return true;
  const PeerChange change(document);
  const std::optional<CDocHandle> named = FindPlace(document, place);
  const auto holds_up = [&](const CDocHandle& at) {
    return WouldHoldUpTheHost(at, std::ssize(old_text), std::ssize(new_text));
  };
  if (place.hash == 0) {
    const CDocHandle live = FindLivePlace(document, named);
    if (holds_up(live)) return false;
    ReplaceLiveText(live, old_text, new_text);
    NoteAsSent(document.GetLastParagraph(), old_text, new_text);
    document.UpdateAllViews(UpdateHint::kFollow);
    return true;
  }
  const bool in_step = IsInStep(named, place) && StandsHere(*named, old_text);
  const auto at = in_step ? named : LocateForPeer(document, named, place, old_text);
  if (!at) return named && named->IsLastParagraph();
  if (holds_up(*at)) return false;
  EditPlaces& places = document.Get<EditPlaces>();
  places.OnChanging(at->GetParagraph(), place.user);
  in_step ? Replace(*at, old_text, new_text) : ReplaceInOtherCopy(*at, old_text, new_text);
  places.OnChanged(at->GetParagraph(), place.user);
  NoteAsSent(at->GetParagraph(), old_text, new_text);
  return in_step || at->IsLastParagraph();
}

bool ApplyParagraphHeader(CEngDoc& document, const PeerPlace& place, std::u16string_view properties,
                          std::u16string_view text) {
  const std::optional<CDocHandle> at = FindPlace(document, {.paragraph = place.paragraph});
  if (!at) return false;
  const PeerChange change(document);
  const ParagraphAttributes before = at->GetParagraph().attributes();
  ApplyProperties(at->GetParagraph(), properties);
  if (place.hash == 0 || IsInStep(at, place)) return true;
  if (!LocateForPeer(document, at, place, text)) at->GetParagraph().SetAttributes(before);
  return false;
}

bool ApplyAddSteno(CEngDoc& document, const PeerPlace& place, std::string_view units) {
  CParagraph* const paragraph = FindStrokesToChange(document, place);
  if (!paragraph || units.size() % kUnitBytes != 0) return false;
  if (place.hash != 0 && HashBytes(paragraph->GetUnitBytes().append(units)) != place.hash) {
    return false;
  }
  const PeerChange change(document);
  paragraph->AppendUnitBytes(units);
  return true;
}

bool ApplyChangeSteno(CEngDoc& document, const PeerPlace& place, std::string_view unit) {
  CParagraph* const paragraph = FindStrokesToChange(document, place);
  if (!paragraph || unit.size() != kUnitBytes) return false;
  if (place.index < 1 || place.index > paragraph->GetUnitCount()) return false;
  std::string units = paragraph->GetUnitBytes();
  units.replace(units.size() - place.index * unit.size(), unit.size(), unit);
  if (place.hash != 0 && HashBytes(units) != place.hash) return false;
  const PeerChange change(document);
  SetUnitBytes(*paragraph, units);
  return true;
}

bool ApplyDeleteSteno(CEngDoc& document, const PeerPlace& place) {
  CParagraph* const paragraph = document.GetParagraphById(place.paragraph);
  if (!paragraph || place.index < 0 || place.index > paragraph->GetUnitCount()) return false;
  const std::string units = paragraph->GetUnitBytes(0, place.index);
  if (HashBytes(units) != place.hash) return false;
  const PeerChange change(document);
  SetUnitBytes(*paragraph, units);
  return true;
}

void ApplyAssign(CEngDoc& document, int id, std::u16string_view properties, std::string_view units,
                 std::u16string_view text) {
  CParagraph* const paragraph = document.GetParagraphById(id);
  if (!paragraph) return;
  const PeerChange change(document);
  SetUnitBytes(*paragraph, units);
  ApplyProperties(*paragraph, properties);
  if (paragraph->GetTextLength() == 0) {
    paragraph->SetText(text);  // positions at the start of an empty paragraph stay there
  } else {
    Replace(CDocHandle(document, *paragraph), std::u16string(paragraph->GetText()), text);
  }
  paragraph->SetFlags(kAllParts);
}

PeerSplit ApplySplit(CEngDoc& document, const PeerPlace& place, int peer_id,
                     std::u16string_view text, bool back_over_codes) {
  const std::optional<CDocHandle> named = FindPlace(document, place, -1);
  std::optional<CDocHandle> at = named;
  bool in_step = IsInStep(named, place);
  if (place.hash == 0) {
    at = FindLivePlace(document, named);
    const bool fits = text.empty() ? at->IsAtParagraphEnd() : StandsHere(*at, text);
    in_step = fits && !IsPending(at->GetParagraph());
    if (!fits) {
      const auto found = text.empty() ? std::nullopt : LocateText(&*at, nullptr, text);
      at->SetCharIndex(found ? found->index() : at->GetParagraphLength());
    }
  } else if (!in_step) {
    at = LocateForPeer(document, named, place, text);
    if (!at) return {.in_step = named && named->IsLastParagraph()};
  }
  const PeerChange change(document);
  const bool is_guest = document.IsSessionGuest();
  CParagraph& first_half = at->GetParagraph();
  SplitParagraphAt(*at, back_over_codes, is_guest ? peer_id : 0);
  if (!is_guest) document.AddIdAlias(peer_id, at->GetParagraphId());
  RefreshOutputs(*at);
  RefreshOutputs(CDocHandle(document, first_half));
  return {in_step, at->GetParagraphId()};
}

bool ApplyJoin(CEngDoc& document, const PeerPlace& place, std::u16string_view text) {
  // The text is only looked for in the named paragraph. If two members have made the same join, the
  // text is also found in the joined paragraph; joining that again would give it to another
  // speaker.
  std::optional<CDocHandle> at = FindPlace(document, {.paragraph = place.paragraph});
  if (!at || at->IsFirstParagraph()) return false;
  if (WouldHoldUpTheHost(*at, 0, at->GetParagraph().Previous()->GetTextLength())) return false;
  const bool in_step = place.hash == 0 ? !IsPending(at->GetParagraph()) : IsInStep(at, place);
  if (!in_step && place.hash != 0 && FindTextNear(*at, text) == -1) return at->IsLastParagraph();
  const PeerChange change(document);
  AppendToPreviousParagraph(*at, false);
  RefreshOutputs(*at);
  return in_step;
}

}  // namespace quorvex
