#include "core/language/word_class_data.h"

#include "core/language/language_rules.h"
#include "core/language/word_class.h"

namespace quorvex {
namespace {

constexpr ClassedWords kEnglishWords[] = {
    {kArticle, "a an the"},
    {kPronoun,
     "i you he she it we they me him us them this these those myself yourself himself herself "
     "itself ourselves yourselves themselves anybody anyone anything everybody everyone "
     "everything nobody nothing somebody someone something none"},
    {kPossessive, "my your his her its our their mine yours hers ours theirs"},
    {kThat, "that"},
    {kFormOfBe, "be am is are was were been being"},
    {kFormOfHave, "have has had having"},
    {kFormOfDo, "do does did done doing"},
    {kFormOfCan, "can could may might must shall should will would cannot"},
    {kHowWhenWhereWho, "how when where who why whom"},
    {kWhatWhichWhose, "what which whose"},
    {kFormOfGo, "go goes went gone going"},
    {kPreposition,
     "about above across against along among around at behind below beneath beside between beyond "
     "by despite down during from in inside into near of off on onto out outside over past per "
     "through throughout to toward towards under up upon via with within without"},
    {kConjunction, "and but or nor because if unless whereas whether although though than"},
    {kPreposition | kConjunction, "after as before except for like since until till"},
    {kAdjective | kAdverb,
     "all any both early enough fast few less little long more most much no some"},
    {kAdjective,
     "another bad big clear correct each either every few first good great high large last left "
     "many neither new next old other own same several short small such sure true whole wrong "
     "young able available different important possible"},
    {kAdverb,
     "again ago almost already also always away else even ever here just maybe never not now often "
     "once only perhaps quite rather so sometimes soon still then there today together tomorrow "
     "too twice very well yesterday yet"},
    {kVerb,
     "add agree ask become became began begin believe bring brought buy came come drive drove eat "
     "feel felt find found gave get give given got happen hear heard keep kept knew know known let "
     "live lose lost made make mean meet met paid put read remember said sat saw say see seen sell "
     "send sent sit sold speak spoke stand stood take taken tell thought think told took try "
     "understand understood want wear went write wrote"},
    {kNoun | kVerb,
     "answer call care cause change charge check claim drink drop fall guess help hit hold hope "
     "interest issue leave look move name need object order pass pay place plan play point "
     "question "
     "report rest ride run show sign stay stop study talk test time trial turn use visit wait walk "
     "watch work"},
    {kNoun,
     "accident attorney boy car case child children company copy counsel court daughter day doctor "
     "door evidence exhibit fact family father friend girl hand home hospital hour house husband "
     "idea job judge jury kind law lawyer life lot man men minute money month morning mother night "
     "office page paper part people person police problem reason record road room side son state "
     "street thing truck truth way week wife witness woman women word year"},
};

constexpr ClassedEnding kEnglishEndings[] = {
    {"ology", kNoun},     {"ness", kNoun},      {"ment", kNoun},        {"tion", kNoun},
    {"sion", kNoun},      {"ance", kNoun},      {"ence", kNoun},        {"ship", kNoun},
    {"hood", kNoun},      {"able", kAdjective}, {"ible", kAdjective},   {"less", kAdjective},
    {"ical", kAdjective}, {"ity", kNoun},       {"ism", kNoun},         {"ist", kNoun},
    {"ful", kAdjective},  {"ous", kAdjective},  {"ive", kAdjective},    {"ish", kAdjective},
    {"ize", kVerb},       {"ify", kVerb},       {"ing", kNoun | kVerb}, {"ed", kVerb | kAdjective},
    {"ly", kAdverb},      {"ic", kAdjective},   {"al", kAdjective},     {"er", kNoun},
    {"or", kNoun},
};

// French classes are sets of other bits: 1 article, 2 noun, 4 verb, 8 adjective, 16 pronoun (then
// 2, 4, 6 the person and 8 the subject form), 32 feminine, 64 plural; the special ones differ too.
constexpr ClassedWords kFrenchWords[] = {
    {1, "le un l' du au cet"},
    {1 | 16, "ce"},
    {1 | 32, "la une cette"},
    {1 | 64, "les des aux ces"},
    {16 | 2 | 8, "je j'"},
    {16 | 4 | 8, "tu"},
    {16 | 6 | 8, "il on c' ça cela"},
    {16 | 6 | 8 | 32, "elle"},
    {16 | 6 | 8 | 64, "ils"},
    {16 | 6 | 8 | 32 | 64, "elles"},
    {16 | 2 | 8 | 64, "nous"},
    {16 | 2, "me m' moi"},
    {16 | 4, "te t' toi"},
    {16 | 6, "se s' lui soi"},
    {149, "vous"},
    {150, "mon ton son notre votre leur"},
    {151, "ma ta sa"},
    {148, "mes tes ses nos vos leurs"},
    {131,
     "ne n' pas plus très bien mal aussi alors puis ici là jamais toujours encore déjà hier "
     "aujourd'hui demain maintenant souvent peu trop assez oui non y"},
    {132,
     "à de d' par pour sans dans sur sous avec chez vers entre en depuis pendant contre avant "
     "après devant derrière jusqu' selon"},
    {133, "et ou mais donc ni car que qu' qui si comme quand lorsque puisque"},
    {134, "tout"},
    {136, "est es suis été était étais serait"},
    {137, "a ai as avons avez ont avait avais aura aurait"},
    {138, "sont"},
    {139, "étaient"},
    {141, "quoi"},
};

constexpr ClassedEnding kFrenchEndings[] = {
    {"aient", 4}, {"tion", 2 | 32}, {"ment", 131}, {"ique", 8}, {"able", 8}, {"ité", 2 | 32},
    {"age", 2},   {"eur", 2},       {"eux", 8},    {"ait", 4},  {"ais", 4},  {"ons", 4},
    {"ont", 4},   {"oir", 152},     {"er", 152},   {"ir", 152}, {"ez", 4},   {"é", 163},
};

}  // namespace

std::span<const ClassedWords> FunctionWords(int language) {
  if (language == kEnglish) return kEnglishWords;
  if (language == kFrench) return kFrenchWords;
  return {};
}

std::span<const ClassedEnding> ClassedEndings(int language) {
  if (language == kEnglish) return kEnglishEndings;
  if (language == kFrench) return kFrenchEndings;
  return {};
}

}  // namespace quorvex
