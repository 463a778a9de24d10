#pragma once

#include <filesystem>
#include <string>

#include "document/editing/undo.h"
#include "document/model/print_command.h"
#include "editor/edit_session.h"

namespace quorvex {

/// Puts a command (PrintCommandId) in front of the cursor's paragraph, as one step. One that comes
/// with its text is done; onto any other goes the cursor, for what is to be typed there.
void AddPrintCommand(EditSession& edit, int command, int argument, std::u16string_view text = {});

/// A file as an attachment or a picture names it: "{DOC}exhibits/a.pdf" when it lies in that folder
/// of the user's, so that it is found on another computer too.
std::string NameInFolder(CUserSet& user, std::string_view folder,
                         const std::filesystem::path& file);

/// Where a picture stands beside the text, in twips.
struct GraphicLink {
  std::string image;
  int left = 0;
  int top = 0;
  int size = 0;
  int stretch = 0;

  /// The text of a "Graphic" command.
  std::u16string ToText() const;
};

/// Shows a picture in front of a paragraph while the user places it. Afterwards the transcript is
/// as it was, and so is what can be undone.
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
