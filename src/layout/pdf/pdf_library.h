#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/result.h"
#include "layout/pdf/pdf_signature.h"

namespace quorvex {

/// In points from a page's lower left corner.
struct PdfRect {
  int left = 0;
  int bottom = 0;
  int right = 0;
  int top = 0;
};

/// What the readers of a file may do with it.
struct PdfPermissions {
  bool printing = true;
  bool copying = true;
  bool annotations = true;
};

/// Makes one PDF file of pages that were drawn elsewhere and of all that is no page: outline,
/// embedded files, links, permissions and a signature. Pages count from 0.
class CPdfLibrary {
 public:
  using OutlineId = std::size_t;
  static constexpr OutlineId kTopLevel = 0;
  static constexpr int kNoPage = -1;

  /// The pages, as a PDF. They may come after everything else.
  void SetPages(std::string pdf) { pages_ = std::move(pdf); }

  /// Adds an item behind those that its parent has. Items are shown closed, and a file that has any
  /// opens with its outline.
  OutlineId NewOutline(OutlineId parent, std::u16string title, int page = kNoPage);
  /// Gives an item a script. Readers that run scripts do so after going to the item's page.
  void SetOutlineJavaScript(OutlineId item, std::u16string script);
  /// Reads a file, unless it is there already. `name` becomes what it is called in the PDF: its own
  /// name, with a number when another file has that.
  Result EmbedFile(const std::filesystem::path& file, std::u16string& name);
  void AddLinkToJavaScript(int page, const PdfRect& area, std::u16string script);

  /// The pages are PDF/A-1b and stay so: scripts, embedded files and permissions are left out.
  void SetPDFAMode() { archival_ = true; }
  /// The file opens without a password; the owner's (UTF-8) lifts the limits.
  void Encrypt(std::string owner_password, const PdfPermissions& permissions);
  void Sign(PdfSignature signature) { signature_ = std::move(signature); }

  /// Whole or not at all: after a failure an earlier file of that name stands as it was.
  Result SaveToFile(const std::filesystem::path& path) const;

 private:
  class Assembly;

  struct OutlineItem {
    std::u16string title;
    int page = kNoPage;
    std::u16string script;
    std::vector<OutlineId> children;
  };
  struct EmbeddedFile {
    std::filesystem::path source;
    std::u16string name;
    std::string content;
  };
  struct Link {
    int page;
    PdfRect area;
    std::u16string script;
  };

  std::string pages_;
  std::vector<OutlineItem> outline_{1};  ///< the first stands for the top level
  std::vector<EmbeddedFile> files_;
  std::vector<Link> links_;
  bool archival_ = false;
  std::string owner_password_;
  std::optional<PdfPermissions> permissions_;
  std::optional<PdfSignature> signature_;
};

/// Empty for a file that can't be read.
std::u16string ReadPdfTitle(const std::filesystem::path& path);

}  // namespace quorvex
