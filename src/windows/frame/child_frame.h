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
  /// The document of this window if it is a transcript (dictionary, notes); null otherwise, and
  /// while the window is being closed.
  CEngDoc* transcript() const;
  CDixDoc* dictionary() const;
  CNoteDoc* notes() const;
  bool HasDocument() const { return transcript() || dictionary() || notes(); }
  const DocumentLease& document() const { return document_; }
  std::filesystem::path path() const;

  /// Commands that concern the window itself, such as showing its bars.
  CommandTable& commands() { return commands_; }
  /// The tables that are asked for a command, in this order. After them come the commands that
  /// other folders have added (WindowCommands) and those of the main window.
  virtual std::vector<CommandTable*> GetCommandRoute() { return {&commands_}; }

  /// What a pane of the status bar shows while this window is the active one.
  void SetStatusPane(StatusPane pane, const QString& text);
  const QString& status_pane(StatusPane pane) const {
    return status_[static_cast<std::size_t>(pane)];
  }

  /// Bars come from DocumentWindows::AddBar, and are found again with `findChild`.
  void AddBar(const WindowBar& bar);
  void ShowBarsAsSet(bool full_screen);

  /// The line of the caret in screen coordinates; empty when there is no caret.
  QRect GetCaretLine() const;

  /// The area beside the page's text in screen coordinates, where windows may open by themselves.
  virtual QRect GetFreeArea() const { return {}; }

  // The main window calls these for transcript windows.

  /// Keeps the end of the transcript in sight from now on, since it is being translated.
  virtual void FollowTranslation() {}
  /// Splits the view for a translation. The lower part shows the live text and gets this percentage
  /// of the height.
  virtual void SplitForRealtime(int /*percent*/) {}
  /// Makes this window use the place that the settings keep for windows of translations.
  virtual void KeepPlaceOfTranslations() {}

  /// Whether letters are typed as text at the moment, even if the user has letterkeys on.
  virtual bool IsTypingText() const { return false; }

  /// Shows or hides the scroll bars: in full screen the view gives all its room to the text.
  virtual void ShowScrollBars(bool /*shown*/) {}

  // The main window calls this for dictionary windows.

  /// Selects the entry. If the dictionary is sorted by text, the entries around `text` are shown.
  virtual void SelectEntry(const DixEntry& /*entry*/, std::string_view /*text*/) {}

  /// Closes the window as the user does. False when it stays: its document didn't want to close, or
  /// it is in use by a command or the pump and closes after that.
  bool CloseWindow();

 signals:
  void StatusChanged();
  void PathChanged();
  /// Emitted before the view is deleted: objects that observe the view have to let go of it now.
  void Closing();

 protected:
  /// Whether the window may close; asks the user if necessary. What has to be remembered of the
  /// window is stored here. False leaves it open, or hidden if it has hidden itself.
  virtual bool MayClose() { return true; }
  /// Gives up all positions and observers that the window has in the document, which is about to be
  /// closed.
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
