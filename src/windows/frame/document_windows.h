#pragma once

#include <QObject>
#include <QStringList>
#include <array>
#include <filesystem>
#include <functional>
#include <vector>

#include "windows/frame/child_frame.h"

class QMdiArea;

namespace quorvex {

/// The windows of open documents. Who only works with a document's content needs no window but
/// DocumentRegistry.
class DocumentWindows : public QObject {
  Q_OBJECT

 public:
  /// Makes the window of a document. It has to take the lease, whatever it does with it.
  using Factory = std::function<ChildFrame*(DocumentLease document)>;

  DocumentWindows(QMdiArea& area, QObject* parent);
  ~DocumentWindows() override;

  /// How documents of this kind are shown from now on.
  void SetFactory(DocumentKind kind, Factory make) {
    factories_[static_cast<std::size_t>(kind)] = std::move(make);
  }

  /// A bar for the windows of this kind that open from now on. Through CMainFrame::AddWindowBar it
  /// gets its command, too.
  void AddBar(DocumentKind kind, WindowBar bar) {
    bars_[static_cast<std::size_t>(kind)].push_back(std::move(bar));
  }

  /// Shows a file that the user has named somewhere else: on the command line, among the recent
  /// files, by dropping it. One that is missing is said to be so, and not made.
  ChildFrame* OpenDocumentFile(const std::filesystem::path& path);
  /// Shows the file: in the window that it has already, or in a new one. A path without a file
  /// gives a new document of this name. None when that failed, which the user has been told.
  ChildFrame* Open(const std::filesystem::path& path);
  ChildFrame* Open(const std::filesystem::path& path, DocumentKind kind);
  /// Another window on the document of this one.
  ChildFrame* OpenAnother(const ChildFrame& frame);

  /// All windows, the active one first, then in the order in which they were last used.
  std::vector<ChildFrame*> all() const;
  ChildFrame* active() const;
  void Activate(ChildFrame& frame);
  std::vector<ChildFrame*> FindByPath(const std::filesystem::path& path) const;

  /// Closes every window of a file, such as before it is replaced. False when one of them stays.
  bool CloseFile(const std::filesystem::path& path);
  /// False when one of them stays, and with it all that were not asked yet.
  bool CloseAll();

  /// The files that the user opened last, the newest first.
  const QStringList& recent_files() const { return recent_files_; }

 signals:
  /// Windows came, went, changed their names or places.
  void Changed();
  /// A new window with its view and bars, just before it is shown.
  void Opened(ChildFrame& window);

 private:
  ChildFrame* Show(DocumentLease document);
  void Remember(const std::filesystem::path& path);

  QMdiArea& area_;
  std::array<Factory, kDocumentKinds> factories_;
  std::array<std::vector<WindowBar>, kDocumentKinds> bars_;
  QStringList recent_files_;
};

/// By the extension, in whatever letter case; what is no dictionary and no notes is a transcript.
DocumentKind KindOfFile(const std::filesystem::path& path);

}  // namespace quorvex
