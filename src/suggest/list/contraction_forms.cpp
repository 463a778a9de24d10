#include "suggest/list/contraction_forms.h"

#include <map>

#include "command_ids.h"
#include "core/language/words.h"
#include "core/text/code_page.h"
#include "settings/user_set.h"
#include "string_ids/suggest.h"

namespace quorvex {
namespace {

using Texts = std::vector<std::string>;

/// The word without this ending; empty when it doesn't end so.
std::string Stem(const std::string& word, std::string_view ending) {
  return word.ends_with(ending) ? word.substr(0, word.size() - ending.size()) : "";
}

Texts Expand(const std::string& word) {
  static const std::map<std::string, Texts> kWhole = {
      {"can't", {"cannot", "can not"}}, {"'em", {"them"}},          {"shoulda", {"should have"}},
      {"coulda", {"could have"}},       {"woulda", {"would have"}}, {"y'all", {"you all"}}};
  static const std::map<std::string, Texts> kEndings = {{"'ll", {" will"}},
                                                        {"n't", {" not"}},
                                                        {"in'", {"ing"}},
                                                        {"'ve", {" have"}},
                                                        {"'re", {" are"}},
                                                        {"'s", {" is", " has", " does"}},
                                                        {"'d", {" would", " had", " did"}}};
  if (const auto whole = kWhole.find(word); whole != kWhole.end()) return whole->second;
  for (const auto& [ending, full_forms] : kEndings) {
    const std::string stem = Stem(word, ending);
    if (stem.empty()) continue;
    Texts texts;
    if (ending == "'s" && stem != "he" && stem != "she" && stem != "it") {
      texts = {stem + "s'", stem + 's'};
    }
    for (const std::string& full : full_forms) texts.push_back(stem + full);
    return texts;
  }
  return {};
}

Texts Contract(const std::string& word, const std::string& next) {
  static const std::map<std::string, std::string> kEndings = {
      {"have", "'ve"}, {"will", "'ll"},  {"are", "'re"},       {"is", "'s"},
      {"has", "'s"},   {"does", "'s"},   {"would", "'d"},      {"had", "'d"},
      {"did", "'d"},   {"them", " 'em"}, {"cannot", " can't"}, {"not", "n't"}};
  if (next == "have" && (word == "should" || word == "could" || word == "would")) {
    return {word + "'ve", word + 'a'};
  }
  if (word == "you" && next == "all") return {"y'all"};
  if (word == "can" && next == "not") return {"can't"};
  if (word == "its" && next == "not") return {};
  const auto ending = kEndings.find(next);
  return ending == kEndings.end() ? Texts() : Texts{word + ending->second};
}

bool Offer(SuggestionList& list, int code, const Texts& texts) {
  for (const std::string& text : texts) list.AddWord(code, StdStringToWString(text));
  return !texts.empty();
}

bool AddListed(SuggestionList& list, const std::u16string& word, const std::u16string& next,
               const std::vector<Contraction>& contractions) {
  const Contraction* expands = nullptr;
  const Contraction* contracts = nullptr;
  for (const Contraction& line : contractions) {
    if (line.contracted == word) expands = &line;
    if (line.first == word && line.second == next && !next.empty()) contracts = &line;
  }
  if (expands) {
    list.AddWord(SuggestionList::kWord,
                 expands->first + (expands->second.empty() ? u"" : u' ' + expands->second));
  } else if (contracts) {
    list.AddWord(SuggestionList::kTwoWords, contracts->contracted);
  }
  return expands || contracts;
}

void AddOtherEndings(SuggestionList& list, const std::string& word) {
  constexpr std::size_t kShortestWithSuffix = 5;
  const auto offer = [&list](const Texts& texts) { Offer(list, SuggestionList::kWord, texts); };
  if (word == "its") return offer({"it's"});
  if (const std::string stem = Stem(word, "s'"); !stem.empty())
    return offer({stem + "'s", stem + 's'});
  if (word.size() < kShortestWithSuffix) return;
  for (const std::string_view suffix : {"ing", "ed", "s"}) {
    const std::string stem = Stem(word, suffix);
    if (stem.empty()) continue;
    if (suffix == "ing") offer({stem + "in'"});
    if (SpellCheckWord(stem)) offer({stem});
    list.AddCommand(cmd::kPrefixSuffix, str::kSuggestChangeOrInsertSuffix);
  }
}

}  // namespace

void AddContractionForms(SuggestionList& list, const std::string& word, const std::string& next,
                         const std::vector<Contraction>& contractions) {
  if (!AddListed(list, StdStringToWString(word), StdStringToWString(next), contractions) &&
      !Offer(list, SuggestionList::kWord, Expand(word)) &&
      !Offer(list, SuggestionList::kTwoWords, Contract(word, next))) {
    AddOtherEndings(list, word);
  }
}

}  // namespace quorvex
