#include "interchange/other_transcripts/cre_output.h"

#include <utility>

#include "core/text/dos_text.h"
#include "core/text/strings.h"
#include "interchange/other_systems/byte_cursor.h"
#include "interchange/rtf/rtf_header.h"

namespace quorvex {

void CreOutput::WriteString(std::string_view rtf) {
  for (const char c : rtf) {
    if (c == '\n') rtf_ += '\r';
    if (c == '{' || c == '\\') untranslate_ended_ = false;
    rtf_ += c;
  }
}

void CreOutput::WriteText(std::string_view text) {
  for (const char16_t c : DosToWide(text)) {
    // To a reader only a blank or a group ends an untranslate.
    if (c >= u' ' && std::exchange(untranslate_ended_, false) && c != u' ') rtf_ += "{}";
    if (c == u'\t') rtf_ += "\\tab ";
    AppendRtfCharacter(rtf_, c);
    if (c >= u' ') last_character_ = c;
  }
}

void CreOutput::WrapLine() {
  if (last_character_ != u' ' && last_character_ != u'-') WriteText(' ');
  WriteString("\n");
}

void CreOutput::WriteSteno(const std::vector<EnglishKeys>& strokes) {
  WriteString("{\\*\\cxs " + KeyBytesToSteno(strokes) + "}");
}

void CreOutput::OpenParagraph(Style style, std::string_view in_front) {
  EndConflict();
  EndMarginal();
  last_character_ = u' ';
  WriteString(in_front);
  WriteString(RtfWord("s", style) + ' ' + std::exchange(for_next_paragraph_, {}));
}

void CreOutput::OpenLabelled(Style style) {
  OpenParagraph(style);
  if (style == kQuestion) WriteString("{\\cxa \\tab Q \\tab }");
  if (style == kAnswer) WriteString("{\\cxa \\tab A \\tab }");
}

void CreOutput::WriteLabel(std::string_view label, std::string_view group) {
  WriteString(group);
  WriteText(label);
  last_character_ = u' ';
  WriteString("}");
}

void CreOutput::WriteUntranslate(std::string_view steno) {
  BeginUntranslate();
  WriteText(steno);
  EndUntranslate();
}

void CreOutput::BeginConflict() {
  EndConflict();
  WriteString("{\\cxconf [{\\cxc ");
  in_conflict_ = true;
}

void CreOutput::NextChoice() {
  if (in_conflict_) WriteString("}|{\\cxc ");
}

void CreOutput::EndConflict() {
  if (std::exchange(in_conflict_, false)) WriteString("}]}");
}

void CreOutput::WriteBracketed(std::string_view text, std::string_view brackets) {
  if (text.ends_with('/')) return WriteUntranslate(text.substr(0, text.size() - 1));
  if (text.find('|') == npos) {
    if (!text.empty()) WriteText(brackets.front() + std::string(text) + brackets.back());
    return;
  }
  BeginConflict();
  for (const char c : text) c == '|' ? NextChoice() : WriteText(c);
  EndConflict();
}

void CreOutput::BeginMarginal(std::string_view word) {
  EndConflict();
  EndMarginal();
  WriteString("{\\" + std::string(word) + ' ');
  in_marginal_ = true;
}

void CreOutput::EndMarginal() {
  if (!std::exchange(in_marginal_, false)) return;
  EndConflict();
  WriteString("}");
}

std::string CreOutput::Finish() {
  EndConflict();
  EndMarginal();
  if (!for_next_paragraph_.empty()) OpenParagraph(kNormal);
  WriteString("}");
  return std::move(rtf_);
}

bool PassesSpeakerTest(std::string_view label) {
  constexpr std::string_view kTitles[] = {"MR. ", "MRS. ", "THE ", "MS. ", "DR. "};
  return WithoutLeadingBlanks(label).starts_with("A ") ||
         label.find_first_of("0123456789") != npos ||
         std::ranges::any_of(kTitles, [&](auto title) { return label.find(title) != npos; });
}

std::string_view WithoutLeadingBlanks(std::string_view text) {
  return BytesAt(text, text.find_first_not_of(' '));
}

std::string_view TakeLetterLabel(std::string_view& text, char letter) {
  ByteCursor in(text);
  in.TakeWhile(" ");
  // The first letter of "Anything else?" is no label.
  if (in.Peek() == letter && (in.left() == 1 || in.NextIsOneOf(". \t\r\n", 1))) {
    in.Take();
    in.TakeIf('.');
    in.TakeWhile(" ");
  }
  return std::exchange(text, in.rest()).substr(0, in.place());
}

LineLabel ReadLineLabel(std::string_view line) {
  for (const auto& [letter, kind] :
       {std::pair{'Q', LineLabel::kQuestion}, std::pair{'A', LineLabel::kAnswer}}) {
    if (!line.starts_with(letter)) continue;
    if (line.substr(1).starts_with(".  ")) return {kind, 2};
    if (line.substr(1).starts_with("   ")) return {kind, 1};
  }
  const std::size_t colon = line.find(":  ");
  if (colon == npos) return {};
  const std::string_view name = line.substr(0, colon);
  if (!PassesSpeakerTest(name)) return {LineLabel::kOtherColon};
  if (name.find("BY ") != npos) return {LineLabel::kByLine};
  return {LineLabel::kSpeaker, colon + 1};
}

}  // namespace quorvex
