#pragma once

#include <map>
#include <string>
#include <vector>

#include "layout/index/link_recorder.h"
#include "layout/index/printed_pages.h"
#include "layout/pdf/pdf_library.h"
#include "layout/print/sheet.h"

namespace quorvex {

/// What the PDF of a transcript has beside its pages: an outline of its indexes, its exhibits and
/// the words of its word index, the exhibits' files, and links to them.
class TranscriptOutline {
 public:
  TranscriptOutline(CEngDoc& document, CUserSet& user, PdfOptions options);

  /// To be called for every page of the PDF, in order.
  void Record(const Sheet& sheet);
  void AddTo(CPdfLibrary& pdf);

  /// After AddTo: exhibits whose files were wanted and aren't in the PDF.
  const std::vector<std::string>& missing_exhibits() const { return missing_exhibits_; }

 private:
  using OutlineId = CPdfLibrary::OutlineId;

  struct IndexWord {
    ListedWord listed;
    int pdf_page;
  };

  /// Finds the pages of which indexes only say the number.
  void FindListedPages(const LinkGroup& group);
  int FindAbsPage(const LinkArea& area) const;
  int FindPdfPage(const LinkArea& area) const;
  std::u16string DescribePlace(const LinkArea& area) const;
  std::u16string GetGroupTitle(const std::u16string& name) const;
  void AddEntry(CPdfLibrary& pdf, OutlineId group, std::u16string title, const LinkEntry& entry);
  /// Embeds an exhibit's file, and returns its name in the PDF; empty when it isn't there.
  std::u16string EmbedExhibit(CPdfLibrary& pdf, const std::u16string& stored_path);
  void AddWords(CPdfLibrary& pdf) const;

  CEngDoc& document_;
  CUserSet& user_;
  PdfOptions options_;
  PdfLinkTable links_;
  LinkRecorder recorder_{document_, links_};
  int pdf_pages_ = 0;
  std::map<int, int> by_abs_page_;            ///< pages of the PDF
  std::map<int, std::u16string> page_names_;  ///< likewise
  PrintedPages printed_pages_{document_};
  /// By line of an index and number: pages counted from the document's start.
  std::map<std::pair<int, int>, int> listed_pages_;
  std::vector<IndexWord> words_;
  std::vector<std::string> missing_exhibits_;
};

/// Limits what readers may do, if the options do.
void ApplyPermissions(CPdfLibrary& pdf, const PdfOptions& options, const CUserSet& user);

}  // namespace quorvex
