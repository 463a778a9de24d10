#pragma once

#include <functional>

namespace quorvex {

class CMainFrame;

/// What a folder of windows adds to the program: document windows, bars, utility windows, commands,
/// services. The folder has one such object, and nothing else has to know about it:
///
///   // src/editor/ui/editor_part.cpp
///   const MainFramePart part([](CMainFrame& frame) {
///     frame.windows().SetFactory(DocumentKind::kTranscript, [](DocumentLease document) {
///       return new CEngChildFrame(std::move(document));
///     });
///     frame.AddUtilityWindow(cmd::kSeating, [](QWidget* parent) { return new CSeatingDlg(parent);
///     }); frame.commands().On(cmd::kDisplay, [&frame] { EditDisplay(frame); });
///   });
///
/// It runs when the main window is built, before a user is loaded.
class MainFramePart {
 public:
  explicit MainFramePart(std::function<void(CMainFrame&)> add);

  static void AddAll(CMainFrame& frame);
};

}  // namespace quorvex
