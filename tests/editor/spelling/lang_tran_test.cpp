#include "editor/spelling/lang_tran.h"

#include <gtest/gtest.h>

#include "editor/keyboard.h"

namespace quorvex {
namespace {

/// A language module that replaces "le " by "l'" before a vowel.
struct Elider : LanguageModule {
  void Initialize(std::string_view, Callback callback) override { ask = std::move(callback); }
  void Register(Event event, int character) override {
    if (event == kCharacter) read += static_cast<char>(character);
    if (read.ends_with("le a")) answer = ask(kReplace, 1, 3, "l'");
  }
  void Terminate() override {}

  Callback ask;
  std::string read;
  int answer = -1;
};

struct LiveWriter : TranslationSink {
  bool IsRunning() const override { return true; }
  bool HasStopped() const override { return false; }
  void Finish() override {}
  bool IsSendingOutput() const override { return false; }
  const CDocHandle* GetWritingPosition() const override { return at; }
  void ResendParagraph(const CDocHandle&) override {}

  const CDocHandle* at = nullptr;
};

TEST(LanguageModule, CorrectsWhileATextIsHalfReadAndOnlyWhileItIsLive) {
  Desk desk;
  Keyboard keyboard("Voici <1>le <1>avion|");
  LiveWriter writer;
  writer.at = &keyboard.edit.cursor;
  keyboard.document().SetTranslation(&writer);
  Elider module;
  CLangTran binding;
  binding.Initialize(module);
  binding.AddDocument(keyboard.document());
  const auto feed = [&](std::string_view text) {
    for (int i = 0; i < std::ssize(text); ++i) binding.Register(text[i], std::ssize(text) - i - 1);
  };
  feed("le avion");
  EXPECT_EQ(keyboard.Shown(), "Voici l'avion|");

  keyboard.document().SetTranslation(nullptr);
  feed("le avion");
  EXPECT_EQ(module.answer, 0);
  EXPECT_EQ(keyboard.Shown(), "Voici l'avion|");
}

}  // namespace
}  // namespace quorvex
