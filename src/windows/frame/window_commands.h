#pragma once

#include <functional>
#include <utility>

#include "windows/frame/main_frame.h"

namespace quorvex {

/// Adds commands to every window of a kind of document, from any folder. They get the active
/// window, which stays open while they run, dialogs and all. Without such a window they are grey.
///
///   WindowCommands<CEngChildFrame> transcripts(frame, DocumentKind::kTranscript);
///   transcripts.On(cmd::kPlay, [](CEngChildFrame& window) { Play(window.active_view()); })
///       .WhyNot([](CEngChildFrame& window) { return WhyNoAudio(*window.transcript()); });
///
/// `Window` is the class of that kind's windows; a folder below it, or one that needs only the
/// document, takes ChildFrame.
template <class Window = ChildFrame>
class WindowCommands {
 public:
  WindowCommands(CMainFrame& frame, DocumentKind kind)
      : windows_(frame.windows()), table_(frame.commands(kind)) {}

  /// See Command.
  class Added {
   public:
    Added(DocumentWindows& windows, Command& command) : windows_(windows), command_(command) {}

    Added& WhyNot(std::function<QString(Window&)> reason) {
      command_.WhyNot(ForActive(windows_, std::move(reason)));
      return *this;
    }
    Added& CheckedIf(std::function<bool(Window&)> on) {
      command_.CheckedIf(ForActive(windows_, std::move(on)));
      return *this;
    }
    Added& Called(QString text) {
      command_.Called(std::move(text));
      return *this;
    }
    Added& ClosesWindows() {
      command_.ClosesWindows();
      return *this;
    }

   private:
    DocumentWindows& windows_;
    Command& command_;
  };

  Added On(int id, std::function<void(Window&)> run) {
    return {windows_, table_.On(id, ForActive(windows_, std::move(run)))};
  }
  void OnRange(int first, int last, std::function<void(Window&, int id)> run) {
    table_.OnRange(first, last, ForActive(windows_, std::move(run)));
  }

 private:
  template <class Function>
  static auto ForActive(DocumentWindows& windows, Function function) {
    return [&windows, function = std::move(function)](auto... more) {
      return function(dynamic_cast<Window&>(*windows.active()), more...);
    };
  }

  DocumentWindows& windows_;
  CommandTable& table_;
};

}  // namespace quorvex
