#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>

#include <gmock/gmock.h>

#include "core/text/code_page.h"
#include "layout/exports/text_export.h"
#include "layout/lay_out_page.h"
#include "layout/page_text.h"
#include "layout/scripted_transcript.h"

namespace quorvex {
namespace {

// Each file of tests/data/pages holds a transcript and, behind lines that begin with "===", what it
// looks like: "=== paper", "=== window" with settings of the display, "=== text" with a style. To
// accept new looks run the test with QUORVEX_ACCEPT=1 and read what has changed.

std::string PagesOnPaper(CEngDoc& document, const PrintSettings& settings, bool multi_page) {
  const LayoutOptions options = PaperOptions(document, settings, multi_page);
  const FixedPitchMeasurer measurer(options.layout.twips_per_unit);
  CDocHandle at(document);
  MoveTo(at, FindFirstPage(document, options));
  std::string text;
  for (;;) {
    const Page page = LayOutPage(at, options, measurer);
    text += ToText(page);
    if (page.document_end || !MoveTo(at, page.next)) return text;
  }
}

std::string Window(CEngDoc& document, std::string_view settings) {
  const auto has = [&](std::string_view word) { return settings.find(word) != settings.npos; };
  ColorScheme scheme;
  if (has("continuous")) scheme.page_breaks = 0;
  if (has("compact")) scheme.page_breaks = 1;
  scheme.dsp_prt_cmds = has("commands");
  scheme.dsp_spacing = !has("single");
  scheme.dsp_line_numbers = scheme.dsp_left_print_margin = !has("narrow");
  LayoutOptions options = ScreenOptions(document, scheme);
  if (has("live")) {
    options.live_from = TextPosition{document.GetLastParagraph().GetId(), 4};
    options.pending_text.words = u"TPHAOU WORDS THAT ARE NOT YET TRANSLATED AND GO ON FOR A WHILE";
  }
  CDocHandle top(document);
  top.GoToAbsLine(has("line 3") ? 3 : 0);
  std::string text;
  for (const Page& page : LayOutScreen(top, 9000, options, FixedPitchMeasurer())) {
    text += ToText(page);
  }
  return text;
}

std::string Look(std::string_view script, std::string_view kind) {
  const auto document = MakeTranscript(script);
  if (kind.starts_with("window")) return Window(*document, kind);
  if (kind.starts_with("text ")) {
    TextExport options;
    options.style = AsciiOptions::FromText(kind.substr(5));
    std::string text = WStringToStdString(ExportText(*document, options).text);
    for (std::size_t i = text.find('\r'); i != text.npos; i = text.find('\r', i)) text.erase(i, 1);
    for (char& c : text) c = c == '\f' ? '%' : c;
    return text + '\n';
  }
  PrintSettings settings;
  settings.print_timecodes = 1;
  settings.draft_mode = kind == "draft";
  settings.mp_width_limit = 9000;
  return PagesOnPaper(*document, settings, kind == "sheet");
}

class GoldenPages : public testing::TestWithParam<std::filesystem::path> {};

TEST_P(GoldenPages, LookAsBefore) {
  std::ifstream file(GetParam());
  std::stringstream content;
  content << file.rdbuf();
  const std::string text = content.str();

  const std::size_t script_end = text.find("=== ");
  ASSERT_NE(script_end, text.npos);
  const std::string script = text.substr(0, script_end);
  std::string now = script;
  for (std::size_t at = script_end; at != text.npos;) {
    const std::size_t line_end = text.find('\n', at);
    const std::string kind = text.substr(at + 4, line_end - at - 4);
    now += "=== " + kind + '\n' + Look(script, kind);
    at = text.find("\n=== ", line_end - 1);
    if (at != text.npos) ++at;
  }
  if (std::getenv("QUORVEX_ACCEPT")) std::ofstream(GetParam()) << now;
  EXPECT_EQ(now, text);
}

std::vector<std::filesystem::path> PageFiles() {
  std::vector<std::filesystem::path> files;
  for (const auto& entry : std::filesystem::directory_iterator(TEST_DATA "/pages")) {
    files.push_back(entry.path());
  }
  std::sort(files.begin(), files.end());
  return files;
}

INSTANTIATE_TEST_SUITE_P(Files, GoldenPages, testing::ValuesIn(PageFiles()),
                         [](const auto& file) { return file.param.stem().string(); });

}  // namespace
}  // namespace quorvex
