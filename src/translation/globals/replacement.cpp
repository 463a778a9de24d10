#include "translation/globals/replacement.h"

#include "document/editing/letter_case.h"
#include "document/editing/pending_changes.h"
#include "document/editing/text_edit.h"
#include "document/eng_doc.h"
#include "document/model/entry_names.h"
#include "translation/session/live_state.h"
#include "translation/session/session_start.h"
#include "translation/tran_thread.h"

namespace quorvex {

namespace {

StrokeSpan StrokesOf(const Translation& first, const Translation& last) {
  StrokeSpan strokes{first.paragraph, first.strokes.first, -first.strokes.first};
  for (const CParagraph* each = first.paragraph; each != last.paragraph; each = each->Next()) {
    strokes.count += each->CountEntries();
  }
  strokes.count += last.strokes.end();
  return strokes;
}

/// Whether a stroke has its text: the translator may hold new words back until the next one.
bool HasText(const Translation& translation, const ParagraphUnit& stroke) {
  const StrokeRange own = translation.strokes;
  for (int i = own.first; i < own.end(); ++i) {
    if (translation.paragraph->GetStrokeUnit(i) == stroke) return true;
  }
  return false;
}

/// Whether the last words are among those of the strokes.
bool HoldsLastWords(CEngDoc& document, const StrokeSpan& strokes) {
  CDocHandle end(document);
  end.MoveToDocumentEnd();
  const std::optional<Translation> last = TranslationBefore(end);
  const int behind =
      CountStrokesUpTo(strokes.paragraph->Previous()) + strokes.first + strokes.count;
  return last && behind > CountStrokesUpTo(last->paragraph->Previous()) + last->strokes.first;
}

/// The translator remembers where its last entries begin. When it is near, it has to forget that,
/// since the text there has changed.
void ForgetHistoryBehind(const CDocHandle& at) {
  constexpr int kParagraphsInReach = 3;
  CTranThread* const session = GetTranslationSession(at.GetDocument());
  if (!session) return;
  const CParagraph* later = at.paragraph();
  for (int i = 0; later && i < kParagraphsInReach; ++i) later = later->Next();
  if (!later) session->stage().ForgetHistory();
}

}  // namespace

std::optional<ReplacedStrokes> ReplaceStrokes(CEngDoc& document, const StrokeSpan& strokes,
                                              const Replacement& replacement, Stretch* place) {
  const ParagraphUnit first = strokes.paragraph->GetStrokeUnit(strokes.first);
  Rewriting rewriting{.strokes = strokes,
                      .pieces = replacement.pieces,
                      .only_as_written = replacement.only_as_written};
  if (rewriting.pieces.empty()) {
    TranslatedEntry entry{.text = replacement.text,
                          .conflict_data = replacement.conflict_data,
                          .strokes = strokes.count,
                          .text_type = replacement.type};
    ReplaceSpeakerLabelsAt(document, first, entry.text);
    rewriting.pieces.push_back({.entry = std::move(entry)});
  }
  std::optional<Rewritten> written;
  const auto rewrite = [&] {
    written = Rewrite(document, rewriting);
    return written && written->text.states.has_value();
  };
  CTranThread* const session = GetTranslationSession(document);
  if (session) {
    session->Rewrite(rewrite, HoldsLastWords(document, strokes));
  } else {
    rewrite();
  }
  if (!written) return {};
  const CDocHandle end(document, *written->last.paragraph, written->last.end);
  if (place) place->start = place->end = end;
  document.UpdateAllViews(UpdateHint::kText, &end);
  ReplacedStrokes replaced{first, strokes.count, std::move(written->before)};
  if (HasText(written->first, first)) {
    replaced.text = ReadOwnWords(document, written->first, written->last);
  }
  replaced.kept = std::move(written->text);
  return replaced;
}

std::optional<ReplacedStrokes> ReplaceTranslated(Stretch& stretch, const Replacement& replacement) {
  const std::optional<Translation> first = TranslationAt(stretch.start);
  const std::optional<Translation> last = TranslationBefore(stretch.end);
  stretch.start = stretch.end;
  if (!first || !last) return {};
  return ReplaceStrokes(stretch.end.GetDocument(), StrokesOf(*first, *last), replacement, &stretch);
}

bool PutBack(CEngDoc& document, int stroke, const KeptText& kept) {
  // The host of a shared session has written it, or nothing has changed there.
  if (kept.after.empty()) return false;
  const TextBounds bounds = kept.bounds.MovedBy(stroke);
  const Stretch place = FindText(document, bounds);
  if (place.end.IsBefore(place.start)) return false;
  const std::vector<ParagraphText> now = ReadText(document, bounds);
  const auto text = now == kept.after ? std::optional(kept.before)
                                      : RestoreAround(kept, now, place.start.GetRunAttributes());
  if (!text) return false;
  const int all_strokes = CountStrokesUpTo(&document.GetLastParagraph());
  if (kept.all_strokes && kept.all_strokes != all_strokes) return false;
  CTranThread* const session = GetTranslationSession(document);
  if (session && kept.all_strokes && !kept.states) return false;
  const auto& next = kept.for_next_session;
  if (!session && next && next->second == KeptText::ForNextSession::Read(document)) {
    document.SetInfoString(DocInfoKey::kLiveState, next->first.state);
    document.SetInfoString(DocInfoKey::kClosingBlock, next->first.closing_block);
  } else if (kept.states && !IsSameState(kept.states->before, kept.states->after)) {
    // Over a break, the next session goes on with the state that the last one has left.
    std::optional<LiveState> next = session ? std::nullopt : FindLiveState(document);
    TranState* const state = session ? &session->stage().EditState() : next ? &next->text : nullptr;
    if (!state || !IsSameState(*state, kept.states->after)) return false;
    *state = kept.states->before;
    if (next) KeepLiveState(document, std::move(*next));
  }
  if (now == *text) return true;
  ReplaceStretch(place.start, place.end, *text,
                 bounds.has_attributes ? &text->front().attributes : nullptr);
  ForgetHistoryBehind(place.end);
  document.UpdateAllViews(UpdateHint::kText, &place.end);
  SendPendingChanges(place.end);
  return true;
}

CDocHandle ReplaceByTyping(CDocHandle& at, int characters, std::u16string_view text) {
  ReplaceWithTypedText(at, characters, text, kTypedText);
  CDocHandle first(at);
  if (!text.empty() && first.MoveChars(-static_cast<int>(text.size()))) {
    CapitalizeSentenceStart(first);
  }
  return first;
}

Replacement AsUntranslates(const DixEntry& entry) {
  Replacement untranslates;
  for (std::size_t i = 0; i < StrokeCount(entry.key); ++i) {
    untranslates.pieces.push_back(
        {.entry = {.text = StrokeText(entry.GetLayout(), KeysAt(entry.key, i)),
                   .strokes = 1,
                   .text_type = kUntranslated}});
  }
  return untranslates;
}

}  // namespace quorvex
