#include "interchange/proofreading/trellis_proofreading.h"

#include <algorithm>
#include <xercesc/sax2/Attributes.hpp>
#include <xercesc/sax2/DefaultHandler.hpp>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/xml/reading_limits.h"
#include "document/xml/xml_input.h"
#include "document/xml/xml_output.h"
#include "interchange/proofreading/proof_marks.h"
#include "interchange/transcripts/exported_text.h"
#include "layout/lines/label_fields.h"

namespace quorvex {
namespace {

/// What stands in front of a line's text: its indent, or its label.
std::u16string LeadOf(const CDocHandle& at, bool is_first_line) {
  const auto columns = [](int count) { return static_cast<std::size_t>(std::max(count, 0)); };
  const CPghFormat format(at.GetFormatDefinition());
  if (!is_first_line) return std::u16string(columns(format.GetMargin1()), u' ');
  std::u16string lead = std::u16string(columns(format.GetMargin4()), u' ') +
                        GetLabelStart(at.GetDocument(), at.GetParagraph());
  lead.resize(std::max(lead.size(), columns(format.GetMargin3())), u' ');
  return lead;
}

struct AnnotatedLine {
  int page = 0;
  int number = 0;
  int time = 0;
  std::u16string issues;  ///< each with a colon behind it
  std::u16string quote;
  std::u16string remark;
  bool is_marked = false;
};

/// <trellisdoc><issues><i>Name</i></issues><lines><line pg ln tc><an><is>0</is><tx>quote</tx>
/// <any>remark</any></an></line></lines></trellisdoc>
class AnnotationReader : public xercesc::DefaultHandler {
 public:
  struct NotOurs {};

  std::vector<AnnotatedLine> lines;

 private:
  enum Depth : std::size_t { kRoot = 1, kList, kItem, kAnnotation, kPart };

  bool IsIn(Depth depth, std::u16string_view name) const {
    return path_.size() >= depth && path_[depth - 1] == name;
  }

  void startElement(const XMLCh*, const XMLCh*, const XMLCh* name,
                    const xercesc::Attributes& attributes) override {
    path_.emplace_back(name);
    if (!IsIn(kRoot, u"trellisdoc") || std::ssize(path_) > xml::kMaxDepth) throw NotOurs();
    if (path_.size() == (IsIn(kList, u"issues") ? kItem : kPart)) text_.clear();
    if (path_.size() != kItem || !IsIn(kList, u"lines")) return;
    const auto number = [&](const XMLCh* attribute) {
      const XMLCh* value = attributes.getValue(attribute);
      return value ? WStringToInt(value) : 0;
    };
    AnnotatedLine& line = lines.emplace_back();
    line.page = number(u"pg");
    line.number = number(u"ln");
    line.time = number(u"tc");
  }

  void characters(const XMLCh* text, XMLSize_t length) override { text_.append(text, length); }

  void endElement(const XMLCh*, const XMLCh*, const XMLCh*) override {
    if (path_.size() == kItem && IsIn(kList, u"issues")) issues_.push_back(text_);
    if (path_.size() == kPart && IsIn(kList, u"lines") && IsIn(kAnnotation, u"an")) {
      EndPart(lines.back());
    }
    path_.pop_back();
  }

  void EndPart(AnnotatedLine& line) const {
    if (IsIn(kPart, u"tx")) {
      line.quote = text_;
      return;
    }
    line.is_marked = true;
    if (!IsIn(kPart, u"is")) {
      line.remark = text_;
    } else if (const int issue = WStringToInt(text_); issue >= 0 && issue < std::ssize(issues_)) {
      line.issues += issues_[issue] + u':';
    }
  }

  std::vector<std::u16string> path_;
  std::u16string text_;
  std::vector<std::u16string> issues_;
};

Result Parse(const std::string& text, AnnotationReader& reader) {
  try {
    if (text.find("<!DOCTYPE") != std::string::npos || xml::HasTooManyAttributes(text)) {
      throw AnnotationReader::NotOurs();
    }
    xml::Parse(text, "TrellisDoc", reader);
  } catch (const AnnotationReader::NotOurs&) {
    return Result::Failure("Load error");
  } catch (const xercesc::SAXException& problem) {
    return Result::Failure("Load error: " + WStringToStdString(problem.getMessage()));
  } catch (const xercesc::XMLException& problem) {
    return Result::Failure("Load error: " + WStringToStdString(problem.getMessage()));
  }
  return Result::Ok();
}

/// The line with these page and line numbers. Where several have them, it is the one that was
/// quoted, else the nearest in time.
std::size_t FindNumberedLine(const ProofMarks& marks, const AnnotatedLine& wanted) {
  const std::vector<ProofLine>& lines = marks.lines();
  const std::vector<std::size_t> same = marks.FindLines(wanted.page, wanted.number);
  if (same.empty()) return marks.FindLine(wanted.page, wanted.number);
  const auto is_quoted = [&](std::size_t at) {
    const ProofLine& line = lines[at];
    const std::u16string text = ToUpperW(ProofMarks::TextOf(*line.paragraph));
    return !wanted.quote.empty() &&
           text.find(ToUpperW(wanted.quote), line.start) < static_cast<std::size_t>(line.end);
  };
  if (const auto quoted = std::ranges::find_if(same, is_quoted); quoted != same.end()) {
    return *quoted;
  }
  if (wanted.time == 0) return same.front();
  return *std::ranges::min_element(
      same, {}, [&](std::size_t at) { return std::abs(lines[at].time - wanted.time); });
}

/// The line that is meant. Lines may have moved since the transcript went out, but their times
/// haven't. Title pages have no times of their own.
const ProofLine& FindLine(const ProofMarks& marks, const AnnotatedLine& wanted) {
  constexpr int kTitlePages = 3;
  const std::vector<ProofLine>& lines = marks.lines();
  std::size_t at = FindNumberedLine(marks, wanted);
  const ProofLine& numbered = lines[at];
  while (wanted.time > lines[at].time && at + 1 < lines.size()) ++at;
  while (wanted.time < lines[at].time && at > 0) --at;
  const bool is_certain = lines[at].time == wanted.time && wanted.time != 0;
  return is_certain || lines[at].page > kTitlePages ? lines[at] : numbered;
}

/// Finds the quote behind the line's start, else anywhere in its paragraph. The proofreader may
/// have seen capitals only, so case doesn't count in the end.
std::size_t FindQuote(const ProofLine& line, const std::u16string& quote) {
  const std::u16string text = ProofMarks::TextOf(*line.paragraph);
  const std::size_t exact = text.find(quote, line.start);
  if (exact < static_cast<std::size_t>(line.end)) return exact;
  const std::u16string capitals = ToUpperW(text);
  const std::size_t found = capitals.find(ToUpperW(quote), line.start);
  return found != npos ? found : capitals.find(ToUpperW(quote));
}

}  // namespace

std::u16string ExportTrellisDocument(CEngDoc& document) {
  const ProofMarks marks(document);
  const std::vector<ProofLine>& lines = marks.lines();
  const bool all_caps = document.header().layout.all_caps_print != 0;
  xml::XmlOutput xml;
  xml.Open(u"trellisdoc");
  xml.Open(u"lines");
  PlainCharacters plain(all_caps, u' ');
  for (std::size_t i = 0; i < lines.size(); ++i) {
    const ProofLine& line = lines[i];
    const bool wraps = i + 1 < lines.size() && lines[i + 1].paragraph == line.paragraph;
    const ExportedPart part{{document, *line.paragraph, line.index},
                            wraps ? lines[i + 1].index : line.paragraph->GetTextLength()};
    if (line.start == line.end && part.at.IsLastParagraph()) break;
    if (line.start == 0) plain = PlainCharacters(all_caps, u' ');
    std::u16string text = LeadOf(part.at, line.start == 0);
    for (const VisibleRun& run : part.GetVisibleRuns()) text += plain(run.text);
    if (wraps && text.ends_with(u' ')) text.pop_back();
    if (line.start == 0) {
      text += GetTabbedLabel(document, *line.paragraph, static_cast<int>(text.size()));
    }
    xml.Open(u"line");
    xml.Attribute(u"pg", line.page);
    xml.Attribute(u"ln", line.number);
    xml.Attribute(u"tc", line.time);
    xml.Text(text);
    xml.Close(u"line");
  }
  xml.Close(u"lines");
  xml.Close(u"trellisdoc");
  return Utf8ToWide(xml.Take());
}

Result ImportTrellisProofreading(CEngDoc& document, std::u16string_view xml, int& changes) {
  AnnotationReader reader;
  if (Result parsed = Parse(WideToUtf8(xml), reader); !parsed) return parsed;
  ProofMarks marks(document);
  for (const AnnotatedLine& annotated : reader.lines) {
    if (!annotated.is_marked || marks.lines().empty()) continue;
    const ProofLine& line = FindLine(marks, annotated);
    if (const std::size_t start = FindQuote(line, annotated.quote); start != npos) {
      marks.AddPassage(line, static_cast<int>(start),
                       static_cast<int>(start + annotated.quote.size()));
    }
    marks.AddComment(line, IntToWideText(annotated.page) + u'/' + IntToWideText(annotated.number) +
                               u' ' + annotated.issues + u' ' + annotated.remark);
  }
  changes = marks.Apply();
  return Result::Ok();
}

}  // namespace quorvex
