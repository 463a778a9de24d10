#include "translation/blocks/auto_blocks.h"

#include <algorithm>
#include <chrono>

#include "command_ids.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/resources.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/eng_doc.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/globals.h"
#include "translation/blocks/quiet_reading.h"

namespace quorvex {

namespace {

constexpr std::string_view kFolder = "AUTOBLOCK";
constexpr std::size_t kShortestBeginning = 10;
constexpr std::size_t kShownCharacters = 100;

std::int64_t GetWriteTime(const std::filesystem::path& file) {
  std::error_code ignored;
  const auto time =
      std::chrono::file_clock::to_sys(std::filesystem::last_write_time(file, ignored));
  return std::chrono::duration_cast<std::chrono::seconds>(time.time_since_epoch()).count();
}

/// The paragraph's text with plain blanks: whether the translator ties two words depends on more
/// than the words, and must make no difference here.
std::string ReadBeginning(const CParagraph& paragraph) {
  std::u16string text = paragraph.GetPlainText();
  std::ranges::replace(text, kLockSpace, u' ');
  return WStringToStdString(text);
}

}  // namespace

void AutoBlocks::LoadAutoBlocks(CUserSet& user, bool show_progress) {
  if (!user.IsNamedFolderDefined(kFolder)) return;
  user_ = &user;
  const auto known = std::exchange(user.session.auto_blocks, {});
  std::unique_ptr<Progress> progress;
  for (const std::filesystem::path& file : FindFiles(user.ResolveFolder(kFolder), "*.qvx")) {
    const std::pair stamp(GetWriteTime(file), PathText(file.stem()));
    const auto same =
        std::ranges::find_if(known, [&](const auto& each) { return each.second == stamp; });
    if (same != known.end()) {
      user.session.auto_blocks.insert(*same);
      continue;
    }
    if (!progress && show_progress) {
      progress = StartProgress(cmd::kRealtime, str::kReading, false);
    }
    if (progress) progress->Advance(0, LoadResString(str::kLoadingAutoBlock) + stamp.second);
    if (const auto block = ReadQuietly(file)) {
      user.session.auto_blocks[ReadBeginning(block->GetFirstParagraph())] = stamp;
    }
  }
}

std::string AutoBlocks::FindAutoBlocks(const CParagraph& paragraph) {
  offered_.clear();
  if (!user_ || user_->session.auto_blocks.empty()) return {};
  const auto& blocks = user_->session.auto_blocks;
  const std::string written = ReadBeginning(paragraph);
  if (written.size() < kShortestBeginning) return {};
  std::string lines;
  for (auto block = blocks.lower_bound(written);
       block != blocks.end() && block->first.starts_with(written); ++block) {
    offered_.push_back(block->second.second);
    lines += (lines.empty() ? "" : "\r\n") + IntToString(std::ssize(offered_)) + ": (" +
             offered_.back() + ") ..." + block->first.substr(written.size(), kShownCharacters) +
             "...";
  }
  return lines;
}

std::optional<std::string> AutoBlocks::GetOffered(int number) const {
  if (number < 1 || number > std::ssize(offered_)) return {};
  return offered_[static_cast<std::size_t>(number - 1)];
}

}  // namespace quorvex
