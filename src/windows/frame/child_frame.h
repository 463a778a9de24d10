#pragma once

#include <QMdiSubWindow>
#include <array>
#include <filesystem>
#include <string_view>
#include <variant>
#include <vector>

#include "document/document_registry.h"
#include "windows/frame/command_table.h"
#include "windows/frame/status_panes.h"
#include "windows/frame/window_bar.h"

namespace quorvex {

class BarLayout;

using TranscriptLease = OpenDocuments<CEngDoc>::Lease;
using DictionaryLease = DixRegistry::Lease;
using NotesLease = OpenDocuments<CNoteDoc>::Lease;
using DocumentLease = std::variant<NotesLease, TranscriptLease, DictionaryLease>;

enum class DocumentKind { kNotes = 0, kTranscript = 1, kDictionary = 2 };  // as in DocumentLease
inline constexpr std::size_t kDocumentKinds = std::variant_size_v<DocumentLease>;

/// The base of every document's window inside the main window. It holds the document open; any
/// number of windows may show the same one. A window of a kind of document derives from this class,
/// puts its view in (`setWidget`) and says what the view can do:
///
///   std::vector<CommandTable*> CEngChildFrame::GetCommandRoute() {
///     return {&ActiveView().commands(), &commands()};
///   }
///
/// Keys that are in the user's key tables never arrive here: they come as commands.
class ChildFrame : public QMdiSubWindow {
  Q_OBJECT

 public:
  explicit ChildFrame(DocumentLease document);
  ~ChildFrame() override;

  DocumentKind kind() const { return static_cast<DocumentKind>(document_.index()); }
  /// The document, if it is of this kind and the window isn't about to vanish.
  CEngDoc* transcript() const;
  CDixDoc* dictionary() const;
  CNoteDoc* notes() const;
  bool HasDocument() const { return transcript() || dictionary() || notes(); }
  const DocumentLease& document() const { return document_; }
  std::filesystem::path path() const;

  /// Commands that concern the window itself, such as showing its bars.
  CommandTable& commands() { return commands_; }
  /// Who gets a command, one after the other, before the commands that other folders have added
  /// (WindowCommands) and the main window.
  virtual std::vector<CommandTable*> GetCommandRoute() { return {&commands_}; }

  /// What a pane of the status bar shows while this window is the active one.
  void SetStatusPane(StatusPane pane, const QString& text);
  const QString& status_pane(StatusPane pane) const {
    return status_[static_cast<std::size_t>(pane)];
  }

  /// Bars come from DocumentWindows::AddBar, and are found again with `findChild`.
  void AddBar(const WindowBar& bar);
  void ShowBarsAsSet(bool full_screen);

  /// Where the line of the caret stands on the screen; empty without one.
  QRect GetCaretLine() const;

  /// The screen's part beside the page's text, over which windows may open by themselves.
  virtual QRect GetFreeArea() const { return {}; }

  // What the main window asks of transcript windows.

  /// Keeps the end of the transcript in sight from now on: it is being translated.
  virtual void FollowTranslation() {}
  /// Splits the view. The lower part shows the live text; the percentage is its share of the
  /// height.
  virtual void SplitForRealtime(int /*percent*/) {}
  /// Makes this a window of translations, which have a place of their own in the settings.
  virtual void KeepPlaceOfTranslations() {}

  /// Whether letters are text for now, though the user has letterkeys.
  virtual bool IsTypingText() const { return false; }

  /// Shows or hides the scroll bars: in full screen the view gives all its room to the text.
  virtual void ShowScrollBars(bool /*shown*/) {}

  // What it asks of dictionary windows.

  /// Shows the entry; one that is sorted by text shows the entries around the text.
  virtual void SelectEntry(const DixEntry& /*entry*/, std::string_view /*text*/) {}

  /// Closes the window as the user does. False when it stays: its document didn't want to close, or
  /// it is in use by a command or the pump and closes after that.
  bool CloseWindow();

 signals:
  void StatusChanged();
  void PathChanged();
  /// The last moment of the view: who observes it lets go now.
  void Closing();

 protected:
  /// Whether the window may close, as the user wants. What has to be kept of it is kept now. False
  /// leaves it open, or hidden if it hides itself.
  virtual bool MayClose() { return true; }
  /// Lets go of every position and observer that the window has in the document, since it vanishes.
  virtual void ReleaseDocument() = 0;

  void closeEvent(QCloseEvent* event) override;

 private:
  bool GiveBack();
  void LetGo();

  DocumentLease document_;
  CommandTable commands_;
  BarLayout* bars_ = nullptr;
  std::array<QString, kStatusPanes> status_;
};

}  // namespace quorvex
