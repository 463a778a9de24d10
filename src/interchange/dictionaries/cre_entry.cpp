#include "interchange/dictionaries/cre_entry.h"

#include <algorithm>
#include <utility>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/files/hex_text.h"
#include "document/model/text_codes.h"
#include "interchange/dictionaries/entry_text_rules.h"
#include "interchange/rtf/rtf_label.h"

namespace quorvex {
namespace {

// They stand in the text until it is whole.
constexpr char16_t kSpeaker = 0xE100;  ///< a name follows,
constexpr char16_t kNameEnd = 0xE101;  ///< up to here if this follows
constexpr char16_t kConflictStart = 0xE102;
constexpr char16_t kNextChoice = 0xE103;
constexpr char16_t kConflictEnd = 0xE104;
constexpr char16_t kFirstMark = kLiteral;

constexpr std::u16string_view kUsualParagraph = u"{F}";

/// Several conflicts in an entry are one with all that can be chosen.
constexpr std::size_t kMostChoices = 50;

constexpr std::pair<std::string_view, std::u16string_view> kCommands[] = {
    {"cxconcat", u""},
    {"cxds", u"{^}"},
    {"cxdstroke", u"{DELETE}"},
    {"cxfc", u"{-|}"},
    {"cxnoend", u"{$}"},
    {"cxsfprefixnum", u"{#M}"},
    {"cxsgcaptionclear", u"{BLANK}"},
    {"cxsgcaptionflush", u"{FLUSH}"},
    {"cxsgcaptionmusicalnote", u"¶"},
    {"cxsgdel", u"{DELETE}"},
    {"cxsgmdel", u"{DELETE}"},
    {"cxsgoops", u"{M:Make untran}"},
    {"cxtbreak", u"{NULL}"},
    {"line", u"{N}"},
    {"page", u"{PRT:Page break}"}};

bool IsBlank(char16_t c) { return c == u' ' || c == kLockSpace || c == kTab; }

/// Where a command stands beside it, a blank is written between.
bool IsJoined(char16_t c) {
  return !IsBlank(c) && c != u'{' && c != u'}' && (c < kSpeaker || c > kConflictEnd);
}

std::u16string Trim(std::u16string_view text) {
  const auto* const first = std::ranges::find_if_not(text, IsBlank);
  std::u16string trimmed(first, text.end());
  while (!trimmed.empty() && IsBlank(trimmed.back())) trimmed.pop_back();
  std::ranges::replace_if(trimmed, IsBlank, u' ');
  return trimmed;
}

/// A quotation mark opens behind a blank and closes in front of one.
std::u16string MarkInBraces(std::u16string_view text) {
  std::u16string mark = Trim(text);
  std::erase_if(mark, [](char16_t c) { return c == u'{' || c == u'}'; });
  if (mark == u"\"" && IsBlank(text.front())) mark.insert(0, 1, u' ');
  if (mark == u"\"" && IsBlank(text.back())) mark += u' ';
  if (mark == u"$" || mark == u"#" || mark == u"&") return mark;  // in braces they write nothing
  if (mark == u"“" || mark == u"‘") return u"{" + mark + u"^}";
  if (mark == u"”" || mark == u"’") return u"{^" + mark + u"}";
  if (std::ranges::any_of(mark, [](char16_t c) { return IsLetter(c); })) return u"{^" + mark + u"}";
  return mark.empty() ? mark : u"{" + mark + u"}";
}

/// "THE COURT:  Go on" behind the command becomes "{S:THE COURT}Go on".
void CloseSpeakerLabels(std::u16string& text) {
  for (std::size_t at = 0; (at = text.find(kSpeaker, at)) != std::string::npos;) {
    const std::size_t next = text.find_first_of(u"{\uE100\uE102\uE103\uE104", at + 1);
    std::size_t end = text.find(kNameEnd, at);
    if (end == text.npos || end > next) {
      end = std::min({text.find(u':', at), next, text.size()});
    }
    const std::u16string name = Trim(std::u16string_view(text).substr(at + 1, end - at - 1));
    if (end < text.size() && (text[end] == kNameEnd || text[end] == u':')) ++end;
    while (end < text.size() && IsBlank(text[end])) ++end;
    const std::u16string command = name.empty() ? u"{N}" : u"{S:" + name + u"}";
    text.replace(at, end - at, command);
    at += command.size();
  }
}

/// Each choice with the text around the conflict, which others allow and we don't.
std::vector<std::u16string> TakeApart(std::u16string_view text) {
  std::vector<std::u16string> whole{{}};
  while (!text.empty()) {
    const std::size_t start = std::min(text.find(kConflictStart), text.size());
    for (std::u16string& choice : whole) choice += text.substr(0, start);
    text.remove_prefix(start);
    if (text.empty()) break;
    const std::size_t end = text.find(kConflictEnd);
    std::vector<std::u16string> next;
    for (const std::u16string& before : whole) {
      for (const std::u16string& choice : SplitString(text.substr(1, end - 1), kNextChoice)) {
        if (next.size() < kMostChoices) next.push_back(before + choice);
      }
    }
    whole = std::move(next);
    text.remove_prefix(end + 1);
  }
  return whole;
}

}  // namespace

CreStyles DefaultCreStyles() {
  return {{0, u"{F}"}, {1, u"{Q}"}, {2, u"{A}"}, {3, u"{S:"}, {7, u"{P}"}};
}

CreStyles OwnCreStyles() {
  CreStyles styles = DefaultCreStyles();
  styles[8] = u"{C}";
  return styles;
}

CreEntry::CreEntry(const CreStyles& styles, bool is_ours) : styles_(styles), is_ours_(is_ours) {}

void CreEntry::Take(const RtfToken& token) {
  switch (token.kind) {
    case RtfToken::kOpen:
      return OpenGroup();
    case RtfToken::kClose:
      if (groups_.size() > 1) CloseGroup();
      return;
    case RtfToken::kIgnorable:
      group().kind = Kind::kIgnored;
      return;
    case RtfToken::kCharacter:
      return TakeCharacter(token);
    case RtfToken::kWord:
      return TakeWord(token);
    case RtfToken::kEnd:
      return;
  }
}

// Groups ------------------------------------------------------------------------------------------

bool CreEntry::IsText(const Group& group) {
  const Kind kind = group.kind;
  return kind == Kind::kText || kind == Kind::kCommand || kind == Kind::kMark ||
         kind == Kind::kLabel || kind == Kind::kConflict || kind == Kind::kChoice;
}

void CreEntry::OpenGroup() {
  Kind kind = is_ours_ ? Kind::kCommand : Kind::kText;
  if (!IsText()) kind = group().kind == Kind::kComment ? Kind::kComment : Kind::kIgnored;
  groups_.push_back({kind, text_.size(), group().attributes});
}

void CreEntry::CloseGroup() {
  if (IsText()) {
    group().attributes = groups_[groups_.size() - 2].attributes;
    EndAttributes();
  }
  const Group closed = std::move(group());
  groups_.pop_back();
  CloseSpan(closed);
  if (closed.kind == Kind::kText || closed.kind == Kind::kIgnored) return;
  if (closed.kind == Kind::kComment && group().kind == Kind::kComment) return;  // words in italics
  const std::u16string inside = text_.substr(std::min(closed.start, text_.size()));
  text_.resize(std::min(closed.start, text_.size()));
  switch (closed.kind) {
    case Kind::kCommand:
      if (!inside.empty()) text_ += u"{" + inside + u"}";
      break;
    case Kind::kMark:
      if (!inside.empty()) text_ += MarkInBraces(inside);
      break;
    case Kind::kLabel:
      AppendLabel(inside);
      break;
    case Kind::kConflict:
      AppendConflict(closed.choices, inside);
      break;
    case Kind::kChoice: {
      const auto conflict = std::find_if(groups_.rbegin(), groups_.rend(), [](const Group& outer) {
        return outer.kind == Kind::kConflict;
      });
      if (conflict == groups_.rend()) {
        text_ += inside;
      } else {
        conflict->choices.push_back(inside);
      }
      break;
    }
    case Kind::kInstruction:
      FollowInstruction(inside);
      break;
    case Kind::kFlags:
      if (inside == u"N") text_ += u"{-|}";
      break;
    case Kind::kLearned:
      learned_ = inside;
      break;
    case Kind::kComment:
      comment_ = inside;
      break;
    case Kind::kText:
    case Kind::kIgnored:
      break;
  }
}

void CreEntry::CloseSpan(const Group& closed) {
  if (closed.span.empty()) return;
  const std::u16string inside = Trim(std::u16string_view(text_).substr(closed.span_start));
  text_.resize(closed.span_start);
  text_.append(closed.span).append(inside) += u'}';
}

void CreEntry::AppendLabel(std::u16string_view label) {
  if (!text_.ends_with(kSpeaker)) {
    text_ += WordsBehindLabel(label);
    return;
  }
  const std::size_t colon = std::min(label.find(u':'), label.size());
  text_.append(label.substr(0, colon)) += kNameEnd;
  text_ += label.substr(std::min(colon + 1, label.size()));
}

void CreEntry::AppendConflict(std::vector<std::u16string> choices, std::u16string_view text) {
  if (choices.empty()) {  // "{\cxconf [to|two]}"
    std::u16string plain(text);
    std::erase_if(plain, [](char16_t c) { return c == u'[' || c == u']'; });
    choices = SplitString(plain, u'|');
  }
  if (choices.size() == 1) {
    text_ += choices.front();
    return;
  }
  text_ += kConflictStart;
  for (const std::u16string& choice : choices) text_.append(choice) += kNextChoice;
  text_.back() = kConflictEnd;
}

void CreEntry::FollowInstruction(std::u16string_view instruction) {
  static constexpr std::pair<std::u16string_view, std::u16string_view> kInstructions[] = {
      {u"<NOTE>", u"¶"},  {u"<NOTE NOTE>", u"¶¶"}, {u"<l+>", u"{l1}"}, {u"<L+>", u"{l1}"},
      {u"<l->", u"{l0}"}, {u"<L->", u"{l0}"},      {u"<DOL>", u"{#M}"}};
  const std::u16string own = StdStringToWString(kOwnText);
  if (instruction.starts_with(own)) own_text_ = instruction.substr(own.size());
  for (const auto& [theirs, ours] : kInstructions) {
    if (instruction == theirs) text_ += ours;
  }
}

// Characters --------------------------------------------------------------------------------------

void CreEntry::TakeCharacter(const RtfToken& token) {
  constexpr char16_t kOldLockSpace = 0xFF;
  constexpr std::u16string_view kMeaningful = u"{}\\_+<>,.?!:;\"[]$/|^";
  const Kind kind = group().kind;
  char16_t c = token.character;
  if (kind == Kind::kIgnored) return;
  if (!IsText()) {
    text_ += c;
    return;
  }
  if (c >= kFirstMark && c <= kConflictEnd) c = u'\uFFFD';
  if (c == kOldLockSpace && !token.is_escaped) c = kLockSpace;
  if (c == kTab) {
    is_tab_ = is_tab_ || text_.empty();
    if (text_.empty() || text_.back() == u'}' || IsBlank(text_.back())) return;
    c = u' ';
  }
  if (c == u'\u00A0') c = kLockSpace;
  has_content_ = has_content_ || c != u' ';
  has_words_ = has_words_ || IsWordChar(c);
  if (token.is_escaped && kMeaningful.find(c) != std::string::npos) c += kLiteral;
  const bool keeps_case = keep_case_ == KeepCase::kAnyLetter ||
                          (keep_case_ == KeepCase::kSmallLetter && c >= u'a' && c <= u'z');
  keep_case_ = KeepCase::kNo;
  if (keeps_case) {
    Append(std::u16string(u"{l1}") + c + u"{l0}");
  } else {
    Append({&c, 1});
  }
}

void CreEntry::Append(std::u16string_view text) {
  if (std::exchange(is_behind_par_, false) && !text_.empty() && text != u" " &&
      !text_.ends_with(u'}') && !text_.ends_with(kSpeaker)) {
    text_ += u"{N}";
  }
  EndAttributes();
  ends_attributes_ = false;
  if (text.empty()) return;
  // "2{\super nd}" is one word, and "({\i sic})" has no blanks inside.
  const auto word_end = std::exchange(word_end_, std::nullopt);
  const bool is_inside = word_end && *word_end <= text_.size() && IsJoined(text.front());
  if (is_inside) Attach(*word_end);
  text_ += text;
}

void CreEntry::Attach(std::size_t at) {
  constexpr std::u16string_view kAttach = u"{^}";
  text_.insert(at, kAttach);
  for (Group& group : groups_) {
    if (group.start >= at) group.start += kAttach.size();
    if (group.span_start >= at) group.span_start += kAttach.size();
  }
}

void CreEntry::NoteWordEnd() {
  if (!word_end_ && !text_.empty() && IsJoined(text_.back())) word_end_ = text_.size();
}

/// Those that go on begin anew, since our command ends all.
void CreEntry::EndAttributes() {
  const Attributes& now = group().attributes;
  if (now == written_) return;
  written_ = now;
  NoteWordEnd();
  text_ += u"{n}";
  if (now.underline) text_ += u"{u}";
  if (now.bold) text_ += u"{b}";
  if (now.italic) text_ += u"{i}";
  if (now.super) text_ += u"{superon}";
  if (now.sub) text_ += u"{subon}";
}

// Control words -----------------------------------------------------------------------------------

void CreEntry::TakeWord(const RtfToken& token) {
  has_content_ = has_content_ || !(token.Is("par") || token.Is("pard") || token.Is("plain"));
  if (TakeGroupWord(token.word) || !IsText()) return;
  if (group().kind == Kind::kCommand && text_.size() == group().start) group().kind = Kind::kText;
  if (TakeAttribute(token)) return;
  const std::string_view word = token.word;
  if (word == "par") {
    is_behind_par_ = true;
  } else if (word == "s") {
    const auto style = styles_.find(token.number);
    BeginParagraph(style == styles_.end() ? u"{N}" : std::u16string_view(style->second));
  } else if ((word == "qc" || word == "ql") && is_behind_par_) {
    BeginParagraph(word == "qc" ? u"{C}" : u"{F}");
  } else if (word == "cxfl") {
    keep_case_ = KeepCase::kSmallLetter;
  } else if (word == "cxsgcaptionkeepcasenext") {
    keep_case_ = KeepCase::kAnyLetter;
  } else if (word == "cxsgcaptionkeepcaseon" || word == "cxsgcaptionkeepcaseoff") {
    if (!has_style_) Append(word.ends_with("on") ? u"{l1}" : u"{l0}");
  } else if (word == "cxinc") {
    BeginSpan(u"{<");
  } else if (word == "cxfing") {
    BeginSpan(u"{&");
  } else if (word == "cxstit" || word == "cxsgstitch") {
    BeginSpan(u"{&-");
  } else if (const auto* command = std::ranges::lower_bound(
                 kCommands, word, {}, &std::pair<std::string_view, std::u16string_view>::first);
             command != std::end(kCommands) && command->first == word) {
    Append(command->second);
  }
}

/// Those that say what their group is.
bool CreEntry::TakeGroupWord(std::string_view word) {
  static constexpr std::pair<std::string_view, Kind> kKinds[] = {
      {"cxp", Kind::kMark},          {"cxa", Kind::kLabel},
      {"cxconf", Kind::kConflict},   {"cxc", Kind::kChoice},
      {"cxcsi", Kind::kInstruction}, {"cxsvatdictflags", Kind::kFlags},
      {"cxaidata", Kind::kLearned},  {"cxcomment", Kind::kComment}};
  if (word == "cxkeys") is_macro_ = true;
  if (word == "cxnumflag") {
    group().kind = Kind::kText;
    BeginSpan(u"{#");
    return true;
  }
  const auto* known = std::ranges::find(kKinds, word, &std::pair<std::string_view, Kind>::first);
  // Without a group of its own it would take in all that follows.
  if (known == std::end(kKinds) || groups_.size() == 1) return false;
  if (!IsText(groups_[groups_.size() - 2])) return true;
  group().kind = known->second;
  group().start = text_.size();
  return true;
}

bool CreEntry::TakeAttribute(const RtfToken& token) {
  Attributes& now = group().attributes;
  const std::string_view word = token.word;
  if (word == "plain") {
    now = {};
    return true;
  }
  const Attributes before = now;
  std::u16string_view command;
  if (word == "ul" || word == "ulnone") {
    now.underline = word == "ul" && token.TurnsOn();
    command = u"{u}";
  } else if (word == "b") {
    now.bold = token.TurnsOn();
    command = u"{b}";
  } else if (word == "i") {
    now.italic = token.TurnsOn();
    command = u"{i}";
  } else if (word == "super" || word == "sub") {
    (word == "super" ? now.super : now.sub) = token.TurnsOn();
    command = word == "super" ? u"{superon}" : u"{subon}";
  } else if (word == "nosupersub") {
    now.super = now.sub = false;
  } else {
    return false;
  }
  const bool turns_on = word != "nosupersub" && word != "ulnone" && token.TurnsOn();
  if (now == before) {
    ends_attributes_ = ends_attributes_ || !turns_on;
  } else if (turns_on) {
    const Attributes wanted = std::exchange(now, before);
    Append({});  // ends others first
    now = written_ = wanted;
    NoteWordEnd();
    text_ += command;
  }
  return true;
}

void CreEntry::BeginSpan(std::u16string_view command) {
  Append({});
  group().span = command;
  group().span_start = text_.size();
}

void CreEntry::BeginParagraph(std::u16string_view command) {
  // Some name the style of every entry, which begins no paragraph where it is written.
  const bool is_usual = command == kUsualParagraph && !is_ours_;
  if (is_usual && !is_behind_par_) return;
  is_behind_par_ = false;
  has_style_ = true;
  if (command == u"{S:") {
    if (!text_.ends_with(kSpeaker)) text_ += kSpeaker;
  } else if (!text_.ends_with(command)) {
    Append(command);
  }
}

// The whole entry ---------------------------------------------------------------------------------

std::u16string CreEntry::Finish() {
  while (groups_.size() > 1) CloseGroup();
  // Alone, "\i" is a command for what is written next; with words it is meant for these.
  if (has_words_) group().attributes = {};
  if (group().attributes != written_) {
    EndAttributes();
  } else if (ends_attributes_ && (is_ours_ || text_.empty())) {
    text_ += u"{n}";
  }
  CloseSpan(group());
  if (!is_ours_ && text_ != kUsualParagraph && text_.ends_with(kUsualParagraph)) {
    text_.resize(text_.size() - kUsualParagraph.size());  // the one that the next entry stands in
  }
  if (is_macro_) return u"{M:V8 Macro}";
  if (!own_text_.empty()) return own_text_;
  if (is_tab_ && text_.empty()) return u"{/?TAB/</>}";
  // Our own files had them without their braces once.
  if (is_ours_ && (text_ == u"CAPON" || text_ == u"CAPOFF")) return u"{" + text_ + u"}";

  CloseSpeakerLabels(text_);
  std::vector<std::u16string> choices = TakeApart(text_);
  const bool is_conflict = choices.size() > 1;
  std::u16string whole;
  for (std::u16string& choice : choices) {
    if (is_conflict) whole += u'\\';
    whole += SpellLiterals(ApplyEntryTextRules(std::move(choice)), is_conflict);
  }
  return whole;
}

std::string CreEntry::learned() const {
  return HexToBytes(ToUpperCase(WStringToStdString(learned_)));
}

}  // namespace quorvex
