#pragma once

#include <map>
#include <string>
#include <string_view>

#include "source.h"

namespace resources {

/// Letters and digits with a capital in front: code knows "OpenText" as kOpenText.
bool IsSymbol(std::string_view text);
/// "go_to" of "GoTo".
std::string SnakeCase(std::string_view symbol);

/// The id of what its file gives no number. It depends on the name alone, so it stays the same
/// whatever is added around it, and it lies above all numbers that are given by hand.
int IdFromName(std::string_view symbol);

/// Ids and names that may be given only once.
class Register {
 public:
  /// Complains when one of the two is taken. An empty name is none.
  bool Claim(int id, const std::string& symbol, const Place& place, Faults& faults);

 private:
  std::map<std::string, Place> taken_;
};

}  // namespace resources
