#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "dictionary/dix_registry.h"

namespace quorvex {

/// What one key means in several dictionaries, a line for each that knows it.
class KeyReview {
 public:
  /// An open dictionary is asked for each time: a translation may end meanwhile.
  using OpenDictionary = std::function<CDixDoc*()>;

  struct Line {
    std::string prefix;  ///< names the dictionary
    std::string text;    ///< with "~~" and the comment, if there is one
    OpenDictionary open;
    std::filesystem::path file;  ///< where there is no open one
  };

  KeyReview(DixEntry entry, DixRegistry& registry, OpenDictionary session);

  const std::vector<Line>& lines() const { return lines_; }
  void Clear() { lines_.clear(); }

  void LookIntoMain(std::string_view name, OpenDictionary main);
  void LookIntoSession();
  /// Follows redirections. A file that isn't there is not made.
  void LookIntoFile(std::string_view name, const std::filesystem::path& file);

  /// Deletes the key from the line's dictionary. The line stays when that can't be opened.
  void DeleteLine(std::size_t line);
  /// Deletes all lines but one. With a number that is no line, all go.
  void DeleteAllExcept(std::size_t kept);

 private:
  void Look(CDixDoc* dictionary, unsigned flags, Line line);
  void DeleteLine(std::size_t line, CDixDoc* session);
  void DeleteFrom(CDixDoc* dictionary) const;
  DixRegistry::Lease OpenExisting(const std::filesystem::path& file) const;

  DixEntry entry_;
  DixRegistry& registry_;
  OpenDictionary session_;
  std::vector<Line> lines_;
};

}  // namespace quorvex
