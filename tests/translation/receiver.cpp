#include "translation/receiver.h"

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/model/paragraph_label.h"
#include "document/model/text_codes.h"
#include "document/pages/pagination.h"

namespace quorvex {

namespace {

std::string WithoutEndBlanks(std::string line) {
  line.erase(line.find_last_not_of(' ') + 1);
  return line;
}

class ReceiverOutput : public COutReal {
 public:
  ReceiverOutput(const OutputSettings& settings, OutputHost& host, Receiver& receiver)
      : COutReal(settings, host), receiver_(receiver) {}
  void Open(std::string_view /*job*/) override { SetOpen(true); }

 protected:
  void SendText(std::string_view text) override {
    receiver_.lines.back() += text;
    receiver_.received += text;
  }
  void NewLine() override {
    receiver_.lines.emplace_back();
    receiver_.received += '|';
  }
  /// A line break is no character.
  void Backspace() override {
    receiver_.received += '<';
    std::vector<std::string>& lines = receiver_.lines;
    while (lines.size() > 1 && lines.back().empty()) lines.pop_back();
    if (!lines.back().empty()) lines.back().pop_back();
  }

 private:
  Receiver& receiver_;
};

}  // namespace

std::vector<std::string> Receiver::Page() const {
  std::vector<std::string> page;
  for (const std::string& line : lines) page.push_back(WithoutEndBlanks(line));
  return page;
}

void ReceiverHost::Connect(const CUserSet& user, int type) {
  outputs_.emplace(user);
  outputs_->RegisterType(type, [this](const OutputSettings& settings, OutputHost& host) {
    return std::make_unique<ReceiverOutput>(settings, host, receiver);
  });
  OutputSettings settings;
  settings.output_type = type;
  settings.allow_backspaces = type != kOutCC;
  outputs_->CreateOutput(settings);
  outputs_->BroadcastToOutputs("job", OutputEvent::kOpen);
}

std::vector<std::string> PageOf(const CEngDoc& document) {
  std::vector<std::string> page;
  for (const CParagraph* paragraph = &document.GetFirstParagraph(); paragraph;
       paragraph = paragraph->Next()) {
    if (!CountsOnPage(document, *paragraph)) continue;
    const PghFormatData& format = GetFormatDefinition(document, *paragraph);
    std::string line(static_cast<std::size_t>(format.indent / kTwipsPerColumn), ' ');
    line += WStringToStdString(GetLabelText(document, *paragraph));
    line.resize(std::max<std::size_t>(line.size(), format.text / kTwipsPerColumn), ' ');
    const auto& starts = document.pagination().GetLines(*paragraph);
    for (std::size_t i = 0; i < starts.size(); ++i) {
      const int end = i + 1 < starts.size() ? starts[i + 1].start : paragraph->GetTextLength();
      std::string text = WStringToStdString(paragraph->GetPlainText(starts[i].start, end));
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

}  // namespace quorvex
