#pragma once

#include <set>

namespace quorvex {

class CEngDoc;

/// Paragraphs that may be anybody's, since strokes are missing above them:
/// `document.Get<NamelessParagraphs>()`.
struct NamelessParagraphs {
  explicit NamelessParagraphs(CEngDoc& /*document*/) {}

  std::set<int> ids;
};

}  // namespace quorvex
