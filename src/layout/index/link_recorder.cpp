#include "layout/index/link_recorder.h"

#include <boost/regex.hpp>
#include <optional>

#include "core/files/paths.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/model/paragraph_label.h"
#include "document/model/print_command.h"
#include "document/model/redaction.h"
#include "layout/pages/running_text.h"

namespace quorvex {
namespace {

std::wstring ToWide(std::u16string_view text) { return {text.begin(), text.end()}; }

/// A name as a regular expression that finds just that.
std::wstring Escape(std::u16string_view name) {
  std::wstring escaped;
  for (const char16_t character : name) {
    if (std::u16string_view(u".[]{}()\\*+?|^$/-").find(character) != std::u16string_view::npos) {
      escaped += L'\\';
    }
    escaped += static_cast<wchar_t>(character);
  }
  return escaped;
}

/// The pattern with names in place of "*", between ends of words. None when it can't be read.
std::optional<boost::wregex> MakeExpression(const std::u16string& pattern,
                                            const std::wstring& names) {
  std::wstring text;
  for (const char16_t character : pattern) {
    if (character == u'*') {
      text += names;
    } else {
      text += static_cast<wchar_t>(character);
    }
  }
  try {
    return boost::wregex(L"\\b(?:" + text + L")\\b");
  } catch (const boost::regex_error&) {
    return std::nullopt;
  }
}

}  // namespace

/// Turns places on a page into points of its sheet.
class LinkRecorder::PointsOf {
 public:
  PointsOf(const Page& page, const SheetPlace& place)
      : place_(place), height_(place.sheet_height != 0 ? place.sheet_height : page.height) {}

  LinkArea operator()(const PageLine& line, int left, int right) const {
    constexpr int kBelow = 50;  // letters hang below the line
    LinkArea area;
    area.page = line.position.page;
    area.abs_page = line.position.abs_page;
    area.line = line.number;
    area.left = X(left);
    area.right = X(right);
    area.top = Y(line.top + line.space_above);
    area.bottom = Y(line.bottom() + kBelow);
    return area;
  }

 private:
  static constexpr int kTwips = 20;

  int X(int x) const { return static_cast<int>((place_.left + x * place_.scale_x) / kTwips); }
  int Y(int y) const {
    return static_cast<int>((height_ - place_.top - y * place_.scale_y) / kTwips);
  }

  const SheetPlace& place_;
  int height_;
};

/// Finds the entries of groups that have a pattern in running text. One expression with all names
/// says first whether a line has any.
class LinkRecorder::WordLinks {
 public:
  void Find(PdfLinkTable& table, const PageLine& line, const PointsOf& points) {
    std::optional<RunningText> words;
    std::wstring text;
    // Selecting an entry adds none, so the groups stay where they are.
    for (std::size_t i = 0; i < table.groups().size(); ++i) {
      const LinkGroup& group = table.groups()[i];
      if (group.pattern.empty() || group.entries.empty()) continue;
      if (!words) {
        words.emplace(line);
        text = ToWide(words->text);
      }
      Group& finder = Prepare(i, group);
      if (!finder.any || !boost::regex_search(text, *finder.any)) continue;
      for (auto& [name, expression] : finder.entries) {
        if (!expression) expression = MakeExpression(group.pattern, Escape(name));
        boost::wsmatch match;
        if (!expression || !boost::regex_search(text, match, *expression)) continue;
        const auto begin = static_cast<std::size_t>(match.position());
        const auto end = begin + static_cast<std::size_t>(match.length());
        table.SelectGroup(group.name);
        table.SelectEntry(name);
        table.AddArea(points(line, words->places[begin], words->places[end]));
      }
    }
  }

 private:
  struct Group {
    std::u16string pattern;
    std::size_t size = 0;
    std::optional<boost::wregex> any;
    std::vector<std::pair<std::u16string, std::optional<boost::wregex>>> entries;
  };

  /// The expressions for a group. They are made anew when it has grown, as it does while pages are
  /// recorded.
  Group& Prepare(std::size_t index, const LinkGroup& group) {
    groups_.resize(std::max(groups_.size(), index + 1));
    Group& finder = groups_[index];
    if (finder.pattern == group.pattern && finder.size == group.entries.size()) return finder;
    finder = {group.pattern, group.entries.size(), std::nullopt, {}};
    std::wstring names;
    for (const auto& [name, entry] : group.entries) {
      if (name.empty()) continue;
      if (!names.empty()) names += L'|';
      names += Escape(name);
      finder.entries.emplace_back(name, std::nullopt);
    }
    if (!names.empty()) finder.any = MakeExpression(group.pattern, L"(?:" + names + L")");
    return finder;
  }

  std::vector<Group> groups_;
};

LinkRecorder::LinkRecorder(CEngDoc& document, PdfLinkTable& table)
    : document_(document), table_(table), word_links_(std::make_unique<WordLinks>()) {}
LinkRecorder::~LinkRecorder() = default;

void LinkRecorder::Record(const Page& page, const SheetPlace& place) {
  const PointsOf points(page, place);
  for (const PageLine& line : page.lines) {
    if (line.kind != LineKind::kText) continue;
    const CParagraph* paragraph = document_.GetParagraphById(line.start.paragraph);
    if (!paragraph) continue;
    if (line.first) {
      ReadCommands(*paragraph);
      RecordLabel(*paragraph, line.position);
      if (!attachment_.empty()) RecordAttachment(*paragraph, line, points);
    }
    word_links_->Find(table_, line, points);
  }
}

void LinkRecorder::ReadCommands(const CParagraph& paragraph) {
  const CParagraph* command = &paragraph;
  while (command->Previous() && !CountsOnPage(document_, *command->Previous())) {
    command = command->Previous();
  }
  for (; command != &paragraph; command = command->Next()) {
    if (!command->IsPrintCommand()) continue;
    const std::u16string text = GetShownText(document_, *command);
    const bool is_hidden = !text.empty() && text.find_first_not_of(u' ') == text.npos;
    if (is_hidden) continue;
    if (command->GetFormat() == kAttachmentCommand) attachment_ = text;
    if (command->GetFormat() != kIndexCommand || text.find(u'|') != text.npos) continue;
    if (text.find(u'*') != text.npos) {
      table_.SetGroupPattern(text);
    } else {
      table_.SelectGroup(text);
    }
  }
}

/// Records where a line of an index leads: "Exhibit A{TR:3}{P12}" leads to page 12.
void LinkRecorder::RecordLabel(const CParagraph& paragraph, const PagePosition& position) {
  const std::u16string label = GetLabelText(document_, paragraph);
  std::size_t field = label.find(u'{');
  if (field == label.npos) return;
  std::u16string text = GetShownText(document_, paragraph);
  text.erase(text.find_last_not_of(u' ') + 1);
  table_.SelectEntry(field == 0 ? text : label.substr(0, field));
  table_.SetEntryTarget(text);
  for (; field != label.npos; field = label.find(u'{', field + 1)) {
    if (label.compare(field + 1, 1, u"P") != 0) continue;
    const std::size_t number = label.find_first_of(u"0123456789}", field);
    if (number == label.npos || label[number] == u'}') continue;
    LinkArea area;
    area.page = WStringToInt(std::u16string_view(label).substr(number));
    area.listed_on = position.abs_page;
    area.listed_at = position.abs_line + 1;
    table_.AddArea(area);
  }
}

void LinkRecorder::RecordAttachment(const CParagraph& paragraph, const PageLine& line,
                                    const PointsOf& points) {
  const PageLayout& layout = document_.header().layout;
  const std::u16string label = GetLabelText(document_, paragraph);
  const std::size_t page_field = label.find(u"{P");
  if (page_field != label.npos && page_field > 0) {
    const std::u16string name = label.substr(0, label.find(u'{'));
    table_.SelectEntry(name);
    table_.SetEntryAttachment(attachment_);
    const int width = static_cast<int>(name.size()) * layout.twips_per_unit;
    table_.AddArea(points(line, line.text_left, line.text_left + width));
  } else {
    table_.SelectGroup({});
    table_.SelectEntry(StdStringToWString(GetFileNamePart(WStringToStdString(attachment_))));
    table_.SetEntryAttachment(attachment_);
    // Beside the line's number.
    const int left = line.text_left - layout.line_number_margin - 3 * layout.twips_per_unit;
    table_.AddArea(points(line, left, left + 2 * layout.twips_per_unit));
  }
  attachment_.clear();
}

}  // namespace quorvex
