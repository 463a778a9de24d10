#include "core/language/sentence_end.h"

#include "core/language/word_class.h"

namespace quorvex {

namespace {

/// What has been seen of the sentence.
enum SentenceState : int {
  kNothing = 0,
  kSubject = 2,
  kMainVerb = 4,
  kSubjectOrVerb = 6,  // a word that may be either
  kAuxiliary = 0x8A,
  kQuestionWord = 0x8C,
};

/// Leaves of a word's class what matters here. Below `kStatementEdge` classes are sets of flags, of
/// which only nouns and verbs count.
int Reduce(int word_class) {
  if (word_class >= kStatementEdge) return word_class;
  if (word_class & (kPreposition | kConjunction)) return kStatementEdge;
  return word_class & (kNoun | kVerb);
}

/// "I'm" and "that's" hold subject and verb; "didn't" and "what's" may begin a question.
int ClassOfContraction(std::string_view word) {
  if (word.ends_with("n't")) return kFormOfDo;
  const int first = GuessWordClass(word.substr(0, word.find('\'')));
  return first == kHowWhenWhereWho || first == kWhatWhichWhose ? first : kContraction;
}

std::string NextState(int word_class, int& state) {
  const bool asks = state == kAuxiliary || state == kQuestionWord;
  const bool has_subject = state < kStatementEdge && (state & kSubject) != 0;
  switch (word_class) {
    case kNoun:
    case kPronoun:
    case kThat:
    case kProperNoun:
      if (asks) return "?";
      if (state == kMainVerb) return ".";
      state = kSubject;
      return {};
    case kVerb:
    case kFormOfBe:
    case kFormOfHave:
    case kFormOfDo:
    case kFormOfCan:
      if (state == kQuestionWord) return "?";
      if (has_subject) return ".";
      state = word_class == kVerb ? kMainVerb : kAuxiliary;
      return {};
    case kNoun | kVerb:
      if (asks) return "?";
      if (has_subject) return ".";
      state = kSubjectOrVerb;
      return {};
    case kContraction:
      return ".";
    case kHowWhenWhereWho:
    case kWhatWhichWhose:
      state = kQuestionWord;
      return {};
    default:
      state = kNothing;
      return {};
  }
}

}  // namespace

std::string FollowSentence(std::string_view word, int word_class, int& state) {
  word_class = word_class == kContraction ? ClassOfContraction(word) : Reduce(word_class);
  if (word_class == kUnknownClass || word_class == kPossessive) return {};
  std::string mark = NextState(word_class, state);
  if (!mark.empty()) state = kNothing;
  return mark;
}

}  // namespace quorvex
