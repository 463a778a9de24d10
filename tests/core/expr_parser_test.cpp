#include "core/text/expr_parser.h"

#include <gtest/gtest.h>

namespace quorvex {
namespace {

TEST(ExprParser, WorksOutFormulas) {
  ExprParser parser;
  struct {
    const char *text, *result;
  } cases[] = {
      {"2+3*4", "14"},
      {"(2+3)*4 - -1", "21"},
      {"7 % 4 / 2", "1.5"},
      {"10-2-3", "5"},
      {"PAGES=120", "120"},
      {"rate = 3.75", "3.75"},
      {"Pages*RATE", "450"},
      {"1/3", "0.333333"},
      {"250000*50", "12500000"},
      {"10250.25+100", "10350.25"},
      {"100000/3", "33333.33"},
      {"10/3", "3.33333"},
      {"0.1+0.2-0.3", "0"},
      {"1/80000", "0.0000125"},
      {"", "Error: Number expected (col 1)"},
      {"2*", "Error: Number expected (col 3)"},
      {"(2", "Error: Missing parenthesis (col 3)"},
      {"2 3", "Error: Unexpected character (col 3)"},
      {"5/(PAGES-120)", "Error: Division by zero (col 14)"},
      {"NEW=1/0", "Error: Division by zero (col 8)"},
      {"NEW", "Error: Unknown name NEW (col 4)"},
  };
  for (const auto& c : cases) EXPECT_EQ(parser.Evaluate(c.text), c.result) << c.text;
  EXPECT_EQ(parser.Evaluate(std::string(100, '(') + '1' + std::string(100, ')')), "1");
  EXPECT_TRUE(parser.Evaluate(std::string(100'000, '(')).starts_with("Error"));
}

}  // namespace
}  // namespace quorvex
