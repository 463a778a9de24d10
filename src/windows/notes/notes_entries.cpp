#include "windows/notes/notes_entries.h"

#include "core/files/paths.h"
#include "document/notes/notes_blocks.h"
#include "string_ids/suggest.h"
#include "windows/notes/note_child_frame.h"
#include "windows/translation/globals/global_dialog.h"
#include "windows/translation/globals/storing_entries.h"

namespace quorvex {
namespace {

class MarkedNotes final : public MarkedStrokes {
 public:
  explicit MarkedNotes(CNoteChildFrame& window) : window_(window) {}

  DixEntry GetEntry() override { return window_.BuildMarkedEntry(); }
  void MoveEdge(Edge edge, bool later) override {
    window_.view().tape().MoveEdge(edge == Edge::kStart, later);
    window_.Refresh();
  }

 private:
  CNoteChildFrame& window_;
};

std::string JobDictionaryName(const CNoteChildFrame& window) {
  return PathText(GetJobDictionaryOf(*window.notes()).stem());
}

}  // namespace

void DefineMarkedStrokes(CNoteChildFrame& window) {
  MarkedNotes marked(window);
  CGlobalDlg dialog(&window, {.entry = marked.GetEntry(), .find_text = {}},
                    {.marked = &marked, .job_dictionary = JobDictionaryName(window)});
  if (RunDialog(dialog)) StoreEntryInDictionary(window, dialog.definition);
}

void StoreEntryInDictionary(CNoteChildFrame& window, const EntryDefinition& definition) {
  AddDefinedEntry(&window, definition, nullptr, GetJobDictionaryOf(*window.notes()));
  window.view().tape().Unmark();
  window.Refresh();
}

std::vector<std::string> GetSuggestedDictionaries(const CNoteChildFrame& window) {
  constexpr std::size_t kSuggested = 4;
  std::vector<std::string> names = GetJobDictionaryNames(nullptr);
  names.resize(kSuggested);
  names.front() = JobDictionaryName(window);
  return names;
}

std::optional<int> DestinationOfSuggestion(int code) {
  if (code == str::kSuggestMainDictionary) return kGlobalMain;
  if (code == str::kSuggestJobDictionary) return kGlobalJob;
  if (code == str::kSuggestOtherDictionary) return kGlobalBrowse;
  if (code < str::kSuggestFirstDictionary || code > str::kSuggestThirdDictionary) return {};
  return kGlobalUser1 + code - str::kSuggestFirstDictionary;
}

}  // namespace quorvex
