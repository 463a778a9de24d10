#include "document/editing/kept_places.h"

#include <algorithm>

#include "core/text/chars.h"
#include "document/model/word_moves.h"

namespace quorvex {

namespace {

int GetIdBefore(const CDocHandle& at) {
  const CParagraph* const before = at.GetParagraph().Previous();
  return before ? before->GetId() : 0;
}

}  // namespace

KeptPlaces::Place::Place(const CDocHandle& at)
    : paragraph(at.GetParagraphId()),
      paragraph_before(GetIdBefore(at)),
      letters(at.IsBeforeParagraphStart()
                  ? -1
                  : static_cast<int>(at.GetParagraph().GetPlainText(0, at.index()).size())),
      ends_word(IsWordChar(at.GetPreviousChar()) && !IsOnWord(at)),
      is_at_end(at.IsAtDocumentEnd()) {}

void KeptPlaces::Keep() {
  for (Entry& each : windows_) {
    each.places.clear();
    for (const CDocHandle& at : each.window->GetPlaces()) each.places.emplace_back(at);
  }
}

bool KeptPlaces::IsLost(const Entry& entry) {
  if (entry.places.empty()) return false;
  const std::vector<CDocHandle> now = entry.window->GetPlaces();
  return !std::ranges::equal(now, entry.places, {}, [](const CDocHandle& at) { return Place(at); });
}

bool KeptPlaces::AreLost() const { return std::ranges::any_of(windows_, IsLost); }

void KeptPlaces::Restore() {
  for (const Entry& each : windows_) {
    if (!IsLost(each)) continue;
    std::vector<CDocHandle> places;
    for (Place place : each.places) {
      // Without a mark, whoever stands in a paragraph that is begun anew goes on to its end.
      if (each.places.size() == 1) place.paragraph_before = -1;
      places.push_back(Find(place));
    }
    each.window->SetPlaces(places);
  }
}

CDocHandle KeptPlaces::Find(const Place& place) const {
  CDocHandle at(document_);
  if (!at.SetParagraphId(place.paragraph)) {
    at.MoveToDocumentEnd();
    // The stroke may have begun it anew.
    if (GetIdBefore(at) != place.paragraph_before) return at;
  }
  if (place.letters < 0) {
    at.SetBeforeParagraphStart();
    return at;
  }
  const CodedText& text = at.GetParagraph().text();
  int index = text.SkipCodes(0);
  for (int i = 0; i < place.letters && index < at.GetParagraphLength(); ++i) {
    index = text.NextText(index);
  }
  at.SetCharIndex(index);
  // A marked word may have become a longer one.
  while (place.ends_word && IsOnWord(at)) at.MoveChars(1);
  return at;
}

}  // namespace quorvex
