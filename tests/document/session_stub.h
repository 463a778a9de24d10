#pragma once

#include <string>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

/// A shared session that records what a document sends, and counts it as received by the others.
class SessionStub : public SessionSink {
 public:
  explicit SessionStub(CEngDoc& document) : document_(document) { document.SetSession(this); }
  ~SessionStub() { document_.SetSession(nullptr); }

  bool CanSend() const override { return true; }
  bool IsOpen() const override { return true; }
  bool IsHost() const override { return host; }
  void SendDocHeader() override { sent.push_back("dochdr"); }
  void SendParagraphHeader(const CDocHandle& at) override { Send("header", at, kAttributesPart); }
  void SendParagraphChange(const CDocHandle& at) override { Send("mod", at, kTextPart); }
  void SendSplit(const CDocHandle& at, int, bool) override { Send("split", at, 0); }
  void SendJoin(const CDocHandle& at) override { Send("join", at, 0); }
  void SendAddSteno(const CDocHandle& at) override { Send("addsteno", at, kUnitsPart); }

  bool host = true;
  std::vector<std::string> sent;

 private:
  void Send(const char* message, const CDocHandle& at, int parts) {
    sent.push_back(message);
    at.GetParagraph().SetFlags(parts);
  }

  CEngDoc& document_;
};

}  // namespace quorvex
