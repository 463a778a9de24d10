#include "windows/macros/playback/key_receipt_x11.h"

#include <algorithm>
#include <span>

// It comes last, since it defines macros with names that Qt uses.
#include <X11/Xlib.h>
#include <X11/Xutil.h>

namespace quorvex {

KeyReceipt::KeyReceipt(_XDisplay* display)
    : display_(display),
      root_(DefaultRootWindow(display)),
      protocols_(XInternAtom(display, "WM_PROTOCOLS", 0)),
      ping_(XInternAtom(display, "_NET_WM_PING", 0)),
      events_(ConnectionNumber(display), QSocketNotifier::Read) {
  QObject::connect(&events_, &QSocketNotifier::activated, &events_, [this] { Look(); });
}

KeyReceipt::WindowId KeyReceipt::GetWitness(WindowId window) {
  // The keyboard may belong to a window inside the one that answers.
  while (window > PointerRoot && window != root_) {
    Atom* protocols = nullptr;
    int count = 0;
    if (XGetWMProtocols(display_, window, &protocols, &count)) {
      const bool answers = std::ranges::count(std::span(protocols, count), ping_) > 0;
      XFree(protocols);
      if (answers) return window;
    }
    Window root = 0;
    Window parent = 0;
    Window* children = nullptr;
    unsigned children_count = 0;
    if (!XQueryTree(display_, window, &root, &parent, &children, &children_count)) break;
    if (children) XFree(children);
    window = parent;
  }
  return 0;
}

void KeyReceipt::Ask(WindowId witness) {
  question_ = {.witness = witness, .asked = Clock::now()};
  Listen(true);
  XEvent event{};
  event.xclient.type = ClientMessage;
  event.xclient.window = witness;
  event.xclient.message_type = protocols_;
  event.xclient.format = 32;
  event.xclient.data.l[0] = static_cast<long>(ping_);
  event.xclient.data.l[1] = ++number_;
  event.xclient.data.l[2] = static_cast<long>(witness);
  XSendEvent(display_, witness, 0, NoEventMask, &event);
  XFlush(display_);
}

const KeyReceipt::Question& KeyReceipt::Look() {
  while (XPending(display_) > 0) {
    XEvent event{};
    XNextEvent(display_, &event);
    if (event.type != ClientMessage || event.xclient.message_type != protocols_) continue;
    const auto& data = event.xclient.data.l;
    if (data[0] != static_cast<long>(ping_) || data[1] != number_) continue;
    question_.is_answered = true;
    Listen(false);
  }
  return question_;
}

/// Answers are sent to the root window, for the window manager. Toolkits differ in the kind.
void KeyReceipt::Listen(bool on) {
  constexpr long kKinds = StructureNotifyMask | SubstructureNotifyMask;
  XSelectInput(display_, root_, on ? kKinds : NoEventMask);
  XFlush(display_);
}

}  // namespace quorvex
