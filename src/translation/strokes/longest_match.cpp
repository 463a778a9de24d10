#include "translation/strokes/longest_match.h"

#include <iterator>
#include <utility>

#include "dictionary/dix_doc.h"
#include "dictionary/entry_actions.h"
#include "document/job/job_dictionaries.h"
#include "settings/user_set.h"

namespace quorvex {

namespace {

DixEntry Query(const std::string& keys, LayoutId layout) {
  DixEntry entry;
  entry.key = keys;
  entry.SetLayout(layout);
  return entry;
}

/// What the reporter's delete stroke means when it is written twice.
PendingStrokes::DoubleDelete LookUpDoubleDelete(const CEngDoc& document, CDixDoc* main) {
  using DoubleDelete = PendingStrokes::DoubleDelete;
  const TranslationSettings& settings = document.user().settings.translation;
  const std::string& stroke = settings.delete_stroke;
  if (main == nullptr || KeysAt(stroke, 0).IsEmpty()) return DoubleDelete::kNoEntry;
  DixEntry twice = Query(stroke + stroke, settings.writer_language);
  main->Lookup(twice, CDixDoc::kCopyText);
  if (twice.text.empty()) return DoubleDelete::kNoEntry;
  return IsDeleteCommand(twice.text) ? DoubleDelete::kIsDelete : DoubleDelete::kOtherEntry;
}

DictionaryMatch Answer(DixEntry& entry, int strokes) {
  return {.text = std::move(entry.text), .conflict_data = entry.GetAIData(), .strokes = strokes};
}

}  // namespace

DictionarySearch::DictionarySearch(CEngDoc& document, std::function<CDixDoc*()> find_main)
    : document_(document),
      find_main_(std::move(find_main)),
      double_delete_(LookUpDoubleDelete(document, main())) {}

DictionaryMatch DictionarySearch::FindLongest(const std::string& keys, LayoutId layout,
                                              bool committing) const {
  DixEntry in_main = Query(keys, layout);
  DixEntry in_job = in_main;
  int main_strokes = 0;
  bool main_longer = false;
  bool main_composed = false;
  if (main() != nullptr) {
    main_strokes = main()->LookupPrefix(in_main, main_longer, true, committing, main_composed);
  }
  // A delete stroke works at once, unless two of them are the keys of another entry.
  if (IsDeleteCommand(in_main.text) &&
      double_delete_ != PendingStrokes::DoubleDelete::kOtherEntry) {
    return Answer(in_main, main_strokes);
  }

  BestTranslation job = FindBestTranslation(document_, in_job, committing);
  if (job.strokes == main_strokes && job.composed && !main_composed) job.strokes = 0;
  const bool job_wins = job.strokes > 0 && job.strokes >= main_strokes;
  DictionaryMatch match = job_wins ? Answer(in_job, job.strokes) : Answer(in_main, main_strokes);
  // A redirection that leads out of its dictionary, or nowhere
  if (match.strokes > 0 && (match.text.empty() || match.text.starts_with("{="))) {
    match = FindWithoutWaiting(keys.substr(0, match.strokes * kKeyBytes), layout);
  }
  match.longer = main_longer || job.longer;
  return match;
}

DictionaryMatch DictionarySearch::FindInMain(const std::string& keys, LayoutId layout) const {
  if (main() == nullptr) return {};
  DixEntry entry = Query(keys, layout);
  bool longer = false;
  bool composed = false;
  const int strokes = main()->LookupPrefix(entry, longer, true, false, composed);
  DictionaryMatch match = Answer(entry, strokes);
  match.longer = longer;
  return match;
}

void DictionarySearch::CountUse(const std::string& keys, LayoutId layout) const {
  DixEntry entry = Query(keys, layout);
  for (int i = 0; i < std::ssize(document_.header().dictionaries); ++i) {
    CDixDoc* const job = OpenJobDictionary(document_, i, kOnlyInUse);
    if (job != nullptr && job->store().FindExact(entry, true)) return;
  }
  if (main() != nullptr) main()->store().FindExact(entry, true);
}

DictionaryMatch DictionarySearch::FindWithoutWaiting(std::string keys, LayoutId layout) const {
  for (; !keys.empty(); keys.resize(keys.size() - kKeyBytes)) {
    DixEntry entry = Query(keys, layout);
    if (SearchDictionaries(document_, entry, kOnlyInUse)) {
      FollowRedirection(document_, entry, main());
    }
    if (entry.text.empty() && main() != nullptr) {
      main()->Lookup(entry, CDixDoc::kCopyText | CDixDoc::kCompose);
      FollowRedirection(document_, entry, main());
    }
    if (!entry.text.empty()) return Answer(entry, static_cast<int>(StrokeCount(keys)));
  }
  return {};
}

}  // namespace quorvex
