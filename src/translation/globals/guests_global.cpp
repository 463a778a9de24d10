#include "translation/globals/guests_global.h"

#include <algorithm>
#include <memory>

#include "document/editing/change_scope.h"
#include "document/editing/pending_changes.h"
#include "document/eng_doc.h"
#include "document/model/stroke_identity.h"
#include "document/sharing/live_rewriting.h"
#include "translation/globals/global.h"
#include "translation/globals/global_task.h"
#include "translation/session/session_start.h"
#include "translation/tran_thread.h"

namespace quorvex {

namespace {

std::vector<ParagraphUnit> ReadStrokes(const StrokeSpan& strokes) {
  std::vector<ParagraphUnit> units;
  const CParagraph* paragraph = strokes.paragraph;
  for (int next = strokes.first; paragraph && std::ssize(units) < strokes.count;) {
    if (next < paragraph->CountEntries()) {
      units.push_back(paragraph->GetStrokeUnit(next++));
    } else {
      paragraph = paragraph->Next();
      next = 0;
    }
  }
  return units;
}

/// Whether the reporter may soon take these strokes back, or go on with them.
bool IsNearLiveEnd(const CEngDoc& document, const StrokeSpan& strokes) {
  const int before = CountStrokesUpTo(strokes.paragraph->Previous()) + strokes.first;
  return CountStrokesUpTo(&document.GetLastParagraph()) - before <= kMostTakenBack;
}

/// Nothing if that isn't all from entries.
std::optional<LiveRewriting> Describe(const StrokeSpan& strokes, const Replacement& replacement) {
  LiveRewriting words{.strokes = ReadStrokes(strokes),
                      .only_as_written = replacement.only_as_written};
  for (const WrittenPiece& piece : replacement.pieces) {
    if (piece.kind != WrittenPiece::kEntry || piece.by_hand || piece.entry.strokes == 0) return {};
    words.entries.push_back(
        {piece.entry.text, piece.entry.conflict_data, piece.entry.strokes, piece.entry.text_type});
  }
  if (replacement.pieces.empty()) {
    words.entries.push_back(
        {replacement.text, replacement.conflict_data, strokes.count, replacement.type});
  }
  return words;
}

/// The same strokes in the host's copy. Their times may have been corrected.
std::optional<StrokeSpan> FindStrokes(CEngDoc& document, const std::vector<ParagraphUnit>& units) {
  const std::string first = IdentifyStroke(units.front());
  const auto is_same = [](const ParagraphUnit& one, const ParagraphUnit& other) {
    return one.keys == other.keys && one.layout == other.layout;
  };
  for (CParagraph* each = &document.GetLastParagraph(); each; each = each->Previous()) {
    for (int i = each->CountEntries() - 1; i >= 0; --i) {
      if (IdentifyStroke(each->GetStrokeUnit(i)) != first) continue;
      const StrokeSpan found{each, i, static_cast<int>(units.size())};
      if (std::ranges::equal(ReadStrokes(found), units, is_same)) return found;
    }
  }
  return {};
}

DixEntry ReadOutline(const LiveRewriting& words) {
  DixEntry outline;
  for (const ParagraphUnit& unit : words.strokes) outline.AppendStroke(unit.ToStroke().stroke);
  return outline;
}

Replacement ReadReplacement(const LiveRewriting& words) {
  const LiveRewriting::Entry& first = words.entries.front();
  // A speaker's entry also names the paragraphs that he has begun.
  if (words.entries.size() == 1) {
    return {.text = first.text,
            .conflict_data = first.conflict_data,
            .type = first.type,
            .only_as_written = words.only_as_written};
  }
  Replacement replacement{.only_as_written = words.only_as_written};
  for (const auto& [text, conflict_data, strokes, type] : words.entries) {
    replacement.pieces.push_back(
        {.entry = {
             .text = text, .conflict_data = conflict_data, .strokes = strokes, .text_type = type}});
  }
  return replacement;
}

/// Runs a global over all that the guest hasn't seen: `last` is the last stroke that he has words
/// for, if any.
bool ReplaceBehind(CEngDoc& document, const ParagraphUnit& last, const GlobalRun& run) {
  constexpr int kMostUnseen = 20'000;  // of an hour without a connection
  CDocHandle start(document, document.GetFirstParagraph(), -1);
  int unseen = CountStrokesUpTo(&document.GetLastParagraph());
  if (last != ParagraphUnit()) {
    const std::optional<StrokeSpan> seen = FindStrokes(document, {last});
    if (!seen) return false;
    const int next = CountStrokesUpTo(seen->paragraph->Previous()) + seen->first + 1;
    start = StenoGlobals::FindPlace(document, next).at;
    unseen -= next;
  }
  if (unseen <= 0 || unseen > kMostUnseen) return false;
  RunGlobalTask(start, run);
  return true;
}

}  // namespace

std::optional<ReplacedStrokes> ReplaceForGlobal(CEngDoc& document, const StrokeSpan& strokes,
                                                const Replacement& replacement, Stretch* place) {
  const bool is_hosts =
      document.IsSessionGuest() && document.TakesLiveStrokes() && IsNearLiveEnd(document, strokes);
  const auto words = is_hosts ? Describe(strokes, replacement) : std::nullopt;
  const auto& write = document.Get<LiveRewriter>().write;
  if (!words || !write || !write(*words)) {
    return ReplaceStrokes(document, strokes, replacement, place);
  }
  // What stands there is needed for the way back.
  std::optional<Rewritten> now = Rewrite(document, {.strokes = strokes, .only_reads = true});
  if (!now) return {};
  if (place) place->start = place->end = {document, *now->last.paragraph, now->last.end};
  return ReplacedStrokes{words->strokes.front(), strokes.count, std::move(now->before)};
}

void ReplaceUnseen(CEngDoc& document, const DixEntry& entry) {
  const auto& write = document.Get<LiveRewriter>().write;
  if (!document.IsSessionGuest() || !document.TakesLiveStrokes() || !write) return;
  LiveRewriting words{
      .entries = {{entry.text, entry.GetAIData(), static_cast<int>(StrokeCount(entry.key))}}};
  for (std::size_t i = 0; i < StrokeCount(entry.key); ++i) {
    ParagraphUnit& unit = words.strokes.emplace_back();
    unit.layout = entry.GetLayout();
    unit.keys = KeysAt(entry.key, i);
  }
  words.since.emplace();
  for (const CParagraph* each = &document.GetLastParagraph(); each; each = each->Previous()) {
    const int strokes = each->GetStrokeNumberAt(each->GetTextLength()).end();
    if (strokes == 0) continue;
    words.since = each->GetStrokeUnit(strokes - 1);
    break;
  }
  write(words);
}

bool WriteForGuest(CEngDoc& document, const LiveRewriting& words) {
  // As when the host goes there herself.
  if (CTranThread* const session = GetTranslationSession(document)) session->WriteWaitingWords();
  auto outlines = std::make_shared<StenoGlobals>();
  outlines->Add(ReadOutline(words), ReadReplacement(words));
  if (words.since) return ReplaceBehind(document, *words.since, {.outlines = std::move(outlines)});
  ReachWaitingStrokes(document, *outlines);
  const std::optional<StrokeSpan> strokes = FindStrokes(document, words.strokes);
  if (!strokes) return false;
  const ChangeBatch batch(document);
  Stretch place{CDocHandle(document), CDocHandle(document)};
  if (!ReplaceStrokes(document, *strokes, ReadReplacement(words), &place)) return false;
  SendPendingChanges(place.end);
  return true;
}

}  // namespace quorvex
