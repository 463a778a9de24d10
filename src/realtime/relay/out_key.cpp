#include "realtime/relay/out_key.h"

#include <algorithm>

#include "core/text/code_page.h"
#include "realtime/links/packed_text.h"
#include "settings/keys/macro_names.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

/// Stands before and behind the name of a macro among the keys to type, so that the macro is played
/// in its place between the words.
constexpr char16_t kMacroMark = u'\0';

class KeyboardLink : public OutputLink {
 public:
  explicit KeyboardLink(const OutputHost& host) : host_(host) {}

  std::string receiver() const override { return "keyboard"; }
  void Pump(Time /*now*/) override {}
  State state() const override { return State::kConnected; }

  bool Send(std::string_view bytes) override {
    const std::u16string text = UnpackWide(bytes);
    std::u16string_view keys = text;
    for (bool is_macro = false; !keys.empty(); is_macro = !is_macro) {
      const std::u16string_view piece = keys.substr(0, keys.find(kMacroMark));
      keys.remove_prefix(std::min(piece.size() + 1, keys.size()));
      if (piece.empty() || !host_.type_elsewhere) continue;
      is_macro ? host_.type_elsewhere(WStringToStdString(piece), {})
               : host_.type_elsewhere({}, piece);
    }
    return true;
  }

 private:
  const OutputHost& host_;
};

}  // namespace

std::unique_ptr<OutputLink> COutKey::MakeLink(std::string_view /*job_name*/) {
  return std::make_unique<KeyboardLink>(host());
}

void COutKey::Send(std::string_view text) { COutReal::Send(ToBytes(StdStringToWString(text))); }

std::string COutKey::ToBytes(std::u16string_view text) const {
  std::u16string keys(text);
  std::erase(keys, kMacroMark);
  return PackWide(keys);
}

/// Adds the macro to the keys to type. False when the user has no such macro.
bool COutKey::PlayMacro(std::string_view name) {
  if (!FindMacroByName(user().settings.keyboard.macros, name)) return false;
  COutReal::Send(PackWide(kMacroMark + StdStringToWString(name) + kMacroMark));
  return true;
}

void COutKey::Backspace() {
  if (!PlayMacro("K:BACKSPACE")) Send("\b");
}

void COutKey::NewLine() { line_ends_.push_back(PlayMacro("K:LINEFEED")); }

/// Erases the last line's end. Each macro that made it is taken to have typed one key.
void COutKey::TakeBackNewLine() {
  if (line_ends_.empty()) return;
  for (int i = 0; i < line_ends_.back(); ++i) Backspace();
  line_ends_.pop_back();
}

void COutKey::WriteText(std::string_view text, bool always) {
  if (always && PlayMacro("K:PARAGRAPH") && !line_ends_.empty()) ++line_ends_.back();
  COutReal::Send(text);
}

void COutKey::Reset() {
  line_ends_.clear();
  COutReal::Reset();
  // When a job goes on, the first new word needs a blank between it and the last old one.
  line_.has_words = position() && !position()->GetParagraphText().empty();
}

}  // namespace quorvex
