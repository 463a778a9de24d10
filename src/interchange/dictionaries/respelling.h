#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

#include "core/text/strings.h"

namespace quorvex {

struct Respelling {
  std::string_view from;
  std::string_view to = {};
};

/// Takes the steps in their order, each through the whole text that the steps before it have left.
inline void Respell(std::string& text, std::initializer_list<Respelling> steps) {
  for (const Respelling& step : steps) {
    if (text.find(step.from) != std::string::npos) ReplaceAll(text, step.from, step.to);
  }
}

/// Removes the blanks inside braces. Those of "{ \"}" and "{\" }" stay: they tell an opening quote
/// from a closing one.
inline void RemoveBlanksInBraces(std::string& text) {
  Respell(text, {{"{ \"}", "\x1D"},
                 {"{\" }", "\x1E"},
                 {" }", "}"},
                 {"{ ", "{"},
                 {"\x1D", "{ \"}"},
                 {"\x1E", "{\" }"}});
}

/// Removes the first group that begins with `opening`, up to the next closing brace or the end.
/// False when there is no such group.
inline bool RemoveGroup(std::string& text, std::string_view opening) {
  const std::size_t begin = text.find(opening);
  if (begin == std::string::npos) return false;
  const std::size_t end = text.find('}', begin);
  text.erase(begin, end == std::string::npos ? end : end + 1 - begin);
  return true;
}

inline void RemoveGroups(std::string& text, std::string_view opening) {
  while (RemoveGroup(text, opening)) continue;
}

}  // namespace quorvex
