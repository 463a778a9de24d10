#include "guide.h"

#include <set>

namespace resources {
namespace {

constexpr int kMainMenu = 109;

struct Page {
  std::string name;
  std::string title;
  std::set<std::string> subjects;  ///< or the names of single dialogs
};

/// "&Open transcript.." as "Open transcript".
std::string Plain(std::string text) {
  std::erase(text, '&');
  return text.substr(0, text.find_last_not_of('.') + 1);
}

std::string KeyCaps(std::string_view text) {
  std::string caps;
  for (Scanner keys(text); !keys.AtEnd();) {
    caps += (caps.empty() ? "<kbd>" : " or <kbd>") + keys.Word() + "</kbd>";
  }
  return caps;
}

/// What may stand between two "@".
class Phrases {
 public:
  Phrases(const Commands& commands, const Menu& main) : commands_(commands) {
    for (const MenuItem& menu : main.items) {
      std::string rows;
      Add(menu, Plain(menu.text), rows);
      if (rows.empty()) continue;
      phrases_["keys"] += "<h2>" + Plain(menu.text) + "</h2>\n<table>\n" + rows + "</table>\n";
    }
    phrases_["letters"] = "<table>\n" + letters_ + "</table>\n";
  }

  std::string Expand(const Line& line, Faults& faults) const {
    std::string text = line.text;
    for (std::size_t at = 0; (at = text.find('@', at)) != std::string::npos;) {
      const std::size_t end = text.find('@', at + 1);
      const auto found = phrases_.find(text.substr(at + 1, end - at - 1));
      if (end == std::string::npos || found == phrases_.end()) {
        faults.Add(line.place, "the main menu has no such command: " + text.substr(at, end - at));
        break;
      }
      text.replace(at, end - at + 1, found->second);
      at += found->second.size();
    }
    return text;
  }

 private:
  void Add(const MenuItem& menu, const std::string& way, std::string& rows) {
    for (const MenuItem& item : menu.items) {
      if (item.kind == MenuItem::Kind::kSubmenu) Add(item, way + " › " + Plain(item.text), rows);
      if (item.kind != MenuItem::Kind::kCommand) continue;
      const Command& command = commands_.at(item.command);
      const std::string caps = KeyCaps(command.keys_text);
      phrases_.emplace(command.symbol, "<b>" + way + " › " + Plain(item.text) + "</b>" +
                                           (caps.empty() ? "" : " (" + caps + ")"));
      const auto row = [&command](const std::string& keys) {
        return keys.empty() ? "" : "<tr><td>" + keys + "<td>" + command.prompt + "\n";
      };
      rows += row(caps);
      letters_ += row(KeyCaps(command.letters));
    }
  }

  const Commands& commands_;
  std::map<std::string, std::string> phrases_;
  std::string letters_;
};

std::vector<Page> ReadContents(const std::filesystem::path& file, Faults& faults) {
  std::vector<Page> pages;
  for (const Line& line : ReadLines(file, faults)) {
    Scanner words(line.text);
    Page& page = pages.emplace_back(Page{.name = words.Word(), .title = {}, .subjects = {}});
    page.title = words.Quoted().value_or("");
    if (page.title.empty()) faults.Add(line.place, "the page has no title");
    while (!words.AtEnd()) page.subjects.insert(words.Word());
  }
  return pages;
}

std::string Head(const Page& page, const std::vector<Page>& pages) {
  std::string head =
      "<!DOCTYPE html>\n<html lang=\"en\">\n<meta charset=\"utf-8\">\n<title>Quorvex: " +
      page.title + "</title>\n<link rel=\"stylesheet\" href=\"guide.css\">\n<nav>\n";
  for (const Page& other : pages) {
    head += "<a href=\"" + other.name + ".html\"" + (&other == &page ? " aria-current" : "") + ">" +
            other.title + "</a>\n";
  }
  return head + "</nav>\n<main>\n<h1>" + page.title + "</h1>\n";
}

/// A line for each dialog or message: its id and its page.
template <class Resources>
std::string Topics(const Resources& resources, const std::vector<Page>& pages) {
  std::string topics;
  for (const auto& [id, resource] : resources) {
    const Page* best = nullptr;
    for (const Page& page : pages) {
      const bool by_subject = best == nullptr && page.subjects.contains(resource.subject);
      if (by_subject || page.subjects.contains(resource.symbol)) best = &page;
    }
    if (best != nullptr) topics += std::to_string(id) + " " + best->name + "\n";
  }
  return topics;
}

}  // namespace

std::map<std::string, std::string> MakeGuide(const std::filesystem::path& folder,
                                             const Commands& commands, const Strings& strings,
                                             const Menus& menus, const Dialogs& dialogs,
                                             Faults& faults) {
  const std::vector<Page> pages = ReadContents(folder / "contents.txt", faults);
  const Phrases phrases(commands, menus.at(kMainMenu));
  std::map<std::string, std::string> files;
  for (const Page& page : pages) {
    std::string& html = files[page.name + ".html"] = Head(page, pages);
    for (const Line& line : ReadLines(folder / (page.name + ".html"), faults)) {
      html += phrases.Expand(line, faults) + "\n";
    }
    html += "</main>\n</html>\n";
  }
  files["topics.txt"] = Topics(dialogs, pages) + Topics(strings, pages);
  return files;
}

}  // namespace resources
