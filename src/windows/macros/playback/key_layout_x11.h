#pragma once

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "windows/macros/playback/key_receipt_x11.h"

struct _XkbDesc;

namespace quorvex {

/// Where the user's keyboard has each character. Those that it lacks get places on spare keys,
/// which have a code, but stand on no keyboard. A program looks up what a key types only when it
/// gets to it, so a letter keeps its place until whoever it was typed to has read it.
class KeyLayout {
 public:
  using Symbol = unsigned long;
  struct Place {
    unsigned char key = 0;
    unsigned modifiers = 0;  ///< ShiftMask, and Mod5Mask for AltGr
  };

  explicit KeyLayout(_XDisplay* display);
  /// Leaves the keyboard as it was.
  ~KeyLayout();
  KeyLayout(const KeyLayout&) = delete;
  KeyLayout& operator=(const KeyLayout&) = delete;

  /// To be called before each typing, since the user may have changed his layout.
  void Read(int group);
  std::optional<Place> Find(Symbol symbol) const;
  /// All keys of this kind that are held down.
  std::vector<unsigned char> GetHeldModifiers() const;

  /// Sees to it that the symbol, which is about to be typed, has a place if there can be one. False
  /// if all spare keys have letters that may not have been read yet.
  bool Provide(Symbol symbol);
  /// Gives the screen all places that have been provided; to be called before typing.
  void Apply();
  /// To be called when what could be provided has been typed, before the rest is tried again.
  void AskForSpareKeys();

 private:
  using Clock = KeyReceipt::Clock;
  static constexpr int kMostLevels = 4;
  struct SpareKey {
    std::array<Symbol, kMostLevels> letters{};
    Clock::time_point used;
    KeyReceipt::WindowId witness = 0;  ///< who can tell that it has been read
    bool has_changed = false;

    bool is_lent() const { return letters != decltype(letters){}; }
  };
  using SpareKeys = std::map<unsigned char, SpareKey>;
  struct FreeMap {
    void operator()(_XkbDesc* map) const;
  };

  void ReadSpareKey(unsigned char code);
  void FindLevels();
  bool LendFreePlace(Symbol symbol);
  void Write(unsigned char code, const SpareKey& key);
  bool IsRead(const SpareKey& key);
  void AskAbout(SpareKey& key);
  SpareKeys::iterator OldestLent();
  void GiveBack();
  void LoadRecord();
  void SaveRecord();

  _XDisplay* const display_;
  const unsigned long record_;
  KeyReceipt receipt_;
  std::unique_ptr<_XkbDesc, FreeMap> map_;
  std::map<Symbol, Place> places_;
  SpareKeys spare_;
  int type_ = 0;    ///< of spare keys
  int levels_ = 0;  ///< letters that fit on one
  std::optional<KeyReceipt::WindowId> witness_;
};

}  // namespace quorvex
