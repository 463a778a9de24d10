#include "translation/output_stage.h"

#include <unordered_set>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/document_registry.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/model/paragraph_label.h"
#include "support/temp_folder.h"

namespace quorvex {

namespace {

bool IsKnownWord(std::string_view word) {
  static const std::unordered_set<std::string_view> kWords = {
      "make",    "making",    "stop", "stopped", "happy",      "happiness", "walk",  "walked",
      "witness", "witnesses", "city", "cities",  "remake",     "rewrite",   "write", "quick",
      "quickly", "the",       "go",   "going",   "reconsider", "consider",  "judge", "judges"};
  return kWords.contains(word);
}

SystemPlaces Places() {
  static const TempFolder folder;
  return {folder / "program", folder / "docs", folder / "desktop", {}};
}

}  // namespace

OutputStage::OutputStage(TranslationHost* host) : user(Places()), host_(host ? *host : no_host_) {
  SetSpellChecker(IsKnownWord);
  // Short labels keep the expected texts short, whatever labels new users get.
  user.settings.document.pgh_labels = {u"", u"Q", u"A", u"\"Q", u"\"A"};
}

OutputStage::~OutputStage() { SetSpellChecker({}); }

void OutputStage::Open() {
  user.RebuildDerived();
  document_ = std::make_unique<CEngDoc>();
  at_ = std::make_unique<CDocHandle>(*document_);
  at_->MoveToDocumentEnd();
  stage_ = std::make_unique<CTranInfo>(*at_, host_);
  stage_->SetTrace([this](const std::string& line) { trace.push_back(line); });
}

CTranInfo& OutputStage::stage() {
  if (!stage_) Open();
  return *stage_;
}

void OutputStage::WriteEntry(TranslatedEntry entry) {
  stage();
  for (int i = 0; i < entry.strokes; ++i) {
    ParagraphUnit unit;
    unit.milliseconds = ++strokes_;
    unit.time = {9, 0, static_cast<std::uint8_t>(strokes_ / 10 % 60), 0};
    document_->GetLastParagraph().AppendUnit(unit);
    entry.time = {unit.time, unit.milliseconds};
  }
  stage().ApplyEntry(entry);
}

void OutputStage::ForgetStrokes(int strokes) {
  CParagraph& last = document_->GetLastParagraph();
  last.RemoveUnitsFrom(last.CountEntries() - strokes);
}

void OutputStage::Write(std::string_view entry) {
  const auto bar = entry.find('|');
  const bool counts =
      bar != std::string_view::npos && bar > 0 && entry.find_first_not_of("0123456789") == bar;
  WriteEntry({.text = std::string(counts ? entry.substr(bar + 1) : entry),
              .strokes = counts ? StringToInt(entry) : 1});
}

void OutputStage::Write(const std::vector<std::string>& entries) {
  for (const std::string& entry : entries) Write(entry);
}

void OutputStage::SaveTranscript(std::string_view folder, std::string_view name,
                                 const std::vector<std::u16string>& paragraphs, int format) {
  DocumentRegistry registry;
  DocumentRegistry::Replacement use_registry(registry);
  auto lease = registry.transcripts.Open(user.ResolveFolder(folder, name));
  {
    CDocHandle at(*lease);
    for (const std::u16string& text : paragraphs) {
      if (&text != &paragraphs.front()) SplitParagraph(at);
      at.GetParagraph().SetFormat(format);
      InsertTypedText(at, text, kPlainText);
    }
  }
  registry.transcripts.Close(lease);
}

bool OutputStage::AccountsForAllStrokes() const {
  for (const CParagraph* paragraph = &document_->GetFirstParagraph(); paragraph;
       paragraph = paragraph->Next()) {
    const StrokeRange last = paragraph->GetStrokeNumberAt(paragraph->GetTextLength());
    if (last.end() != paragraph->CountEntries()) return false;
  }
  return true;
}

std::string OutputStage::Text() {
  stage().Flush();
  return TextSoFar();
}

std::string OutputStage::TextSoFar() const {
  std::string text;
  for (const CParagraph* paragraph = &document_->GetFirstParagraph(); paragraph;
       paragraph = paragraph->Next()) {
    if (paragraph->Previous()) text += '\n';
    const std::u16string label = GetLabelText(*document_, *paragraph);
    if (!label.empty()) text += '[' + WStringToStdString(label) + ']';
    std::string line = WStringToStdString(paragraph->GetPlainText());
    ReplaceAll(line, std::string(1, static_cast<char>(kLockSpace)), "~");
    text += line;
  }
  return text;
}

std::string OutputStage::Everything() const {
  std::string all;
  for (const ParagraphContent& paragraph : document_->GetParagraphs()) {
    const ParagraphAttributes& a = paragraph.attributes;
    for (const int value : {a.strokes, a.format, a.label, a.font, a.label_font, int{a.spacing},
                            int{a.print_command}, a.time.elapsed, TimeBytesToMs(a.time.time)}) {
      all += IntToString(value) + '/';
    }
    for (const char16_t unit : paragraph.text) {
      all += unit < u' ' ? "<" + IntToString(unit) + ">" : WStringToStdString({&unit, 1});
    }
    for (const ParagraphUnit& unit : paragraph.units) all += ' ' + IntToString(unit.milliseconds);
    all += '\n';
  }
  for (const std::u16string& label : document_->header().labels) {
    all += WStringToStdString(label) + ',';
  }
  for (const SpeakerEntry& speaker : document_->header().speakers) all += speaker.current + ',';
  for (const auto& [key, value] : document_->info()) {
    if (value == u"0") continue;  // 0 is the same as no value
    all += IntToString(static_cast<int>(key)) + '=' + WStringToStdString(value) + ',';
  }
  return all;
}

std::string Written(const std::vector<std::string>& entries) {
  OutputStage stage;
  stage.Write(entries);
  return stage.Text();
}

}  // namespace quorvex
