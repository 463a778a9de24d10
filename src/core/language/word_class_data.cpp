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
    {136, "est es été était étais serait"},
    {163, "sommes"},
    {164, "suis"},
    {137, "a ai as avons avez ont avait avais aura aurait"},
    {138, "sont"},
    {139, "étaient"},
    {141, "quoi"},
    {2,
     "accident accusé an appel argent avocat bras bureau café camion cas chat chemin chien client "
     "comité compte contrat corps côté défendeur dossier droit employé enfant fils frère garçon "
     "homme hôpital jour journal jugement livre marché mari matin médecin mois moment mot nom "
     "document papier patron père pied policier prix problème procès rapport soir témoin temps "
     "travail tribunal véhicule voisin gouvernement paiement traitement événement blessé réfugié"},
    {2 | 32,
     "affaire année chambre chose cour date dame douleur école femme fille fois heure jambe "
     "journée lettre loi main maison mère minute nuit partie personne photo pièce plainte preuve "
     "raison réponse route rue semaine sœur table tête vie ville voiture"},
    {4,
     "accepte aime ajoute arrive cherche commence confirme déclare donne écoute explique habite "
     "mange parle pense regarde semble travaille trouve attend comprend descend entend prend rend "
     "répond vend conduit connaît croit dit doit écrit fait fini finit lit met peut sait veut "
     "vient voit ira fera sera pourra devra viendra venu vu entendu reçu perdu parti sorti"},
    {8,
     "ancien autre beau blanc bleu bon correct court dernier exact français grand gris gros "
     "important jeune joli long mauvais même noir nouveau petit premier rouge seul vert vieux vrai "
     "grave local national normal principal"},
    {8 | 32, "belle blanche bonne dernière grande grosse longue nouvelle petite première verte"},
};

constexpr ClassedEnding kFrenchEndings[] = {
    {"aient", 4}, {"tion", 2 | 32}, {"ment", 131}, {"ique", 8}, {"able", 8}, {"ité", 2 | 32},
    {"age", 2},   {"eur", 2},       {"eux", 8},    {"ait", 4},  {"ais", 4},  {"ons", 4},
    {"ont", 4},   {"oir", 152},     {"er", 152},   {"ir", 152}, {"ez", 4},   {"é", 4},
};

// Italian nouns (2) and adjectives (8) are told apart, since they have to agree. All other words
// have classes from 128 on.
constexpr ClassedWords kItalianWords[] = {
    {131,
     "il lo la le gli uno una di da in con su per tra fra del dello della delle al allo alla alle "
     "dal dalla nel nella nelle sul sulla e o ma che come dove quando se non anche ancora sempre "
     "ora allora dopo prima sopra sotto senza durante mentre niente bene male io tu lui lei loro "
     "è sono era ho ha ne ce me te cosa due tre quattro cinque sette otto nove"},
    {2,
     "accusa albero amica amico anno arma auto avvocata avvocato bambina bambino banca borsa "
     "bottiglia busta camera camicia cane carta casa causa chiave cliente coltello contratto corte "
     "cugina cugino denaro documento domanda donna figlia figlio finestra firma foto fratello "
     "gatto "
     "giacca giorno giudice impiegato ladro lavoro legge lettera libro macchina madre mattina mese "
     "minuto moglie mondo muro negozio nemico nome notte ora padre parola parte persona pistola "
     "poliziotto porta prova ragazza ragazzo risposta scala scarpa sedia sera settimana signora "
     "soldato sorella stanza strada tavolo telefono tempo testimone treno ufficio uomo valigia "
     "vetro vicina vicino volta"},
    {8,
     "alto altro basso bello bianco buono corto giovane grande grave lungo molto nero nostro nuovo "
     "piccolo primo quello questo rosso stesso tutto ultimo vecchio verde vero vostro"},
};

constexpr ClassedEnding kItalianEndings[] = {
    {"mente", 131},  {"zione", 2},    {"mento", 2}, {"sione", 2}, {"tore", 2},
    {"ezza", 2},     {"enza", 2},     {"anza", 2},  {"bile", 8},  {"ante", 2 | 8},
    {"ente", 2 | 8}, {"ario", 2 | 8}, {"ale", 8},   {"oso", 8},   {"ivo", 8},
    {"ico", 8},      {"ato", 2 | 8},  {"uto", 8},   {"ito", 8},
};

}  // namespace

std::span<const ClassedWords> FunctionWords(int language) {
  if (language == kEnglish) return kEnglishWords;
  if (language == kFrench) return kFrenchWords;
  if (language == kItalian) return kItalianWords;
  return {};
}

std::span<const ClassedEnding> ClassedEndings(int language) {
  if (language == kEnglish) return kEnglishEndings;
  if (language == kFrench) return kFrenchEndings;
  if (language == kItalian) return kItalianEndings;
  return {};
}

}  // namespace quorvex
