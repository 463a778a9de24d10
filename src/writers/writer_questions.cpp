#include "writers/writer_questions.h"

#include <algorithm>

#include "core/files/paths.h"
#include "core/log.h"
#include "core/post.h"
#include "core/prompts.h"
#include "core/text/strings.h"
#include "string_ids/writers.h"

namespace quorvex {

bool AskToTryAgain(const std::string& writer, const std::string& trouble) {
  constexpr int kRetry = 0;
  return ShowAlert(str::kWriterDoesNotAnswer, Buttons::kOwnLabels,
                   "\n" + writer + ": " + trouble) == kRetry;
}

int AskWhereToStart(const NotedStrokes& noted) {
  const int answer = ShowAlert(str::kStartFromWhichStroke, Buttons::kOwnLabels);
  const bool is_chosen = answer == static_cast<int>(WriterStart::kOther);
  if (answer != static_cast<int>(WriterStart::kFirst) && !is_chosen) return kAfterLastStroke;
  // The user counts from 1, as the window with the notes does.
  std::string number = "1";
  if (is_chosen) AskForText(str::kEnterStartingStroke, number);
  const int first = std::max(StringToInt(number) - 1, 0);
  if (first >= noted.end) return first;
  const bool has_others = first < noted.first;
  const std::string question =
      "This job or an earlier one has the writer's strokes from number " +
      std::to_string(noted.first + 1) + " to " + std::to_string(noted.end) +
      " already.\nRead only " +
      (has_others ? "the others, before and behind them?" : "those behind them?");
  if (Prompts::Get().ShowText(question, Buttons::kYesNo) != Answer::kYes) return first;
  return static_cast<int>(has_others ? WithoutNoted(first) : noted.end);
}

std::string DescribeStrokes(std::int64_t count) {
  return std::to_string(count) + (count == 1 ? " stroke" : " strokes");
}

void TellOfKeptStrokes(const std::string& writer, std::int64_t strokes, const std::string& whose) {
  const std::string text = "The writer (" + writer + ") holds " + DescribeStrokes(strokes) + whose;
  WriteLog(text);
  Post::Get().Send([text] { Prompts::Get().ShowText(text, Buttons::kOk); });
}

void TellOfReturnedStrokes(const std::string& writer, std::int64_t strokes,
                           const std::filesystem::path& notes, bool is_certain) {
  TellOfKeptStrokes(writer, strokes,
                    std::string(is_certain ? "" : ", perhaps") + " for the interrupted job\n" +
                        PathText(notes) +
                        ".\nWhat was written there comes into that job when it is opened. No "
                        "realtime output sends it.");
}

WriterStart AskWhereToResume() {
  const int answer = ShowAlert(str::kStartFromWhichStroke, Buttons::kOwnLabels);
  return answer < 0 ? WriterStart::kOther : static_cast<WriterStart>(answer);
}

}  // namespace quorvex
