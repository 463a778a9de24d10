#include "windows/spelling/spelling_part.h"

#include "core/text/code_page.h"
#include "spelling/speller.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/dictionary_links.h"
#include "windows/frame/services/settings_dialogs.h"
#include "windows/frame/services/word_corrector.h"
#include "windows/kit/storable_text.h"
#include "windows/kit/word_fields.h"
#include "windows/spelling/definitions_dialog.h"
#include "windows/spelling/fields/key_edit.h"
#include "windows/spelling/spell_error_dialog.h"
#include "windows/spelling/spell_options_dialog.h"

namespace quorvex {
namespace {

/// Lets the user correct a word of a dictionary entry. If the new word has letters that an entry
/// can't store, the user is asked again.
std::optional<SpellChoice> AskAboutWordOfEntry(const std::string& word, QWidget* parent) {
  for (;;) {
    auto choice = AskAboutWord(StdStringToWString(word), parent);
    if (!choice || CheckStorableText(choice->replacement)) return choice;
  }
}

class WordServices final : public WordCorrector {
 public:
  WordServices() {
    SetWordServices([](QWidget& field) { new CKeyEdit(field); });
  }
  ~WordServices() { SetWordServices({}); }

  std::optional<std::string> CorrectWord(QWidget* parent, const std::string& word) override {
    const auto choice = AskAboutWordOfEntry(word, parent);
    if (!choice) return {};
    return WStringToStdString(choice->replacement);
  }
};

SpellingVerdict AskAboutEntryWord(QWidget* parent, const std::string& word) {
  const auto choice = AskAboutWordOfEntry(word, parent);
  if (!choice) return {SpellingVerdict::kStop, word};
  const bool replaces =
      choice->action == SpellAction::kChange || choice->action == SpellAction::kChangeAll;
  return {replaces ? SpellingVerdict::kReplace : SpellingVerdict::kGoOn,
          WStringToStdString(choice->replacement)};
}

}  // namespace

void AddSpellingPart(CMainFrame& frame) {
  frame.AddStage({"Load spelling dictionaries", Doing([] { GetSpeller(); }), Doing(CloseSpeller)});
  Services& services = frame.services();
  services.Offer<WordCorrector>(services.Keep<WordServices>());
  DictionaryLinks& links = GetDictionaryLinks(services);
  links.ask_about_word = AskAboutEntryWord;
  links.define_word = DefineWord;
  GetSettingsDialogs(services).spell_options = [](QWidget* parent) {
    RunDialog(CSpellOptDlg(parent));
  };
}

}  // namespace quorvex
