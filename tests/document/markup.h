#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

/// A small transcript with a position in it, written as text:
///
///   "<1>Good <2>mor|ning\n[redact]secret"
///
/// Each line is a paragraph. "<2>" begins a translation of two strokes, "[redact]", "[type]" and so
/// on a kind of text, "[font3]" a font. "(1)" at the start of a line stands for a paragraph that
/// begins with the text of one stroke. "|" is the position; "^" in its place at the start of a line
/// stands before the paragraph's start. Strokes are numbered from 1 in their milliseconds.
struct MarkedTranscript {
  std::unique_ptr<CEngDoc> document;
  std::unique_ptr<CDocHandle> at;
};

MarkedTranscript FromMarkup(std::string_view markup);
std::string ToMarkup(const CEngDoc& document, const CDocHandle* at = nullptr);
inline std::string ToMarkup(const MarkedTranscript& transcript) {
  return ToMarkup(*transcript.document, transcript.at.get());
}

/// The numbers of all strokes, with "|" between paragraphs: "1 2 3|4".
std::string StrokesOf(const CEngDoc& document);

/// Each letter on the pages from one place to another, behind the format and label of whoever says
/// it. The small and the capital one are the same.
std::vector<std::string> ListSaid(const CDocHandle& from, const CDocHandle& to);
std::vector<std::string> ListSaid(CEngDoc& document);

}  // namespace quorvex
