#include <algorithm>

#include "core/text/chars.h"
#include "core/time/clock.h"
#include "document/eng_doc.h"
#include "realtime/out_real.h"
#include "settings/user_set.h"

namespace quorvex {

namespace {

using namespace std::chrono_literals;

constexpr char kHardSpace = 0x10;
constexpr char kPlainCaseOn = 0x15;
constexpr char kPlainCaseOff = 0x16;

void TrimStart(std::string& text) { text.erase(0, text.find_first_not_of(LineState::kBlanks)); }

/// What the user has in place of a space that breaks no line.
char HardSpaceCharacter(const CUserSet& user) {
  const auto value = user.FindValue(SettingsList::kAutoReplace, "~");
  return value && !value->empty() ? value->front() : ' ';
}

/// The paragraph has no text yet, or only punctuation that the program put there.
bool IsAtEmptyStart(const CDocHandle& at) {
  CDocHandle start = at;
  if (start.IsBeforeParagraphStart()) start.MoveToParagraphStart();
  start.SkipToTextChar();
  if (start.GetParagraph().GetPlainText().empty()) return true;
  return start.IsAtParagraphTextStart() && start.GetTextType() == kAutoText;
}

}  // namespace

void COutReal::WriteRunningText(std::string text) {
  line_.last_output = Clock::Get().Steady();
  if (line_.held && settings_.caption_mode != kPopOn && caption_.mode == kBlockMode) {
    ResumeLiveText();
    // The end of the sentence that the script has interrupted.
    if (text == "." || text == "?") return;
  }
  if (line_.drop_space && !text.empty()) {
    if (text.front() == ' ') text.erase(0, 1);
    line_.drop_space = false;
  }
  while (line_.backspaces_owed > 0 && !text.empty()) {
    if (text.front() == ' ') text.erase(0, 1);
    --line_.backspaces_owed;
  }

  for (const char c : text) {
    if (c == ' ') {
      if (settings_.force_margins) WrapLine();
      FlushWord();
    }
    const char shown = c == kHardSpace ? HardSpaceCharacter(user()) : c;
    const bool at_margin = line_.word.empty() && line_.column == settings_.left_margin;
    if (shown == ' ' && at_margin && text.size() > 1) {
      line_.skipped_space = true;
    } else {
      line_.word += shown;
    }
  }
  if (!text.empty() && FlushDelay() == 0ms) FlushWord();
}

void COutReal::FlushWord() {
  if (settings_.maximum_wpm > 0 && wire_ && !line_.word.empty()) {
    wire_->queue().AddWordDistance(60'000ms / settings_.maximum_wpm);
  }
  SendLetters(line_.word);
  line_.skipped_space = false;
  line_.column += static_cast<int>(line_.word.size());
  line_.at_start = false;
  line_.word.clear();
  line_.last_output = Clock::Get().Steady();
}

void COutReal::SendLetters(std::string_view text) {
  const bool all_caps = settings_.all_caps && !line_.caps_suspended;
  std::string shown;
  for (const char c : text) {
    if (c == kPlainCaseOn || c == kPlainCaseOff) {
      line_.plain_case = c == kPlainCaseOn;
    } else {
      shown += all_caps && !line_.plain_case ? ToUpperChar(c) : c;
    }
  }
  if (!shown.empty()) SendText(shown);
}

void COutReal::EndLine() {
  if (settings_.force_margins) {
    if (!line_.word.ends_with(' ')) line_.word += ' ';
    return;
  }
  line_.TrimWord();
  if (line_.at_start && line_.word.size() == 1 && IsClosingPunctuation(line_.word.front())) {
    line_.word.clear();
  }
  FlushWord();

  const bool joined = line_.hard_join || (line_.backspaces_owed > 0 && line_.backspace_join);
  line_.hard_join = line_.backspace_join = false;
  if (joined) return;
  NewLine();
  line_.at_start = true;
  if (settings_.header.empty() || type() == kOutGoogle) return;
  if (settings_.connection_type == kTcp) {
    SendText(settings_.header);
  } else if (position_ && position_->IsAtPageTop()) {
    SendText(settings_.header);
    NewLine();
  }
}

void COutReal::TakeBackCharacter(std::string_view reason) {
  if (line_.word.empty()) {
    if (settings_.allow_backspaces && !line_.skipped_space) {
      Backspace();
    } else if (reason != "w") {
      line_.backspace_join = true;
    }
    return;
  }
  const char last = line_.word.back();
  line_.word.pop_back();
  if (last == kPlainCaseOn || last == kPlainCaseOff) {
    RestoreCaps();
    TakeBackCharacter(reason);
  }
  if (line_.word.empty() && position_ && !IsAtEmptyStart(*position_)) {
    line_.row_pending = line_.backspace_join = false;
  }
}

void COutReal::WriteLineText(std::string_view text) {
  if (!text.empty()) {
    line_.backspaces_owed = std::max(0, line_.backspaces_owed - static_cast<int>(text.size()));
    line_.drop_space = false;
  }
  if (line_.at_start || (line_.backspaces_owed == 0 && !line_.drop_space)) WriteText(text, false);
}

void COutReal::BeginParagraph(std::string_view text) {
  if (!line_.held) RestoreCaps();
  if (!settings_.force_margins) return WriteText(text, true);
  if (line_.word.starts_with(' ')) WrapLine();
  line_.TrimWord();
  FlushWord();
  NewLine();
  std::string indented(text);
  TrimStart(indented);
  indented.insert(0, std::max(0, settings_.indentation), ' ');
  line_.column = static_cast<int>(indented.size());
  WriteText(indented, true);
}

void COutReal::WriteText(std::string_view text, bool always) {
  if (always || !settings_.force_margins) SendText(text);
}

void COutReal::WrapLine() {
  if (line_.column + static_cast<int>(line_.word.size()) <= settings_.right_margin) return;
  NewLine();
  line_.column = settings_.left_margin;
  TrimStart(line_.word);
}

void COutReal::RestoreCaps() { line_.caps_suspended = line_.plain_case = false; }

void COutReal::OweBackspace() {
  ++line_.backspaces_owed;
  line_.backspace_join = line_.hard_join = true;
}

}  // namespace quorvex
