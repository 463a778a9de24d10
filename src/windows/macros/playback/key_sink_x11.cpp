#include <QGuiApplication>
#include <algorithm>
#include <map>
#include <optional>
#include <vector>

#include "windows/frame/virtual_keys.h"
#include "windows/macros/playback/key_layout_x11.h"
#include "windows/macros/playback/key_sink.h"

// The X11 headers come last, since they define macros with names that Qt uses.
#include <X11/XKBlib.h>
#include <X11/Xutil.h>
#include <X11/extensions/XTest.h>
#include <X11/keysym.h>

namespace quorvex {
namespace {

struct CloseDisplay {
  void operator()(Display* display) const { XCloseDisplay(display); }
};
using DisplayPtr = std::unique_ptr<Display, CloseDisplay>;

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

/// Types with the XTEST extension, over a connection of its own, on which receivers answer.
class XKeySink final : public KeySink {
 public:
  explicit XKeySink(DisplayPtr display) : display_(std::move(display)), layout_(display_.get()) {}

  std::size_t Type(std::span<const PlayedKey> keys) override {
    XkbStateRec state{};
    XkbGetState(display_.get(), XkbUseCoreKbd, &state);
    layout_.Read(state.group);
    // Each letter gets its place before the first key is pressed, so that the receiver has to look
    // at a new layout only once.
    const auto rest = std::ranges::find_if_not(keys, [this](const PlayedKey& key) {
      const KeySym symbol = ChordOf(key).symbol;
      return symbol == NoSymbol || layout_.Provide(symbol);
    });
    if (rest != keys.begin()) {
      layout_.Apply();
      for (const KeyCode code : layout_.GetHeldModifiers()) Send(code, false);
      XkbLockModifiers(display_.get(), XkbUseCoreKbd, LockMask, 0);
      std::for_each(keys.begin(), rest, [this](const PlayedKey& key) { Press(ChordOf(key)); });
      XkbLockModifiers(display_.get(), XkbUseCoreKbd, LockMask, state.locked_mods & LockMask);
    }
    if (rest != keys.end()) layout_.AskForSpareKeys();
    XFlush(display_.get());
    return static_cast<std::size_t>(rest - keys.begin());
  }

  std::uintptr_t GetFocus() override {
    Window window = 0;
    int revert = 0;
    XGetInputFocus(display_.get(), &window, &revert);
    return window;
  }
  void SetFocus(std::uintptr_t window) override {
    XSetInputFocus(display_.get(), window, RevertToParent, CurrentTime);
  }

 private:
  void Send(KeyCode code, bool down) { XTestFakeKeyEvent(display_.get(), code, down, 0); }

  void Press(const Chord& chord) {
    const auto place = layout_.Find(chord.symbol);
    if (!place) return;
    std::vector<KeyCode> codes;
    const auto hold_if = [&](bool wanted, KeySym modifier) {
      const auto key = wanted ? layout_.Find(modifier) : std::nullopt;
      if (key) codes.push_back(key->key);
    };
    hold_if(chord.modifiers & Accelerator::kCtrl, XK_Control_L);
    hold_if((place->modifiers & ShiftMask) || (chord.modifiers & Accelerator::kShift), XK_Shift_L);
    hold_if(place->modifiers & Mod5Mask, XK_ISO_Level3_Shift);
    hold_if(chord.modifiers & Accelerator::kAlt, XK_Alt_L);
    codes.push_back(place->key);
    for (const KeyCode code : codes) Send(code, true);
    std::ranges::reverse(codes);
    for (const KeyCode code : codes) Send(code, false);
  }

  const DisplayPtr display_;
  KeyLayout layout_;
};

}  // namespace

std::unique_ptr<KeySink> OpenKeySink() {
  const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
  if (!x11 || !x11->display()) return nullptr;
  DisplayPtr display(XOpenDisplay(XDisplayString(x11->display())));
  int unused = 0;
  if (!display || !XTestQueryExtension(display.get(), &unused, &unused, &unused, &unused)) {
    return nullptr;
  }
  return std::make_unique<XKeySink>(std::move(display));
}

}  // namespace quorvex
