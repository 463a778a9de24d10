#include "translation/ardelis/window_score.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/time/clock.h"
#include "dictionary/dix_doc.h"
#include "dictionary/entry_actions.h"
#include "document/job/job_dictionaries.h"
#include "settings/user_set.h"
#include "suggest/analysis/untran_analyzer.h"

namespace quorvex {
namespace {

struct Found {
  DixEntry entry;
  int strokes = 0;
  bool longer = false;
};

Found FindLongest(const DixEntry& query, const WindowDictionaries& dictionaries) {
  Found found{query};
  if (dictionaries.main) {
    bool composed = false;
    found.strokes =
        dictionaries.main->LookupPrefix(found.entry, found.longer, true, false, composed);
  }
  if (!dictionaries.job) return found;
  DixEntry in_job = query;
  const BestTranslation job = FindBestTranslation(*dictionaries.job, in_job, false);
  found.longer |= job.longer;
  if (job.strokes > 0 && job.strokes >= found.strokes) {
    found.entry = std::move(in_job);
    found.strokes = job.strokes;
  }
  return found;
}

/// Whether the next strokes are surely meant as they are. Commands, and whatever holds a digit, are
/// never taken for parts of a word that was written wrongly.
bool IsBeyondDoubt(const DixEntry& query, const Found& found, const CUserSet& user) {
  const std::string& text = found.entry.text;
  const StenoKeys first = KeysAt(query.key, 0);
  if (first.IsCommand() || KeyBytes(first) == user.settings.translation.automark_stroke)
    return true;
  if (found.strokes == 0) {
    return std::ranges::all_of(StrokeText(query.GetLayout(), first),
                               [](char c) { return c == '-' || IsDigitChar(c); });
  }
  return ActsAtOnce(text) || IsMacroCommand(text) ||
         std::ranges::any_of(text, [](char c) { return IsDigitChar(c); });
}

/// How sure it is that an entry was meant. The more strokes it has, the less it is written by
/// chance.
int ScoreEntry(const Found& found, const TranslationSettings& settings, std::int64_t now) {
  constexpr int kNeverReplaced = 65536;
  constexpr int kPercent = 100;
  if (settings.ardelis_only_untranslates) return kNeverReplaced;
  // How much the certainty counts: from 4902 % for the fewest replacements down to 1 % for the
  // most.
  const int trust =
      kPercent * kPercent / (std::clamp(settings.ardelis_weight, 1, kPercent) + 1) - 98;
  const int certainty = CertaintyScore(found.entry.use_count, now, found.entry.created);
  return kFullCertainty - (kFullCertainty - trust * certainty / kPercent) / found.strokes;
}

}  // namespace

int WindowScore::GetWorst() const {
  int worst = kFullCertainty;
  for (const Segment& segment : segments) worst = std::min(worst, segment.score);
  return worst;
}

std::vector<int> WindowScore::GetStrokeScores() const {
  std::vector<int> scores;
  for (const Segment& segment : segments)
    scores.insert(scores.end(), segment.strokes, segment.score);
  return scores;
}

bool WindowScore::Stands() const {
  constexpr std::size_t kEnoughStrokes = 3;
  return examined.key.empty() ||
         (GetWorst() > kSure && StrokeCount(examined.key) >= kEnoughStrokes);
}

WindowScore ScoreWindow(const DixEntry& strokes, const WindowDictionaries& dictionaries,
                        const CUserSet& user, bool more_may_come) {
  WindowScore window;
  window.examined.key = strokes.key.substr(0, UntranAnalyzer::kWindow * kKeyBytes);
  window.examined.SetLayout(strokes.GetLayout());
  const std::int64_t now = GetUnixTime();
  for (DixEntry rest = window.examined; !rest.key.empty();) {
    const Found found = FindLongest(rest, dictionaries);
    if (found.longer && more_may_come) break;
    if (IsBeyondDoubt(rest, found, user)) {
      window.examined.key.resize(window.examined.key.size() - rest.key.size());
      break;
    }
    window.segments.push_back(
        found.strokes == 0
            ? WindowScore::Segment{.score = UntranAnalyzer::kUntranslatedScore}
            : WindowScore::Segment{found.entry.text, found.strokes,
                                   ScoreEntry(found, user.settings.translation, now)});
    rest.key.erase(0, window.segments.back().strokes * kKeyBytes);
  }
  RemoveListedStrokes(window.examined, user);
  window.is_closed = window.examined.key.size() < strokes.key.size();
  return window;
}

}  // namespace quorvex
