#include "jobs/disc/disc_burner.h"

#include <algorithm>
#include <boost/regex.hpp>
#include <cstdlib>

#include "core/files/paths.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "jobs/disc/run_program.h"
#include "string_ids/jobs.h"

namespace quorvex::DiscBurner {
namespace {

constexpr std::uint64_t kBlockBytes = 2048;

std::optional<ProgramOutput> Run(std::vector<std::string> commands, const LineWatch& watch = {}) {
  commands.insert(commands.begin(), {"xorriso", "-no_rc", "-abort_on", "FAILURE"});
  return RunProgram(std::move(commands), watch);
}

/// What the pattern's group holds in the first line that matches.
std::string FindText(const std::vector<std::string>& lines, const boost::regex& pattern) {
  boost::smatch match;
  for (const std::string& line : lines) {
    if (boost::regex_search(line, match, pattern)) return match[1];
  }
  return {};
}

std::uint64_t FindBytes(const std::vector<std::string>& lines, const boost::regex& blocks) {
  return std::strtoull(FindText(lines, blocks).c_str(), nullptr, 10) * kBlockBytes;
}

LineWatch FollowWriting(const ByteWatch& watch) {
  if (!watch) return {};
  return [&watch, told = std::uint64_t{0}](const std::string& line) mutable {
    static const boost::regex kWritten(R"(UPDATE : Writing: +(\d+)s)");
    const std::uint64_t before = told;
    told = std::max(told, FindBytes({line}, kWritten));
    return watch(told - before);
  };
}

}  // namespace

std::vector<DiscRecorder> ReadRecorders(const std::vector<std::string>& lines) {
  static const boost::regex kDevice(R"(^\d+ +-dev '([^']+)'.*: +'[^']*' '([^']*)')");
  std::vector<DiscRecorder> recorders;
  boost::smatch match;
  for (const std::string& line : lines) {
    if (!boost::regex_search(line, match, kDevice)) continue;
    recorders.push_back({TrimBlanks(match.str(2)), match[1]});
  }
  return recorders;
}

std::optional<DiscMediaInfo> ReadMedia(const std::vector<std::string>& lines) {
  static const boost::regex kStatus("^Media status : (.*)");
  static const boost::regex kRewritable("^Media current:.*(RW|-RAM|-RE|overwriteable)");
  static const boost::regex kFreeBlocks(R"(^Media blocks :.* (\d+) writable)");
  const std::string status = FindText(lines, kStatus);
  const auto says = [&status](std::string_view word) { return status.find(word) != status.npos; };
  if (status.empty() || says("not present")) return std::nullopt;
  DiscMediaInfo info;
  info.rewritable = !FindText(lines, kRewritable).empty();
  info.blank = says("is blank");
  const bool takes_more = info.blank || says("is appendable");
  info.writable = takes_more || info.rewritable;
  info.free_bytes = takes_more ? FindBytes(lines, kFreeBlocks) : 0;
  return info;
}

std::vector<DiscRecorder> ListRecorders() {
  const auto output = Run({"-devices"});
  return output ? ReadRecorders(output->lines) : std::vector<DiscRecorder>();
}

std::optional<DiscMediaInfo> QueryMedia(const DiscRecorder& recorder) {
  const auto output = Run({"-outdev", recorder.device, "-toc"});
  return output ? ReadMedia(output->lines) : std::nullopt;
}

bool EraseDisc(const DiscRecorder& recorder) {
  const auto output = Run({"-outdev", recorder.device, "-blank", "as_needed"});
  return output && output->succeeded;
}

void BurnFiles(const DiscRecorder& recorder, const std::vector<std::filesystem::path>& files,
               const ByteWatch& watch) {
  // "-dev" reads the earlier sessions, so their files stay in sight.
  std::vector<std::string> commands{"-dev", recorder.device, "-joliet",
                                    "on",   "-compliance",   "joliet_long_names"};
  for (const std::filesystem::path& file : files) {
    // A whole path can't be taken for a command.
    std::error_code ignored;
    commands.insert(commands.end(), {"-map", absolute(FollowLinks(file), ignored).native(),
                                     '/' + file.filename().native()});
  }
  commands.insert(commands.end(), {"-commit_eject", "all"});
  const auto output = Run(std::move(commands), FollowWriting(watch));
  if (!output) throw IMAPIException{str::kBurnUnexpectedError1, {}};
  if (output->succeeded) return;
  static const boost::regex kTrouble("^\\w+ : (?:SORRY|MISHAP|FAILURE|FATAL|ABORT) : (.*)");
  const std::string reason = FindText(output->lines, kTrouble);
  throw IMAPIException{reason.empty() ? str::kBurnRecorderError : str::kBurnFailed,
                       Utf8ToNarrow(reason)};
}

}  // namespace quorvex::DiscBurner
