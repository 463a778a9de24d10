#include "editor/words/contractions.h"

#include <algorithm>
#include <map>
#include <ranges>

#include "core/text/chars.h"

namespace quorvex {
namespace {

using Text = std::u16string;

bool IsOneOf(const Text& word, std::initializer_list<std::u16string_view> words) {
  return std::ranges::find(words, word) != words.end();
}

Text Without(const Text& word, std::size_t letters) {
  return word.substr(0, word.size() - letters);
}

/// Gives a result the capitals of the original word, since the rules work with small letters.
Text InCaseOf(const Text& original, Text text) {
  if (original.size() > 1 && original == ToUpperW(original)) return ToUpperW(text);
  if (!text.empty() && IsUpperLetter(original.front())) text.front() = ToUpperChar(text.front());
  for (std::size_t i = 0; i < std::min(original.size(), text.size()); ++i) {
    if (ToLowerChar(original[i]) != ToLowerChar(text[i])) break;
    if (IsUpperLetter(original[i])) text[i] = original[i];
  }
  return text;
}

WordFlip FindInList(const Text& previous, const Text& word, const std::vector<Contraction>& list) {
  for (const Contraction& line : std::views::reverse(list)) {
    if (ToLowerW(line.contracted) == word) return {{line.first + u' ' + line.second}};
  }
  for (const Contraction& line : std::views::reverse(list)) {
    if (ToLowerW(line.first) == previous && ToLowerW(line.second) == word) {
      return {{line.contracted}, true};
    }
  }
  return {};
}

WordFlip Contract(const Text& previous, const Text& word) {
  static const std::map<Text, Text> kAlone = {
      {u"them", u"'em"},          {u"cannot", u"can't"},
      {u"its", u"it's"},          {u"shoulda", u"should have"},
      {u"coulda", u"could have"}, {u"woulda", u"would have"}};
  static const std::map<Text, Text> kEndings = {
      {u"have", u"'ve"}, {u"will", u"'ll"}, {u"are", u"'re"}, {u"is", u"'s"},  {u"has", u"'s"},
      {u"does", u"'s"},  {u"would", u"'d"}, {u"had", u"'d"},  {u"did", u"'d"}, {u"not", u"n't"}};
  if (kAlone.contains(word)) return {{kAlone.at(word)}};
  if (word.ends_with(u"ing")) return {{Without(word, 1) + u'\'', word + u"'s"}};
  if (previous.empty()) return {};
  if (word == u"have" && IsOneOf(previous, {u"should", u"could", u"would"})) {
    return {{previous + u"'ve", previous + u'a'}, true};
  }
  if (word == u"all" && previous == u"you") return {{u"y'all"}, true};
  if (word == u"not" && previous == u"can") return {{u"can't"}, true};
  if (word == u"not" && previous == u"its") return {{u"it's not"}, true};
  if (kEndings.contains(word)) return {{previous + kEndings.at(word)}, true};
  return {};
}

std::vector<Text> Expand(const Text& word) {
  static const std::map<Text, Text> kEndings = {{u"'ll", u" will"},
                                                {u"n't", u" not"},
                                                {u"'ve", u" have"},
                                                {u"'re", u" are"},
                                                {u"in'", u"ing"}};
  if (word == u"y'all") return {u"you all", u"y'all's"};
  if (word == u"'em") return {u"them"};
  if (word == u"can't") return {u"cannot", u"can not"};
  for (const auto& [ending, full] : kEndings) {
    if (word.ends_with(ending)) return {Without(word, ending.size()) + full};
  }
  const Text stem = Without(word, 2);
  if (word.ends_with(u"'d")) return {stem + u" would", stem + u" had", stem + u" did"};
  if (!word.ends_with(u"'s")) return {};
  std::vector<Text> choices = {stem + u" is", stem + u" has", stem + u" does"};
  if (!IsOneOf(stem, {u"he", u"she", u"it"})) choices.insert(choices.begin(), stem + u"s'");
  return choices;
}

Text NextPossessive(const Text& word) {
  if (word.ends_with(u"s's") || IsOneOf(word, {u"he's", u"she's"})) return Without(word, 2);
  if (word.ends_with(u"'s")) return Without(word, 2) + u"s'";
  if (word.ends_with(u"s'")) return word + u's';
  if (word.ends_with(u's') && !word.ends_with(u"ss")) return Without(word, 1) + u"'s";
  return word + u"'s";
}

}  // namespace

WordFlip FlipContraction(const Text& previous, const Text& word,
                         const std::vector<Contraction>& list, bool s_is_verb) {
  const Text small = ToLowerW(word);
  WordFlip flip = FindInList(ToLowerW(previous), small, list);
  if (flip.choices.empty()) {
    const bool is_contracted = small.ends_with(u"'s") ? s_is_verb : small.find(u'\'') != Text::npos;
    flip = is_contracted ? WordFlip{Expand(small)} : Contract(ToLowerW(previous), small);
  }
  const Text original = flip.takes_previous ? previous + u' ' + word : word;
  for (Text& choice : flip.choices) choice = InCaseOf(original, choice);
  return flip;
}

Text FlipPossessive(const Text& word) {
  if (word.find(u'.') == word.npos) return InCaseOf(word, NextPossessive(ToLowerW(word)));
  if (word.ends_with(u"'s")) return Without(word, 2);
  return word + (word.ends_with(u'.') ? u"'s" : u".'s");
}

}  // namespace quorvex
