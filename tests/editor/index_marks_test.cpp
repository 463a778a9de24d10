#include <gtest/gtest.h>

#include "core/text/code_page.h"
#include "document/editing/paragraph_style.h"
#include "document/model/paragraph_label.h"
#include "document/model/print_command.h"
#include "editor/blocks/clipboard_block.h"
#include "editor/keyboard.h"
#include "string_ids/editor.h"

namespace quorvex {
namespace {

/// A line "#7" is the index item of an exhibit, "#SORT" says how the index is sorted, "@7" is
/// an attachment, "---" is a page break, and "=A" a header.
class Exhibits {
 public:
  explicit Exhibits(std::string_view markup, bool shows_commands = false) : keyboard_(markup) {
    keyboard_.shows_commands = shows_commands;
    for (CParagraph* each = &document().GetFirstParagraph(); each; each = each->Next()) {
      const std::u16string text = each->GetPlainText();
      CDocHandle at(document(), *each);
      if (text == u"---") {
        each->SetText({});
        MakePrintCommand(at, kPageBreak);
      } else if (text.starts_with(u'=')) {
        ApplyFormat(at, kHeaderFormat);
      } else if (text.starts_with(u'@')) {
        MakePrintCommand(at, kAttachmentCommand);
      } else if (text.starts_with(u'#')) {
        each->SetText(u"E|" + text.substr(1) + u'|');
        MakePrintCommand(at, kIndexCommand);
      }
    }
  }

  CEngDoc& document() const { return keyboard_.document(); }

  void Press(std::string_view keys) {
    PressKeys(keyboard_.edit, keys, [this](std::string_view name) {
      const auto keep = [this](const ClipboardBlock& block) {
        clipboard_ = block;
        return true;
      };
      if (name == "Cut") CutBlock(keyboard_.edit, keep);
      if (name == "Paste") PasteBlock(keyboard_.edit, clipboard_);
      if (name == "PasteText") PasteBlock(keyboard_.edit, {.text = u"new\nlines\n"});
      return name == "Cut" || name.starts_with("Paste");
    });
  }

  std::string Shown() const {
    std::string shown;
    for (const CParagraph* each = &document().GetFirstParagraph(); each; each = each->Next()) {
      std::string text = WStringToStdString(each->GetPlainText());
      if (each->IsPrintCommand() && each->GetFormat() == kPageBreak) text += "---";
      if (text.starts_with("E|")) text = '#' + text.substr(2, text.size() - 3);
      shown += text + '/';
    }
    return shown;
  }

 private:
  struct Window : Keyboard {
    using Keyboard::Keyboard;
    bool IsHidden(const CDocHandle& at) override {
      return !shows_commands && !CountsOnPage(at.GetDocument(), at.GetParagraph());
    }
    bool shows_commands = false;
  };

  Window keyboard_;
  ClipboardBlock clipboard_;
};

TEST(IndexItems, GoWithTheirText) {
  Desk desk;
  constexpr struct {
    const char* before;
    const char* keys;
    const char* after;
  } kCases[] = {
      // deleted
      {"one\n#2\n|two\n#3\nthree", "<MarkDown><Del>", "one/#3/three/"},
      {"one\n#2\n|two\n#3\nthree", "<Home><MarkDown><Del>", "one/#3/three/"},
      {"one\n#2\n|two\n#3\nthree", "<MarkDown><Bksp>", "one/#3/three/"},
      {"one\n#2\n|two\n#3\nthree", "<DelLine>", "one/#3/three/"},
      {"one\n#2\n|two\nthree", "<DelWord><Bksp><Bksp>", "one/three/"},
      {"|one\n#2\ntwo", "<DelLine>x", "#2/xtwo/"},
      {"|one\n#2\n#3\ntwo", "<MarkDown>x", "#2/#3/xtwo/"},
      {"#SORT\n#1\n|one\n#2\ntwo", "<MarkDown><Del>", "#SORT/#2/two/"},
      {"one\n#2\n@2\n|two\n@3\nthree", "<MarkDown><Del>", "one/@3/three/"},
      {"#0\nnone\n=A\n#1\n|one\n=B\n---\n#2\ntwo", "<MarkDown><Del>", "#0/none/=B/---/#2/two/"},
      {"none\n---\n=A\n|one\n---\n=B\ntwo", "<MarkDown><Del>", "none/---/=B/two/"},
      {"=A\n#1\n|one\n#2\ntwo", "<MarkDown><Del>", "=A/#2/two/"},
      // deleted in part
      {"one t|wo\n#2\nthree four\nfive", "<MarkDown><Del>", "#2/one t four/five/"},
      {"one t|wo\n#2\nthree four\nfive", "<MarkDown><Cut><Bottom><Paste>",
       "#2/one t four/five/wo/three/"},
      {"one\n#2\n|two three\nfour", "<Home><MarkWord><MarkWord><Del>", "one/#2/three/four/"},
      {"one\n|two", "<Home><MarkWord>x", "one/xtwo/"},
      {"one\n---\n|two three\nfour", "<Home><MarkWord><MarkWord><Del>", "one/---/three/four/"},
      {"one\n---\n#2\n|two three", "<Home><MarkWord><MarkWord><Del>", "one/---/#2/three/"},
      // joined
      {"one\n#2\n|two\n#3\nthree", "<Join>", "#2/one two/#3/three/"},
      {"one\n#2\n|two\n#3\nthree", "<Home><Bksp>", "#2/one two/#3/three/"},
      {"one\n#2\n|two\n#3\nthree", "<Join><Fixed>", "one /#2/two/#3/three/"},
      {"one\n---\n#2\n|two", "<Join><Join>", "#2/one two/"},
      {"#2\n|two\nthree", "<Join>", "#2/two/three/"},
      // moved
      {"one\n#2\n|two\n#3\nthree", "<MarkDown><Cut><Top><Paste>", "#2/two/one/#3/three/"},
      {"|one\n#2\ntwo\n#3\nthree", "<MarkDown><Cut><Down><Paste>", "#2/two/one/#3/three/"},
      {"=A\n---\n|one\n=B\ntwo\nthree", "<MarkDown><Cut><Down><Paste>", "=B/two/=A/---/one/three/"},
      {"=A\n---\n|one\ntwo\n=B\nthree", "<MarkDown><MarkEnd><Cut>", "=B/three/"},
      {"none\n---\n=A\n|one\ntwo\n---\n=B\nthree", "<MarkDown><MarkEnd><Cut>",
       "none/---/=B/three/"},
      {"none\n---\n=A\n|one\ntwo", "<MarkDown><MarkEnd><Cut>", "none/"},
      {"none\n---\n=A\n|one\ntwo", "<MarkDown><MarkEnd><Del>", "none/---/=A//"},
      {"none\n---\n=A\n|one\ntwo", "<MarkDown><MarkEnd><Cut><Top><Paste>", "---/=A/one/two/none/"},
      {"=A\n|one\ntwo", "<MarkDown><MarkEnd><Cut>x", "x/"},
      {"none\n#SORT\n=A\n|one\ntwo", "<MarkDown><MarkEnd><Cut>x", "none/#SORT/x/"},
      // written in front
      {"one\n#2\n|two\n#3\nthree", "<PasteText>", "one/new/lines/#2/two/#3/three/"},
      {"one\n#2\n|two\n#3\nthree", "new <Fixed>", "one/new /#2/two/#3/three/"},
      {"one\n#2\n|two\n#3\nthree", "<Fixed>", "one//#2/two/#3/three/"},
      {"one\n---\n|two", "<DelLine>x", "one/---/x/"},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(std::string(c.before) + "  " + c.keys);
    Exhibits exhibits(c.before);
    const auto before = exhibits.document().GetParagraphs();
    exhibits.Press(c.keys);
    EXPECT_EQ(exhibits.Shown(), c.after);
    for (int i = 0; i < 10; ++i) exhibits.Press("<Undo>");
    EXPECT_TRUE(exhibits.document().GetParagraphs() == before);
  }
}

TEST(IndexItems, AreEditedByHandWhereTheyAreShown) {
  Desk desk;
  constexpr struct {
    const char* keys;
    const char* after;
  } kCases[] = {
      {"<Join>", "one/#3/two/three/"},
      {"<DelLine>", "one/#3/two/three/"},
      {"<Home><MarkDown><Del>", "one/#3/two/three/"},
      {"<Home><MarkDown><MarkDown><Del>", "one/two/three/"},
      {"<Home><MarkDown><Cut><Bottom><Home><Paste>", "one/#3/two/#2/three/"},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.keys);
    Exhibits exhibits("one\n|#2\n#3\ntwo\nthree", true);
    exhibits.Press(c.keys);
    EXPECT_EQ(exhibits.Shown(), c.after);
  }
}

}  // namespace
}  // namespace quorvex
