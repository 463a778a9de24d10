#include "suggest/rules/meta_rule.h"

#include <algorithm>
#include <utility>

#include "core/text/chars.h"
#include "settings/rules/rule_lists.h"

namespace quorvex {
namespace {

constexpr char kEscape = '_';
/// Characters that would end a part or the whole command if they weren't escaped.
constexpr std::string_view kAlwaysEscaped = "_/{}";
/// Characters with a meaning of their own. The user takes that away by typing "_" in front of them.
constexpr std::string_view kEscapedByHand = "[%~\\";

/// The marks that may stand behind "/|". Each belongs to a value of its enum, from the second value
/// on.
constexpr std::string_view kCaseBeforeMarks = "<,";
constexpr std::string_view kCaseAfterMarks = ">.-";

bool IsEscapeByHand(std::string_view text, std::size_t at) {
  return text[at] == kEscape && at + 1 < text.size() && IsOneOf(text[at + 1], kEscapedByHand);
}

std::string Escape(std::string_view text) {
  std::string escaped;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (IsOneOf(text[i], kAlwaysEscaped) && !IsEscapeByHand(text, i)) escaped += kEscape;
    escaped += text[i];
  }
  return escaped;
}

std::string Unescape(std::string_view text) {
  std::string plain;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] == kEscape && i + 1 < text.size() && !IsEscapeByHand(text, i)) ++i;
    plain += text[i];
  }
  return plain;
}

/// Splits the text before each `opening` character and behind each character of `closing`, but not
/// at those that are escaped.
std::vector<std::string> SplitUnescaped(std::string_view text, char opening,
                                        std::string_view closing = {}) {
  std::vector<std::string> pieces;
  std::string piece;
  const auto end_piece = [&] {
    if (!piece.empty()) pieces.push_back(std::exchange(piece, {}));
  };
  for (std::size_t i = 0; i < text.size(); ++i) {
    const char c = text[i];
    if (c == opening) end_piece();
    piece += c;
    if (c == kEscape && i + 1 < text.size()) piece += text[++i];
    if (IsOneOf(c, closing)) end_piece();
  }
  end_piece();
  return pieces;
}

bool IsInBraces(std::string_view text) { return text.starts_with('{') && text.ends_with('}'); }

std::string_view InsideBraces(std::string_view text) { return text.substr(1, text.size() - 2); }

void ReadLeftBoundary(std::string_view value, MetaRow& row) {
  const std::size_t carets = std::min(value.find_first_not_of('^'), value.size());
  row.left = carets > 0 || value.empty() ? MetaRow::Left::kDelete : MetaRow::Left::kForce;
  row.deleted_characters = static_cast<int>(carets);
  value.remove_prefix(carets);
  if (carets > 0) value = value.starts_with('[') ? value.substr(1, value.rfind(']') - 1) : "";
  row.left_text = Unescape(value);
}

void ReadRightBoundary(std::string_view value, MetaRow& row) {
  if (value.empty()) {
    row.right = MetaRow::Right::kDelete;
  } else if (value == "<") {
    row.right = MetaRow::Right::kUsePrevious;
  } else {
    row.right = MetaRow::Right::kForce;
    row.right_text = Unescape(value);
  }
}

template <class Case>
void ReadCase(std::string_view value, std::string_view marks, Case& chosen) {
  const auto mark = value.empty() ? std::string_view::npos : marks.find(value.front());
  if (mark != std::string_view::npos) chosen = static_cast<Case>(mark + 1);
}

template <class Case>
std::string CasePart(Case chosen, std::string_view marks) {
  if (chosen == Case::kDefault) return {};
  return std::string("/|") + marks[static_cast<std::size_t>(chosen) - 1];
}

void ReadPart(char kind, std::string_view value, MetaRow& row) {
  switch (kind) {
    case '"':
      row.text = Unescape(value);
      break;
    case '\'':
      row.alternate_text = Unescape(value);
      break;
    case '<':
      ReadLeftBoundary(value, row);
      break;
    case '>':
      ReadRightBoundary(value, row);
      break;
    case '|':
      ReadCase(value, kCaseBeforeMarks, row.case_before);
      ReadCase(value, kCaseAfterMarks, row.case_after);
      break;
    case '?':
      row.mnemonic = value;
      break;
    default:
      break;
  }
}

std::string LeftPart(const MetaRow& row) {
  if (row.left == MetaRow::Left::kDefault) return {};
  if (row.left == MetaRow::Left::kForce) return "/<" + Escape(row.left_text);
  if (row.deleted_characters <= 0) return "/<";
  return "/<" + std::string(static_cast<std::size_t>(row.deleted_characters), '^') + '[' +
         Escape(row.left_text) + ']';
}

std::string RightPart(const MetaRow& row) {
  if (row.right == MetaRow::Right::kDefault) return {};
  if (row.right == MetaRow::Right::kForce) return "/>" + Escape(row.right_text);
  return row.right == MetaRow::Right::kDelete ? "/>" : "/><";
}

}  // namespace

MetaRule MetaRule::Read(std::string_view line) {
  if (line.find('=') == std::string_view::npos) return {};
  const std::string_view match = LineKey(line);
  const bool is_command = IsInBraces(match);
  return {is_command ? Kind::kCommand : Kind::kText,
          std::string(is_command ? InsideBraces(match) : match),
          SplitUnescaped(LineValue(line), '{', "}")};
}

std::string MetaRule::Line() const {
  std::string line = (kind == Kind::kCommand ? '{' + match + '}' : match) + '=';
  for (const std::string& row : rows) line += row;
  return line;
}

MetaRow MetaRow::Read(std::string_view text) {
  // A command such as "{.}" refers to another rule and has no parts of its own.
  const bool has_parts = text == "{}" || (text.starts_with("{/") && text.ends_with('}'));
  if (!has_parts) return {.text = std::string(text)};
  MetaRow row{.mnemonic = std::string(kPlainText)};
  for (const std::string& part : SplitUnescaped(InsideBraces(text), '/')) {
    if (part.size() > 1) ReadPart(part[1], std::string_view(part).substr(2), row);
  }
  return row;
}

std::string MetaRow::Text() const {
  if (!mnemonic) return text;
  std::string row = '{' + LeftPart(*this);
  if (!text.empty()) row += "/\"" + Escape(text);
  if (!alternate_text.empty()) row += "/'" + Escape(alternate_text);
  row += RightPart(*this);
  row += CasePart(case_before, kCaseBeforeMarks) + CasePart(case_after, kCaseAfterMarks);
  if (*mnemonic != kPlainText) row += "/?" + *mnemonic;
  return row + '}';
}

}  // namespace quorvex
