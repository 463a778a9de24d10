#include "jobs/disc/disc_writing.h"

#include "core/prompts.h"
#include "core/text/code_page.h"
#include "jobs/files/file_steps.h"
#include "jobs/files/watched_work.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/jobs.h"

namespace quorvex {
namespace {

/// For the disc's directories and the padding behind its files.
constexpr std::int64_t kKilobytesOfOverhead = 1024;

/// Shows that something goes on during the call, since a recorder needs seconds for anything. False
/// when the user cancels.
bool WaitForRecorder(int text_id, const std::function<void()>& call) {
  WatchedWork work(str::kBurning, text_id, 0);
  const Result done = work.Run({}, [&](const ByteWatch&) {
    call();
    return Result::Ok();
  });
  return done && !work.IsCancelled();
}

std::optional<DiscRecorder> ChooseRecorder() {
  std::vector<DiscRecorder> recorders;
  if (!WaitForRecorder(str::kReading, [&] { recorders = DiscBurner::ListRecorders(); })) return {};
  const std::string named = GetUserSet().profile.ReadText(Profile::kUserInfo, "DiscRecorder");
  if (!named.empty()) recorders.insert(recorders.begin(), {named, NarrowToUtf8(named)});
  if (recorders.empty()) {
    ShowAlert(str::kNoBurners);
    return {};
  }
  std::vector<std::string> names;
  for (const DiscRecorder& recorder : recorders) names.push_back(recorder.name);
  const int row = names.size() == 1 ? 0 : Prompts::Get().PickFromList(str::kWhichBurner, names);
  return row < 0 ? std::nullopt : std::optional(recorders[row]);
}

std::optional<DiscMediaInfo> FindWritableDisc(const DiscRecorder& recorder) {
  std::optional<DiscMediaInfo> media;
  if (!WaitForRecorder(str::kReading, [&] { media = DiscBurner::QueryMedia(recorder); })) return {};
  if (media && media->writable) return media;
  ShowAlert(media ? str::kDiskNotWritable : str::kNoDiskInBurner);
  return {};
}

bool Erase(const DiscRecorder& recorder) {
  bool erased = false;
  if (!WaitForRecorder(str::kDeleting, [&] { erased = DiscBurner::EraseDisc(recorder); })) {
    return false;
  }
  if (!erased) ShowAlert(str::kDiscNotErased);
  return erased;
}

}  // namespace

std::optional<ReadyDisc> PrepareDisc() {
  const std::optional<DiscRecorder> recorder = ChooseRecorder();
  std::optional<DiscMediaInfo> media = recorder ? FindWritableDisc(*recorder) : std::nullopt;
  if (media && media->rewritable && !media->blank) {
    const int answer = ShowAlert(str::kEraseRewritableDisk, Buttons::kYesNoSafe);
    if (answer != Answer::kNo) {
      media =
          answer == Answer::kYes && Erase(*recorder) ? FindWritableDisc(*recorder) : std::nullopt;
    }
  }
  if (!media) return std::nullopt;
  return ReadyDisc{*recorder,
                   static_cast<std::int64_t>(media->free_bytes / 1024) - kKilobytesOfOverhead};
}

bool WriteDisc(const ReadyDisc& disc, const std::vector<std::filesystem::path>& files) {
  std::uint64_t bytes = 0;
  for (const std::filesystem::path& file : files) bytes += GetFileSize(file);
  bool is_cancelled = false;
  try {
    WatchedWork work(str::kBurning, str::kWriting, bytes);
    return static_cast<bool>(work.Run({}, [&](const ByteWatch& watch) {
      DiscBurner::BurnFiles(disc.recorder, files,
                            [&](std::size_t done) { return !(is_cancelled = !watch(done)); });
      return Result::Ok();
    }));
  } catch (const IMAPIException& failure) {
    ShowAlert(is_cancelled ? str::kBurnCancelled : failure.id, Buttons::kOk, failure.text);
    return false;
  }
}

}  // namespace quorvex
