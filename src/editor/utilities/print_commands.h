#pragma once

#include <filesystem>
#include <string>

#include "document/editing/undo.h"
#include "document/model/print_command.h"
#include "editor/edit_session.h"

namespace quorvex {

/// Inserts a print command (PrintCommandId) in front of the cursor's paragraph, as one step. If it
/// needs a text and none is given, the cursor moves to the command, so that the user can type it.
void AddPrintCommand(EditSession& edit, int command, int argument, std::u16string_view text = {});

/// A file's name for an attachment or a picture. If the file is in that folder of the user, it is
/// "{DOC}exhibits/a.pdf", so that it is also found on another computer.
std::string NameInFolder(CUserSet& user, std::string_view folder,
                         const std::filesystem::path& file);

/// A picture beside the text, with its place in twips.
struct GraphicLink {
  std::string image;
  int left = 0;
  int top = 0;
  int size = 0;
  int stretch = 0;

  /// The link as the text of a "Graphic" command.
  std::u16string ToText() const;
};

/// Shows a picture in front of a paragraph while the user chooses its place. The destructor removes
/// it again and leaves the undo list as it was.
class GraphicPreview {
 public:
  explicit GraphicPreview(const CDocHandle& at);
  ~GraphicPreview();
  GraphicPreview(const GraphicPreview&) = delete;
  GraphicPreview& operator=(const GraphicPreview&) = delete;

  void Show(const GraphicLink& link);

 private:
  CUndo step_;
  CDocHandle command_;
};

}  // namespace quorvex
