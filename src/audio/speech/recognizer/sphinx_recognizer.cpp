#include "audio/speech/recognizer/sphinx_recognizer.h"

#include <algorithm>
#include <cstdlib>
#include <map>

#include <pocketsphinx.h>
#include <sphinxbase/ckd_alloc.h>
#include <sphinxbase/err.h>

#include "audio/speech/recognizer/pronunciation.h"
#include "audio/speech/recognizer/shared_library.h"
#include "audio/speech/words/sequence_difference.h"
#include "core/files/paths.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

constexpr int kFrameMs = 10;
constexpr int kMostSentences = 60;
constexpr std::size_t kMostRivals = 9;
/// Two words are rivals when they begin and end within so many milliseconds of each other.
constexpr int kRivalReach = 60;
/// How much likelier than an average word a learned one is: a name that gets an entry is going to
/// be mentioned.
constexpr float kWeightOfLearned = 300;

#define SPHINX_FUNCTION(name) decltype(&::name) name = library.Find<decltype(::name)>(#name)

struct Sphinx {
  SharedLibrary library{"libpocketsphinx.so.3"};
  SPHINX_FUNCTION(ckd_free);
  SPHINX_FUNCTION(cmd_ln_free_r);
  SPHINX_FUNCTION(cmd_ln_init);
  SPHINX_FUNCTION(err_set_logfp);
  SPHINX_FUNCTION(ngram_model_add_word);
  SPHINX_FUNCTION(ngram_unknown_wid);
  SPHINX_FUNCTION(ngram_wid);
  SPHINX_FUNCTION(ps_add_word);
  SPHINX_FUNCTION(ps_args);
  SPHINX_FUNCTION(ps_end_utt);
  SPHINX_FUNCTION(ps_free);
  SPHINX_FUNCTION(ps_get_lattice);
  SPHINX_FUNCTION(ps_get_lm);
  SPHINX_FUNCTION(ps_get_prob);
  SPHINX_FUNCTION(ps_get_search);
  SPHINX_FUNCTION(ps_init);
  SPHINX_FUNCTION(ps_latnode_baseword);
  SPHINX_FUNCTION(ps_latnode_iter);
  SPHINX_FUNCTION(ps_latnode_iter_next);
  SPHINX_FUNCTION(ps_latnode_iter_node);
  SPHINX_FUNCTION(ps_latnode_prob);
  SPHINX_FUNCTION(ps_latnode_times);
  SPHINX_FUNCTION(ps_lookup_word);
  SPHINX_FUNCTION(ps_nbest);
  SPHINX_FUNCTION(ps_nbest_free);
  SPHINX_FUNCTION(ps_nbest_hyp);
  SPHINX_FUNCTION(ps_nbest_next);
  SPHINX_FUNCTION(ps_process_raw);
  SPHINX_FUNCTION(ps_seg_frames);
  SPHINX_FUNCTION(ps_seg_iter);
  SPHINX_FUNCTION(ps_seg_next);
  SPHINX_FUNCTION(ps_seg_word);
  SPHINX_FUNCTION(ps_start_stream);
  SPHINX_FUNCTION(ps_start_utt);
};

#undef SPHINX_FUNCTION

/// The word of an item in the dictionary: "before(2)" is another way to say "before". Empty for
/// silence and noises: "<sil>", "[NOISE]".
std::string WordOf(std::string_view item) {
  if (item.starts_with('<') || item.starts_with('[')) return {};
  return Utf8ToNarrow(item.substr(0, item.find('(')));
}

std::string KeyOf(const std::string& word) { return NarrowToUtf8(ToLowerCase(word)); }

void AddReading(Utterance& utterance, OtherReading reading) {
  if (reading.text.empty() || std::ranges::count(utterance.readings, reading) > 0) return;
  utterance.readings.push_back(std::move(reading));
}

/// Adds a reading for each place where another sentence differs from the best one.
void AddDifferences(Utterance& utterance, const std::vector<std::string>& other) {
  Numbering<std::string> numbering;
  std::vector<int> best, others;
  for (const HeardWord& word : utterance.words) best.push_back(numbering.Of(word.text));
  for (const std::string& word : other) others.push_back(numbering.Of(word));
  std::vector<DiffRun> runs;
  DiffSequences(best, others, runs);
  int at = 0, other_at = 0;
  for (auto run = runs.begin(); run != runs.end();) {
    int first = at, other_first = other_at;
    const bool is_equal = run->op == DiffRun::kEqual;
    for (; run != runs.end() && (run->op == DiffRun::kEqual) == is_equal; ++run) {
      if (run->op != DiffRun::kInsert) at += run->count;
      if (run->op != DiffRun::kRemove) other_at += run->count;
    }
    if (is_equal) continue;
    // A word more or less belongs to the one before it.
    if (at == first || other_at == other_first) {
      if (first == 0) continue;
      --first, --other_first;
    }
    const std::vector<std::string> words(other.begin() + other_first, other.begin() + other_at);
    AddReading(utterance, {first, at - first, JoinStrings(words, ' ')});
  }
}

class SphinxRecognizer final : public Recognizer {
 public:
  explicit SphinxRecognizer(fs::path folder) : folder_(std::move(folder)) {}
  ~SphinxRecognizer() override {
    if (decoder_) sphinx_->ps_free(decoder_);
  }

  /// This recogniser writes numbers as words in any case, and the translator makes figures of them.
  Result Load(bool /*formats_numbers*/) override {
    if (decoder_) return Result::Ok();  // it was loaded after the user had stopped waiting
    const fs::path sounds = folder_ / "en-us";
    const fs::path sentences = folder_ / "en-us.lm.bin";
    const fs::path words = folder_ / "cmudict-en-us.dict";
    // The library exits without a word when it misses one of these.
    for (const fs::path& file :
         {sounds / "mdef", sounds / "means", sounds / "variances", sounds / "transition_matrices",
          sounds / "sendump", sentences, words}) {
      std::error_code error;
      if (fs::file_size(file, error) > 0 && !error) continue;
      return Result::Failure("The speech model lacks " + PathText(file) +
                             ". Install the package pocketsphinx-en-us.");
    }
    sphinx_ = std::make_unique<Sphinx>();
    if (!sphinx_->library.IsWhole()) {
      return Result::Failure("The speech library is missing. Install libpocketsphinx3.");
    }
    sphinx_->err_set_logfp(nullptr);  // it would quote what was said
    // With silence removed, a pause would shift the times of the words before it.
    cmd_ln_t* const config = sphinx_->cmd_ln_init(
        nullptr, sphinx_->ps_args(), TRUE, "-hmm", sounds.c_str(), "-lm", sentences.c_str(),
        "-dict", words.c_str(), "-remove_silence", "no", "-maxhmmpf", "5000", nullptr);
    decoder_ = config ? sphinx_->ps_init(config) : nullptr;
    sphinx_->cmd_ln_free_r(config);
    if (decoder_) return Result::Ok();
    return Result::Failure("The speech model in " + PathText(folder_) + " could not be read.");
  }

  void BeginUtterance() override {
    sphinx_->ps_start_stream(decoder_);  // frames count from here
    sphinx_->ps_start_utt(decoder_);
  }

  std::vector<HeardWord> Hear(std::span<const std::int16_t> sound) override {
    sphinx_->ps_process_raw(decoder_, sound.data(), sound.size(), FALSE, FALSE);
    return ReadWords();
  }

  Utterance EndUtterance() override {
    sphinx_->ps_end_utt(decoder_);
    Utterance utterance{.words = ReadWords()};
    if (utterance.words.empty()) return utterance;
    AddOtherSentences(utterance);
    AddRivals(utterance);
    return utterance;
  }

  /// Whether the word can be heard. Half of the dictionary's words are missing from the language
  /// model, and are never heard.
  bool Knows(const std::string& word) override {
    const std::string key = KeyOf(word);
    return !FindPhones(key).empty() &&
           sphinx_->ngram_wid(model(), key.c_str()) != sphinx_->ngram_unknown_wid(model());
  }

  bool Learn(const std::vector<std::string>& words) override {
    std::vector<std::pair<std::string, std::string>> sayings;
    bool has_all = true;
    for (const std::string& word : words) {
      if (Knows(word)) continue;
      const std::string key = KeyOf(word);
      const std::string listed = FindPhones(key);
      std::string phones = GuessPhones(word);
      if (phones.empty()) phones = listed;
      has_all &= !phones.empty();
      if (phones.empty()) continue;
      sphinx_->ngram_model_add_word(model(), key.c_str(), kWeightOfLearned);
      sayings.emplace_back(listed.empty() ? key : key + "(9)", phones);
    }
    for (const auto& saying : sayings) {
      const bool rebuilds_search = &saying == &sayings.back();
      has_all &= sphinx_->ps_add_word(decoder_, saying.first.c_str(), saying.second.c_str(),
                                      rebuilds_search) >= 0;
    }
    return has_all;
  }

 private:
  ngram_model_t* model() const {
    return sphinx_->ps_get_lm(decoder_, sphinx_->ps_get_search(decoder_));
  }

  std::string FindPhones(const std::string& key) const {
    char* const found = sphinx_->ps_lookup_word(decoder_, key.c_str());
    std::string phones = found ? found : "";
    sphinx_->ckd_free(found);
    return phones;
  }

  std::vector<HeardWord> ReadWords() const {
    std::vector<HeardWord> words;
    for (ps_seg_t* each = sphinx_->ps_seg_iter(decoder_); each; each = sphinx_->ps_seg_next(each)) {
      int first = 0, last = 0;
      sphinx_->ps_seg_frames(each, &first, &last);
      std::string word = WordOf(sphinx_->ps_seg_word(each));
      if (!word.empty()) words.push_back({word, first * kFrameMs, (last + 1) * kFrameMs});
    }
    return words;
  }

  void AddOtherSentences(Utterance& utterance) const {
    ps_nbest_t* each = sphinx_->ps_nbest(decoder_);
    for (int i = 0; each && i < kMostSentences; ++i, each = sphinx_->ps_nbest_next(each)) {
      int32 score = 0;
      if (const char* const text = sphinx_->ps_nbest_hyp(each, &score)) {
        AddDifferences(utterance, SplitString(Utf8ToNarrow(text), ' '));
      }
    }
    if (each) sphinx_->ps_nbest_free(each);
  }

  /// Adds words that may have been said in place of others. The next best sentences differ in a few
  /// places only; the lattice has such rivals for most words.
  void AddRivals(Utterance& utterance) const {
    sphinx_->ps_get_prob(decoder_);  // weighs the lattice
    ps_lattice_t* const lattice = sphinx_->ps_get_lattice(decoder_);
    if (!lattice) return;
    const std::vector<HeardWord>& words = utterance.words;
    std::vector<std::multimap<int32, std::string, std::greater<>>> rivals(words.size());
    for (auto* each = sphinx_->ps_latnode_iter(lattice); each;
         each = sphinx_->ps_latnode_iter_next(each)) {
      ps_latnode_t* const node = sphinx_->ps_latnode_iter_node(each);
      int16 first_end = 0, last_end = 0;
      const int start = sphinx_->ps_latnode_times(node, &first_end, &last_end) * kFrameMs;
      for (std::size_t i = 0; i < words.size(); ++i) {
        if (std::abs(words[i].start - start) > kRivalReach ||
            words[i].end < first_end * kFrameMs - kRivalReach ||
            words[i].end > last_end * kFrameMs + kRivalReach) {
          continue;
        }
        const std::string text = WordOf(sphinx_->ps_latnode_baseword(lattice, node));
        if (text.empty() || text == words[i].text) continue;
        rivals[i].emplace(sphinx_->ps_latnode_prob(lattice, node, nullptr), text);
      }
    }
    for (int i = 0; i < std::ssize(words); ++i) {
      const std::size_t most = utterance.readings.size() + kMostRivals;
      for (const auto& [chance, text] : rivals[i]) {
        if (utterance.readings.size() < most) AddReading(utterance, {i, 1, text});
      }
    }
  }

  const fs::path folder_;
  std::unique_ptr<Sphinx> sphinx_;
  ps_decoder_t* decoder_ = nullptr;
};

}  // namespace

std::unique_ptr<Recognizer> MakeSphinxRecognizer(fs::path model_folder) {
  if (model_folder.empty()) model_folder = fs::path(SPHINX_MODELS) / "en-us";
  return std::make_unique<SphinxRecognizer>(std::move(model_folder));
}

}  // namespace quorvex
