#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace resources {

/// Where something was written, so that a complaint can name the place.
struct Place {
  std::string file;
  int line = 0;

  std::string Text() const { return file + ":" + std::to_string(line); }
};

/// Collects every fault of a run, so that one build shows them all.
class Faults {
 public:
  void Add(const Place& place, const std::string& text);
  bool IsEmpty() const { return count_ == 0; }

 private:
  int count_ = 0;
};

struct Line {
  Place place;
  int indent = 0;
  std::string text;  ///< without the indent; blanks at the end may belong to a text
};

/// The lines of a resource file but for empty ones and comments, which start with "#".
std::vector<Line> ReadLines(const std::filesystem::path& file, Faults& faults);

/// The names of a folder's text files, sorted and without extension.
std::vector<std::string> ListSubjects(const std::filesystem::path& folder);

/// Replaces \n, \t, \" and \\ by what they stand for; nothing for any other escape.
std::optional<std::string> Unescape(std::string_view text);

std::string_view Trim(std::string_view text);
std::optional<int> ParseId(std::string_view text);

/// Takes a line apart from left to right.
class Scanner {
 public:
  explicit Scanner(std::string_view text) : rest_(Trim(text)) {}

  bool AtEnd() const { return rest_.empty(); }
  bool AtQuote() const { return rest_.starts_with('"'); }
  /// Up to the next blank, or to a character of `stops`, which stays.
  std::string Word(std::string_view stops = {});
  /// A text in quotation marks; nothing when there is none, or none that ends.
  std::optional<std::string> Quoted();
  bool Skip(char c);

 private:
  std::string_view rest_;
};

}  // namespace resources
