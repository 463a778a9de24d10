#include "translation/ardelis/ardelis.h"

#include <algorithm>

#include "core/resources.h"
#include "core/text/strings.h"
#include "document/job/job_dictionaries.h"
#include "settings/user_set.h"
#include "spelling/speller.h"
#include "string_ids/suggest.h"
#include "translation/ardelis/window_score.h"
#include "translation/entries/conflict.h"
#include "translation/tran_info.h"
#include "writers/writer_options.h"

namespace quorvex {
namespace {

std::string ChooseByContext(const DixEntry& entry, int before, int after) {
  CTranEntry conflict{.text = entry.text, .conflict_data = entry.GetAIData()};
  ResolveConflict(conflict, {.word_class = before}, {.word_class = after}, true);
  return conflict.text;
}

/// A guess looks like an untranslate, so that somebody checks it. Commands and parts of numbers
/// wouldn't work inside that mark.
std::string MarkedAsGuess(std::string text, const CUserSet& user) {
  const bool stays = text.find_first_of("{\\0123456789") != std::string::npos ||
                     std::ranges::count(user.settings.numbers.words, text) > 0;
  return stays ? text : "{U:" + text + "}";
}

std::string Describe(const WindowScore& window) {
  std::string trace = "STENO: " + DixEntryStenoText(window.examined);
  for (const WindowScore::Segment& segment : window.segments) {
    trace += " [" + segment.text + "] " + IntToString(segment.score);
  }
  return trace + " Worst score: " + IntToString(window.GetWorst());
}

}  // namespace

UntranAnalyzer MakeUntranAnalyzer(const CUserSet& user, CDixDoc* main_dictionary) {
  UntranAnalyzer analyzer(user, GetSpeller(), main_dictionary);
  analyzer.resolve_conflict = ChooseByContext;
  return analyzer;
}

bool Ardelis::Consider(const PendingStrokes& pending, bool flush, DictionaryMatch& match) {
  CEngDoc& document = stage_.position().GetDocument();
  const CUserSet& user = document.user();
  const LayoutId layout = pending[0].stroke.layout;
  if (user.settings.translation.current_writer == kSpeechWriter || layout == kTextLayout)
    return true;

  DixEntry strokes{
      .key = pending.BuildStrokeKey(0, std::min(pending.size(), UntranAnalyzer::kWindow))};
  strokes.SetLayout(layout);
  const WindowScore window = ScoreWindow(strokes, {search_.main(), &document}, user, !flush);
  if (stage_.trace()) stage_.trace()(Describe(window));
  if (window.Stands()) return true;

  UntranAnalyzer analyzer = MakeUntranAnalyzer(user, search_.main());
  analyzer.SetDocument(document, kOnlyInUse | kOnlyLoaded);
  analyzer.SetEntry(window.examined);
  const std::vector<int> scores = window.GetStrokeScores();
  const int translated = match.text.empty() ? 0 : match.strokes;
  bool waits = !flush && !window.is_closed;
  const int replaced = analyzer.BuildUntranSuggestions(translated + 1, waits, scores);
  if (replaced == 0) return !waits;

  match = {.text = MarkedAsGuess(analyzer.GetCandidate(0).text, user), .strokes = replaced};
  // Strokes that no dictionary has count as untranslated even when the guess is good: the
  // statistics say how the reporter writes.
  const auto covered = std::span(scores).first(std::min<std::size_t>(replaced, scores.size()));
  if (std::ranges::count(covered, UntranAnalyzer::kUntranslatedScore) > 0) {
    stage_.AdjustDocCounter(DocInfoKey::kUntranslated, 1);
  }
  return true;
}

std::vector<std::string> ReportArdelisTest(const DixEntry& strokes, const CUserSet& user,
                                           CDixDoc* main_dictionary) {
  constexpr int kMostListed = 20;
  const WindowScore window = ScoreWindow(strokes, {main_dictionary}, user, false);
  std::vector<std::string> lines;
  for (const WindowScore::Segment& segment : window.segments) {
    lines.push_back(segment.text.empty() ? "[UNTRAN]" : '[' + segment.text + ']');
  }
  if (window.Stands()) {
    lines.push_back(LoadResString(str::kArdelisKeepsOriginal));
    return lines;
  }
  const int percent =
      std::clamp(window.GetWorst(), 0, WindowScore::kSure) * 100 / WindowScore::kSure;
  lines.push_back(IntToString(percent) + LoadResString(str::kArdelisCertainty));

  UntranAnalyzer analyzer = MakeUntranAnalyzer(user, main_dictionary);
  analyzer.listing_mode = true;
  analyzer.SetEntry(window.examined);
  const WindowScore::Segment& first = window.segments.front();
  bool waits = false;
  if (analyzer.BuildUntranSuggestions(first.text.empty() ? 1 : first.strokes + 1, waits,
                                      window.GetStrokeScores()) == 0) {
    lines.push_back(LoadResString(str::kArdelisFoundNothing));
    return lines;
  }
  lines.push_back(LoadResString(str::kArdelisReplacements));
  std::vector<std::string> texts;
  analyzer.ChooseBest(kMostListed, texts);
  lines.insert(lines.end(), texts.begin(), texts.end());
  return lines;
}

}  // namespace quorvex
