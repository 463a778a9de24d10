#include <QGuiApplication>
#include <algorithm>
#include <chrono>
#include <map>
#include <optional>

#include "windows/frame/virtual_keys.h"
#include "windows/macros/playback/key_sink.h"

// The X11 headers come last, since they define macros with names that Qt uses.
#include <X11/XKBlib.h>
#include <X11/Xutil.h>
#include <X11/extensions/XTest.h>
#include <X11/keysym.h>

namespace quorvex {
namespace {

using Steady = std::chrono::steady_clock;

constexpr KeySym kUnicodeSymbols = 0x01000000;
constexpr KeySym kLatin1End = 0x100;

KeySym SymbolOfCharacter(char16_t character) {
  return character < kLatin1End ? character : kUnicodeSymbols + character;
}

KeySym SymbolOfKey(std::uint16_t key) {
  static const std::map<int, KeySym> kSymbols = {
      {0x08, XK_BackSpace},   {0x09, XK_Tab},       {0x0C, XK_Clear},       {0x0D, XK_Return},
      {0x13, XK_Pause},       {0x14, XK_Caps_Lock}, {0x1B, XK_Escape},      {0x21, XK_Prior},
      {0x22, XK_Next},        {0x23, XK_End},       {0x24, XK_Home},        {0x25, XK_Left},
      {0x26, XK_Up},          {0x27, XK_Right},     {0x28, XK_Down},        {0x2C, XK_Print},
      {0x2D, XK_Insert},      {0x2E, XK_Delete},    {0x2F, XK_Help},        {0x5B, XK_Super_L},
      {0x5C, XK_Super_R},     {0x5D, XK_Menu},      {0x6A, XK_KP_Multiply}, {0x6B, XK_KP_Add},
      {0x6D, XK_KP_Subtract}, {0x6F, XK_KP_Divide}, {0x90, XK_Num_Lock},    {0x91, XK_Scroll_Lock},
  };
  if (const auto found = kSymbols.find(key); found != kSymbols.end()) return found->second;
  const Accelerator plain{.key = key};
  const int code = ToQtKey(plain).key();
  if (code >= Qt::Key_F1 && code <= Qt::Key_F24) {
    return XK_F1 + static_cast<KeySym>(code - Qt::Key_F1);
  }
  return CharacterOfKey(plain);
}

struct Chord {
  KeySym symbol = NoSymbol;
  int modifiers = 0;
};

Chord ChordOf(const PlayedKey& key) {
  if (key.kind == PlayedKey::Kind::kCharacter) return {SymbolOfCharacter(key.code)};
  // If the key types a character on a US keyboard, that character is what is meant, whichever key
  // has it in the present layout.
  const char16_t character = CharacterOfKey({key.modifiers, key.code});
  return character != 0 ? Chord{character} : Chord{SymbolOfKey(key.code), key.modifiers};
}

/// Types with the XTEST extension. A character that the keyboard layout lacks is assigned to an
/// unused key. It stays there for a while, since the receiver looks up the key only when it handles
/// the event, which may be much later.
class XKeySink final : public KeySink {
 public:
  explicit XKeySink(Display* display) : display_(display) {}
  ~XKeySink() override {
    for (const auto& [code, used] : borrowed_) Assign(code, NoSymbol, NoSymbol);
    XFlush(display_);
  }

  std::size_t Type(std::span<const PlayedKey> keys) override {
    XkbStateRec state{};
    XkbGetState(display_, XkbUseCoreKbd, &state);
    ReadLayout(state.group);
    ReleaseModifiers();
    XkbLockModifiers(display_, XkbUseCoreKbd, LockMask, 0);
    const auto rest = std::ranges::find_if_not(keys, [this](auto& key) { return Press(key); });
    XkbLockModifiers(display_, XkbUseCoreKbd, LockMask, state.locked_mods & LockMask);
    XFlush(display_);
    return static_cast<std::size_t>(rest - keys.begin());
  }

  std::uintptr_t GetFocus() override {
    Window window = 0;
    int revert = 0;
    XGetInputFocus(display_, &window, &revert);
    return window;
  }
  void SetFocus(std::uintptr_t window) override {
    XSetInputFocus(display_, window, RevertToParent, CurrentTime);
  }

 private:
  struct Place {
    KeyCode code;
    bool shifted;
  };

  /// Read before each typing, since the user may have changed the layout.
  void ReadLayout(int group) {
    places_.clear();
    unused_.clear();
    XkbDescPtr map = XkbGetMap(display_, XkbKeyTypesMask | XkbKeySymsMask, XkbUseCoreKbd);
    if (map == nullptr) return;
    for (int key = map->min_key_code + 1; key <= map->max_key_code; ++key) {
      const auto code = static_cast<KeyCode>(key);
      const int groups = XkbKeyNumGroups(map, code);
      if (groups == 0) {
        unused_.push_back(code);
        continue;
      }
      const int levels = std::min<int>(XkbKeyGroupWidth(map, code, group % groups), 2);
      for (int level = 0; level < levels; ++level) {
        places_.try_emplace(XkbKeySymEntry(map, code, level, group % groups), code, level == 1);
      }
      // Real keyboards hardly have letters on such keys. So the letter was assigned by an earlier
      // run of this program that was killed, and the key can be used again.
      constexpr int kEndOfTypingKeys = 135;
      const KeySym first = XkbKeySymEntry(map, code, 0, 0);
      const bool is_letter = (first >= XK_nobreakspace && first < kLatin1End) ||
                             (first >= kUnicodeSymbols && first < 2 * kUnicodeSymbols);
      if (key > kEndOfTypingKeys && is_letter) borrowed_.try_emplace(code);
    }
    XkbFreeKeyboard(map, 0, True);
  }

  void ReleaseModifiers() {
    std::array<char, 32> down{};
    XQueryKeymap(display_, down.data());
    for (const KeySym symbol : std::initializer_list<KeySym>{XK_Shift_L, XK_Shift_R, XK_Control_L,
                                                             XK_Control_R, XK_Alt_L, XK_Alt_R}) {
      const auto place = places_.find(symbol);
      if (place == places_.end()) continue;
      const KeyCode code = place->second.code;
      if (down[code / 8] & (1 << code % 8)) XTestFakeKeyEvent(display_, code, False, 0);
    }
  }

  void Assign(KeyCode code, KeySym plain, KeySym shifted) {
    KeySym symbols[] = {plain, shifted};
    XChangeKeyboardMapping(display_, code, std::ssize(symbols), symbols, 1);
  }

  /// Assigns a character to an unused key. False if all such keys were used so recently that the
  /// receiver may not have looked them up yet.
  bool Borrow(KeySym symbol) {
    constexpr std::chrono::milliseconds kDelivered{500};
    if (unused_.empty()) {
      if (borrowed_.empty()) return true;  // there is no key to assign it to, so it is skipped
      const auto oldest = std::ranges::min_element(borrowed_, {}, [](auto& k) { return k.second; });
      if (Steady::now() - oldest->second < kDelivered) return false;
      std::erase_if(places_, [&](const auto& place) { return place.second.code == oldest->first; });
      unused_.push_back(oldest->first);
    }
    const KeyCode code = unused_.back();
    unused_.pop_back();
    KeySym lower = symbol;
    KeySym upper = symbol;
    XConvertCase(symbol, &lower, &upper);
    if (lower != symbol && upper != symbol) lower = upper = symbol;
    Assign(code, lower, upper);
    places_.try_emplace(lower, code, false);
    places_.try_emplace(upper, code, true);
    borrowed_.try_emplace(code);
    return true;
  }

  /// Types one key or character. False if it has to be tried again later.
  bool Press(const PlayedKey& key) {
    const Chord chord = ChordOf(key);
    if (chord.symbol == NoSymbol) return true;
    if (!places_.contains(chord.symbol) && !Borrow(chord.symbol)) return false;
    const auto found = places_.find(chord.symbol);
    if (found == places_.end()) return true;
    const Place place = found->second;
    if (borrowed_.contains(place.code)) borrowed_[place.code] = Steady::now();

    std::vector<KeyCode> codes;
    const auto hold_if = [&](bool wanted, KeySym modifier) {
      if (wanted && places_.contains(modifier)) codes.push_back(places_.at(modifier).code);
    };
    hold_if(chord.modifiers & Accelerator::kCtrl, XK_Control_L);
    hold_if(place.shifted || (chord.modifiers & Accelerator::kShift), XK_Shift_L);
    hold_if(chord.modifiers & Accelerator::kAlt, XK_Alt_L);
    codes.push_back(place.code);
    for (const KeyCode code : codes) XTestFakeKeyEvent(display_, code, True, 0);
    std::ranges::reverse(codes);
    for (const KeyCode code : codes) XTestFakeKeyEvent(display_, code, False, 0);
    return true;
  }

  Display* const display_;
  std::map<KeySym, Place> places_;
  std::vector<KeyCode> unused_;
  /// Keys with an assigned character, and when each was pressed last.
  std::map<KeyCode, Steady::time_point> borrowed_;
};

}  // namespace

std::unique_ptr<KeySink> OpenKeySink() {
  const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
  Display* display = x11 ? x11->display() : nullptr;
  int unused = 0;
  if (!display || !XTestQueryExtension(display, &unused, &unused, &unused, &unused)) return nullptr;
  return std::make_unique<XKeySink>(display);
}

}  // namespace quorvex
