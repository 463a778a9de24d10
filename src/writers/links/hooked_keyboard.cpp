#include "writers/links/hooked_keyboard.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <span>
#include <thread>
#include <utility>

#include <poll.h>

#include "core/log.h"
#include "core/post.h"
#include "core/text/chars.h"

// Last, since it defines common words as macros.
#include <X11/XKBlib.h>
#include <X11/extensions/XInput2.h>
#include <X11/keysym.h>

namespace quorvex {
namespace {

constexpr int kKeyCodeOffset = 8;  ///< what the server adds to the kernel's codes of keys

/// Logs an error of the server. Xlib itself would end the program, as when a keyboard is unplugged
/// between two calls.
int LogServerError(Display*, XErrorEvent* error) {
  WriteLog("X server: error " + std::to_string(error->error_code));
  return 0;
}

std::function<void(const PlayedKey&)>& CommandKeyHandler() {
  static std::function<void(const PlayedKey&)> handler;
  return handler;
}

/// The number of a key in the tables of keys; 0 for keys that have no place there.
std::uint16_t VirtualKey(KeySym symbol) {
  constexpr std::pair<KeySym, std::uint16_t> kOthers[] = {
      {XK_BackSpace, 0x08}, {XK_Tab, 0x09},    {XK_Return, 0x0D}, {XK_Escape, 0x1B},
      {XK_space, 0x20},     {XK_Prior, 0x21},  {XK_Next, 0x22},   {XK_End, 0x23},
      {XK_Home, 0x24},      {XK_Left, 0x25},   {XK_Up, 0x26},     {XK_Right, 0x27},
      {XK_Down, 0x28},      {XK_Insert, 0x2D}, {XK_Delete, 0x2E}};
  if (symbol >= XK_a && symbol <= XK_z) return static_cast<std::uint16_t>('A' + symbol - XK_a);
  if (symbol >= XK_0 && symbol <= XK_9) return static_cast<std::uint16_t>(symbol);
  if (symbol >= XK_F1 && symbol <= XK_F24) {
    return static_cast<std::uint16_t>(0x70 + symbol - XK_F1);
  }
  const auto* const other =
      std::ranges::find(kOthers, symbol, &std::pair<KeySym, std::uint16_t>::first);
  return other == std::end(kOthers) ? 0 : other->second;
}

/// Whether a dialog takes the key, which is part of no stroke.
bool AnswersDialogs(KeySym symbol) {
  return symbol == XK_Return || symbol == XK_Escape || (symbol >= XK_Left && symbol <= XK_Down);
}

}  // namespace

void SetCommandKeyHandler(std::function<void(const PlayedKey&)> handler) {
  CommandKeyHandler() = std::move(handler);
}

/// A connection of its own, whose end also ends the grab.
class HookedKeyboard::Server {
 public:
  struct Keyboard {
    int id;
    std::string name;
  };

  Server() {
    XSetErrorHandler(LogServerError);
    int event = 0, error = 0, major = 2, minor = 0;
    has_input_ = display_ &&
                 XQueryExtension(display_, "XInputExtension", &extension_, &event, &error) &&
                 XIQueryVersion(display_, &major, &minor) == Success;
  }
  ~Server() {
    if (display_) XCloseDisplay(display_);
  }
  Server(const Server&) = delete;
  Server& operator=(const Server&) = delete;

  bool has_input() const { return has_input_; }
  int descriptor() const { return ConnectionNumber(display_); }

  /// The keyboards of the system. A grabbed one is listed as floating: it types into no window.
  std::vector<Keyboard> Keyboards() const {
    std::vector<Keyboard> keyboards;
    int count = 0;
    XIDeviceInfo* const devices =
        has_input_ ? XIQueryDevice(display_, XIAllDevices, &count) : nullptr;
    if (!devices) return keyboards;
    for (const XIDeviceInfo& device : std::span(devices, count)) {
      const bool has_keys =
          std::ranges::any_of(std::span(device.classes, device.num_classes),
                              [](const XIAnyClassInfo* kind) { return kind->type == XIKeyClass; });
      const bool is_real = device.use == XISlaveKeyboard || device.use == XIFloatingSlave;
      if (has_keys && is_real && device.enabled)
        keyboards.push_back({device.deviceid, device.name});
    }
    XIFreeDeviceInfo(devices);
    return keyboards;
  }

  /// Whoever starts realtime by a key still holds it. From a keyboard that is grabbed then, no
  /// window learns that it was released, and Ctrl would stay pressed for all of them.
  void AwaitRelease() const {
    constexpr int kLongestSteps = 100;
    std::array<char, 32> keys{};
    const auto are_up = [&] {
      XQueryKeymap(display_, keys.data());
      return std::ranges::count(keys, 0) == std::ssize(keys);
    };
    for (int i = 0; i < kLongestSteps && !are_up(); ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
  }

  bool Grab(int id) {
    const Window root = DefaultRootWindow(display_);
    unsigned char changes[XIMaskLen(XI_LASTEVENT)] = {};
    XISetMask(changes, XI_HierarchyChanged);
    XIEventMask unplugging{XIAllDevices, sizeof changes, changes};
    XISelectEvents(display_, root, &unplugging, 1);

    unsigned char keys[XIMaskLen(XI_LASTEVENT)] = {};
    XISetMask(keys, XI_KeyPress);
    XISetMask(keys, XI_KeyRelease);
    XIEventMask typing{id, sizeof keys, keys};
    grabbed_.push_back(id);
    return XIGrabDevice(display_, id, root, CurrentTime, None, XIGrabModeAsync, XIGrabModeAsync,
                        False, &typing) == GrabSuccess;
  }

  /// Adds the presses and releases that have come. False when the keyboard has gone.
  bool ReadEvents(std::string& keys) {
    bool is_there = true;
    while (XPending(display_) > 0) {
      XEvent event;
      XNextEvent(display_, &event);
      XGenericEventCookie& cookie = event.xcookie;
      if (cookie.type != GenericEvent || cookie.extension != extension_) continue;
      if (!XGetEventData(display_, &cookie)) continue;
      if (cookie.evtype == XI_HierarchyChanged) {
        is_there &= !TellsOfUnplugging(*static_cast<XIHierarchyEvent*>(cookie.data));
      } else if (cookie.evtype == XI_KeyPress || cookie.evtype == XI_KeyRelease) {
        const auto& key = *static_cast<XIDeviceEvent*>(cookie.data);
        const bool is_press = cookie.evtype == XI_KeyPress;
        if (!is_press || !TakeCommand(key)) {
          keys += static_cast<char>(key.detail - kKeyCodeOffset);
          keys += static_cast<char>(is_press);
        }
      }
      XFreeEventData(display_, &cookie);
    }
    return is_there;
  }

 private:
  bool TakeCommand(const XIDeviceEvent& event) const {
    const int held = event.mods.effective;
    const auto code = static_cast<KeyCode>(event.detail);
    const KeySym symbol = XkbKeycodeToKeysym(display_, code, 0, 0);
    if (!(held & (ControlMask | Mod1Mask | Mod4Mask)) && !AnswersDialogs(symbol)) return false;
    const std::uint16_t key = VirtualKey(symbol);
    if (key == 0 || (held & Mod4Mask)) return true;
    int modifiers = 0;
    if (held & ControlMask) modifiers |= Accelerator::kCtrl;
    if (held & Mod1Mask) modifiers |= Accelerator::kAlt;
    if (held & ShiftMask) modifiers |= Accelerator::kShift;
    Post::Get().Send(
        [command = PlayedKey{.code = key, .modifiers = static_cast<std::uint8_t>(modifiers)}] {
          if (const auto& handler = CommandKeyHandler()) handler(command);
        });
    return true;
  }

  bool TellsOfUnplugging(const XIHierarchyEvent& event) const {
    return std::ranges::any_of(std::span(event.info, event.num_info), [&](const auto& device) {
      return (device.flags & (XISlaveRemoved | XIDeviceDisabled)) &&
             std::ranges::count(grabbed_, device.deviceid) > 0;
    });
  }

  Display* const display_ = XOpenDisplay(nullptr);
  int extension_ = 0;
  bool has_input_ = false;
  std::vector<int> grabbed_;
};

std::vector<std::string> ListKeyboards() {
  std::vector<std::string> names;
  for (const auto& keyboard : HookedKeyboard::Server().Keyboards()) {
    if (std::ranges::count(names, keyboard.name) == 0) names.push_back(keyboard.name);
  }
  return names;
}

std::vector<std::string> WithoutButtons(std::vector<std::string> keyboards) {
  std::erase_if(keyboards, [](const std::string& name) {
    return std::ranges::any_of(
        std::array{"XTEST", "Button", "Video Bus", "Control", "Hotkeys", "hotkeys", "Camera"},
        [&](const char* part) { return name.find(part) != name.npos; });
  });
  return keyboards;
}

HookedKeyboard::HookedKeyboard(std::string name) : name_(std::move(name)) {}
HookedKeyboard::~HookedKeyboard() = default;

/// Keyboards that tell many keys at once appear as several devices of one name.
bool HookedKeyboard::OpenPort() {
  Close();
  auto server = std::make_unique<Server>();
  why_not_ = !server->has_input() ? "keyboards can only be hooked on an X server"
             : name_.empty()      ? "no keyboard is chosen for it"
                                  : "the keyboard \"" + name_ + "\" is missing";
  bool is_hooked = false;
  if (server->has_input()) server->AwaitRelease();
  for (const auto& [id, name] : server->Keyboards()) {
    if (name_.empty() ? ToUpperCase(name).find("TREAL") == name.npos : name != name_) continue;
    is_hooked = server->Grab(id);
    if (is_hooked) continue;
    why_not_ = "the keyboard \"" + name + "\" is used by another program";
    break;
  }
  std::lock_guard lock(mutex_);
  if (is_hooked) server_ = std::move(server);
  return is_hooked;
}

void HookedKeyboard::Close() {
  std::lock_guard lock(mutex_);
  server_ = nullptr;
}

int HookedKeyboard::descriptor() const {
  std::lock_guard lock(mutex_);
  return server_ ? server_->descriptor() : -1;
}

bool HookedKeyboard::TakeEvents() {
  std::lock_guard lock(mutex_);
  if (server_ && !server_->ReadEvents(events_)) server_ = nullptr;
  return !events_.empty();
}

bool HookedKeyboard::WaitForInput(int milliseconds) {
  if (TakeEvents()) return true;
  pollfd server{descriptor(), POLLIN, 0};
  poll(&server, 1, milliseconds);
  return TakeEvents();
}

std::string HookedKeyboard::ReadAvailable() {
  TakeEvents();
  return std::exchange(events_, {});
}

}  // namespace quorvex
