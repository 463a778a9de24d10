#pragma once

#include <map>
#include <string>
#include <string_view>

namespace quorvex {

/// Works out expressions such as "NAME=2*(3+4)". Names keep their values for later expressions.
class ExprParser {
 public:
  /// The result, such as "10350.25" or "3.33333". For an error "Error: ", what is wrong, and the
  /// column.
  std::string Evaluate(std::string_view text);

 private:
  std::map<std::string, double, std::less<>> variables_;
};

}  // namespace quorvex
