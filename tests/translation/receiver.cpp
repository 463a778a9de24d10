#include "translation/receiver.h"

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/model/paragraph_label.h"
#include "document/model/text_codes.h"
#include "document/pages/pagination.h"
#include "realtime/air_lines.h"

namespace quorvex {

namespace {

std::string WithoutEndBlanks(std::string line) {
  line.erase(line.find_last_not_of(' ') + 1);
  return line;
}

class ReceiverWindow : public TextWindow {
 public:
  explicit ReceiverWindow(Receiver& receiver) : receiver_(receiver) {}

  void AddText(std::u16string_view text) override {
    receiver_.lines.back() += WStringToStdString(text);
    receiver_.received += WStringToStdString(text);
  }
  void EndLine() override {
    receiver_.lines.emplace_back();
    receiver_.received += '|';
  }
  /// Erasing on an empty line only moves up to the line above.
  void EraseChar() override {
    receiver_.received += '<';
    std::vector<std::string>& lines = receiver_.lines;
    if (!lines.back().empty()) {
      lines.back().pop_back();
    } else if (lines.size() > 1) {
      lines.pop_back();
    }
  }
  void Clear() override {}
  void HideWord(const RedactedWord& word) override {
    std::vector<std::string*> rows;
    for (std::string& line : receiver_.lines) rows.push_back(&line);
    quorvex::HideWord(rows, word);
  }

 private:
  Receiver& receiver_;
};

}  // namespace

std::vector<std::string> Receiver::Page() const {
  std::vector<std::string> page;
  for (const std::string& line : lines) page.push_back(WithoutEndBlanks(line));
  if (page.size() > 1 && page.front().empty()) page.erase(page.begin());
  return page;
}

void ReceiverHost::Connect(const CUserSet& user, int type) {
  outputs_.emplace(user);
  outputs_->host().open_cart_window = [this] { return std::make_unique<ReceiverWindow>(receiver); };
  if (type == kOutCC) {
    outputs_->CreateOutput({.output_type = kOutCC, .allow_backspaces = 0}).SetLessonSink(&encoder_);
  }
  outputs_->CreateOutput({.output_type = kOutCART});
  outputs_->BroadcastToOutputs("job", OutputEvent::kOpen);
}

std::vector<std::string> PageOf(const CEngDoc& document) {
  std::vector<std::string> page;
  for (const CParagraph* paragraph = &document.GetFirstParagraph(); paragraph;
       paragraph = paragraph->Next()) {
    if (!CountsOnPage(document, *paragraph)) continue;
    const PghFormatData& format = GetFormatDefinition(document, *paragraph);
    std::string line = WStringToStdString(MakeHead(document, FindLabelOnAir(document, *paragraph)));
    const std::vector<int> starts = GetAirLineStarts(document, *paragraph);
    for (std::size_t i = 0; i < starts.size(); ++i) {
      const int end = i + 1 < starts.size() ? starts[i + 1] : paragraph->GetTextLength();
      std::string text = WStringToStdString(paragraph->GetPlainText(starts[i], end));
      ReplaceAll(text, "\x15", "");
      ReplaceAll(text, "\x16", "");
      ReplaceAll(text, "\x10", " ");
      text = WithoutEndBlanks(line + text);
      line.assign(static_cast<std::size_t>(format.left / kTwipsPerColumn), ' ');
      if (i > 0 && text.empty()) continue;
      page.push_back(text);
    }
  }
  return page;
}

std::vector<std::string> PageOnAir(const CEngDoc& document) {
  std::vector<std::string> page;
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    for (const AirLine& line : ReadAirLines(document, *at, AirScope::kAllOnAir)) {
      std::string text = WStringToStdString(line.margin);
      for (const AirCharacter& shown : line.text) text += static_cast<char>(shown.character);
      ReplaceAll(text, "\x10", " ");
      text = WithoutEndBlanks(text);
      if (!text.empty()) page.push_back(text);
    }
  }
  return page;
}

}  // namespace quorvex
