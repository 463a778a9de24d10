// make_definitions WORDNET_FOLDER DEFINITIONS NOTICE
//
// Writes WordNet's senses in the form that spelling/definitions/definition_reader.h describes, and
// its licence beside them.

#include <algorithm>
#include <cctype>
#include <cstdint>
#include <fstream>
#include <iostream>
#include <map>
#include <sstream>
#include <stdexcept>
#include <string>
#include <vector>

namespace {

struct Record {
  int senses = 0;
  std::string body;
};
/// By the headword in small letters, then as it is written: the order of the file.
using Records = std::map<std::pair<std::string, std::string>, Record>;

std::string ReadFile(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  std::ostringstream content;
  if (!(content << file.rdbuf())) throw std::runtime_error(path + " can't be read.");
  return content.str();
}

void WriteFile(const std::string& path, const std::string& content) {
  std::ofstream file(path, std::ios::binary);
  if (!(file << content).flush()) throw std::runtime_error(path + " can't be written.");
}

std::string Lowered(std::string text) {
  for (char& c : text) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
  return text;
}

std::vector<std::string> Fields(const std::string& line) {
  std::vector<std::string> fields;
  for (std::size_t start = 0, end; (end = line.find(' ', start)) != line.npos; start = end + 1) {
    if (end > start) fields.push_back(line.substr(start, end - start));
  }
  return fields;
}

/// The index has words in small letters; the sense's line has their capitals.
std::string SpellingIn(const std::string& sense, const std::string& lemma) {
  const std::string words = Lowered(sense.substr(0, sense.find('|')));
  const std::size_t start = std::min(words.find(' ' + lemma + ' '), words.find(' ' + lemma + '('));
  return start == words.npos ? lemma : sense.substr(start + 1, lemma.size());
}

void AddSense(Records& records, const std::string& lemma, const std::string& sense,
              const std::string& word_class) {
  std::string headword = SpellingIn(sense, lemma);
  std::replace(headword.begin(), headword.end(), '_', ' ');
  std::string meaning = sense.substr(sense.find("| ") + 2);
  meaning.erase(meaning.find_last_not_of(' ') + 1);
  std::erase(meaning, '@');  // it would begin a code
  Record& record = records[{Lowered(headword), headword}];
  record.body +=
      "@1" + std::to_string(++record.senses) + "@/@A" + word_class + "@/ " + meaning + "@N";
}

/// A line of the index: the word, its class, the number of senses, ..., and last their places in
/// the data, the most frequent first. The lines of the licence begin with a blank.
void AddClass(Records& records, const std::string& folder, const std::string& extension,
              const std::string& word_class) {
  const std::string data = ReadFile(folder + "/data." + extension);
  std::istringstream index(ReadFile(folder + "/index." + extension));
  for (std::string line; std::getline(index, line);) {
    if (line.starts_with(' ')) continue;
    const std::vector<std::string> fields = Fields(line + ' ');
    for (std::size_t i = fields.size() - std::stoul(fields.at(2)); i < fields.size(); ++i) {
      const std::size_t start = std::stoul(fields[i]);
      AddSense(records, fields[0], data.substr(start, data.find('\n', start) - start), word_class);
    }
  }
}

std::string ReadNotice(const std::string& folder) {
  std::string notice = "The definitions are made from WordNet.\n\n";
  std::ifstream data(folder + "/data.adv");
  for (std::string line; std::getline(data, line) && line.starts_with(' ');) {
    notice += line.substr(line.find(' ', line.find_first_not_of(' ')) + 1) + '\n';
  }
  return notice;
}

std::string Pack(const Records& records) {
  std::string table;
  const auto add_number = [&table](std::size_t number) {
    for (int shift = 0; shift < 32; shift += 8) table += static_cast<char>(number >> shift);
  };
  add_number(records.size());
  const std::size_t table_size = sizeof(std::uint32_t) * (records.size() + 1);
  std::string content;
  for (const auto& [key, record] : records) {
    add_number(table_size + content.size());
    content += static_cast<char>(key.second.size()) + key.second + record.body;
  }
  return table + content;
}

}  // namespace

int main(int count, char** arguments) try {
  if (count != 4) throw std::runtime_error("make_definitions WORDNET_FOLDER DEFINITIONS NOTICE");
  Records records;
  AddClass(records, arguments[1], "noun", "noun");
  AddClass(records, arguments[1], "verb", "verb");
  AddClass(records, arguments[1], "adj", "adjective");
  AddClass(records, arguments[1], "adv", "adverb");
  WriteFile(arguments[3], ReadNotice(arguments[1]));
  WriteFile(arguments[2], Pack(records));
  return 0;
} catch (const std::exception& failure) {
  std::cerr << failure.what() << '\n';
  return 1;
}
