#include "layout/pdf/transcript_outline.h"

#include <algorithm>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/files/job_files.h"
#include "document/files/transcript_file.h"
#include "document/model/paragraph_label.h"
#include "layout/pdf/pdf_scripts.h"
#include "layout/print/index_sheets.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

constexpr std::u16string_view kContents = u"CONTENTS";

int FindIn(const std::map<int, int>& pdf_pages, int page) {
  const auto found = pdf_pages.find(page);
  return found == pdf_pages.end() ? CPdfLibrary::kNoPage : found->second;
}

std::u16string_view Strip(std::u16string_view text, std::u16string_view characters) {
  text.remove_prefix(std::min(text.find_first_not_of(characters), text.size()));
  return text.substr(0, text.find_last_not_of(characters) + 1);
}

}  // namespace

TranscriptOutline::TranscriptOutline(CEngDoc& document, CUserSet& user, PdfOptions options)
    : document_(document), user_(user), options_(std::move(options)) {}

void TranscriptOutline::Record(const Sheet& sheet) {
  for (const auto& [page, place] : sheet.pages) {
    by_abs_page_[page.position.abs_page] = pdf_pages_;
    page_names_[page.position.abs_page] = page.name;
    printed_pages_.Add(page);
    recorder_.Record(page, place);
  }
  for (const ListedWord& word : sheet.words) words_.push_back({word, pdf_pages_});
  ++pdf_pages_;
}

void TranscriptOutline::AddTo(CPdfLibrary& pdf) {
  for (const LinkGroup& group : links_.groups()) {
    if (group.entries.empty() || (options_.pdf_autoix == 0 && group.name != kContents)) continue;
    FindListedPages(group);
    const OutlineId item = pdf.NewOutline(CPdfLibrary::kTopLevel, GetGroupTitle(group.name));
    for (const auto& [title, entry] : group.entries) AddEntry(pdf, item, title, entry);
  }
  AddWords(pdf);
}

/// Several pages may have the number that an index names. The search goes on from the page found
/// last, since most indexes go through the volumes in their order.
void TranscriptOutline::FindListedPages(const LinkGroup& group) {
  std::map<std::pair<int, int>, std::pair<std::u16string, int>> in_order;
  for (const auto& [title, entry] : group.entries) {
    for (const LinkArea& area : entry.areas) {
      if (area.abs_page == 0) in_order[{area.listed_at, area.page}] = {title, area.listed_on};
    }
  }
  int last = 0;
  for (const auto& [reference, entry] : in_order) {
    const auto& [title, listed_on] = entry;
    const int from = std::max(last, printed_pages_.FindStartOfNumbers(listed_on));
    last = printed_pages_.Find(reference.second, title, from);
    listed_pages_[reference] = last;
  }
}

int TranscriptOutline::FindAbsPage(const LinkArea& area) const {
  if (area.abs_page != 0) return area.abs_page;
  const auto found = listed_pages_.find({area.listed_at, area.page});
  return found == listed_pages_.end() ? 0 : found->second;
}

int TranscriptOutline::FindPdfPage(const LinkArea& area) const {
  return FindIn(by_abs_page_, FindAbsPage(area));
}

std::u16string TranscriptOutline::DescribePlace(const LinkArea& area) const {
  const auto name = page_names_.find(FindAbsPage(area));
  const std::u16string page =
      u"Page " + (name == page_names_.end() ? IntToWideText(area.page) : name->second);
  return area.line == 0 ? page : page + u", Line " + IntToWideText(area.line);
}

/// The title of an index in the outline: the first paragraph of the block that describes it, if
/// there is one, else its name.
std::u16string TranscriptOutline::GetGroupTitle(const std::u16string& name) const {
  const std::string file_name = WStringToStdString(name) + "_DESC.qvx";
  if (!IsPlainFileName(file_name)) return name;
  std::string file;
  TranscriptData data;
  if (!ReadWholeFile(user_.ResolveFolder("BLOCK", file_name), file) ||
      !ReadTranscript(file, data)) {
    return name;
  }
  CEngDoc description(user_);
  LoadSnapshot(description, std::move(data));
  const std::u16string title = description.GetFirstParagraph().GetPlainText();
  return title.empty() ? name : title;
}

void TranscriptOutline::AddEntry(CPdfLibrary& pdf, OutlineId group, std::u16string title,
                                 const LinkEntry& entry) {
  if (title.empty() && !entry.attachment.empty()) {
    const std::string stored = WStringToStdString(entry.attachment);
    title = StdStringToWString(PathText(FindNamedFile(document_.GetPath(), stored).filename()));
  }
  if (title.empty()) return;
  if (entry.areas.size() == 1 && entry.attachment.empty()) {
    const LinkArea& area = entry.areas.front();
    pdf.NewOutline(group, title + u" (" + DescribePlace(area) + u')', FindPdfPage(area));
    return;
  }
  const OutlineId item = pdf.NewOutline(group, std::move(title));
  const std::u16string exhibit = EmbedExhibit(pdf, entry.attachment);
  if (!exhibit.empty()) {
    pdf.SetOutlineJavaScript(pdf.NewOutline(item, u"Open item"),
                             OpenFileFromOutlineScript(exhibit));
  }
  for (const LinkArea& area : entry.areas) {
    pdf.NewOutline(item, DescribePlace(area), FindPdfPage(area));
    if (exhibit.empty() || area.IsEmpty()) continue;
    pdf.AddLinkToJavaScript(FindPdfPage(area), {area.left, area.bottom, area.right, area.top},
                            OpenFileFromPageScript(exhibit));
  }
}

std::u16string TranscriptOutline::EmbedExhibit(CPdfLibrary& pdf,
                                               const std::u16string& stored_path) {
  if (stored_path.empty() || options_.pdf_exhibits == 0) return {};
  const std::string stored = WStringToStdString(stored_path);
  std::u16string name;
  if (options_.pdfa == 0 && pdf.EmbedFile(FindNamedFile(document_.GetPath(), stored), name)) {
    return name;
  }
  if (std::ranges::count(missing_exhibits_, stored) == 0) missing_exhibits_.push_back(stored);
  return {};
}

/// Adds the words of the word index. A word searches the PDF for itself. PDF/A allows no script, so
/// there it lists its references.
void TranscriptOutline::AddWords(CPdfLibrary& pdf) const {
  const std::u16string around_names = GetSpeakerPad(document_) + u' ';
  std::map<char16_t, OutlineId> letters;
  for (const auto& [listed, index_page] : words_) {
    const IndexEntry& entry = listed.entry;
    const std::u16string_view word = Strip(entry.word, around_names);
    if (word.empty()) continue;
    const char16_t letter = GetIndexLetter(entry);
    if (!letters.contains(letter)) {
      letters[letter] =
          pdf.NewOutline(CPdfLibrary::kTopLevel,
                         letter == u' ' ? u"Speakers" : std::u16string{letter}, index_page);
    }
    const auto page_of = [&](std::size_t reference) {
      return FindIn(by_abs_page_, entry.references[reference].abs_page);
    };
    const OutlineId item =
        pdf.NewOutline(letters[letter], GetIndexTitle(entry),
                       page_of(0) != CPdfLibrary::kNoPage ? page_of(0) : index_page);
    if (options_.pdfa == 0) {
      pdf.SetOutlineJavaScript(item, SearchScript(word));
      continue;
    }
    for (std::size_t i = 0; i < listed.citations.size(); ++i) {
      pdf.NewOutline(item, listed.citations[i], page_of(i));
    }
  }
}

void ApplyPermissions(CPdfLibrary& pdf, const PdfOptions& options, const CUserSet& user) {
  const PdfPermissions may{options.pdf_printable != 0, options.pdf_copyable != 0,
                           options.pdf_annotatable != 0};
  if (may.printing && may.copying && may.annotations) return;
  constexpr std::string_view kUsualPassword = "qizbulmetrafy";
  const std::string password = user.profile.ReadText(Profile::kUserInfo, "PDFOwnerPassword");
  // Without one, everybody would open the file as its owner.
  pdf.Encrypt(NarrowToUtf8(password.empty() ? kUsualPassword : password), may);
}

}  // namespace quorvex
