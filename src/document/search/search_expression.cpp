#include "document/search/search_expression.h"

#include <algorithm>
#include <locale>
#include <stdexcept>

#include "core/prompts.h"
#include "core/text/code_page.h"
#include "document/model/text_codes.h"

namespace quorvex {
namespace {

// The regex library needs wide characters of the system's size. Each unit becomes one of them, so
// that indexes stay the same. A locked space is a blank: "exhibit 5" is found however it was
// written.
std::wstring Widen(std::u16string_view text) {
  std::wstring wide(text.begin(), text.end());
  std::ranges::replace(wide, static_cast<wchar_t>(kLockSpace), L' ');
  return wide;
}

/// A locale in which accented letters count as letters, if the system has one.
const std::locale& TextLocale() {
  static const std::locale locale = [] {
    try {
      return std::locale("C.UTF-8");
    } catch (const std::runtime_error&) {
      return std::locale::classic();
    }
  }();
  return locale;
}

void Tell(std::u16string_view pattern, std::string_view explanation) {
  Prompts::Get().ShowText("Invalid regular expression: \"" + WStringToStdString(pattern) + "\" (" +
                              std::string(explanation) + ")",
                          Buttons::kOk);
}

std::u16string FillTemplate(std::u16string_view form, const boost::wcmatch& groups,
                            const wchar_t* start, std::u16string_view searched) {
  std::u16string text;
  for (std::size_t i = 0; i < form.size(); ++i) {
    const std::size_t group = i + 1 < form.size() ? std::size_t(form[i + 1]) - u'0' : 10;
    if (form[i] == u'\\' && group < 10 && group < groups.size()) {
      const auto& found = groups[static_cast<int>(group)];
      if (found.matched) {
        text += searched.substr(static_cast<std::size_t>(found.first - start),
                                static_cast<std::size_t>(found.length()));
      }
      ++i;
    } else {
      text += form[i];
    }
  }
  return text;
}

}  // namespace

std::shared_ptr<const SearchExpression> SearchExpression::Compile(std::u16string_view pattern) {
  std::string problem;
  auto compiled = Compile(pattern, problem);
  if (!compiled) Tell(pattern, problem);
  return compiled;
}

std::shared_ptr<const SearchExpression> SearchExpression::Compile(std::u16string_view pattern,
                                                                  std::string& problem) {
  auto compiled = std::make_shared<SearchExpression>();
  compiled->pattern_ = pattern;
  compiled->expression_.imbue(TextLocale());
  try {
    compiled->expression_.assign(Widen(pattern));
  } catch (const std::runtime_error& error) {
    problem = error.what();
    return nullptr;
  }
  return compiled;
}

SearchExpression::Outcome SearchExpression::Find(std::u16string_view text,
                                                 std::u16string_view replacement_template,
                                                 Match& match, std::size_t from) const {
  const std::wstring wide = Widen(text);
  boost::wcmatch groups;
  try {
    const auto flags = from > 0 ? boost::match_prev_avail : boost::match_default;
    if (!boost::regex_search(wide.data() + from, wide.data() + wide.size(), groups, expression_,
                             flags)) {
      return Outcome::kNothing;
    }
  } catch (const std::runtime_error&) {
    return Outcome::kTooHard;  // the library has given up, since this would take too long
  }
  match.start = static_cast<int>(groups[0].first - wide.data());
  match.length = static_cast<int>(groups.length());
  match.replacement = FillTemplate(replacement_template, groups, wide.data(), text);
  return Outcome::kFound;
}

void SearchExpression::TellTooHard() const { Tell(pattern_, "it takes too long"); }

}  // namespace quorvex
