#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "dictionary/dix_registry.h"

namespace quorvex {

/// The meanings of one key in several dictionaries, with a line for each dictionary that has the
/// key.
class KeyReview {
 public:
  /// Returns an open dictionary. It is called each time, since a translation may end meanwhile and
  /// close its own.
  using OpenDictionary = std::function<CDixDoc*()>;

  struct Line {
    std::string prefix;  ///< the dictionary's name
    std::string text;    ///< the entry's text, then "~~" and the comment if it has one
    OpenDictionary open;
    std::filesystem::path file;  ///< the dictionary's file, when `open` isn't set
  };

  KeyReview(DixEntry entry, DixRegistry& registry, OpenDictionary session);

  const std::vector<Line>& lines() const { return lines_; }
  void Clear() { lines_.clear(); }

  void LookIntoMain(std::string_view name, OpenDictionary main);
  void LookIntoSession();
  /// Looks the key up in a file, following redirections. A file that doesn't exist isn't made.
  void LookIntoFile(std::string_view name, const std::filesystem::path& file);

  /// Deletes the key from the line's dictionary and removes the line. The line stays when the
  /// dictionary can't be opened.
  void DeleteLine(std::size_t line);
  /// Deletes the entries of all lines but one, or of all lines when `kept` isn't one of them.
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
