#include "interchange/dictionaries/text_dictionary.h"

#include <algorithm>
#include <optional>

#include "core/steno/steno_codec.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "interchange/dictionaries/entry_texts.h"
#include "interchange/foreign_text.h"

namespace quorvex {
namespace {

constexpr std::string_view kStenoFirst = "  =  ";
constexpr std::string_view kTextFirst = " = ";

/// Steno and text of a line, each as the file has it.
struct Halves {
  std::string_view steno;
  std::string_view text;
  bool is_text_first = false;
};

/// The lines of a file as bytes of the user's code page.
class DictionaryLines {
 public:
  DictionaryLines(std::string_view content, LayoutId layout,
                  const std::function<bool()>& is_dos_text)
      : is_utf8_(ReadAsUtf8(content)), layout_(layout), ask_if_dos_(is_dos_text) {
    lines_ = SplitLines(is_utf8_ ? WithoutUtf8Mark(content) : content);
  }

  const std::vector<std::string_view>& lines() const { return lines_; }

  /// `divide` finds the halves of a line; `respell` makes our spelling of its text.
  template <typename Divide, typename Respell>
  ReadDictionary Read(Divide divide, Respell respell) {
    ReadDictionary result;
    for (const std::string_view line : lines_) {
      if (line.find_first_not_of(" \t\x1A") == std::string::npos) continue;
      const std::optional<std::string> own = Decode(line);
      const std::optional<Halves> halves = own ? divide(std::string_view(*own)) : std::nullopt;
      std::optional<DixEntry> entry;
      if (halves) {
        const bool is_dos = IsDosText(halves->text);
        entry = MakeImportedEntry(halves->steno, respell(*halves, is_dos), layout_);
      }
      if (entry) {
        result.entries.push_back(std::move(*entry));
      } else {
        result.not_understood.Add(is_utf8_ ? Utf8ToWide(line) : StdStringToWString(line));
      }
    }
    return result;
  }

 private:
  std::optional<std::string> Decode(std::string_view line) const {
    if (!is_utf8_ || !HasHighBytes(line)) return std::string(line);
    return ToOwnLetters(Utf8ToWide(line));
  }

  bool IsDosText(std::string_view text) {
    if (is_utf8_) return false;
    if (!is_dos_ && HasHighBytes(text)) is_dos_ = ask_if_dos_();
    return is_dos_.value_or(false);
  }

  bool is_utf8_;
  LayoutId layout_;
  const std::function<bool()>& ask_if_dos_;
  std::vector<std::string_view> lines_;
  std::optional<bool> is_dos_;
};

std::string AsItIs(const Halves& halves, bool is_dos) {
  return is_dos ? DosToAnsi(halves.text) : std::string(halves.text);
}

/// Whether a line such as "KAT = cat" begins with its steno, though elsewhere " = " stands behind
/// the text. Steno is in capitals; a line whose halves could both be steno doesn't tell.
bool IsStenoFirst(std::string_view line, LayoutId layout) {
  const auto is_steno = [&](std::string_view half) {
    return ToUpperCase(half) == half && IsWholeSteno(layout, half);
  };
  const std::size_t mark = line.find(kTextFirst);
  return mark != line.npos && is_steno(line.substr(0, mark)) &&
         !is_steno(line.substr(mark + kTextFirst.size()));
}

bool HoldsCommand(std::string_view line) {
  const std::size_t open = line.find('{');
  return open != std::string::npos && line.find('}', open) != std::string::npos;
}

}  // namespace

ReadDictionary ReadTextDictionary(std::string_view content, LayoutId layout,
                                  const std::function<bool()>& is_dos_text) {
  DictionaryLines file(content, layout, is_dos_text);
  // The whole file decides: a text of ours may hold what the other form or version 8 writes.
  const auto steno_first = std::ranges::count_if(file.lines(), [](std::string_view line) {
    return line.find(kStenoFirst) != std::string::npos;
  });
  const auto text_first = std::ranges::count_if(file.lines(), [](std::string_view line) {
    return line.find(kTextFirst) != std::string::npos &&
           line.find(kStenoFirst) == std::string::npos;
  });
  const auto turned = std::ranges::count_if(file.lines(), [&](std::string_view line) {
    return line.find(kStenoFirst) == std::string::npos && IsStenoFirst(line, layout);
  });
  const bool is_turned = 2 * turned > text_first;
  const bool is_ours = std::ranges::any_of(file.lines(), HoldsCommand);
  const auto divide = [&](std::string_view line) -> std::optional<Halves> {
    const std::size_t double_mark = line.find(kStenoFirst);
    if (double_mark != std::string::npos && steno_first >= text_first) {
      return Halves{line.substr(0, double_mark), line.substr(double_mark + kStenoFirst.size())};
    }
    const std::size_t mark = is_turned ? line.find(kTextFirst) : line.rfind(kTextFirst);
    if (mark == std::string::npos) return std::nullopt;
    if (is_turned) return Halves{line.substr(0, mark), line.substr(mark + kTextFirst.size())};
    return Halves{line.substr(mark + kTextFirst.size()), line.substr(0, mark), true};
  };
  return file.Read(divide, [&](const Halves& halves, bool is_dos) {
    if (is_ours || !halves.is_text_first) return AsItIs(halves, is_dos);
    std::string text(halves.text);
    if (text.starts_with('\xF9')) text.erase(0, 1);
    TextDixEntryToInternal(text, is_dos);
    return text;
  });
}

ReadDictionary ReadSdfDictionary(std::string_view content, LayoutId layout,
                                 const std::function<bool()>& is_dos_text) {
  std::string steno;
  const auto divide = [&](std::string_view line) -> std::optional<Halves> {
    constexpr std::string_view kStart = "[S:";
    const std::size_t end = line.find(']');
    if (!line.starts_with(kStart) || end == std::string::npos) return std::nullopt;
    steno = line.substr(kStart.size(), end - kStart.size());
    std::ranges::replace(steno, '/', ' ');
    return Halves{steno, line.substr(end + 1)};
  };
  return DictionaryLines(content, layout, is_dos_text).Read(divide, AsItIs);
}

}  // namespace quorvex
