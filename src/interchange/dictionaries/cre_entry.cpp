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

// Placeholders that stand in the text until the entry is whole; Finish() makes commands of them.
constexpr char16_t kSpeaker = 0xE100;  ///< a speaker's name begins
/// The end of such a name. Behind "{Q}" it says that the label has been dropped.
constexpr char16_t kNameEnd = 0xE101;
constexpr char16_t kConflictStart = 0xE102;
constexpr char16_t kNextChoice = 0xE103;
constexpr char16_t kConflictEnd = 0xE104;
constexpr char16_t kFirstMark = kLiteral;

constexpr std::u16string_view kUsualParagraph = u"{F}";
constexpr std::u16string_view kColon = u"{:}";
constexpr std::u16string_view kCapitalNext = u"{-|}";
constexpr std::u16string_view kIncludedFile = u"{<";

/// Several conflicts in an entry become one that offers all their combinations, up to this many.
constexpr std::size_t kMostChoices = 50;

constexpr std::pair<std::string_view, std::u16string_view> kCommands[] = {
    {"cxconcat", u""},
    {"cxds", u"{^}"},
    {"cxdstroke", u"{DELETE}"},
    {"cxfc", kCapitalNext},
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

/// Whether the character touches its neighbour. Our commands stand between words, so one beside
/// such a character would part it from its neighbour by a blank.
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

/// Spells the marks of a group as our commands: ")," becomes "{)}{,}". Empty when we have no
/// command for one of them.
std::u16string MarkCommands(std::u16string_view marks) {
  static constexpr std::u16string_view kKnown[] = {
      u".)", u"?)", u"!)", u".\"", u",\"", u"?\"", u"!\"", u"--", u".", u"?",  u"!",
      u",",  u";",  u":",  u"-",   u"/",   u"(",   u")",   u"[",  u"]", u"\"", u"'"};
  std::u16string commands;
  char16_t last = 0;
  for (bool is_behind_blank = false; !marks.empty();) {
    const char16_t c = marks.front();
    const auto* known = std::ranges::find_if(
        kKnown, [&](std::u16string_view mark) { return marks.starts_with(mark); });
    const std::u16string mark(known == std::end(kKnown) ? marks.substr(0, 1) : *known);
    marks.remove_prefix(mark.size());
    const bool is_apart = is_behind_blank && (mark == u"-" || mark == u"/");
    if (c == last || is_apart) return {};  // "...", " - "
    if (IsOpeningQuote(c)) {
      commands += u'{' + mark + u"^}";
    } else if (IsClosingQuote(c) || c == u'’') {
      commands += u"{^" + mark + u'}';
    } else if (c == u'"') {  // opens behind a blank, and closes in front of one or of a mark
      commands += is_behind_blank ? u"{ \"}" : marks.empty() ? u"{\"}" : u"{\" }";
    } else if (known != std::end(kKnown)) {
      commands += u'{' + mark + u'}';
    } else if (!IsBlank(c)) {
      return {};
    }
    is_behind_blank = IsBlank(c);
    if (!is_behind_blank) last = mark.back();
  }
  return commands;
}

/// Spells a group of punctuation. It joins the word before it, unless it begins with a blank.
std::u16string ReadMarks(std::u16string text) {
  constexpr std::u16string_view kJoining = u".,;:?!)]%°…";
  const std::u16string marks = Trim(text);
  // The group is a blank and nothing else: here a literal one, which the rules for texts leave
  // alone.
  if (marks.empty()) return text.find(kLockSpace) == text.npos ? u"{^}\uE020{^}" : text;
  if (std::u16string commands = MarkCommands(text); !commands.empty()) return commands;
  const bool joins = kJoining.find(text.front()) != kJoining.npos ||
                     (!IsBlank(text.front()) &&
                      std::ranges::any_of(marks, [](char16_t c) { return IsLetter(c); }));
  for (char16_t& c : text) {
    if (c > u' ' && c < 0x7F && !IsWordChar(c)) c += kLiteral;
  }
  return joins ? u"{^" + Trim(text) + u'}' : text;
}

/// Whether a speaker's name has begun in the text and isn't over.
bool EndsInName(std::u16string_view text) {
  const std::size_t name = text.rfind(kSpeaker);
  return name != text.npos && text.find(kNameEnd, name) == text.npos;
}

/// Where the name in a label ends. A label of its own may hold other colons: "JUROR 5: MS. ASH:".
std::size_t FindNameEnd(std::u16string_view label) {
  std::size_t end = label.size();
  while (end > 0 && IsBlank(label[end - 1])) --end;
  return label.substr(0, end).ends_with(u':') ? end - 1 : std::min(label.find(u':'), label.size());
}

void RemoveCommands(std::u16string& text) {
  for (std::size_t at = 0; (at = text.find(u'{', at)) != text.npos;) {
    text.erase(at, std::min(text.find(u'}', at), text.size() - 1) - at + 1);
  }
}

/// Makes a command of each speaker's name: "THE COURT:  Go on" becomes "{S:THE COURT}Go on".
void CloseSpeakerLabels(std::u16string& text) {
  for (std::size_t at = 0; (at = text.find(kSpeaker, at)) != std::string::npos;) {
    const std::size_t next = text.find_first_of(u"\uE100\uE102\uE103\uE104", at + 1);
    std::size_t end = text.find(kNameEnd, at);
    if (end == text.npos || end > next) {
      end = std::min({text.find(u'{', at), next, text.size()});
      // Some systems write remarks like colloquy: "(Off the record.)" has no label.
      if (Trim(std::u16string_view(text).substr(at + 1)).starts_with(u'(')) end = at + 1;
    }
    std::u16string name = text.substr(at + 1, end - at - 1);
    RemoveCommands(name);
    name = Trim(name);
    while (end < text.size() && (text[end] == kNameEnd || text[end] == u':')) ++end;
    if (text.compare(end, kColon.size(), kColon) == 0) end += kColon.size();
    while (end < text.size() && IsBlank(text[end])) ++end;
    const std::u16string command = name.empty() ? u"{N}" : u"{S:" + name + u"}";
    text.replace(at, end - at, command);
    at += command.size();
  }
}

/// Our commands for questions and answers write the label "Q." or "A." themselves.
bool EndsInOwnLabel(std::u16string_view text) {
  return text.ends_with(u"{Q}") || text.ends_with(u"{A}");
}

/// Whether a paragraph has begun, so that "\par" begins no other one.
bool EndsInParagraph(std::u16string_view text) {
  static constexpr std::u16string_view kCommands[] = {u"{Q}", u"{A}", u"{F}",
                                                      u"{N}", u"{P}", u"{C}"};
  return text.ends_with(kSpeaker) ||
         std::ranges::any_of(kCommands, [&](auto command) { return text.ends_with(command); });
}

/// Removes the labels that some programs write as text behind the command: "{A}A. Yes".
void DropOwnLabels(std::u16string& text) {
  for (std::size_t at = 3; at < text.size(); ++at) {
    const std::u16string_view behind = std::u16string_view(text).substr(at);
    if (!EndsInOwnLabel({text.data(), at}) || behind.front() == kNameEnd) continue;
    const std::u16string_view words = WordsBehindLabel(behind);
    const std::u16string_view label = behind.substr(0, behind.size() - words.size());
    if (words.empty() || label.find_first_of(u".:)-") != label.npos) text.erase(at, label.size());
  }
  std::erase(text, kNameEnd);
}

/// Other programs allow text around a conflict: "go [to|too] far". Our conflicts are whole entries,
/// so each choice gets that text: "go to far", "go too far".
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

bool CreEntry::IsIn(Kind kind) const {
  return std::ranges::any_of(groups_, [kind](const Group& group) { return group.kind == kind; });
}

/// Whether what comes next belongs to a speaker's name, where marks and attributes are no commands.
bool CreEntry::IsInName() const { return EndsInName(text_) && !text_.ends_with(kSpeaker); }

void CreEntry::OpenGroup() {
  if (IsText()) EndFileName();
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
      if (!inside.empty()) text_ += IsInName() ? inside : ReadMarks(inside);
      is_behind_mark_ = inside.size() == 1;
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

/// A file's name has no end of its own in "\\cxinc oath \\par\\s1": the next command ends it.
void CreEntry::EndFileName() {
  if (group().span != kIncludedFile || text_.size() == group().span_start) return;
  CloseSpan(group());
  group().span = {};
}

void CreEntry::AppendLabel(std::u16string_view label) {
  if (!text_.ends_with(kSpeaker)) {
    const bool is_given = EndsInOwnLabel(text_);
    if (is_given) text_ += kNameEnd;
    text_ += is_given ? WordsBehindGivenLabel(label) : WordsBehindLabel(label);
    // The question itself only begins behind "(BY MR. SMITH)".
    if (is_given && !text_.ends_with(kNameEnd)) text_ += kCapitalNext;
    return;
  }
  const std::size_t end = FindNameEnd(label);
  text_.append(label.substr(0, end)) += kNameEnd;
  text_ += label.substr(std::min(end + 1, label.size()));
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
    is_tab_ = is_tab_ || (text_.empty() && !is_behind_par_);
    if (text_.empty() || text_.back() == u'}' || IsBlank(text_.back())) return;
    c = u' ';
  }
  if (c == u'\u00A0') c = kLockSpace;
  has_content_ = has_content_ || c != u' ';
  has_words_ = has_words_ || IsWordChar(c);
  if (c == u':' && IsInName()) {
    if (!IsIn(Kind::kLabel)) c = kNameEnd;
  } else if (token.is_escaped && kind != Kind::kMark && kMeaningful.find(c) != std::string::npos) {
    c += kLiteral;
  }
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
  if (std::exchange(is_behind_par_, false) && text != u" " && !EndsInParagraph(text_)) {
    text_ += next_line_;
  }
  // "\cxds  percent" and "-- \cxds " have a blank to be written. In our own files the blank only
  // keeps a command apart from the word beside it.
  const bool is_beside_joint =
      text_.ends_with(u"{^} ") || (text == u"{^}" && text_.ends_with(u' '));
  if (!is_ours_ && text != u" " && is_beside_joint) text_.back() += kLiteral;
  EndAttributes();
  ends_attributes_ = false;
  if (text.empty()) return;
  if (text != kAttach && std::exchange(is_behind_mark_, false) && !is_ours_) {
    KeepMarkInNumber(text.front());
    KeepMarkInAddress(text.front());
  }
  // "2{\super nd}" is one word, and "({\i sic})" has no blanks inside. Marks join by themselves.
  const auto word_end = std::exchange(word_end_, std::nullopt);
  const bool is_inside = word_end && *word_end <= text_.size() && IsJoined(text.front()) &&
                         group().kind != Kind::kMark;
  if (is_inside) Attach(*word_end);
  text_ += text;
}

/// Some programs put each mark into a group of its own: "9{\cxp :}30" and "1{\cxp ,}000" are
/// numbers all the same.
void CreEntry::KeepMarkInNumber(char16_t next) {
  if (text_.size() <= kColon.size() || !IsDigitChar(next)) return;
  const std::size_t mark = text_.size() - kColon.size();
  if (IsDigitChar(text_[mark - 1]) && text_[mark] == u'{') {
    text_.replace(mark, kColon.size(), 1, text_[mark + 1]);
  }
}

/// "{\cxp .}\cxds com" is ".com": what the next word joins ends no sentence.
void CreEntry::KeepMarkInAddress(char16_t next) {
  constexpr std::u16string_view kPeriod = u"{.}{^}";
  if (next < u'a' || next > u'z' || !text_.ends_with(kPeriod)) return;
  text_.resize(text_.size() - kPeriod.size());
  const bool is_joined = text_.ends_with(kAttach) || (!text_.empty() && IsWordChar(text_.back()));
  if (!is_joined) text_ += kAttach;
  text_ += u'.';
}

void CreEntry::Attach(std::size_t at) {
  text_.insert(at, kAttach);
  for (Group& group : groups_) {
    if (group.start >= at) group.start += kAttach.size();
    if (group.span_start >= at) group.span_start += kAttach.size();
  }
}

void CreEntry::NoteWordEnd() {
  if (!word_end_ && !text_.empty() && IsJoined(text_.back())) word_end_ = text_.size();
}

/// Writes a change of attributes. Our "{n}" ends all of them, so those that go on begin anew.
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
  EndFileName();
  if (TakeAttribute(token)) return;
  const std::string_view word = token.word;
  if (word == "par") {
    is_behind_par_ = true;
  } else if (word == "pard") {
    next_line_ = kNextParagraph;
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
  } else if (word == "line" && !text_.empty()) {
    // What is spoken goes on in another line.
    Append(next_line_ == kNextParagraph ? u"{$}{N}" : next_line_);
  } else if (word == "cxinc") {
    BeginSpan(kIncludedFile);
  } else if (word == "cxfing") {
    BeginSpan(u"{&");
  } else if (word == "cxstit" || word == "cxsgstitch") {
    BeginSpan(u"{&-");
  } else if (const auto* command = std::ranges::lower_bound(
                 kCommands, word, {}, &std::pair<std::string_view, std::u16string_view>::first);
             command != std::end(kCommands) && command->first == word) {
    if (command->second == kCapitalNext && text_.ends_with(kCapitalNext)) return;
    const bool is_inside = word == "cxfc" && !is_ours_ && !text_.empty() &&
                           IsWordChar(text_.back());  // "Mac\cxfc arthur"
    Append(command->second);
    if (is_inside) word_end_ = text_.size() - command->second.size();
  }
}

/// Takes words that say what their group holds, such as "\cxp" for punctuation. False for others.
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
  if (groups_.size() > 1 && (BeginsIgnoredGroup(word) || word == "v")) {
    group().kind = Kind::kIgnored;
    return true;
  }
  const auto* known = std::ranges::find(kKinds, word, &std::pair<std::string_view, Kind>::first);
  // Outside a group the word would give its kind to all that follows, so it doesn't count there.
  if (known == std::end(kKinds) || groups_.size() == 1) return false;
  if (!IsText(groups_[groups_.size() - 2])) return true;
  if (known->second == Kind::kMark) EndAttributes();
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
  const bool is_drawn = std::ranges::any_of(groups_, [&](const Group& outer) {
    const std::u16string_view before = std::u16string_view(text_).substr(0, outer.start);
    return outer.kind == Kind::kMark ||
           (outer.kind == Kind::kLabel && (before.ends_with(kSpeaker) || EndsInOwnLabel(before)));
  });
  if (is_drawn) return true;  // it looks like the paragraph or the word before it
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
  if (EndsInName(text_)) {
    now = before;
    return true;
  }
  const bool turns_on = word != "nosupersub" && word != "ulnone" && token.TurnsOn();
  if (now == before) {
    ends_attributes_ = ends_attributes_ || !turns_on;
  } else if (turns_on) {
    const Attributes wanted = std::exchange(now, before);
    Append({});  // ends other attributes first
    now = written_ = wanted;
    NoteWordEnd();
    text_ += command;
  }
  return true;
}

void CreEntry::BeginSpan(std::u16string_view command) {
  Append({});
  word_end_.reset();
  group().span = command;
  group().span_start = text_.size();
}

void CreEntry::BeginParagraph(std::u16string_view command) {
  // Some programs name the usual style in every entry, though no paragraph begins there.
  const bool is_usual = command == kUsualParagraph && !is_ours_;
  if (is_usual && !is_behind_par_) return;
  is_behind_par_ = false;
  has_style_ = true;
  if (IsInName()) text_ += kNameEnd;
  const bool is_of_lines = command == kUsualParagraph || command == u"{P}" || command == u"{C}";
  next_line_ = is_of_lines ? command : kNextParagraph;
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
  const bool is_lowercase = keep_case_ == KeepCase::kSmallLetter;  // no word has used it up
  if (!is_ours_ && (text_ != kUsualParagraph || is_lowercase) && text_.ends_with(kUsualParagraph)) {
    text_.resize(text_.size() - kUsualParagraph.size());
    last_paragraph_ = kUsualParagraph;
  } else if (is_behind_par_) {
    last_paragraph_ = u"{N}";
  }
  CloseSpan(group());
  if (is_macro_) return u"{M:V8 Macro}";
  if (!own_text_.empty()) return own_text_;
  if (is_tab_ && text_.empty()) return u"{/?TAB/</>}";
  if (is_lowercase && text_.empty()) return u"{/</></|.}";
  // Older versions of this program wrote these two without their braces.
  if (is_ours_ && (text_ == u"CAPON" || text_ == u"CAPOFF")) return u"{" + text_ + u"}";

  CloseSpeakerLabels(text_);
  DropOwnLabels(text_);
  std::vector<std::u16string> choices = TakeApart(text_);
  const bool is_conflict = choices.size() > 1;
  std::u16string whole;
  for (std::u16string& choice : choices) {
    if (is_conflict) whole += u'\\';
    choice = ApplyEntryTextRules(std::move(choice));
    if (!is_ours_) KeepNumbersAsWritten(choice);
    whole += SpellLiterals(choice, is_conflict);
  }
  return whole;
}

std::string CreEntry::learned() const {
  return HexToBytes(ToUpperCase(WStringToStdString(learned_)));
}

}  // namespace quorvex
