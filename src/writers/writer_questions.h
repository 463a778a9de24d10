#pragma once

#include <cstdint>
#include <filesystem>
#include <string>

namespace quorvex {

// What drivers ask the user, on the engine's thread.

/// Tells that a machine doesn't answer, and why. True when the user wants to try again.
bool AskToTryAgain(const std::string& writer, const std::string& trouble);

/// Where to go on in a machine that holds strokes already, in the order of the buttons.
enum class WriterStart { kLast, kFirst, kOther };

inline constexpr int kAfterLastStroke = -1;
/// A machine with no more strokes than this is taken up again without a question.
inline constexpr int kFewStrokes = 10;
inline constexpr int kAlwaysAsk = -1;
/// The most strokes that a question about the start waits for, or that practice begins with, though
/// they may be older: a few are soon deleted.
inline constexpr int kMostOlder = 30;

/// The machine's strokes that jobs of this computer have.
struct NotedStrokes {
  std::int64_t first = 0;
  std::int64_t end = 0;
};

/// The number of the first stroke that is wanted, or `kAfterLastStroke`. Whoever wants some that
/// are noted already is asked whether they are to come once more. If only those before and behind
/// them are, the answer is `WithoutNoted` of the first one.
int AskWhereToStart(const NotedStrokes& noted = {});
constexpr std::int64_t WithoutNoted(std::int64_t first) { return kAfterLastStroke - 1 - first; }
/// "1 stroke", "2 strokes".
std::string DescribeStrokes(std::int64_t count);
/// Tells of strokes that a machine has kept " for …", without waiting for the user.
void TellOfKeptStrokes(const std::string& writer, std::int64_t strokes, const std::string& whose);
/// Tells that they have gone to the notes of an interrupted job.
void TellOfReturnedStrokes(const std::string& writer, std::int64_t strokes,
                           const std::filesystem::path& notes, bool is_certain = true);
/// Where to go on when a suspended link is resumed. "Other" means where it was left.
WriterStart AskWhereToResume();

}  // namespace quorvex
