#include "dictionary/dix_entry.h"

namespace quorvex {

void DixEntry::AppendStroke(const StenoStroke& stroke) {
  AppendKeys(key, stroke.keys);
  SetLayout(stroke.layout);
}

std::string_view DixEntry::Comment() const {
  return std::string_view(remarks).substr(0, remarks.find(kAIDataMark));
}

std::string_view DixEntry::AIData() const {
  const std::size_t mark = remarks.find(kAIDataMark);
  return mark == remarks.npos ? std::string_view() : std::string_view(remarks).substr(mark + 1);
}

void DixEntry::SetComment(std::string_view comment) {
  remarks.replace(0, Comment().size(), std::string(comment));
}

void DixEntry::SetAIData(std::string_view data) {
  const std::string kept(data);  // a copy, since `data` may be a part of the remarks
  remarks.resize(Comment().size());
  if (!kept.empty()) remarks.append(1, kAIDataMark).append(kept);
}

std::string DixEntry::GetRedirectTarget() const {
  return IsRedirect() ? text.substr(2, text.find('}') - 2) : std::string();
}

std::string DixEntry::GetRedirectTail() const {
  const std::size_t end = text.find('}');
  return IsRedirect() && end != text.npos ? text.substr(end + 1) : std::string();
}

std::string DixEntry::FormatListLine() const { return DixEntryStenoText(*this) + "  =  " + text; }

std::string StorableText(std::string text) {
  for (char& c : text) {
    if (c == '\t' || c == '\n') c = ' ';
  }
  std::erase_if(text, [](char c) { return IsControlCode(c); });
  return text;
}

std::string DixEntryStenoText(const DixEntry& entry) {
  if (entry.IsTextKey()) return '"' + entry.key + '"';
  return KeysToStenoText(entry.GetLayout(), entry.key, ' ');
}

}  // namespace quorvex
