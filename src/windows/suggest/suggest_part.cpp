#include "windows/suggest/suggest_part.h"

#include "command_ids.h"
#include "settings/user_set.h"
#include "suggest/word_context.h"
#include "translation/ardelis/ardelis.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/entry_suggester.h"
#include "windows/frame/services/settings_dialogs.h"
#include "windows/kit/run_dialog.h"
#include "windows/suggest/additional_entries_dialog.h"
#include "windows/suggest/ardelis_dialog.h"
#include "windows/suggest/suggestions.h"
#include "windows/suggest/web_search.h"

namespace quorvex {
namespace {

class EntryHelp final : public EntrySuggester {
 public:
  std::vector<std::string> SuggestTexts(const DixEntry& entry, const CDocHandle* start,
                                        const CDocHandle* end, bool other_analysis) override {
    constexpr int kMostTexts = 10;
    UntranAnalyzer analyzer = MakeUntranAnalyzer(GetUserSet(), GetMainDictionary());
    if (start && end) {
      analyzer.SetDocument(start->GetDocument());
      analyzer.SetContext(GetContextBeforeBlock(*start), GetContextAfterBlock(*end));
    }
    analyzer.SetEntry(entry);
    analyzer.Analyze(other_analysis ? UntranAnalyzer::kMisstrokes | UntranAnalyzer::kSplitStrokes
                                    : UntranAnalyzer::kAllKinds);
    std::vector<std::string> texts;
    analyzer.ChooseBest(kMostTexts, texts, other_analysis);
    return texts;
  }

  std::vector<DixEntry> SuggestMoreEntries(QWidget* parent, const DixEntry& entry,
                                           CDixDoc& dictionary) override {
    COthEntDlg dialog(entry, dictionary, parent);
    RunDialog(dialog);
    return dialog.added();
  }
};

}  // namespace

void AddSuggestPart(CMainFrame& frame) {
  Services& services = frame.services();
  services.Offer<EntrySuggester>(services.Keep<EntryHelp>());
  services.Keep<Suggestions>(frame);
  frame.commands().On(cmd::kInternetSupport, OnInternetSupport).WhyNot(WhyNoSupport);
  GetSettingsDialogs(services).ardelis = [](QWidget* parent) { RunDialog(CVQSetDlg(parent)); };
}

}  // namespace quorvex
