#include "settings/values/input_choices.h"

#include "core/prompts.h"
#include "core/text/strings.h"
#include "settings/user_settings.h"
#include "string_ids/settings_pages.h"
#include "string_ids/writers.h"

namespace quorvex {
namespace {

constexpr int kFirstStenoram = 6;
constexpr int kLastStenoram = 11;
constexpr int kMeritwriter = 15;
constexpr int kDiscwriter = 18;
constexpr int kPassport = 34;
constexpr int kPassportTouch = 44;

// Places of steno keys in the extended layout.
constexpr int kNumberBarBit = 1;
constexpr int kInitialZ = 7;
constexpr int kInitialS = 8;
constexpr int kStar = 26;
constexpr int kKeysAroundStar[] = {24, 25, 27};
constexpr int kDigitKeys[] = {6, 9, 12, 15, 21, 32, 35, 38, 41, 44};

int BaudOf(int type) {
  if (type >= kFirstStenoram && type <= kLastStenoram) return 19200;
  if (type == kPassport) return 38400;
  return type == kPassportTouch ? 115000 : 9600;
}

bool IsPortNumber(const std::string& text) {
  constexpr int kLastPort = 65535;
  const int port = StringToInt(text);
  return port >= 1 && port <= kLastPort && IntToString(port) == text;
}

}  // namespace

void ChooseWriter(TranslationSettings& settings, int type) {
  settings.current_writer = type;
  settings.writer_baud = BaudOf(type);
}

bool HasDiskToFormat(int type) { return type >= kMeritwriter && type <= kDiscwriter; }

void ApplyKeyMapPreset(TranslationSettings& settings, KeyMapPreset preset) {
  switch (preset) {
    case KeyMapPreset::kAllKeys:
      for (int key = 0; key < StenoKeys::kBits; ++key) settings.steno_bit[key] = key;
      settings.extended_number_bar = false;
      break;
    case KeyMapPreset::kLinkZAndS:
      settings.steno_bit[kInitialZ] = kInitialS;
      break;
    case KeyMapPreset::kLinkStarAndTilde:
      for (const int key : kKeysAroundStar) settings.steno_bit[key] = kStar;
      break;
    case KeyMapPreset::kNumbersAsBar:
      for (const int key : kDigitKeys) settings.steno_bit[key] = kNumberBarBit;
      settings.extended_number_bar = true;
      break;
  }
}

std::string CleanNameTemplate(std::string text) {
  constexpr std::string_view kForbidden = "<>:\"/\\|";
  std::erase_if(text, [&](char c) { return kForbidden.find(c) != kForbidden.npos; });
  return text;
}

bool AskForPortNumber(std::string& port) {
  for (std::string typed = port; AskForText(str::kPortNumber, typed);) {
    typed = TrimBlanks(typed);
    if (typed.empty() || IsPortNumber(typed)) {
      port = typed;
      return true;
    }
    ShowAlert(str::kNoPortNumber, Buttons::kOk, typed);
  }
  return false;
}

}  // namespace quorvex
