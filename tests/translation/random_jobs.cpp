#include "translation/random_jobs.h"

#include <algorithm>
#include <cstdlib>
#include <random>
#include <set>

#include "core/language/language_rules.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "document/job/job_dictionaries.h"
#include "document/model/paragraph_label.h"

namespace quorvex {

namespace {

/// Entries as reporters of many schools have them in their dictionaries.
constexpr const char* kIdioms[] = {
    "cat",
    "the",
    "make",
    "give",
    "stop",
    "city",
    "jury",
    "carry",
    "apple",
    "hour",
    "street",
    "Main Street",
    "Mr.",
    "he",
    "said",
    "yes",
    "no",
    "go",
    "did you",
    "record",
    "gentleman",
    "\\a\\an",
    "a",
    "{^s}",
    "{^ing}",
    "{^ed}",
    "{re^}",
    "{un^}",
    "{^'s}",
    "{^-}",
    "{-^}",
    "{.}",
    "{.}",
    "{,}",
    "{?}",
    "{;}",
    "{:}",
    "{--}",
    "{,?}",
    "{,?}sir{,?}",
    "{!}",
    "{Q}",
    "{Q}",
    "{A}",
    "{A}",
    "{S:MR. LEE}",
    "{S:MS. ROE}",
    "{N}",
    "{A}yes",
    "{Q}Please",
    "yes{N}sir",
    "{C}",
    "{P}",
    "{-|}",
    "{|-}",
    "{ALLCAPS}",
    "{CAPON}",
    "{CAPOFF}",
    "{&a}",
    "{&b}",
    "{&F}",
    "{&I}",
    "one",
    "two",
    "twenty",
    "five",
    "hundred",
    "dollars",
    "point",
    "and",
    "20",
    "5",
    "{#D}",
    "mile",
    "minute",
    "fifth",
    "{\"^}",
    "{^\"}",
    "\"",
    "{(^}",
    "{^)}",
    "{~}",
    "{^}",
    "{b}",
    "{n}",
    "{PRT:Page break}",
    "there",
    "\\their\\there",
    "is",
    "{.}So",
    "{,}but",
    "{/?RDT}",
    "{?}",
    "{NULL}",
    "STPHO",
    "{?}{A}",
    "{b}Roe{n}",
    "{CO^}{b}2{n}",
    "to",
    "230",
    "in the afternoon",
    "or",
    "fifty thousand",
    "foot",
    "oh",
    "was",
    "{.}{Q}",
    "{A}yes{.}{Q}",
    "{.}{S:MS. ROE}",
    "{N}>> ",
    " the ",
    "{P}(Recess taken.){N}",
    "{<certificate}",
};

std::string Outline(std::size_t n) {
  static constexpr std::string_view kLeft = "STKPWHR", kRight = "FRBLGDZ";
  static constexpr std::string_view kVowels[] = {"A", "O", "E", "U", "AO", "EU", "AE"};
  return kLeft[n % 7] + std::string(kVowels[n / 7 % 7]) + kRight.at(n / 49 % 7);
}

DixEntry EntryOf(std::size_t idiom) {
  DixEntry entry{.key = EncodeStenoText(kStandardLayout, Outline(idiom)), .text = kIdioms[idiom]};
  // Misstrokes are mended by use, which is to be the same each time that a story is written.
  entry.use_count = static_cast<int>(idiom) * 1'000'000;
  return entry;
}

std::string Readable(const CParagraph& paragraph, const CEngDoc& document) {
  const ParagraphAttributes& a = paragraph.attributes();
  std::string line =
      "{" + std::to_string(a.format) + " " + WStringToStdString(document.GetPghLabel(a.label)) +
      " s" + std::to_string(a.strokes) + " " + std::to_string(a.time.time.hour) + ":" +
      std::to_string(a.time.time.minute) + ":" + std::to_string(a.time.time.second) + "." +
      std::to_string(a.time.time.hundredths) + " " + std::to_string(a.time.elapsed) + "} ";
  const std::u16string& text = paragraph.GetText();
  // What codes at one place set counts, and not their order or that one of them changes nothing.
  RunAttributes shown;
  const auto show_run = [&](std::size_t index) {
    RunAttributes run = paragraph.GetRunAttributesAt(static_cast<int>(index));
    // Nobody sees whether a blank is hidden.
    const bool is_blank = index < text.size() && (text[index] == u' ' || text[index] == kLockSpace);
    if (is_blank) run.type = shown.type;
    if (run.font != shown.font) line += "<f" + std::to_string(run.font) + ">";
    if (run.type != shown.type) line += "<t" + std::to_string(run.type) + ">";
    shown = run;
  };
  for (std::size_t i = 0; i < text.size();) {
    if (IsText(text[i])) {
      show_run(i);
      line += text[i] == kLockSpace ? '~' : WStringToStdString(text.substr(i, 1))[0];
      ++i;
      continue;
    }
    const TextCode code = ReadCode(text, i);
    if (code.code == kStrokesCode) line += "<s" + std::to_string(code.value) + ">";
    if (code.code == kNumberCode) line += "<#" + std::to_string(code.value) + ">";
    i += static_cast<std::size_t>(code.length);
  }
  show_run(text.size());
  line += "  [";
  for (const ParagraphUnit& unit : paragraph.units().all()) {
    if (unit.IsCounted()) line += " " + StrokeText(unit.layout, unit.keys);
  }
  return line + " ]";
}

bool BeginsParagraph(std::string_view idiom) {
  static constexpr std::string_view kBeginnings[] = {"{S:", "{Q}", "{A}", "{N}",
                                                     "{P}", "{C}", "{F}"};
  return std::ranges::any_of(kBeginnings,
                             [&](auto command) { return idiom.find(command) != idiom.npos; });
}

}  // namespace

bool BelongsToNumber(std::string_view idiom) {
  static const std::set<std::string_view> kIdiomsOfNumbers = {
      "one", "two", "five",  "twenty", "hundred", "dollars",        "point", "20",  "5",
      "230", "oh",  "fifth", "minute", "mile",    "fifty thousand", "foot",  "{#D}"};
  return kIdiomsOfNumbers.contains(idiom);
}

std::string Readable(const CEngDoc& document) {
  std::string text;
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    text += Readable(*at, document) + "\n";
  }
  return text;
}

Story::Story(unsigned seed, bool lacks_phrase) : converts_numbers(seed % 7 != 6) {
  std::mt19937 random(seed);
  const std::size_t missing = random() % std::size(kIdioms);
  entry = EntryOf(missing);
  std::string phrase = Outline(missing);
  if (lacks_phrase) {
    constexpr std::size_t kWords = 20;
    phrase = Outline(random() % kWords) + ' ' + Outline(random() % kWords);
    entry.key = EncodeStenoText(kStandardLayout, phrase);
  }
  for (int i = 0; i < 18; ++i) {
    std::size_t idiom = random() % std::size(kIdioms);
    if (random() % 3 == 0) idiom = random() % 21;
    if (random() % 8 == 0) idiom = missing;
    std::string outline = (idiom == missing ? phrase : Outline(idiom)) + " ";
    // What begins a paragraph ends a word that is spelled, and a global comes too late for that.
    const bool is_spelled =
        random() % 16 == 0 && !(idiom == missing && BeginsParagraph(entry.text));
    if (is_spelled) outline = kSpellMode + " " + outline + kSpellMode + " ";
    if (i > 12 && random() % 4 == 0) outline = "* " + outline;
    (i > 12 ? later : strokes) += outline;
    told += (idiom == missing ? "[" : "") + std::string(kIdioms[idiom]) +
            (idiom == missing ? "] " : " | ");
    if (outline != Outline(idiom) + " ") told += "(" + outline + ") ";
  }
}

RandomJobs::RandomJobs() {
  SetSpellChecker([](std::string_view word) {
    static const std::set<std::string_view> kWords = {
        "cat",     "make",    "making", "give",      "giving", "stop",  "city",  "jury",
        "carry",   "apple",   "hour",   "street",    "record", "there", "their", "cats",
        "the",     "he",      "go",     "gentleman", "yes",    "no",    "said",  "and",
        "is",      "did",     "you",    "one",       "two",    "five",  "fifth", "twenty",
        "hundred", "dollars", "point",  "mile",      "minute", "please"};
    return kWords.contains(word);
  });
  road.user.settings.translation.fix_misstrokes = false;
  road.user.settings.translation.spellmode_stroke = EncodeStenoText(kStandardLayout, kSpellMode);
  road.SaveBlock("certificate", {"I certify", "that this is true"});
  road.Define("* = {DELETE}");
  for (std::size_t i = 0; i < std::size(kIdioms); ++i) road.dictionary().StoreEntry(EntryOf(i));
}

RandomJobs::~RandomJobs() { SetSpellChecker({}); }

std::ranges::iota_view<unsigned, unsigned> RandomJobs::Rounds(unsigned usual) {
  const auto read = [](const char* name, unsigned otherwise) {
    const char* const wanted = std::getenv(name);
    return wanted ? static_cast<unsigned>(std::atoi(wanted)) : otherwise;
  };
  const unsigned first = read("QUORVEX_FIRST_ROUND", 0);
  return {first, first + read("QUORVEX_ROUNDS", usual)};
}

void RandomJobs::Begin(const Story& story) {
  road.user.settings.numbers.use_number_rules = story.converts_numbers;
  road.clock.SetTimeOfDay(10, 0, 0);
  road.StartAgain();
  road.document().DisableSaving();
  road.Write(story.strokes);
  if (!GoesOn()) End();
}

std::string RandomJobs::Finish(const Story& story) {
  if (GoesOn()) road.Write(story.later);
  End();
  return Readable(road.document());
}

void RandomJobs::End() {
  if (!road.session()) return;
  road.session()->FlushPending();
  road.session()->stage().Flush();
  road.Crash();
  SetSessionDictionary(road.document(), nullptr);
}

}  // namespace quorvex
