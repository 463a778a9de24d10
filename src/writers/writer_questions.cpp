#include "writers/writer_questions.h"

#include <algorithm>

#include "core/prompts.h"
#include "core/text/strings.h"
#include "string_ids/writers.h"

namespace quorvex {

bool AskToTryAgain(const std::string& writer, const std::string& trouble) {
  constexpr int kRetry = 0;
  return ShowAlert(str::kWriterDoesNotAnswer, Buttons::kOwnLabels,
                   "\n" + writer + ": " + trouble) == kRetry;
}

int AskWhereToStart() {
  const int answer = ShowAlert(str::kStartFromWhichStroke, Buttons::kOwnLabels);
  if (answer == static_cast<int>(WriterStart::kFirst)) return 0;
  if (answer != static_cast<int>(WriterStart::kOther)) return kAfterLastStroke;
  // The user counts from 1, as the window with the notes does.
  std::string number = "1";
  AskForText(str::kEnterStartingStroke, number);
  return std::max(StringToInt(number) - 1, 0);
}

bool AskToTakeOlder() {
  return Prompts::Get().ShowText(
             "The writer holds strokes that may be older than this job.\n"
             "Do they belong to it? If not, they stay in the writer.",
             Buttons::kYesNoSafe) == Answer::kYes;
}

WriterStart AskWhereToResume() {
  const int answer = ShowAlert(str::kStartFromWhichStroke, Buttons::kOwnLabels);
  return answer < 0 ? WriterStart::kOther : static_cast<WriterStart>(answer);
}

}  // namespace quorvex
