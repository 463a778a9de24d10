#include <algorithm>

#include "core/language/words.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/model/redaction.h"
#include "document/model/text_codes.h"
#include "document/pages/line_breaker.h"
#include "layout/lines/justify.h"
#include "layout/lines/line_parts.h"

namespace quorvex {
namespace {

/// A blank of a form that isn't filled in is stored as {^|CITY"Place}. Windows show "Place" there,
/// as long as the whole field.
void ShowFormField(std::u16string& text) {
  const std::size_t length = text.size();
  const std::size_t begin = std::min(text.find_first_of(u"\"}"), length);
  text.erase(0, begin < length && text[begin] == u'"' ? begin + 1 : begin);
  text.resize(length, u' ');
  std::replace(text.begin(), text.end(), u'}', u' ');
}

/// On paper and in files, a blank that somebody has forgotten stays empty.
void EmptyFormField(std::u16string& text) { text.assign(text.size(), u' '); }

/// Cuts the text of a line into units with one look each.
class TextRuns {
 public:
  TextRuns(const LayoutContext& context, PageLine& line, const CParagraph& paragraph,
           const PghFormatData& format, int x, const PageFields* fields)
      : context_(context),
        line_(line),
        paragraph_(paragraph),
        format_(format),
        fields_(fields),
        x_(x),
        capitals_(context.options().all_caps || format.caps != 0),
        literal_(capitals_ && IsLiteralAt(line.start.index)) {
    const LayoutOptions& options = context.options();
    if (options.conceal_redacted && options.layout.redact != 0) {
      hidden_ = HiddenText(paragraph, line.start.index, line.end);
    }
  }

  /// Adds the line's text, and returns where it ends.
  int Write() {
    const std::u16string& text = paragraph_.GetText();
    int at = paragraph_.text().SkipCodes(line_.start.index);
    run_ = paragraph_.GetRunAttributesAt(at);
    while (at < line_.end) {
      const char16_t character = text[static_cast<std::size_t>(at)];
      if (!IsText(character)) {
        at += Pass(ReadCode(text, static_cast<std::size_t>(at)));
        continue;
      }
      if (IsTab(character)) {
        Tab(at);
      } else {
        if (!fields_ && IsOfferedAt(at)) Offer();
        Write(character, at);
      }
      ++at;
    }
    Close();
    if (!fields_) line_.places.push_back({line_.end, x_});
    return x_;
  }

 private:
  bool IsLiteralAt(int index) const {
    const std::u16string_view before =
        std::u16string_view(paragraph_.GetText()).substr(0, static_cast<std::size_t>(index));
    const std::size_t mark = before.find_last_of(std::u16string{kLiteralOn, kLiteralOff});
    return mark != before.npos && before[mark] == kLiteralOn;
  }

  int Pass(const TextCode& code) {
    if (code.code == kFontCode) run_.font = code.value;
    if (code.code == kTypeCode || code.code == 0) run_.type = code.value;
    return code.length;
  }

  void Write(char16_t character, int at) {
    const bool pending = context_.IsPending(paragraph_, at);
    const bool concealed = hidden_.Holds(at);
    // Another font inside a redaction would tell where a word is.
    const RunAttributes run = concealed ? RunAttributes{kRedactedText} : run_;
    const bool begins_field = character == u'{' && !concealed;
    if (begins_field || run != unit_run_ || pending != unit_.pending ||
        concealed != unit_.concealed) {
      Close();
    }
    if (!open_) {
      open_ = true;
      unit_run_ = run;
      unit_ = context_.MakeUnit({}, run.type, run.font != 0 ? run.font : format_.font, x_,
                                line_.bottom());
      unit_.index = at;
      unit_.format = paragraph_.GetFormat();
      unit_.spacing = paragraph_.GetSpacing();
      unit_.pending = pending;
      unit_.concealed = concealed;
    }
    if (!fields_) line_.places.push_back({at, static_cast<int>(unit_.text.size())});
    const char16_t shown = Show(character);
    if (shown != 0) unit_.text += concealed ? GetRedactionMark(context_.layout()) : shown;
  }

  /// How a character is seen; 0 for those that only say something about others.
  char16_t Show(char16_t character) {
    if (character >= u' ') {
      return capitals_ && !literal_ ? ToUpperChar(character) : character;
    }
    if (character == kLockSpace) return context_.options().print_commands ? u'~' : u' ';
    if (character == kLiteralOn) literal_ = true;
    if (character == kLiteralOff) literal_ = false;
    return 0;
  }

  bool IsOfferedAt(int at) const {
    const OfferedText& offered = context_.options().offered_text;
    return !offered.words.empty() && offered.at == TextPosition{paragraph_.GetId(), at};
  }

  /// What follows on the line gives way. It breaks no line anew, since the words may never come.
  void Offer() {
    Close();
    CTextUnit& offered = line_.units.emplace_back(
        context_.MakeUnit(context_.options().offered_text.words, kTypedText,
                          run_.font != 0 ? run_.font : format_.font, x_, line_.bottom()));
    context_.Finish(offered);
    x_ += offered.width;
  }

  void Tab(int at) {
    Close();
    line_.has_tab = true;
    if (!fields_) line_.places.push_back({at, x_});
    first_place_ = line_.places.size();
    const int column = (x_ - context_.text_left()) / context_.layout().twips_per_unit;
    const int next = GetColumnBehindTab(paragraph_.text(), at, column, format_);
    if (next > column) x_ = context_.text_left() + context_.WidthOf(next);
  }

  void Close() {
    if (!open_) return;
    open_ = false;
    if (fields_ && !unit_.concealed) fields_->Fill(unit_.text);
    const LayoutOptions& options = context_.options();
    unit_.form_field = unit_.kind == kFieldText && unit_.text.starts_with(u'{');
    if (unit_.form_field) {
      options.form_fields ? ShowFormField(unit_.text) : EmptyFormField(unit_.text);
    }
    context_.Finish(unit_);
    if (unit_.concealed) WidenAsText();
    // Until now the places told how many characters of the unit stand before them.
    for (; first_place_ < line_.places.size(); ++first_place_) {
      int& x = line_.places[first_place_].x;
      x = unit_.PlaceOf(static_cast<std::size_t>(x));
    }
    x_ += unit_.width;
    if (!unit_.text.empty()) line_.units.push_back(std::move(unit_));
  }

  /// Gives redaction marks as much room as usual letters of the font have. The room of the words
  /// that they stand for would give these away.
  void WidenAsText() {
    if (unit_.advance != 0 || unit_.text.empty()) return;
    CTextUnit usual = unit_;
    usual.text = u"the quick brown fox jumps over the lazy dog";
    context_.Finish(usual);
    unit_.advance = usual.width / static_cast<int>(usual.text.size());
    unit_.width = unit_.advance * static_cast<int>(unit_.text.size());
    unit_.ends.clear();
  }

  const LayoutContext& context_;
  PageLine& line_;
  const CParagraph& paragraph_;
  const PghFormatData& format_;
  const PageFields* fields_;
  int x_;
  bool capitals_;
  bool literal_;
  HiddenText hidden_;

  RunAttributes run_;
  RunAttributes unit_run_;
  CTextUnit unit_;
  bool open_ = false;
  std::size_t first_place_ = 0;  ///< of the open unit
};

}  // namespace

void PageFields::Fill(std::u16string& text) const {
  if (text.find(u'{') == text.npos) return;
  ReplaceAllW(text, u"{T", time);
  ReplaceAllW(text, u"{C", speaker);
  ReplaceAllW(text, u"{M", CapitalizeWordStarts(speaker));
  ReplaceAllW(text, u"{P", IntToWideText(page));
  ReplaceAllW(text, u"{L", IntToWideText(line));
  ReplaceAllW(text, u"{V", IntToWideText(volume));
}

/// Whether words that aren't translated yet are going to stand behind the line.
static bool IsContinued(const LayoutContext& context, const PageLine& line,
                        const CParagraph& paragraph) {
  return !context.options().pending_text.words.empty() && line.last && !paragraph.Next();
}

int AddText(const LayoutContext& context, PageLine& line, const CParagraph& paragraph,
            const PghFormatData& format, int x, const PageFields* fields) {
  const std::size_t first_unit = line.units.size();
  const int end = TextRuns(context, line, paragraph, format, x, fields).Write();
  if (!fields && IsContinued(context, line, paragraph)) return end;  // aligned with them
  const int right = context.text_left() + context.FormatDistance(format.right);
  return end +
         AlignText(context, line, first_unit, static_cast<TextAlignment>(format.align), right);
}

}  // namespace quorvex
