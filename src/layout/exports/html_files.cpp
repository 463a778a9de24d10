#include "layout/exports/html_files.h"

#include <algorithm>
#include <cctype>
#include <map>

#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/model/redaction.h"
#include "layout/exports/markup_text.h"
#include "layout/index/word_index.h"
#include "settings/user_set.h"

namespace quorvex {

namespace fs = std::filesystem;

namespace {

struct Names {
  std::string title;
  std::string address;  ///< without an ending
};

Names NamesOf(const fs::path& text_file) {
  const std::string name = text_file.stem().string();
  Names names{EscapeMarkup(Utf8ToWide(name)), {}};
  for (const unsigned char c : name) {
    const bool is_safe = (c < 0x80 && std::isalnum(c) != 0) || c == '_' || c == '-' || c == '.';
    names.address += is_safe ? std::string(1, static_cast<char>(c)) : "%" + ByteToHex(c);
  }
  return names;
}

std::string Head(const std::string& title) {
  return "<html><head>\n<meta charset=\"utf-8\">\n"
         "<STYLE TYPE=\"text/css\">body P { margin: 0 }</STYLE>\n<title>" +
         title + "</title></head>";
}

/// "P12" for each page. Numbering may begin anew, so the next one of that number is "P12-2".
std::vector<std::string> NamePages(const std::vector<PagePosition>& pages) {
  std::map<int, int> seen;
  std::vector<std::string> anchors;
  for (const PagePosition& at : pages) {
    const int count = ++seen[at.page];
    anchors.push_back("P" + IntToString(at.page) + (count > 1 ? "-" + IntToString(count) : ""));
  }
  return anchors;
}

std::string LineAnchor(const std::string& page, int line) { return page + "L" + IntToString(line); }

/// The row without the marks that stand for whole redacted words, which the index would take for
/// words.
std::u16string WithoutMarks(std::u16string row, char16_t mark) {
  for (std::size_t begin = 0, end; (begin = row.find(mark, begin)) != row.npos; begin = end) {
    end = std::min(row.find_first_not_of(mark, begin), row.size());
    const bool is_word =
        (begin == 0 || !IsWordChar(row[begin - 1])) && (end == row.size() || !IsWordChar(row[end]));
    if (is_word) std::fill(row.begin() + begin, row.begin() + end, u' ');
  }
  return row;
}

std::string MakeBody(const TextExportResult& exported, const std::vector<std::string>& anchors,
                     const Names& names, char16_t mark, CWordIndex& index) {
  const std::vector<PagePosition>& pages = exported.pages;
  std::string html = Head(names.title + " Body") + "<body><tt>\n";
  const std::vector<std::u16string> sheets = SplitString(exported.text, u'\f');
  for (std::size_t i = 0; i < std::min(sheets.size(), pages.size()); ++i) {
    if (index.page_count++ > 0) html += "<hr>";
    index.abs_page = static_cast<int>(i);
    index.page_names[index.abs_page] = exported.page_names[i];
    std::vector<std::u16string> rows = SplitString(sheets[i], u'\n');
    if (rows.back().empty()) rows.pop_back();
    int line = 0;
    for (std::u16string& row : rows) {
      row.erase(row.find_last_not_of(u" \t\r") + 1);
      const std::u16string& spoken = exported.spoken[i][static_cast<std::size_t>(line)];
      for (const char16_t c : WithoutMarks(spoken, mark) + u' ') {
        index.AddLineWords(c, pages[i].volume, pages[i].page, line);
      }
      std::string shown = row.empty() ? "  " : EscapeMarkup(row);
      ReplaceAll(shown, "  ", "&nbsp;&nbsp;");
      html += "<p><a name=\"" + LineAnchor(anchors[i], line++) + "\">" + shown + "\n";
    }
  }
  return html + "</tt></body></html>\n";
}

std::string MakeIndex(CWordIndex& index, const std::vector<std::string>& anchors,
                      const Names& names, int limit) {
  std::string html = Head(names.title + " Index") + "<body><small>\n";
  char16_t heading = u' ';
  while (std::optional<IndexEntry> entry = index.NextEntry()) {
    if (const char16_t letter = ToUpperChar(entry->word.front()); letter != heading) {
      heading = letter;
      html += "<H1><p> --- " + EscapeMarkup({&letter, 1}) + " ---</H1>\n";
    }
    html += "<p><b>" + EscapeMarkup(entry->word) + " [" +
            IntToString(std::ssize(entry->references)) + "] </b>";
    if (index.IsTooCommon(*entry, limit)) entry->references.clear();
    for (const WordReference& place : entry->references) {
      if (&place != entry->references.data()) html += ',';
      const std::string& page = anchors[static_cast<std::size_t>(place.abs_page)];
      html += " <a href=\"" + names.address + "_B.htm#" + LineAnchor(page, place.line - 1) +
              "\" target=\"ts\">" +
              (index.several_volumes ? IntToString(place.volume) + ":" : std::string()) +
              EscapeMarkup(index.page_names.at(place.abs_page)) + "</a>";
    }
    html += '\n';
  }
  return html + "</small></body></html>\n";
}

std::string MakeFrames(const Names& names) {
  return "<html><head><title>" + names.title + "</title></head>\n<frameset cols=\"80%, 20%\">\n" +
         "<frame name=\"ts\" src=\"" + names.address + "_B.htm\">\n<frame src=\"" + names.address +
         "_I.htm\">\n</frameset>\n</html>\n";
}

}  // namespace

std::vector<fs::path> WriteHtmlFiles(const fs::path& text_file, const TextExportResult& exported,
                                     const CEngDoc& document) {
  Result result;
  const Names names = NamesOf(text_file);
  const std::vector<std::string> anchors = NamePages(exported.pages);
  CWordIndex index;
  index.half_lines = false;
  index.SetExcludedWords(document.GetUserData(u"COMMON"));
  index.SetCommonWords(document.user().List(SettingsList::kCommon));

  std::vector<fs::path> files;
  const auto write = [&](const char* ending, const std::string& html) {
    const fs::path file = text_file.parent_path() / (text_file.stem().string() + ending);
    if (result) result = ReplaceFile(file, html);
    if (result) files.push_back(file);
  };
  const char16_t mark = HidesRedacted(document) ? GetRedactionMark(document.header().layout) : u' ';
  write("_B.htm", MakeBody(exported, anchors, names, mark, index));
  const int limit = document.user().settings.document.print.multi_ix_limit;
  write("_I.htm", MakeIndex(index, anchors, names, limit));
  write(".htm", MakeFrames(names));
  ShowExceptionMessage({}, result);
  return files;
}

}  // namespace quorvex
