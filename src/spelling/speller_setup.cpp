#include <memory>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/language/language_rules.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "spelling/speller.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

using Config = std::vector<std::pair<std::string, std::string>>;

std::unique_ptr<Speller>& TheSpeller() {
  static std::unique_ptr<Speller> speller;
  return speller;
}

/// The language of a main dictionary: a line "French.esp=fr" of the file beside it.
std::string LanguageOf(const SpellerSetup& setup) {
  std::string content;
  const fs::path map = StoredPath("LangMap.Txt", setup.dictionary_folder);
  if (ReadWholeFile(map, content)) {
    for (std::string& line : SplitString(content, '\n')) {
      const auto equals = line.find('=');
      if (equals == std::string::npos) continue;
      if (ToLowerCase(line.substr(0, equals)) == ToLowerCase(setup.main_dictionary)) {
        return TrimBlanks(line.substr(equals + 1));
      }
    }
  }
  return "en_US";
}

/// Ways to open a dictionary, the best first.
std::vector<Config> Choices(const SpellerSetup& setup) {
  std::vector<Config> choices;
  const std::string language = LanguageOf(setup);
  const fs::path own = StoredPath(setup.main_dictionary, setup.dictionary_folder);
  std::error_code error;
  if (!setup.main_dictionary.empty() && fs::is_regular_file(own, error)) {
    const std::string folder = setup.dictionary_folder.string();
    choices.push_back({{"dict-dir", folder},
                       {"data-dir", folder},
                       {"home-dir", folder},
                       {"master", own.string()},
                       {"lang", language}});
  }
  // The English dictionaries of the system have no accents on "cafe" or "resume". This list has.
  if (language.starts_with("en")) {
    const std::string accents = language == "en_GB" ? "en_GB-ise" : language;
    choices.push_back({{"lang", language}, {"add-extra-dicts", accents + "-w_accents-only.rws"}});
  }
  choices.push_back({{"lang", language}});
  return choices;
}

}  // namespace

Speller& GetSpeller(bool recreate) {
  std::unique_ptr<Speller>& speller = TheSpeller();
  if (recreate) speller.reset();
  if (!speller) speller = std::make_unique<Speller>();
  return *speller;
}

void CloseSpeller() {
  SetSpellChecker({});
  TheSpeller().reset();
}

bool ConfigureSpeller(const SpellerSetup& setup) {
  SetSpellChecker([](std::string_view word) { return GetSpeller().Check(word); });
  bool is_open = false;
  for (const Config& config : Choices(setup)) {
    Speller& speller = GetSpeller(true);
    speller.SetConfig("sug-mode", "normal");
    for (const auto& [key, value] : config) speller.SetConfig(key, value);
    is_open = speller.CreateSpeller();
    if (is_open) break;
  }
  if (!is_open) return false;
  Speller& speller = GetSpeller();
  if (!setup.personal_words.empty()) {
    speller.LoadWordList("ignore", setup.ignored_words);
    speller.LoadWordList("personal", setup.personal_words);
    speller.LoadWordList("delete", fs::path(setup.personal_words).replace_extension(".esd"));
  }
  speller.PreparePhonetics();
  return true;
}

bool AddWordToSpellDictionary(const std::string& list, std::string_view word) {
  if (word.ends_with("'s")) {
    word.remove_suffix(2);
  } else if (word.ends_with('\'')) {
    word.remove_suffix(1);
  }
  if (GetSpeller().AddWord(list, word)) return true;
  const std::string text =
      "Could not add \"" + std::string(word) + "\" to " + list + " spelling dictionary.";
  Prompts::Get().ShowText(text, Buttons::kOk);
  return false;
}

}  // namespace quorvex
