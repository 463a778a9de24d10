#include "translation/road.h"

#include <algorithm>
#include <cstdio>
#include <utility>

#include "core/post.h"
#include "core/resources.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/files/close_transcript.h"
#include "document/files/open_transcript.h"
#include "document/job/day_on_air.h"
#include "document/model/paragraph_label.h"
#include "document/notes/begun_paragraphs.h"
#include "document/notes/redacted_strokes.h"
#include "translation/session/begun_before.h"
#include "translation/session/earlier_entries.h"
#include "translation/session/text_on_air.h"

namespace quorvex {

namespace {

std::string Join(const std::vector<std::string>& parts, std::string_view between) {
  std::string all;
  for (const std::string& part : parts) {
    if (&part != &parts.front()) all += between;
    all += part;
  }
  return all;
}

std::string_view Trimmed(std::string_view text) {
  const auto first = text.find_first_not_of(" \t\r");
  if (first == std::string_view::npos) return {};
  return text.substr(first, text.find_last_not_of(" \t\r") - first + 1);
}

std::string_view NameOfKind(int type) {
  switch (type) {
    case kUntranslated:
      return "untran";
    case kConflict:
      return "conflict";
    case kAutoSelected:
      return "chosen";
    case kTypedText:
      return "typed";
    case kEditedText:
      return "edited";
    case kAutoText:
      return "auto";
    case kRedactedText:
      return "redacted";
    default:
      return {};
  }
}

/// The text with plain blanks in place of those that keep words together.
std::string Readable(std::u16string text) {
  std::replace(text.begin(), text.end(), kLockSpace, u' ');
  std::erase(text, kLiteralOn);
  std::erase(text, kLiteralOff);
  return WStringToStdString(text);
}

std::string MarkedText(const CParagraph& paragraph) {
  std::string marked;
  std::u16string run;
  int kind = kPlainText;
  const auto close = [&] {
    const std::string_view name = NameOfKind(kind);
    marked += name.empty() ? Readable(run) : "<" + std::string(name) + ":" + Readable(run) + ">";
    run.clear();
  };
  for (int i = paragraph.text().SkipCodes(0); i < paragraph.GetTextLength();
       i = paragraph.text().NextText(i)) {
    const int type = paragraph.GetRunAttributesAt(i).type;
    if (type != kind && !run.empty()) close();
    kind = type;
    run += paragraph.GetCharAt(i);
  }
  if (!run.empty()) close();
  return marked;
}

/// Stroke number n of 6272 different ones, each for an entry of its own.
std::string NthStroke(std::size_t n) {
  static constexpr std::string_view kLeft = "STKPWHR", kRight = "FRBLGDZ";
  static constexpr std::string_view kVowels[] = {"A", "O", "E", "U", "AO", "EU", "AE"};
  std::string stroke;
  for (std::size_t key = 0; key < kLeft.size(); ++key) {
    if ((n / 49 + 1) >> key & 1) stroke += kLeft[key];
  }
  return stroke + std::string(kVowels[n % 7]) + kRight[n / 7 % 7];
}

class LooseWriter : public CWriter {
 public:
  using CWriter::CWriter;
  using CWriter::MarkGap;
};

}  // namespace

Road::Road(std::string_view dictionary)
    : dictionary_(registry.dictionaries.Open(folder / "main.dix")) {
  user.SetNamedFolder("DIXMAIN", folder.path());
  user.settings.general.main_dictionary = "main.dix";
  // Short labels keep the expected texts short, whatever new users get.
  user.settings.document.pgh_labels = {u"", u"Q", u"A", u"\"Q", u"\"A"};
  Define(dictionary);
  StartAgain();
}

Road::~Road() { End(); }

void Road::Define(CDixDoc& dictionary, std::string_view lines) {
  while (!lines.empty()) {
    const std::size_t end = std::min(lines.find('\n'), lines.size());
    const std::string_view line = Trimmed(lines.substr(0, end));
    lines.remove_prefix(std::min(end + 1, lines.size()));
    const std::size_t equals = line.find('=');
    if (line.starts_with("//") || equals == std::string_view::npos) continue;
    const std::string_view steno = Trimmed(line.substr(0, equals));
    DixEntry entry;
    entry.SetTextKey(steno.starts_with('"'));
    entry.key = entry.IsTextKey() ? std::string(steno.substr(1, steno.size() - 2))
                                  : EncodeStenoText(kStandardLayout, steno);
    entry.text = Trimmed(line.substr(equals + 1));
    dictionary.StoreEntry(entry);
  }
}

void Road::ExchangeDictionary(std::string_view lines) {
  registry.dictionaries.Close(dictionary_);
  dictionary_ = registry.dictionaries.Open(folder / "other.dix");
  Define(lines);
}

void Road::SaveBlock(const std::string& name, const std::vector<std::string>& paragraphs) {
  const auto file = user.ResolveFolder("INCLUDE", name + ".qvx");
  std::filesystem::remove(file);
  auto block = registry.transcripts.Open(file);
  CDocHandle at(*block);
  for (const std::string& text : paragraphs) {
    if (&text != &paragraphs.front()) SplitParagraph(at);
    InsertText(at, text);
  }
  registry.transcripts.Close(block);
}

void Road::StartAgain() {
  if (document_ != nullptr) End();
  std::filesystem::remove(notes_path());
  MakeTranscript();
  received_ = 0;
  is_cable_out_ = false;
}

std::shared_ptr<CEngDoc> Road::Exchange(std::shared_ptr<CEngDoc> document) {
  std::shared_ptr<CEngDoc> before = std::exchange(document_, std::move(document));
  if (document_ == nullptr) MakeTranscript();
  return before;
}

void Road::MakeTranscript() {
  document_ = std::make_shared<CEngDoc>(user);
  BeginTranscript(*document_);
  document_->SetPath(folder / "job.qvx");
}

void Road::KeepParagraphs(const std::function<bool(const BegunParagraph&)>& is_kept) {
  const auto paragraphs = ReadBegunParagraphs(*document_, notes_path(), &dictionary());
  if (is_kept) paragraphs->Keep(is_kept, {});
  earlier_paragraphs = paragraphs;
  within_entries_ = ListStrokesWithinEntries(*document_);
}

void Road::Retranslate() {
  End();
  TranslateInterrupted(*document_, notes_path(), host);
  replaced_session_ = FindLiveSwitches(*document_);
  KeepParagraphs();
  earlier_text_on_air_ = std::make_shared<TextOnAir>(*document_);
  changes_of_air_mark_ = GetAllChangesOfAirMark(*document_);
  RedactedStrokes redacted(*document_);
  redacted.Follow(*document_);
  MakeTranscript();
  redacted.KeepIn(*document_);
  earlier_text_on_air_->PassOnDay(*document_);
  document_->SetInfoInt(DocInfoKey::kNotesInText, 0);
}

std::unique_ptr<CWriter> Road::Host::MakeWriter(CUserSet& user, bool /*resume*/) {
  if (make_writer) {
    auto made = make_writer();
    writer = made.get();
    return made;
  }
  auto made = std::make_unique<LooseWriter>(ReadWriterOptions(user, WriterMode::kRealtime));
  if (road_.is_cable_out_) made->MarkGap();
  writer = made.get();
  return made;
}

void Road::Host::RunCommand(int command) {
  commands.push_back(command);
  if (on_command) on_command(command);
}

bool Road::Begin(TranslationMode mode) {
  TranslationRequest request;
  request.mode = mode;
  request.notes = notes_path();
  request.earlier_paragraphs = earlier_paragraphs;
  if (earlier_paragraphs) {
    request.earlier_texts = earlier_paragraphs->included();
    request.within_entries = within_entries_;
  }
  if (mode == TranslationMode::kRealtime) {
    request.replaced_session = std::exchange(replaced_session_, std::nullopt);
  }
  request.earlier_text_on_air = std::exchange(earlier_text_on_air_, nullptr);
  request.changes_of_air_mark = std::exchange(changes_of_air_mark_, {});
  return BeginTranslation(*document_, request, host);
}

/// "@10:15:00" sets the time of day.
void Road::ForEachStroke(std::string_view strokes,
                         const std::function<void(const StenoKeys&)>& press) {
  while (!(strokes = Trimmed(strokes)).empty()) {
    const std::size_t end = std::min(strokes.find_first_of(" /\n"), strokes.size());
    const std::string word(strokes.substr(0, end));
    strokes.remove_prefix(std::min(end + 1, strokes.size()));
    int hour = 0, minute = 0, second = 0;
    if (std::sscanf(word.c_str(), "@%d:%d:%d", &hour, &minute, &second) >= 2) {
      clock.SetTimeOfDay(hour, minute, second);
    } else if (!word.empty()) {
      clock.Advance(std::chrono::milliseconds(200));
      ++received_;
      press(KeysAt(EncodeStenoText(kStandardLayout, word), 0));
    }
  }
}

void Road::Write(std::string_view strokes) {
  ForEachStroke(strokes, [this](const StenoKeys& keys) {
    if (session() == nullptr) Begin();
    host.writer->AddStroke(keys);
    is_cable_out_ = false;
    Pump();
  });
}

void Road::PullCable() {
  is_cable_out_ = true;
  if (auto* const writer = dynamic_cast<LooseWriter*>(host.writer)) writer->MarkGap();
}

const std::string& Road::FindOutline(const std::string& entry) {
  const auto [outline, is_new] = outlines_.try_emplace(entry, NthStroke(outlines_.size()));
  if (is_new && entry == "*") outline->second = "*";
  if (is_new) Define(outline->second + " = " + (entry == "*" ? "{DELETE}" : entry));
  return outline->second;
}

void Road::WriteEntries(const std::vector<std::string>& entries) {
  for (const std::string& entry : entries) Write(FindOutline(entry));
}

void Road::Pump() {
  for (int i = 0; i < 5 && session() != nullptr; ++i) PumpTranslation(*document_);
  Post::Get().Run();
}

void Road::Wait(std::chrono::milliseconds time) {
  clock.Advance(time);
  Pump();
}

void Road::End() {
  DetachRealtime(*document_);
  host.writer = nullptr;
}

void Road::Crash() {
  auto notes = registry.notes.FindOpen(session()->notes()->path());
  ForgetTranslationSession(*document_);
  host.writer = nullptr;
  notes->close_allowed = true;
  registry.notes.Close(notes);
}

void Road::OpenAgain() {
  const std::filesystem::path file = document_->GetPath();
  document_ = nullptr;  // it holds the file's lock
  document_ = std::make_shared<CEngDoc>(user);
  OnOpenDocument(*document_, file);
}

void Road::AddNotes(std::string_view strokes) {
  auto notes = registry.notes.Open(notes_path());
  ForEachStroke(strokes, [&](const StenoKeys& keys) {
    notes->AppendStroke({{0, kStandardLayout, keys}, GetLocalTimeBytes(), 0});
  });
  registry.notes.Close(notes);
}

void Road::TranslateNotes(std::string_view strokes, TranslationMode mode) {
  AddNotes(strokes);
  Begin(mode);
  while (session() != nullptr && !session()->IsLive()) PumpTranslation(*document_);
}

std::vector<std::string> Road::ReadParagraphs(bool marked) const {
  std::vector<std::string> paragraphs;
  for (const CParagraph* at = &document_->GetFirstParagraph(); at; at = at->Next()) {
    const std::string text = marked ? MarkedText(*at) : Readable(at->GetPlainText());
    const std::string label = Readable(GetLabelText(*document_, *at));
    if (at->IsPrintCommand()) {
      paragraphs.push_back("[" + label + (text.empty() ? "" : " " + text) + "]");
    } else {
      const bool is_padded = label.empty() || label.ends_with(' ');
      const std::string line = label + (is_padded ? "" : " ") + text;
      paragraphs.emplace_back(text.empty() ? Trimmed(line) : line);
    }
  }
  return paragraphs;
}

std::string Road::Text() const { return Join(Paragraphs(), " | "); }

std::string Road::StrokesInNotes(const std::filesystem::path& file) const {
  std::vector<std::string> strokes;
  const auto read = [&](const CNoteDoc& notes) {
    TimedStroke stroke;
    for (int i = 0; notes.ReadStroke(i, stroke); ++i) {
      strokes.push_back(StrokeText(stroke.stroke.layout, stroke.stroke.keys));
    }
  };
  if (const auto open = registry.notes.FindOpen(file)) {
    read(*open);
  } else {
    CNoteDoc notes;
    if (notes.OnOpenDocument(file)) read(notes);
  }
  return Join(strokes, " ");
}

std::string Road::StrokesInTranscript() const {
  std::vector<std::string> strokes;
  for (const CParagraph* at = &document_->GetFirstParagraph(); at; at = at->Next()) {
    for (const ParagraphUnit& unit : at->units().all()) {
      strokes.push_back((unit.IsCounted() ? "" : "!") + StrokeText(unit.layout, unit.keys));
    }
  }
  return Join(strokes, " ");
}

}  // namespace quorvex
