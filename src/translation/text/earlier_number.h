#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace quorvex {

/// A number in the text before the writing place that has to be written in another way.
struct EarlierNumber {
  int characters_before;  ///< from its start to the end of the text
  int size;
  std::string text;
};

/// A number is written before anybody knows what follows. `next` may show that it is an hour, as in
/// "230 in the afternoon", or the first of a range, whose numbers look alike: "10 to 15", "$50 or
/// $60", "forty to fifty thousand", "from 2:30 to 4:15". An hour that was only said may turn out to
/// be the number of a house: "930 Oak Street".
std::optional<EarlierNumber> FindEarlierNumber(std::string_view before, std::string_view next,
                                               bool hour_was_said);

/// The second number of "eight or 830" and "from nine to 1030" as an hour, unless it surely is an
/// amount, and that of "one twenty by two fifty" as a length; empty for others.
std::string ReadSecondNumber(std::string_view before, std::string_view number, bool is_amount);

}  // namespace quorvex
