#include "jobs/reports/index_collector.h"

#include <algorithm>
#include <deque>
#include <memory>
#include <optional>

#include "core/log.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/model/index_command.h"
#include "document/model/index_comments.h"
#include "document/model/redaction.h"
#include "document/pages/pagination.h"
#include "document/search/search_expression.h"
#include "document/search/search_template.h"

namespace quorvex {
namespace {

/// Stands in an expression for the break between the paragraph before and this one.
constexpr std::u16string_view kParagraphBreak = u"{N}";

std::optional<AutoIndex::Sorting> ReadSorting(std::u16string_view word) {
  if (word == kSortByText) return AutoIndex::Sorting::kByText;
  if (word == kSortByNumber) return AutoIndex::Sorting::kByNumber;
  if (word == kSortMixed) return AutoIndex::Sorting::kMixed;
  return std::nullopt;
}

/// The compiled expression. For a wrong one there is none, and a line in the log.
std::shared_ptr<const SearchExpression> CompileRule(std::u16string pattern) {
  // Braces would count repetitions.
  ReplaceAllW(pattern, u"\\{N}", kParagraphBreak);
  ReplaceAllW(pattern, kParagraphBreak, u"\\{N\\}");
  std::string problem;
  auto expression = SearchExpression::Compile(pattern, problem);
  if (!expression) WriteLog("Error: " + problem);
  return expression;
}

/// The text whose page numbers rise by the pages of an index: what follows it in its transcript,
/// up to where pages are numbered anew.
class MovedText {
 public:
  explicit MovedText(const CDocHandle& index) : start_(index) {
    if (start_.IsAtParagraphTextStart()) start_.SetBeforeParagraphStart();
    end_ = start_.IsBeforeParagraphStart() ? &start_.GetParagraph() : start_.GetParagraph().Next();
    // A command in front of the index speaks of the text behind it.
    while (start_.IsBeforeParagraphStart() && !start_.IsFirstParagraph() &&
           IsIndexItem(*start_.GetParagraph().Previous())) {
      start_ = CDocHandle(start_.GetDocument(), *start_.GetParagraph().Previous(), -1);
    }
    while (end_ && !SetsPageNumber(*end_)) end_ = end_->Next();
  }

  bool Holds(const CDocHandle& at) const {
    return &at.GetDocument() == &start_.GetDocument() && at.IsAtOrAfter(start_) &&
           (!end_ || at.GetParagraph().IsBefore(*end_));
  }

 private:
  CDocHandle start_;
  const CParagraph* end_;
};

class IndexCollector {
 public:
  IndexCollector(const CDocHandle& place, const ReportScope& scope)
      : moved_(place), scope_(scope) {}

  /// Visits every paragraph but the last, and leaves out an index that stands in the transcript
  /// already.
  void Walk(CEngDoc& document) {
    for (CParagraph* paragraph = &document.GetFirstParagraph(); paragraph && paragraph->Next();
         paragraph = paragraph->Next()) {
      if (CParagraph* const end = FindEndOfIndex(*paragraph)) {
        paragraph = end;
      } else if (const CDocHandle at(document, *paragraph); scope_.HoldsVolumeOf(at)) {
        Visit(at);
      }
    }
  }

  std::vector<AutoIndex> TakeIndexes() {
    for (AutoIndex& index : indexes_) index.Sort();
    return std::move(indexes_);
  }

 private:
  struct Rule {
    IndexCommand command;
    std::shared_ptr<const SearchExpression> expression;
  };

  void Visit(const CDocHandle& at) {
    const std::u16string label = at.IsPrintCommand() ? u"" : at.GetLabelText();
    const std::u16string text = label + GetShownText(at.GetDocument(), at.GetParagraph());
    // A command is never the paragraph before: a rule would find its own words there.
    if (IsIndexItem(at.GetParagraph())) {
      const IndexCommand command(text);
      CParagraph* const marked = FindTextBehind(at.GetDocument(), at.GetParagraph());
      return AddIndexEntry(command,
                           marked ? FindWords(command.item, {at.GetDocument(), *marked, -1}) : at);
    }
    const std::u16string both = previous_text_ + std::u16string(kParagraphBreak) + text;
    const std::size_t own_length = text.size() - label.size();
    for (const Rule& rule : rules_) {
      const bool spans = rule.command.pattern.find(kParagraphBreak) != text.npos;
      if (rule.expression) TryRule(rule, spans ? both : text, own_length, at);
    }
    previous_text_ = text;
  }

  /// Adds an item if the rule finds one in the subject, which ends with the `own_length` characters
  /// of the paragraph at `start`.
  void TryRule(const Rule& rule, std::u16string_view subject, std::size_t own_length,
               const CDocHandle& start) {
    SearchExpression::Match match;
    const auto outcome = rule.expression->Find(subject, rule.command.item, match);
    if (outcome == SearchExpression::Outcome::kTooHard) {
      WriteLog("Error: the expression of an index rule takes too long on a paragraph.");
    }
    if (outcome != SearchExpression::Outcome::kFound) return;
    IndexCommand command = rule.command;
    command.pattern.clear();
    command.item = match.replacement;
    rule.expression->Find(subject, rule.command.description, match);
    command.description = match.replacement;
    AddIndexEntry(command,
                  MoveInto(start, match.start - static_cast<int>(subject.size() - own_length)));
  }

  /// So many characters into the paragraph. A long one may have reached another page by then.
  static CDocHandle MoveInto(const CDocHandle& start, int characters) {
    CDocHandle at(start);
    at.SkipToTextChar();
    for (; characters > 0; --characters) {
      at.SetCharIndex(at.GetParagraph().text().NextText(at.GetCharIndex()));
    }
    return at;
  }

  /// An item stands in front of a paragraph. If its words are those of the text, as when they were
  /// marked for it, it means their place.
  static CDocHandle FindWords(std::u16string_view item, const CDocHandle& start) {
    const auto plain = [](std::u16string_view text) {
      std::u16string upper = ToUpperW(text);
      std::ranges::replace(upper, kLockSpace, u' ');
      return upper;
    };
    const std::size_t place =
        item.empty()
            ? item.npos
            : plain(GetShownText(start.GetDocument(), start.GetParagraph())).find(plain(item));
    return place == item.npos ? start : MoveInto(start, static_cast<int>(place));
  }

  void AddIndexEntry(const IndexCommand& command, const CDocHandle& at) {
    // Of a command that is redacted as a whole, only blanks are left.
    if (command.name.find_first_not_of(u' ') == command.name.npos) return;
    AutoIndex& index = FindIndex(ResolveIndexName(command.name));
    if (const auto sorting = ReadSorting(command.item)) {
      index.sorting = *sorting;
      return;
    }
    if (command.IsEmpty()) return;
    if (!command.pattern.empty()) return AddRule(command);
    const bool blank_line = command.format.starts_with(u'+');
    AutoIndexItem item{.format = command.format.substr(blank_line ? 1 : 0),
                       .text = ExpandSpeakerWildcards(at, command.item),
                       .description = ExpandSpeakerWildcards(at, command.description),
                       .locations = {{FormatLocation(command.location, at), moved_.Holds(at)}},
                       .blank_line_before = blank_line};
    std::ranges::replace(item.text, kLockSpace, u' ');
    index.Add(std::move(item));
  }

  /// Adds a rule, but only once: every volume of a case is apt to begin with the same ones.
  void AddRule(const IndexCommand& command) {
    if (std::ranges::find(rules_, command, &Rule::command) != rules_.end()) return;
    rules_.push_back({command, CompileRule(command.pattern)});
  }

  /// "PLEXBT\DFEXBT" means whichever of the two was used last, and the first while neither was.
  std::u16string ResolveIndexName(const std::u16string& name) {
    const std::size_t cut = name.find(u'\\');
    const std::u16string first = name.substr(0, cut);
    const std::u16string second = cut == name.npos ? name : name.substr(cut + 1);
    const auto recent = std::ranges::find_if(
        recent_names_, [&](const std::u16string& used) { return used == first || used == second; });
    const std::u16string chosen = recent != recent_names_.end() ? *recent : first;
    std::erase(recent_names_, chosen);
    recent_names_.push_front(chosen);
    return chosen;
  }

  AutoIndex& FindIndex(const std::u16string& name) {
    const auto found = std::ranges::find(indexes_, name, &AutoIndex::name);
    return found != indexes_.end() ? *found : indexes_.emplace_back(AutoIndex{.name = name});
  }

  const MovedText moved_;
  const ReportScope& scope_;
  std::vector<AutoIndex> indexes_;
  std::vector<Rule> rules_;
  std::deque<std::u16string> recent_names_;
  std::u16string previous_text_;
};

}  // namespace

std::vector<AutoIndex> CollectIndex(const CDocHandle& place, const ReportScope& scope) {
  IndexCollector collector(place, scope);
  scope.ForEachTranscript(place.GetDocument(),
                          [&collector](CEngDoc& walked) { collector.Walk(walked); });
  return collector.TakeIndexes();
}

}  // namespace quorvex
