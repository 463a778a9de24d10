#include "translation/grammar/italian_endings.h"

#include <algorithm>
#include <string>
#include <utility>

#include "core/language/word_class.h"
#include "core/language/words.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "translation/grammar/agreement.h"

namespace quorvex::italian {

namespace {

/// How far a group such as "le grandi case bianche" has been said: GrammarState::values[0].
enum Place : int {
  kOutside,
  kBehindArticle,
  kBehindPronoun,  ///< "gli", "le": an article if a noun follows
  kBehindNoun,
  kBehindAuxiliary,  ///< "siamo": a participle may follow
};

struct Opener {
  std::string_view words;
  Register register_mark;
  Place place;
};
constexpr Opener kOpeners[] = {
    {" i dei degli ai agli dagli nei negli sui sugli quei quegli alcuni ", kMasculinePlural,
     kBehindArticle},
    {" delle alle dalle nelle sulle alcune ", kFemininePlural, kBehindArticle},
    {" gli questi ", kMasculinePlural, kBehindPronoun},
    {" le queste quelle ", kFemininePlural, kBehindPronoun},
    {" due tre quattro cinque sette otto nove dieci venti cento ", kPlural, kBehindPronoun},
    {" la una della alla dalla nella sulla questa quella ", kFeminineSingular, kBehindArticle},
    {" siamo eravamo erano saremo saranno ", kPlural, kBehindAuxiliary},
};

/// Words that may stand inside of a group without ending it.
constexpr std::string_view kBetween =
    " miei tuoi suoi nostri vostri mie tue sue nostre vostre loro altri altre primi prime ultimi "
    "ultime mia tua sua nostra vostra ";
constexpr std::string_view kBetweenAuxiliary =
    " già tutti appena sempre mai ancora anche poi stati tutte state proprio quasi ";
/// Words that have no plural of their own, or are adverbs as often as adjectives.
constexpr std::string_view kUnchanged =
    " foto moto auto radio euro video mano grida mura braccia dita labbra uova ossa ginocchia "
    "centinaia migliaia molto solo poco troppo tanto proprio certo vero primo tutto altro sicuro "
    "lungo questo quello quale nostro vostro ";

bool Holds(std::string_view words, const std::string& word) {
  return words.find(' ' + word + ' ') != std::string_view::npos;
}

struct Rule {
  Register register_mark;
  char last_letter;
  const char* ending;
};
/// The endings, by the form that is asked for and the last letter of the word. Where several rules
/// fit, the first holds that gives a known word.
constexpr Rule kRules[] = {
    {kFeminineSingular, 'o', "^a"},
    {kFemininePlural, 'o', "^e"},
    {kFemininePlural, 'o', "^he"},
    {kFemininePlural, 'a', "^e"},
    {kFemininePlural, 'e', "^i"},
    {kMasculinePlural, 'o', "^i"},
    {kMasculinePlural, 'e', "^i"},
    {kPlural, 'o', "^i"},
    {kPlural, 'o', "^e"},
    {kPlural, 'a', "^e"},
    {kPlural, 'e', "^i"},
    {kPlural, 'o', "^ini"},
    {kMasculinePlural, 'o', "^ini"},
};

bool IsListedAs(const std::string& word, int word_class) {
  const int listed = GuessWordClass(word);
  return listed < kStatementEdge && (listed & word_class) != 0;
}

bool IsParticiple(const std::string& word) {
  return word.ends_with("ato") || word.ends_with("ito") || word.ends_with("uto");
}

/// Whether this is the participle of a verb: "arrivato" comes of "arrivare", while "marito" and
/// "avvocato" are nouns: "siamo marito e moglie".
bool ComesOfVerb(const std::string& word) {
  constexpr std::string_view kPersons =
      " imputato accusato candidato deputato delegato impiegato fidanzato ";
  if (!IsParticiple(word) || GuessWordClass(word) == kNoun || Holds(kPersons, word)) return false;
  const std::string stem = word.substr(0, word.size() - 3);
  const auto is_verb = [&stem](const char* ending) { return SpellCheckWord(stem + ending); };
  if (word.ends_with("ato")) return is_verb("are");
  return is_verb("ire") || (word.ends_with("uto") && is_verb("ere"));
}

/// Whether the word is a plural already, as "scale" and "banche" are of "scala" and "banca".
/// "notte" is none.
bool IsPluralOfA(const std::string& word) {
  if (word.back() != 'e' || GuessWordClass(word) == kNoun) return false;
  const bool has_h = word.ends_with("che") || word.ends_with("ghe");
  const std::string stem = word.substr(0, word.size() - (has_h ? 2 : 1));
  return SpellCheckWord(stem + 'a') || SpellCheckWord(stem + "ia");
}

/// Whether the word may be a verb behind a pronoun: "le porta un fiore", "gli consente di entrare".
bool MayBeVerb(const std::string& word) {
  constexpr std::string_view kNounsAndVerbs =
      " accusa arma causa domanda firma lavoro parte porta prova telefono ";
  return Holds(kNounsAndVerbs, word) || word.ends_with("mento") || word.ends_with("ente") ||
         word.ends_with("ante");
}

/// Whether "le" or "gli" must be an article here and no pronoun, as behind "con" and "ho chiuso".
bool TakesArticle(const CTranEntry& previous) {
  const std::string before = ToLowerCase(previous.text);
  return Holds(" con per tra fra dopo sopra sotto dietro verso davanti tutte tutti ", before) ||
         (before.size() > 3 && (before.ends_with("to") || before.ends_with("so")));
}

/// Whether the lists know the word in its singular: "macchina" for "macchine".
bool IsNounInPlural(const std::string& word) {
  return word.back() == 'e' && IsListedAs(word.substr(0, word.size() - 1) + 'a', kNoun);
}

bool CanDecline(const std::string& word, int place, int register_mark) {
  constexpr std::size_t kShortest = 4;
  if (word.size() < kShortest || Holds(kUnchanged, word)) return false;
  if (register_mark != kMasculinePlural && word.back() == 'e') {
    if (!IsListedAs(word, kNoun | kAdjective) || IsPluralOfA(word)) return false;
  }
  switch (place) {
    case kBehindArticle:
      return register_mark != kFeminineSingular;
    case kBehindPronoun:
      return IsListedAs(word, kNoun) && !MayBeVerb(word);
    case kBehindNoun:
      return IsListedAs(word, kAdjective) && !IsParticiple(word);
    case kBehindAuxiliary:
      return ComesOfVerb(word);
    default:
      return false;
  }
}

/// Whether a number behind this word names a day, an hour or a page and counts nothing: "il 3
/// ottobre", "alle 9", "pagina 2 riga 5".
bool NamesNumber(const std::string& word) {
  constexpr std::string_view kArticles =
      " il lo la le un una al allo alla alle del dello della delle dal dallo dalla dalle nel nello "
      "nella sul sullo sulla ";
  return Holds(kArticles, word) || word.ends_with('\'') ||
         (IsListedAs(word, kNoun) && !IsParticiple(word));
}

void Decline(std::string& text, int register_mark) {
  for (const Rule& rule : kRules) {
    if (rule.register_mark != register_mark || rule.last_letter != text.back()) continue;
    const std::string word = WithEnding(text, rule.ending);
    if (!SpellCheckWord(word)) continue;
    text = word;
    return;
  }
}

}  // namespace

void AgreeWord(CTranEntry& unit, TranState& state) {
  GrammarState& grammar = state.grammar;
  int& place = grammar.values[0];
  int& register_mark = grammar.register_mark;
  const std::string word = ToLowerCase(unit.text);
  const bool counts = std::exchange(grammar.values[1], NamesNumber(word)) == 0;
  if (std::exchange(grammar.values[2], 0) == kPlural) {  // digits in front
    register_mark = counts ? kPlural : kAsWritten;
    place = counts ? kBehindPronoun : kOutside;
  }
  if (register_mark != kAsWritten && place == kOutside) {  // the article's own entry has set it
    place = kBehindArticle;
    return;
  }
  for (const Opener& opener : kOpeners) {
    if (!Holds(opener.words, word)) continue;
    register_mark = opener.register_mark;
    const bool is_number = opener.register_mark == kPlural && opener.place == kBehindPronoun;
    if (is_number && !counts) {
      register_mark = kAsWritten;
      place = kOutside;
      return;
    }
    const bool is_article = opener.place == kBehindPronoun && TakesArticle(state.previous);
    place = is_article ? kBehindArticle : opener.place;
    return;
  }
  if (place == kOutside || Holds(place == kBehindAuxiliary ? kBetweenAuxiliary : kBetween, word)) {
    return;
  }
  const bool is_small_word = GuessWordClass(word) >= kStatementEdge;
  const bool is_name = IsUpperLetter(unit.text.front());
  const bool is_single = word.find_first_of(" '") == std::string::npos;
  const bool ends_group = is_small_word || is_name || !is_single;
  if (!ends_group && CanDecline(word, place, register_mark)) Decline(unit.text, register_mark);

  const bool is_adjective = IsListedAs(word, kAdjective);
  const bool is_noun = place == kBehindArticle || IsListedAs(word, kNoun) || IsNounInPlural(word);
  if (ends_group || place == kBehindAuxiliary ||
      (!is_adjective && (place == kBehindNoun || !is_noun))) {
    place = kOutside;
    register_mark = kAsWritten;
  } else if (!is_adjective) {
    place = kBehindNoun;
  }
}

}  // namespace quorvex::italian
