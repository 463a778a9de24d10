#include "audio/speech/recognizer/pronunciation.h"

#include <vector>

#include "audio/speech/recognizer/shared_library.h"
#include "core/steno/steno.h"
#include "core/text/chars.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

/// The letter-to-sound rules of flite. Its lexicon and its lists are only handed back to it.
struct Flite {
  SharedLibrary library{"libflite_cmulex.so.1"};
  void* (*open_lexicon)() = library.Find<void*()>("cmu_lex_init");
  void* (*look_up)(const void*, const char*, const char*, const void*) =
      library.Find<void*(const void*, const char*, const char*, const void*)>("lex_lookup");
  const void* (*first)(const void*) = library.Find<const void*(const void*)>("val_car");
  const void* (*rest)(const void*) = library.Find<const void*(const void*)>("val_cdr");
  const char* (*text)(const void*) = library.Find<const char*(const void*)>("val_string");
  void (*release)(void*) = library.Find<void(void*)>("delete_val");
  void* lexicon = library.IsWhole() ? open_lexicon() : nullptr;
};

/// The recogniser's name for a phone of flite. It knows neither stress nor a neutral vowel.
std::string PhoneOfRecognizer(std::string phone) {
  std::erase_if(phone, [](char c) { return IsDigitChar(c); });
  if (phone == "ax") return "AH";
  return phone == "axr" ? "ER" : ToUpperCase(phone);
}

std::string PlainLetters(std::string_view word) {
  // Strokes hold a word without its accents.
  std::string letters =
      ToLowerCase(KeysToStenoText(kTextLayout, EncodeStenoText(kTextLayout, word)));
  std::erase_if(letters, [](char c) { return c < 'a' || c > 'z'; });
  return letters;
}

}  // namespace

std::string GuessPhones(std::string_view word) {
  static const Flite flite;
  const std::string letters = PlainLetters(word);
  if (!flite.lexicon || letters.empty()) return {};
  void* const list = flite.look_up(flite.lexicon, letters.c_str(), nullptr, nullptr);
  std::vector<std::string> phones;
  for (const void* each = list; each; each = flite.rest(each)) {
    phones.push_back(PhoneOfRecognizer(flite.text(flite.first(each))));
  }
  flite.release(list);
  return JoinStrings(phones, ' ');
}

}  // namespace quorvex
