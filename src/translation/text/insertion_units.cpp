// Other documents in the text, and fonts.

#include <memory>
#include <utility>

#include "core/files/paths.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/editing/insert_document.h"
#include "document/editing/paragraph_style.h"
#include "document/eng_doc.h"
#include "document/model/formats.h"
#include "document/model/paragraph_label.h"
#include "settings/user_set.h"
#include "translation/blocks/quiet_reading.h"
#include "translation/text/state_of_text.h"
#include "translation/text/unit_writer.h"
#include "translation/translation_aids.h"

namespace quorvex {

namespace {

constexpr int kNormalWeight = 400;
constexpr std::string_view kIncludeFolder = "INCLUDE";

std::filesystem::path TranscriptFile(const CEngDoc& document, std::string_view folder,
                                     std::string_view name) {
  // Looking a folder up makes it when it is missing, which changes nothing of the document's.
  CUserSet& user = const_cast<CUserSet&>(document.user());
  return StoredPath(SetFileExtension(name, "qvx"), user.ResolveFolder(folder));
}

/// Reads a transcript from a folder. Nothing when there is none, or when it is the one being
/// written.
std::shared_ptr<CEngDoc> ReadOther(const CEngDoc& document, std::string_view folder,
                                   std::string_view name) {
  const std::filesystem::path file = TranscriptFile(document, folder, name);
  return name.empty() || IsSameFile(file, document.GetPath()) ? nullptr : ReadQuietly(file);
}

}  // namespace

bool UnitWriter::CanInclude(const CTranEntry& unit) const {
  return ReadOther(writer_.document(), kIncludeFolder, unit.text) != nullptr;
}

/// An included transcript, or an AutoBlock, of which the first letters may stand there already.
void UnitWriter::WriteInclusion(CTranEntry& unit) {
  CDocHandle& at = writer_.at();
  const bool is_auto_block = unit.code == TranCode::kAutoBlock;
  const std::string number = unit.text;
  std::u16string written;
  if (is_auto_block) {
    const auto offered =
        stage_.aids() ? stage_.aids()->GetAutoBlock(StringToInt(unit.text)) : std::nullopt;
    if (offered) written = at.GetParagraph().GetPlainText();
    unit.text = offered.value_or("AUTOBLOCK" + unit.text);
  }
  const std::string_view folder = is_auto_block ? "AUTOBLOCK" : kIncludeFolder;
  std::shared_ptr<CEngDoc> included = ReadOther(at.GetDocument(), folder, unit.text);
  if (included) {
    const IncludedTexts* const texts = stage_.earlier_texts();
    if (auto earlier = texts ? texts->Find(unit.time.time, *included, written) : nullptr) {
      included = std::move(earlier);
    } else if (stage_.aids()) {
      stage_.aids()->NoteInclusion(TranscriptFile(at.GetDocument(), folder, unit.text));
    }
    if (!is_auto_block) {
      state_.after_colloquy = true;
      // Whoever was to speak here does so behind it.
      const int next = state_.held.IsWaiting() ? state_.held.paragraph_format : kFixedFormat;
      const int included_base = GetFormatDefinition(*included, included->GetFirstParagraph()).base;
      CloseForInsertion(next > 0 ? writer_.document().GetPghFormat(next).base : included_base);
    }
    stage_.SendToOutputs(OutputEvent::kSaveCaptionState);
    writer_.BeforeOtherChange();
    InsertParagraphs(at, *included,
                     {.with_steno = false,
                      .time = unit.time,
                      .skip = static_cast<int>(written.size()),
                      .whole_paragraphs = !is_auto_block});
    writer_.MoveToWritingPlace();
    if (AwaitsWords(at)) {
      state_.aside = at.GetParagraphId();
      unit.strokes += std::exchange(state_.held, {}).strokes;
    }
  }
  writer_.WriteStrokeCount(unit.strokes);
  if (included) {
    if (HoldsTestimony(at.GetDocument(), at.GetParagraph())) {
      GoOnWithIncluded(unit);
    } else if (!is_auto_block) {
      unit.capitalize_next = !AwaitsWords(at);  // no mark is due behind "(Recess.)"
    }
    return;
  }
  if (TranslationAids* const aids = stage_.aids()) {
    is_auto_block ? aids->MissAutoBlock(number) : aids->MissInclusion(unit.text);
  }
  // Without a text to put in, the next word follows the previous unit.
  const int strokes = unit.strokes;
  unit = state_.previous;
  unit.strokes = strokes;
}

/// Whoever has the last word in the included text speaks on.
void UnitWriter::GoOnWithIncluded(CTranEntry& unit) {
  const TranState read = ReadStateOfText(writer_.at());
  unit.separator = read.previous.separator;
  unit.capitalize_next = read.previous.capitalize_next;
  state_.next_format = read.next_format;
}

/// The first paragraph of a transcript becomes the next item of the script list.
void UnitWriter::SendCaptionCredit(const CTranEntry& unit) {
  writer_.WriteStrokeCount(unit.strokes);
  const std::filesystem::path file = TranscriptFile(writer_.document(), kIncludeFolder, unit.text);
  if (unit.text.empty()) return;
  const std::shared_ptr<CEngDoc> credit = ReadQuietly(file);
  if (!credit) return;
  stage_.SendToOutputs(OutputEvent::kSaveCaptionState);
  stage_.after_pass().Add([&host = stage_.host(), credit] {
    CDocHandle at(*credit);
    while (at.IsPrintCommand() && at.StepParagraph(true)) {
    }
    if (!at.IsPrintCommand()) host.SendScriptItem(&at);
  });
}

/// Letters in another font still follow the same word: the "2" of "CO2" is no number.
void UnitWriter::ChangeFont(const CTranEntry& unit) {
  const int font = FindFont(unit);
  writer_.WriteStrokeCount(unit.strokes);
  writer_.WriteFont(font);
  if (!writer_.writes_at_end() && unit.strokes != 0) state_.previous.separator.clear();
}

/// The number of the font that a command asks for; 0 is the paragraph's own.
int UnitWriter::FindFont(const CTranEntry& unit) {
  const CDocHandle& at = writer_.at();
  const int own =
      at.GetParagraphFont() != 0 ? at.GetParagraphFont() : at.GetFormatDefinition().font;
  int font = 0;
  if (unit.code == TranCode::kFontNumber) {
    font = StringToInt(unit.text);
    if (font < 0 || font >= static_cast<int>(at.GetDocument().header().fonts.size())) font = 0;
  } else if (unit.code == TranCode::kFont) {
    std::string text = unit.text;
    ReplaceAll(text, ",", "/");
    FontEntry wanted = FontFromText(text);
    // A size is given in points. Fonts hold the height of their letters in pixels, as a number
    // below 0.
    if (wanted.height > 0) wanted.height = -(wanted.height * 96 / 72);
    font = AddFont(wanted);
  } else {
    const DocumentSettings& document = settings().document;
    const auto asks_for = [&](std::string_view attribute) {
      return unit.text.find(attribute) != std::string::npos;
    };
    const int now = at.GetRunAttributes().font;
    FontEntry wanted = at.GetDocument().GetFont(now != 0 ? now : own);
    wanted.underline = asks_for("under");
    wanted.italic = asks_for("italic");
    if (asks_for("bold")) {
      wanted.weight = document.bold_weight;
    } else if (wanted.weight == document.bold_weight) {
      wanted.weight = at.GetDocument().GetFont(own).weight == document.bold_weight
                          ? kNormalWeight
                          : at.GetDocument().GetFont(own).weight;
    }
    wanted.vertical = asks_for("super") ? document.superscript_rise
                      : asks_for("sub") ? document.subscript_rise
                                        : 0;
    font = AddFont(wanted);
  }
  return font == own ? 0 : font;
}

int UnitWriter::AddFont(const FontEntry& font) {
  CEngDoc& document = writer_.document();
  std::vector<FontEntry> fonts = document.header().fonts;
  const int place = AddFontToTable(fonts, font);
  if (fonts.size() != document.header().fonts.size()) {
    document.EditHeaderKeepingLayout().fonts = std::move(fonts);
  }
  return place;
}

}  // namespace quorvex
