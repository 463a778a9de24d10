#include "names.h"

#include <algorithm>
#include <cctype>
#include <cstdint>

namespace resources {

bool IsSymbol(std::string_view text) {
  return !text.empty() && std::isupper(static_cast<unsigned char>(text[0])) &&
         std::ranges::all_of(text, [](unsigned char c) { return std::isalnum(c); });
}

std::string SnakeCase(std::string_view symbol) {
  std::string name;
  for (const unsigned char c : symbol) {
    if (std::isupper(c) && !name.empty()) name += '_';
    name += static_cast<char>(std::tolower(c));
  }
  return name;
}

int IdFromName(std::string_view symbol) {
  constexpr std::uint32_t kFirst = 1'000'000'000;
  std::uint32_t hash = 2166136261;  // FNV-1a
  for (const unsigned char c : symbol) hash = (hash ^ c) * 16777619;
  return static_cast<int>(kFirst + hash % kFirst);
}

bool Register::Claim(int id, const std::string& symbol, const Place& place, Faults& faults) {
  const auto claim = [&](const std::string& what) {
    const auto [first, is_new] = taken_.emplace(what, place);
    if (!is_new) faults.Add(place, first->second.Text() + " already has the " + what);
    return is_new;
  };
  return (symbol.empty() || claim("name " + symbol)) && claim("id " + std::to_string(id));
}

}  // namespace resources
