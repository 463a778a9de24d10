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

/// The windows of open documents. Code that only needs a document's content uses DocumentRegistry
/// instead.
class DocumentWindows : public QObject {
  Q_OBJECT

 public:
  /// Makes the window of a document. It must take over the lease in any case.
  using Factory = std::function<ChildFrame*(DocumentLease document)>;

  DocumentWindows(QMdiArea& area, QObject* parent);
  ~DocumentWindows() override;

  /// Sets how windows for this kind of document are made.
  void SetFactory(DocumentKind kind, Factory make) {
    factories_[static_cast<std::size_t>(kind)] = std::move(make);
  }

  /// Adds a bar to the windows of this kind that open from now on. CMainFrame::AddWindowBar also
  /// adds the command that switches it.
  void AddBar(DocumentKind kind, WindowBar bar) {
    bars_[static_cast<std::size_t>(kind)].push_back(std::move(bar));
  }

  /// Opens a file that the user has named elsewhere: on the command line, among the recent files,
  /// or by dropping it. If the file is missing, the user is told, and no new document is made.
  ChildFrame* OpenDocumentFile(const std::filesystem::path& path);
  /// Shows a file in the window that it has already, or in a new one. If there is no such file, a
  /// new document of this name is made. Null when that failed; the user has been told then.
  ChildFrame* Open(const std::filesystem::path& path);
  ChildFrame* Open(const std::filesystem::path& path, DocumentKind kind);
  /// Opens another window on the document of this one.
  ChildFrame* OpenAnother(const ChildFrame& frame);

  /// All windows, the active one first, then in the order in which they were last used.
  std::vector<ChildFrame*> all() const;
  ChildFrame* active() const;
  void Activate(ChildFrame& frame);
  std::vector<ChildFrame*> FindByPath(const std::filesystem::path& path) const;

  /// Closes every window of a file, for example before the file is replaced. False when one of them
  /// stays open.
  bool CloseFile(const std::filesystem::path& path);
  /// Closes all windows. False as soon as one of them stays open; the rest are then left open as
  /// well.
  bool CloseAll();

  /// The files that the user opened last, the newest first.
  const QStringList& recent_files() const { return recent_files_; }

 signals:
  /// Windows were opened or closed, or have changed their names or places.
  void Changed();
  /// A new window has its view and bars and is about to be shown.
  void Opened(ChildFrame& window);

 private:
  ChildFrame* Show(DocumentLease document);
  void Remember(const std::filesystem::path& path);

  QMdiArea& area_;
  std::array<Factory, kDocumentKinds> factories_;
  std::array<std::vector<WindowBar>, kDocumentKinds> bars_;
  QStringList recent_files_;
};

/// The kind of document, by the file's extension in any letter case. Files that are neither
/// dictionaries nor notes count as transcripts.
DocumentKind KindOfFile(const std::filesystem::path& path);

}  // namespace quorvex
