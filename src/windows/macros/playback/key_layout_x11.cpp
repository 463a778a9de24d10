#include "windows/macros/playback/key_layout_x11.h"

#include <QString>
#include <algorithm>
#include <span>
#include <thread>
#include <utility>
#include <vector>

// The X11 headers come last, since they define macros with names that Qt uses.
#include <X11/XKBlib.h>
#include <X11/Xatom.h>
#include <X11/Xutil.h>
#include <X11/keysym.h>

namespace quorvex {
namespace {

using namespace std::chrono_literals;

/// How long a letter stays for a program that answers no pings, and for one that has stopped to.
constexpr auto kSilent = 2s;
constexpr auto kHanging = 10s;
constexpr auto kLongestGoodbye = 3s;

/// By the level of a key with four letters.
constexpr std::array<unsigned, 4> kModifiers = {0, ShiftMask, Mod5Mask, ShiftMask | Mod5Mask};

int LevelOf(const XkbKeyTypeRec& type, unsigned modifiers) {
  const std::span entries(type.map, type.map_count);
  const auto entry = std::ranges::find_if(entries, [&](const XkbKTMapEntryRec& each) {
    return each.active && each.mods.mask == (modifiers & type.mods.mask);
  });
  return entry == entries.end() ? 0 : entry->level;
}

/// Many letters have two symbols, of which older layouts use the one of their alphabet.
KeySym CommonSymbol(Display* display, KeySym symbol) {
  constexpr KeySym kAlphabets = 0x100;
  constexpr KeySym kAlphabetsEnd = 0xFD00;
  constexpr KeySym kUnicode = 0x01000000;
  if (symbol < kAlphabets || symbol >= kAlphabetsEnd) return symbol;
  std::array<char, 16> text{};
  int missing = 0;
  const int length = XkbTranslateKeySym(display, &symbol, 0, text.data(), text.size(), &missing);
  const QString letter = QString::fromLocal8Bit(text.data(), std::max(length, 0));
  return letter.size() == 1 ? kUnicode + letter[0].unicode() : symbol;
}

}  // namespace

void KeyLayout::FreeMap::operator()(_XkbDesc* map) const { XkbFreeKeyboard(map, 0, True); }

KeyLayout::KeyLayout(_XDisplay* display)
    : display_(display),
      record_(XInternAtom(display, "_QUORVEX_LENT_KEYS", False)),
      receipt_(display) {
  LoadRecord();
}

KeyLayout::~KeyLayout() { GiveBack(); }

void KeyLayout::Read(int group) {
  witness_.reset();
  places_.clear();
  constexpr unsigned kParts = XkbKeyTypesMask | XkbKeySymsMask | XkbModifierMapMask;
  map_.reset(XkbGetMap(display_, kParts, XkbUseCoreKbd));
  if (!map_) return;
  for (int key = map_->min_key_code + 1; key <= map_->max_key_code; ++key) {
    ReadSpareKey(static_cast<KeyCode>(key));
  }
  for (const unsigned modifiers : kModifiers) {
    for (int key = map_->min_key_code + 1; key <= map_->max_key_code; ++key) {
      const auto code = static_cast<KeyCode>(key);
      const int groups = XkbKeyNumGroups(map_.get(), code);
      if (groups == 0) continue;
      const int level = LevelOf(*XkbKeyKeyType(map_.get(), code, group % groups), modifiers);
      const KeySym symbol = XkbKeySymEntry(map_.get(), code, level, group % groups);
      if (symbol != NoSymbol) {
        places_.try_emplace(CommonSymbol(display_, symbol), code, modifiers);
      }
    }
  }
  FindLevels();
}

/// A key that has no symbols, or those that we have put there. Another layout may need the key.
void KeyLayout::ReadSpareKey(unsigned char code) {
  if (XkbKeyNumGroups(map_.get(), code) == 0) {
    spare_[code].letters = {};
    return;
  }
  const auto found = spare_.find(code);
  if (found == spare_.end()) return;
  const int width = XkbKeyGroupWidth(map_.get(), code, 0);
  for (int level = 0; level < kMostLevels; ++level) {
    const KeySym symbol =
        level < width ? XkbKeySymEntry(map_.get(), code, level, 0) : KeySym{NoSymbol};
    if (symbol != found->second.letters[level]) return void(spare_.erase(found));
  }
}

void KeyLayout::FindLevels() {
  type_ = XkbTwoLevelIndex;
  const std::span types(map_->map->types, map_->map->num_types);
  const auto four = std::ranges::find_if(types, [](const XkbKeyTypeRec& type) {
    return type.num_levels == kMostLevels && type.mods.mask == kModifiers.back() &&
           LevelOf(type, ShiftMask) == 1 && LevelOf(type, Mod5Mask) == 2;
  });
  if (four != types.end() && places_.contains(XK_ISO_Level3_Shift)) {
    type_ = static_cast<int>(four - types.begin());
  }
  levels_ = types[type_].num_levels;
}

std::optional<KeyLayout::Place> KeyLayout::Find(Symbol symbol) const {
  const auto place = places_.find(symbol);
  return place == places_.end() ? std::nullopt : std::optional(place->second);
}

std::vector<unsigned char> KeyLayout::GetHeldModifiers() const {
  std::vector<unsigned char> held;
  std::array<char, 32> down{};
  XQueryKeymap(display_, down.data());
  for (int key = map_ ? map_->min_key_code : 256; key < 256; ++key) {
    if ((down[key / 8] & (1 << key % 8)) && map_->map->modmap[key] != 0) {
      held.push_back(static_cast<unsigned char>(key));
    }
  }
  return held;
}

bool KeyLayout::Provide(Symbol symbol) {
  if (!map_) return true;
  if (!places_.contains(symbol) && !LendFreePlace(symbol)) {
    const auto oldest = OldestLent();
    if (oldest == spare_.end()) return true;  // there are no spare keys, so it is skipped
    if (!IsRead(oldest->second)) return false;
    std::erase_if(places_, [&](const auto& place) { return place.second.key == oldest->first; });
    oldest->second.letters = {};
    LendFreePlace(symbol);
  }
  if (const auto key = spare_.find(places_.at(symbol).key); key != spare_.end()) {
    if (!witness_) {
      Window focus = 0;
      int revert = 0;
      XGetInputFocus(display_, &focus, &revert);
      witness_ = receipt_.GetWitness(focus);
    }
    key->second.used = Clock::now();
    key->second.witness = *witness_;
  }
  return true;
}

/// Looks for places that need few modifiers first.
bool KeyLayout::LendFreePlace(Symbol symbol) {
  for (int level = 0; level < levels_; ++level) {
    for (auto& [code, key] : spare_) {
      if (key.letters[level] != NoSymbol) continue;
      key.letters[level] = symbol;
      key.has_changed = true;
      places_.insert_or_assign(symbol, Place{code, kModifiers[level]});
      return true;
    }
  }
  return false;
}

void KeyLayout::Apply() {
  const auto has_changed = [](const auto& key) { return key.second.has_changed; };
  if (std::ranges::none_of(spare_, has_changed)) return;
  SaveRecord();
  for (auto& [code, key] : spare_) {
    if (std::exchange(key.has_changed, false)) Write(code, key);
  }
}

void KeyLayout::Write(unsigned char code, const SpareKey& key) {
  XkbMapChangesRec changes{};
  XkbChangeTypesOfKey(map_.get(), code, 1, XkbGroup1Mask, &type_, &changes);
  for (int level = 0; level < levels_; ++level) {
    XkbKeySymEntry(map_.get(), code, level, 0) = key.letters[level];
  }
  changes.changed = XkbKeySymsMask;
  changes.first_key_sym = code;
  changes.num_key_syms = 1;
  XkbChangeMap(display_, map_.get(), &changes);
}

KeyLayout::SpareKeys::iterator KeyLayout::OldestLent() {
  auto oldest = spare_.end();
  for (auto key = spare_.begin(); key != spare_.end(); ++key) {
    if (!key->second.is_lent()) continue;
    if (oldest == spare_.end() || key->second.used < oldest->second.used) oldest = key;
  }
  return oldest;
}

bool KeyLayout::IsRead(const SpareKey& key) {
  if (Clock::now() - key.used > (key.witness == 0 ? kSilent : kHanging)) return true;
  const KeyReceipt::Question& last = receipt_.Look();
  return last.is_answered && last.witness == key.witness && last.asked >= key.used;
}

void KeyLayout::AskAbout(SpareKey& key) {
  if (key.witness == 0) return;
  if (receipt_.GetWitness(key.witness) == 0) {
    key.used = {};  // its window has been closed
    return;
  }
  const KeyReceipt::Question& last = receipt_.Look();
  if (last.witness != key.witness || last.asked < key.used) receipt_.Ask(key.witness);
}

void KeyLayout::AskForSpareKeys() {
  if (const auto oldest = OldestLent(); oldest != spare_.end()) AskAbout(oldest->second);
}

/// Letters that somebody may still have to read stay. The next start of the program knows them.
void KeyLayout::GiveBack() {
  if (OldestLent() == spare_.end()) return;
  Read(0);
  const auto end = Clock::now() + kLongestGoodbye;
  for (auto& [code, key] : spare_) {
    if (!key.is_lent()) continue;
    AskAbout(key);
    while (!IsRead(key) && Clock::now() < end) std::this_thread::sleep_for(5ms);
    if (!IsRead(key)) continue;
    KeySym none = NoSymbol;
    XChangeKeyboardMapping(display_, code, 1, &none, 1);
    key.letters = {};
  }
  SaveRecord();
  XFlush(display_);
}

/// The screen remembers which letters we have lent a key, should the program be killed.
void KeyLayout::SaveRecord() {
  std::vector<long> record;
  for (const auto& [code, key] : spare_) {
    if (!key.is_lent()) continue;
    record.push_back(code);
    record.insert(record.end(), key.letters.begin(), key.letters.end());
  }
  XChangeProperty(display_, DefaultRootWindow(display_), record_, XA_CARDINAL, 32, PropModeReplace,
                  reinterpret_cast<const unsigned char*>(record.data()),
                  static_cast<int>(record.size()));
}

void KeyLayout::LoadRecord() {
  constexpr long kLongest = 256 * (1 + kMostLevels);
  constexpr unsigned long kSymbolBits = 0xFFFFFFFF;
  Atom type = 0;
  int format = 0;
  unsigned long count = 0;
  unsigned long rest = 0;
  unsigned char* data = nullptr;
  XGetWindowProperty(display_, DefaultRootWindow(display_), record_, 0, kLongest, False,
                     XA_CARDINAL, &type, &format, &count, &rest, &data);
  const std::span record(reinterpret_cast<const unsigned long*>(data), format == 32 ? count : 0);
  for (std::size_t at = 0; at + kMostLevels < record.size(); at += 1 + kMostLevels) {
    SpareKey& key = spare_[static_cast<unsigned char>(record[at])];
    for (int level = 0; level < kMostLevels; ++level) {
      key.letters[level] = record[at + 1 + level] & kSymbolBits;
    }
  }
  if (data) XFree(data);
}

}  // namespace quorvex
