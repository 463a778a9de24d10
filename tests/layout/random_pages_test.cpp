#include <map>
#include <random>

#include <gmock/gmock.h>

#include "core/text/code_page.h"
#include "document/pages/pagination.h"
#include "layout/exports/text_page.h"
#include "layout/index/link_recorder.h"
#include "layout/index/word_index.h"
#include "layout/lay_out_page.h"
#include "layout/pages/page_places.h"

namespace quorvex {
namespace {

/// Random transcripts, as they may come from anywhere. Whatever they hold, every line of text must
/// stand on exactly one page.
class RandomTranscript {
 public:
  explicit RandomTranscript(unsigned seed) : random_(seed) {
    TranscriptHeader& header = document.EditHeader();
    header.layout.lines_per_page = 2 * From(1, 20);
    header.layout.numbered_header_lines = From(0, 2);
    header.layout.military = Maybe();
    header.layout.page_number_row = Maybe() ? -1 : 260;
    header.layout.time_frequency = static_cast<std::uint8_t>(From(0, 6));
    header.layout.time_style = static_cast<std::uint8_t>(From(0, 3));
    header.layout.redact = Maybe();
    header.layout.number_qs = Maybe();
    header.layout.all_caps_print = Maybe();
    for (int i = 0; i < 5; ++i) header.labels.push_back(Text(From(0, 12), u"{}:TPLSVNrRC12 Q."));
    for (PghFormatData& format : header.formats) {
      format.align = static_cast<std::uint8_t>(From(0, 3));
      format.indent = 144 * From(-1, 10);
      format.flags = From(0, 7);
      if (From(0, 9) == 0) format.base = From(0, 8);
      if (From(0, 9) == 0) format.line_height = From(0, 600);
    }
    std::vector<ParagraphContent> paragraphs(static_cast<std::size_t>(From(1, 60)));
    for (ParagraphContent& paragraph : paragraphs) {
      ParagraphAttributes& attributes = paragraph.attributes;
      paragraph.id = ++last_id_;
      attributes.print_command = From(0, 5) == 0;
      attributes.format = attributes.print_command ? From(1000, 1017) : From(0, 23);
      attributes.label = From(0, 8);
      attributes.spacing = static_cast<std::uint16_t>(From(0, 3));
      paragraph.text = Text(From(0, 300), u"word {\"}|*,.-\x01\x02\x03\x09\x10\x11\x12\x15\x16");
    }
    document.SetParagraphs(std::move(paragraphs));
  }

  int From(int least, int most) {
    return least + static_cast<int>(random_() % static_cast<unsigned>(most - least + 1));
  }
  bool Maybe() { return From(0, 1) == 1; }

  LayoutOptions MakeOptions() {
    LayoutOptions options = PaperOptions(document, {});
    options.breaks = static_cast<LayoutOptions::Breaks>(From(0, 2));
    options.comments = Maybe();
    options.print_commands = Maybe();
    options.spacing = Maybe();
    options.form_fields = Maybe();
    options.max_text_width = Maybe() ? 5000 : 0;
    return options;
  }

  CEngDoc document;

 private:
  std::u16string Text(int length, std::u16string_view units) {
    std::u16string text;
    while (length-- > 0) text += units[random_() % units.size()];
    return text;
  }

  std::mt19937 random_;
  int last_id_ = 0;
};

TEST(RandomPages, ShowEveryLineOnce) {
  for (unsigned seed = 1; seed <= 300; ++seed) {
    SCOPED_TRACE(seed);
    RandomTranscript transcript(seed);
    CEngDoc& document = transcript.document;
    const LayoutOptions options = transcript.MakeOptions();
    const FixedPitchMeasurer measurer;

    std::vector<std::pair<int, int>> expected;
    CDocHandle at(document);
    const auto is_below_label = [&] {
      return document.pagination().HasLabelLine(at.GetParagraph()) && at.GetLineStart() == 0;
    };
    do {
      if (at.IsPrintCommand() || at.IsLinelessFormat()) continue;
      if (is_below_label()) {
        expected.emplace_back(at.GetParagraphId(),
                              document.pagination().GetFirstLine(at.GetParagraph()).abs_page);
      }
      expected.emplace_back(at.GetParagraphId(), at.GetAbsPage());
    } while (at.MoveLine(true));

    std::vector<std::pair<int, int>> shown;
    PdfLinkTable links;
    LinkRecorder recorder(document, links);
    CWordIndex index;
    MoveTo(at, FindFirstPage(document, options));
    for (bool more = true; more;) {
      const Page page = LayOutPage(at, options, measurer);
      for (const PageLine& line : page.lines) {
        if (line.kind != LineKind::kText) continue;
        shown.emplace_back(line.start.paragraph, line.position.abs_page);
        ASSERT_FALSE(line.places.empty());
      }
      MakeTextImage(page, 144, 260);
      recorder.Record(page);
      AddPage(index, page);
      ASSERT_NE(page.next, (TextPosition{at.GetParagraphId(), at.GetCharIndex()}));
      more = !page.document_end && MoveTo(at, page.next);
    }
    ASSERT_EQ(shown, expected);

    // A window that begins at any line must show this line at its upper edge, or below its label.
    at.GoToAbsLine(transcript.From(0, 50));
    if (at.IsPrintCommand() || at.IsLinelessFormat()) continue;
    const std::vector<Page> pages = LayOutScreen(at, 12'000, options, measurer);
    const auto caret = CaretAt(pages, {at.GetParagraphId(), at.GetCharIndex()}, {});
    ASSERT_TRUE(caret);
    const bool in_middle = at.GetLine() > GetFirstLineOfPage(document);
    EXPECT_TRUE(caret->line_top == 0 || !in_middle || is_below_label());
    EXPECT_TRUE(HitTest(pages, 3000, caret->area.top + 1));
  }
}

/// The text around a page's testimony: its page number and its header.
std::u16string FrameOf(const Page& page) {
  std::u16string frame = page.page_number ? page.page_number->text : u"";
  for (const PageLine& line : page.lines) {
    if (line.kind != LineKind::kHeader) continue;
    for (const CTextUnit& unit : line.units) frame += unit.text;
  }
  std::ranges::replace(frame, u'~', u' ');  // how windows with commands show a locked space
  return frame;
}

TEST(RandomPages, HaveTheSameFrameWhenCommandsAreShown) {
  for (unsigned seed = 1; seed <= 100; ++seed) {
    SCOPED_TRACE(seed);
    RandomTranscript transcript(seed);
    CEngDoc& document = transcript.document;
    LayoutOptions options = PaperOptions(document, {});
    std::map<int, std::u16string> frames[2];
    for (const bool shown : {false, true}) {
      options.print_commands = shown;
      CDocHandle at(document);
      MoveTo(at, FindFirstPage(document, options));
      for (bool more = true; more;) {
        const Page page = LayOutPage(at, options, FixedPitchMeasurer());
        frames[shown][page.position.abs_page] = FrameOf(page);
        more = !page.document_end && MoveTo(at, page.next);
      }
    }
    for (const auto& [page, frame] : frames[false]) EXPECT_EQ(frames[true][page], frame) << page;
  }
}

}  // namespace
}  // namespace quorvex
