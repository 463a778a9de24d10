#include "interchange/dictionaries/rtf_dictionary.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/nearest_letters.h"
#include "core/text/strings.h"
#include "interchange/dictionaries/cre_entry.h"
#include "interchange/foreign_text.h"
#include "interchange/rtf/rtf_head.h"
#include "interchange/rtf/rtf_scanner.h"

namespace quorvex {
namespace {

/// Whether the file ends too early. A whole one ends in a line that closes the group which the
/// first line has opened.
bool IsCutOff(std::string_view rtf) {
  std::ptrdiff_t depth = 0;
  for (std::size_t i = 0; i < rtf.size(); ++i) {
    if (rtf[i] == '\\') {
      ++i;
    } else {
      depth += (rtf[i] == '{') - (rtf[i] == '}');
    }
  }
  const std::size_t last = rtf.find_last_not_of(" \r\n\x1A");
  return depth > 0 && !rtf.substr(0, last + 1).ends_with("\n}");
}

int CodePageOf(std::string_view rtf, const RtfDictionaryOptions& options) {
  const bool is_open = HasHighBytes(rtf) && !ReadRtfHead(rtf).names_its_letters && !ReadAsUtf8(rtf);
  if (!is_open || !options.is_dos_text || !options.is_dos_text()) return RtfEncoding::kUsers;
  return GetCodePage() == CodePage::kWindows1251 ? 866 : 437;
}

class RtfDictionaryReader {
 public:
  RtfDictionaryReader(std::string_view rtf, const RtfDictionaryOptions& options)
      : rtf_(rtf),
        options_(options),
        scanner_(rtf, CodePageOf(rtf, options)),
        is_ours_(rtf.substr(0, rtf.find("\\*\\cxs")).find("{\\rtf") == rtf.npos) {}

  ReadDictionary Read();

 private:
  enum class Place { kHead, kSteno, kText, kBetween };

  void TakeOfHead(const RtfToken& token);
  void DefineStyle();
  void EndEntry();
  void AddLastParagraphs();
  void LeaveOut(std::u16string_view text);

  const std::string_view rtf_;
  const RtfDictionaryOptions& options_;
  RtfScanner scanner_;
  Place place_ = Place::kHead;
  ReadDictionary result_;

  bool is_ours_;  ///< made by this program, or on the way through it
  CreStyles styles_ = DefaultCreStyles();
  int depth_ = 0;
  int style_sheet_ = 0;  ///< the depth of the style sheet's group while in there, else 0
  int style_ = 0;        ///< the number of the style that is being defined
  std::u16string name_;  ///< of a style or of the system

  std::u16string steno_;
  std::optional<CreEntry> entry_;
  /// The places of entries at whose end a paragraph begins, and the command for it.
  std::vector<std::pair<std::size_t, std::string>> last_paragraphs_;
  std::vector<DixEntry> paragraphs_;  ///< entries that only begin a paragraph
};

ReadDictionary RtfDictionaryReader::Read() {
  for (RtfToken token = scanner_.Next(); token.kind != RtfToken::kEnd; token = scanner_.Next()) {
    if (token.Is("cxs")) {
      EndEntry();
      place_ = Place::kSteno;
      steno_.clear();
    } else if (place_ == Place::kHead) {
      TakeOfHead(token);
    } else if (place_ == Place::kSteno && token.kind == RtfToken::kClose) {
      place_ = Place::kText;
      entry_.emplace(styles_, is_ours_);
    } else if (place_ == Place::kSteno && token.kind == RtfToken::kCharacter) {
      steno_ += token.character == u'/' && !token.is_escaped ? u' ' : token.character;
    } else if (place_ == Place::kText && options_.is_transcript && token.Is("par")) {
      EndEntry();
    } else if (place_ == Place::kText) {
      entry_->Take(token);
    }
  }
  result_.is_cut_off = IsCutOff(rtf_);
  const bool is_whole = !result_.is_cut_off || rtf_.ends_with('\n') || rtf_.ends_with('\r');
  if (place_ == Place::kText && !is_whole) {
    LeaveOut(entry_->Finish());
  } else {
    EndEntry();
  }
  AddLastParagraphs();
  return std::move(result_);
}

// The head of the file ----------------------------------------------------------------------------

void RtfDictionaryReader::TakeOfHead(const RtfToken& token) {
  // Groups inside the definition of a style are no part of its name.
  const bool is_inside_style = style_sheet_ > 0 && depth_ > style_sheet_ + 1;
  if (token.kind == RtfToken::kOpen) {
    ++depth_;
    if (style_sheet_ == 0 || depth_ == style_sheet_ + 1) name_.clear();
    if (depth_ == style_sheet_ + 1) style_ = 0;
  } else if (token.kind == RtfToken::kClose) {
    if (style_sheet_ > 0 && depth_ == style_sheet_ + 1) DefineStyle();
    is_ours_ = is_ours_ || name_.find(u"Quorvex") != name_.npos;
    if (--depth_ < style_sheet_) style_sheet_ = 0;
  } else if (is_inside_style) {
    return;
  } else if (token.kind == RtfToken::kCharacter) {
    name_ += token.character;
  } else if (token.Is("stylesheet")) {
    style_sheet_ = depth_;
  } else if (token.Is("s")) {
    style_ = token.number;
  }
}

void RtfDictionaryReader::DefineStyle() {
  static constexpr std::pair<std::u16string_view, std::u16string_view> kNames[] = {
      // Who goes on in an "Answer Continued" begins no new answer.
      {u"CONTIN", u"{N}"},
      {u"NORMAL", u"{F}"},
      {u"QUESTION", u"{Q}"},
      {u"ANSWER", u"{A}"},
      {u"COLLOQUY", u"{S:"},
      {u"SPEAKER", u"{S:"},
      {u"PAREN", u"{P}"},
      {u"CENTERED", u"{C}"},
      // "{S:BY MR. SMITH}" in front of a question writes his by-line.
      {u"BY LINE", u"{S:"},
      {u"BYLINE", u"{S:"},
      {u"BY-LINE", u"{S:"}};
  const std::u16string name = ToUpperW(std::exchange(name_, {}));
  if (name == u"Q;" || name == u"A;") {
    styles_[style_] = name == u"Q;" ? u"{Q}" : u"{A}";
    return;
  }
  const auto* known = std::ranges::find_if(
      kNames, [&](const auto& style) { return name.find(style.first) != name.npos; });
  if (known != std::end(kNames)) styles_[style_] = known->second;
}

// Entries -----------------------------------------------------------------------------------------

void RtfDictionaryReader::EndEntry() {
  if (place_ != Place::kText) return;
  place_ = Place::kBetween;
  const std::u16string text = entry_->Finish();
  const std::string last_paragraph = WStringToStdString(entry_->last_paragraph());
  const std::optional<std::string> steno = ToOwnLetters(steno_);
  const std::optional<std::string> own = ToOwnLetters(text);
  std::optional<DixEntry> made;
  if (steno && own) made = MakeImportedEntry(*steno, *own, options_.layout);
  if (!made) {
    if (entry_->HasContent()) {
      LeaveOut(text);
    } else if (steno) {
      made = MakeImportedEntry(*steno, last_paragraph, options_.layout);
      if (made) paragraphs_.push_back(std::move(*made));
    }
    return;
  }
  if (!last_paragraph.empty())
    last_paragraphs_.emplace_back(result_.entries.size(), last_paragraph);
  made->SetComment(ToNearestLetters(entry_->comment()));
  if (const std::string learned = entry_->learned(); !learned.empty()) made->SetAIData(learned);
  result_.entries.push_back(std::move(*made));
}

/// Adds the paragraphs that begin at the end of entries. Where most entries have one, it only keeps
/// them apart and is left out, as is a "\par" at the end of the file.
void RtfDictionaryReader::AddLastParagraphs() {
  std::vector<DixEntry>& entries = result_.entries;
  if (last_paragraphs_.size() * 2 > entries.size()) return;
  for (const auto& [position, paragraph] : last_paragraphs_) {
    const bool ends_file = position + 1 == entries.size() && paragraph == "{N}";
    if (!ends_file && !entries[position].IsConflict()) entries[position].text += paragraph;
  }
  std::ranges::move(paragraphs_, std::back_inserter(entries));
}

void RtfDictionaryReader::LeaveOut(std::u16string_view text) {
  result_.not_understood.Add(steno_ + u" = " + std::u16string(text));
}

}  // namespace

ReadDictionary ReadRtfDictionary(std::string_view rtf, const RtfDictionaryOptions& options) {
  return RtfDictionaryReader(rtf, options).Read();
}

}  // namespace quorvex
