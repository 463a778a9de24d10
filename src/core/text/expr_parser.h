#pragma once

#include <map>
#include <string>
#include <string_view>

namespace quorvex {

/// Works out "NAME=2*(3+4)" and the like; names keep their values for later expressions.
class ExprParser {
 public:
  /// The result, such as "10350.25" or "3.33333", or "Error: what (col n)".
  std::string Evaluate(std::string_view text);

 private:
  std::map<std::string, double, std::less<>> variables_;
};

}  // namespace quorvex
