#include "translation/grammar/french_words.h"

#include "core/language/word_class.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"

namespace quorvex::french {

namespace {

struct Listed {
  std::string_view words;
  Role role;
  Person person = Person::kNone;
  bool plural = false;
  bool feminine = false;
  bool masculine = false;
};

using enum Role;
using enum Person;

constexpr Listed kSmallWords[] = {
    {" je j' ", kSubject, kJe},
    {" tu ", kSubject, kTu},
    {" il ", kSubject, kIl, false, false, true},
    {" elle ", kSubject, kIl, false, true},
    {" on ", kSubject, kIl},
    {" ils ", kSubject, kIls, true, false, true},
    {" elles ", kSubject, kIls, true, true},
    {" nous ", kSubjectOrObject, kNous, true, false, true},
    {" vous ", kSubjectOrObject, kVous},
    {" me m' te t' t lui y ne n' en ", kObject},
    {" se s' ", kReflexive},
    {" le ", kArticle, kNone, false, false, true},
    {" la ", kArticle, kNone, false, true},
    {" l' ", kArticle},
    {" les ", kArticle, kNone, true},
    {" un cet ", kDeterminer, kNone, false, false, true},
    {" une cette ma ta sa ", kDeterminer, kNone, false, true},
    {" mon ton son notre votre leur chaque ", kDeterminer},
    {" mes tes ses nos vos leurs ces plusieurs quelques des ", kDeterminer, kNone, true},
    {" deux trois quatre cinq six sept huit neuf dix onze douze treize quatorze quinze seize vingt "
     "trente quarante cinquante soixante cent mille ",
     kNumber, kNone, true},
    {" du au aux dans sur sous avec chez vers entre depuis pendant contre avant après devant "
     "derrière jusqu' selon malgré dès hors ",
     kPreposition},
    {" à de d' pour par sans ", kBeforeInfinitive},
    {" et ", kAnd},
    {" mais car que qu' quand si ", kClause},
    {" ou donc or ni qui lorsque lorsqu' puisque puisqu' comme où dont quoi comment pourquoi "
     "combien "
     "quel quelle quels quelles ce c' ça cela ceci celui celle ceux celles quelqu' quoique quoiqu' "
     "voici voilà ",
     kDimClause},
    {" pas plus jamais rien très bien mal aussi alors puis ici là toujours encore déjà hier demain "
     "aujourd'hui maintenant souvent peu trop assez oui non tout tous toute toutes beaucoup même "
     "ensuite enfin presque vraiment point guère tant moins mieux ainsi surtout seulement parfois "
     "longtemps tôt tard vite ensemble partout ailleurs autant davantage certes hélas ",
     kAdverb},
    {" ai aie ", kAvoir, kJe},
    {" as ", kAvoir, kTu},
    {" a avait aura aurait eut eût ait ", kAvoir, kIl},
    {" avons avions aurons aurions ", kAvoir, kNous},
    {" avez aviez aurez auriez ", kAvoir, kVous},
    {" ont avaient auront auraient eurent aient ", kAvoir, kIls},
    {" avais aurais aurai auras avoir ayant eu ", kAvoir},
    {" suis ", kEtre, kJe},
    {" es ", kEtre, kTu},
    {" est était sera serait fut fût soit ", kEtre, kIl},
    {" sommes étions serons serions ", kEtre, kNous},
    {" êtes étiez serez seriez ", kEtre, kVous},
    {" sont étaient seront seraient furent soient ", kEtre, kIls},
    {" étais serais serai seras fus sois été être étant ", kEtre},
    {" veux veut voulons voulez veulent voulais voulait voulions vouliez voulaient voudrais "
     "voudrait "
     "voudriez voulu vouloir vais vas va allons allez vont allais allait allions alliez allaient "
     "aller faut fallait faudra faudrait fallu peux peut pouvons pouvez peuvent pouvais pouvait "
     "pouvions pouviez pouvaient pourrais pourrait pourriez pu pouvoir dois doit devons devez "
     "doivent devais devait devions deviez devaient devrais devrait devriez dû devoir failli ",
     kModal},
};

int ReadingsOf(std::string_view utf8, int word_class) {
  constexpr int kInfinitive = 152, kFirstInvariant = 153, kLastInvariant = 162;
  constexpr int kInvariant[] = {kAdjectiveBit, kNounBit,      kVerbBit, kAdjectiveBit, kNounBit,
                                kVerbBit,      kAdjectiveBit, kNounBit, kAdjectiveBit, kNounBit};
  if (word_class == 0) word_class = GuessWordClass(Utf8ToNarrow(utf8));
  if (word_class == kInfinitive) return kVerbBit;
  if (word_class >= kFirstInvariant && word_class <= kLastInvariant) {
    return kInvariant[word_class - kFirstInvariant];
  }
  return word_class < kFirstSpecial ? word_class : 0;
}

}  // namespace

bool Word::IsOnly(int readings_asked) const {
  constexpr int kKinds = kNounBit | kVerbBit | kAdjectiveBit;
  return MayBe(readings_asked) && (readings & kKinds & ~readings_asked) == 0;
}

Word ReadWord(std::string_view utf8, int word_class) {
  Word word;
  word.text = utf8;
  const std::string key = ' ' + word.text + ' ';
  for (const Listed& listed : kSmallWords) {
    if (listed.words.find(key) == std::string_view::npos) continue;
    word.role = listed.role;
    word.person = listed.person;
    word.plural = listed.plural;
    word.feminine = listed.feminine;
    word.masculine = listed.masculine;
    return word;
  }
  constexpr int kAdverbClass = 131;
  const bool is_adverb =
      utf8.ends_with("ment") && GuessWordClass(Utf8ToNarrow(utf8)) == kAdverbClass;
  if (is_adverb || word_class == kAdverbClass) word.role = kAdverb;
  // Entries use these classes for words that a participle follows.
  constexpr int kFirstBeforeParticiple = 163, kLastBeforeParticiple = 165;
  if (word_class >= kFirstBeforeParticiple && word_class <= kLastBeforeParticiple) {
    word.role = kEtre;
  }
  word.readings = ReadingsOf(utf8, word_class);
  return word;
}

std::vector<std::string> SplitElided(std::string_view utf8) {
  std::vector<std::string> words;
  std::size_t start = 0;
  for (std::size_t i = 0; i < utf8.size(); ++i) {
    const bool is_elided = IsElidedWord(utf8.substr(start, i + 1 - start));
    if (!is_elided && utf8[i] != '-' && utf8[i] != ' ') continue;
    words.emplace_back(utf8.substr(start, i - start + is_elided));
    start = i + 1;
  }
  words.emplace_back(utf8.substr(start));
  return words;
}

}  // namespace quorvex::french
