#include "windows/suggest/suggestions.h"

#include <QApplication>

#include "audio/mm_thread.h"
#include "command_ids.h"
#include "core/files/paths.h"
#include "core/text/chars.h"
#include "editor/edit_session.h"
#include "editor/suggest/apply_suggestion.h"
#include "editor/suggest/conflict_choice.h"
#include "settings/user_set.h"
#include "string_ids/suggest.h"
#include "translation/ardelis/ardelis.h"
#include "translation/globals/scratch_transcript.h"
#include "windows/dictionary/dix_child_frame.h"
#include "windows/editor/dictionary/dictionary_commands.h"
#include "windows/editor/eng_child_frame.h"
#include "windows/editor/eng_view.h"
#include "windows/frame/command_router.h"
#include "windows/frame/document_windows.h"
#include "windows/frame/key_router.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/macro_player.h"
#include "windows/frame/services/multimedia.h"
#include "windows/notes/note_child_frame.h"
#include "windows/notes/notes_entries.h"
#include "windows/suggest/web_search.h"

namespace quorvex {
namespace {

const DisplaySettings& Display() { return GetUserSet().settings.display; }

bool IsOneOf(int command, std::initializer_list<int> commands) {
  return std::ranges::count(commands, command) > 0;
}

/// The digit of a key in the top row or on the keypad, if it is pressed without modifiers;
/// otherwise 0.
char DigitOf(const Accelerator& key) {
  constexpr int kKeypadZero = 0x60;
  if (key.flags & (Accelerator::kShift | Accelerator::kCtrl | Accelerator::kAlt)) return 0;
  const int code = key.key >= kKeypadZero ? key.key - kKeypadZero + '0' : key.key;
  return code >= '0' && code <= '9' ? static_cast<char>(code) : '\0';
}

int CommandOfDigit(char digit) { return cmd::kSuggestionItem0 + digit - '0'; }

void ShowConflictInStatusBar(CEngChildFrame& window) {
  if (!window.active_view().hasFocus()) return;
  std::vector<std::string> choices = GetConflictChoices(window.edit(), GetMainDictionary());
  for (std::string& choice : choices) choice = ReadAsWritten(window.edit().document(), choice);
  if (!choices.empty()) SendTextToMainFrame(DescribeConflictChoices(choices));
}

}  // namespace

Suggestions::Place Suggestions::Place::Of(const EditSession& edit) {
  constexpr int kReach = 60;
  const CDocHandle& cursor = edit.cursor;
  const std::u16string& text = cursor.GetParagraph().GetText();
  const int index = std::clamp(cursor.index(), 0, static_cast<int>(text.size()));
  const int from = std::max(index - kReach, 0);
  return {&edit, cursor.GetParagraphId(), cursor.index(), text.substr(from, index - from),
          text.substr(index, kReach)};
}

bool Suggestions::Place::IsSamePosition(const Place& other) const {
  return edit == other.edit && paragraph == other.paragraph && index == other.index;
}

bool Suggestions::Place::IsStillAt(const Place& now) const {
  constexpr int kWords = 2;  // a suggestion may replace two words
  const bool has_grown =
      std::ranges::count(behind, u' ') >= kWords && now.behind.starts_with(behind);
  return IsSamePosition(now) && before == now.before && (behind == now.behind || has_grown);
}

template <class Window>
Window* Suggestions::Active() const {
  ChildFrame* const active = frame_.windows().active();
  return active && active->HasDocument() ? dynamic_cast<Window*>(active) : nullptr;
}

Suggestions::Suggestions(CMainFrame& frame)
    : frame_(frame), display_(frame, [this](char digit) {
        if (!pause_.isActive()) frame_.router().Run(CommandOfDigit(digit));
      }) {
  pause_.setSingleShot(true);
  pause_.callOnTimeout(this, &Suggestions::BuildAtCursor);
  frame.commands().OnRange(cmd::kSuggestionItem0, cmd::kSuggestionItem9, [this](int command) {
    // The item was asked for by its command, as macros do. It must not depend on whether the list
    // has been made yet.
    if (Active<CEngChildFrame>()) FollowCursor();
    if (pause_.isActive()) BuildAtCursor();
    SelectSuggestionByDigit(static_cast<char>('0' + command - cmd::kSuggestionItem0));
  });
  frame.keys().AddHandler([this](const Accelerator& key) { return TakeDigitKey(key); });
  connect(&frame, &CMainFrame::ActiveFrameChanged, this, &Suggestions::Refresh);
  connect(&frame, &CMainFrame::SettingsChanged, this, &Suggestions::Refresh);
  connect(&frame.windows(), &DocumentWindows::Opened, this, &Suggestions::Watch);
  connect(&frame.router(), &CommandRouter::HasRun, this, &Suggestions::NoteCommand);
}

// Following the user ------------------------------------------------------------------------------

void Suggestions::Watch(ChildFrame& window) {
  const auto if_active = [this, &window](auto action) {
    return [this, &window, action] {
      if (Active<ChildFrame>() == &window) action();
    };
  };
  const auto refresh = if_active([this] { Refresh(); });
  if (auto* const transcript = dynamic_cast<CEngChildFrame*>(&window)) {
    connect(transcript, &CEngChildFrame::PlaceChanged, this, if_active([this, transcript] {
              FollowCursor();
              ShowConflictInStatusBar(*transcript);
            }));
    connect(transcript, &ChildFrame::Closing, this, [] { SendTextToMainFrame({}); });
  } else if (auto* const notes = dynamic_cast<CNoteChildFrame*>(&window)) {
    // The list is renewed only if the place in the notes has changed. Otherwise new strokes at the
    // end of the notes would remove a sub-list.
    connect(notes, &CNoteChildFrame::PlaceChanged, this,
            [notes, refresh, shown = std::array{-1, -1, -1}]() mutable {
              const NoteTape& tape = notes->view().tape();
              const std::array<int, 3> place{tape.anchor, tape.cursor, tape.GetSuggestionContext()};
              if (std::exchange(shown, place) != place) refresh();
            });
  } else if (auto* const dictionary = dynamic_cast<CDixChildFrame*>(&window)) {
    connect(&dictionary->view(), &CDixView::SelectionChanged, this, refresh);
    connect(&dictionary->view(), &CDixView::FilterChoicesWanted, this,
            [this] { ShowMenu(SuggestionContext::kFindEntries); });
  }
}

void Suggestions::NoteCommand(int command) {
  if (!Active<CEngChildFrame>()) return;
  const bool searches = IsOneOf(command, {cmd::kFind, cmd::kFindNext, cmd::kFindPrevious});
  recent_.has_searched |= searches;
  recent_.cursor_jumped |=
      searches || IsOneOf(command, {cmd::kGoTo, cmd::kMarkers, cmd::kTopOfPage, cmd::kTopOfText,
                                    cmd::kBottomOfText, cmd::kFillInBlanks});
}

void Suggestions::OnTextChanged(EditSession& edit) { changed_ = Place::Of(edit); }

void Suggestions::OnCursorMoved(EditSession& edit) {
  const CEngChildFrame* const window = Active<CEngChildFrame>();
  if (!window || &window->edit() != &edit) return;
  // After an ordinary move the list must always be the same for a place, however the user has come
  // there. Otherwise the same digit would pick different items.
  recent_ = {.cursor_jumped = QGuiApplication::mouseButtons() != Qt::NoButton};
  Refresh();
}

void Suggestions::FollowCursor() {
  const Place now = Place::Of(Active<CEngChildFrame>()->edit());
  // A sub-list depends only on the suggestion that was picked, so text that is written around the
  // cursor doesn't change it.
  if (!(shows_sub_list_ ? place_.IsSamePosition(now) : place_.IsStillAt(now))) Refresh();
}

bool Suggestions::PickConflictAlternative(EditSession& edit, char16_t key) {
  return quorvex::PickConflictAlternative(edit, key, GetMainDictionary());
}

// Building ----------------------------------------------------------------------------------------

void Suggestions::Refresh() {
  pause_.stop();
  place_ = {};
  shows_sub_list_ = false;
  if (const auto* const transcript = Active<CEngChildFrame>()) {
    place_ = Place::Of(transcript->edit());
    list_.Clear();
    display_.ShowInBar(list_);
    if (Display().plivane) pause_.start(std::max(Display().plivane_delay, 0));
  } else if (auto* const notes = Active<CNoteChildFrame>()) {
    BuildForNotes(*notes);
  } else if (const auto* const dictionary = Active<CDixChildFrame>()) {
    ShowMenu(static_cast<SuggestionContext>(dictionary->view().SuggestionContext()));
  } else {
    ShowMenu(SuggestionContext::kMainWindow);
  }
}

void Suggestions::BuildAtCursor() {
  pause_.stop();
  const CEngChildFrame* const window = Active<CEngChildFrame>();
  if (!window) return;
  const CMMThread* const audio = GetMultimediaThread();
  recent_.is_playing = audio && audio->IsPlaying();
  SuggestAtCursor(list_, window->edit(), GetMainDictionary(), std::exchange(recent_, {}));
  Show();
}

void Suggestions::BuildForNotes(CNoteChildFrame& window) {
  const auto context = static_cast<SuggestionContext>(window.view().tape().GetSuggestionContext());
  const NoteTape& tape = window.view().tape();
  const bool is_outline = tape.last_marked() - tape.first_marked() < UntranAnalyzer::kWindow;
  if (context != SuggestionContext::kMarkedStrokes || !is_outline || !Display().plivane) {
    return ShowMenu(context);
  }
  list_.selected_entry = window.BuildMarkedEntry();
  std::ranges::transform(GetSuggestedDictionaries(window), list_.job_dictionary_names.begin(),
                         GetFileBaseName);
  UntranAnalyzer analyzer = MakeUntranAnalyzer(GetUserSet(), GetMainDictionary());
  ShowMenu(context, &analyzer);
}

void Suggestions::ShowMenu(SuggestionContext context, UntranAnalyzer* analyzer) {
  pause_.stop();
  shows_sub_list_ = true;
  BuildMenu(list_, context, GetUserSet(), analyzer);
  Show();
}

void Suggestions::Show() {
  display_.ShowInBar(list_);
  const CEngChildFrame* const window = Active<CEngChildFrame>();
  if (!window || !Display().plivane_popup || !frame_.isActiveWindow()) return;
  if (QApplication::activePopupWidget()) return;  // the pop-up would cover an open menu
  CEngView& view = window->active_view();
  if (const std::optional<QRect> caret = view.GetCaretArea()) {
    display_.ShowSuggestionPopup(list_, view.viewport()->mapToGlobal(caret->topLeft()));
  }
}

// Picking -----------------------------------------------------------------------------------------

bool Suggestions::DigitKeysActive() const {
  const ChildFrame* const window = Active<ChildFrame>();
  return Display().plivane && GetUserSet().settings.keyboard.plivane_numbers &&
         !(window && window->IsTypingText()) && !IsTypingOn() && !IsNumberMarked();
}

/// Whether the next digit begins a number in the place of the marked one.
bool Suggestions::IsNumberMarked() const {
  const auto* const transcript = Active<CEngChildFrame>();
  if (!transcript || transcript->edit().marking || display_.IsPopupShown()) return false;
  return std::ranges::any_of(GetBlockText(transcript->edit().block), IsDigitChar);
}

/// Whether the user is in the midst of typing, so that a digit has to be typed and not to pick a
/// suggestion. It does pick one when the pop-up with the list is open.
bool Suggestions::IsTypingOn() const {
  const auto* const transcript = Active<CEngChildFrame>();
  if (!transcript || display_.IsPopupShown()) return false;
  const TypingState& typing = transcript->edit().typing;
  return typing.is_typist_here || typing.awaits_words;
}

bool Suggestions::TakeDigitKey(const Accelerator& key) {
  const char digit = DigitOf(key);
  if (digit == 0 || !DigitKeysActive()) return false;
  if (Active<CEngChildFrame>()) FollowCursor();
  // Whoever has gone to a place and knows the digit doesn't wait for the list. A macro's digits are
  // text, which it types faster than a list comes.
  const auto* const player = FindService<MacroPlayer>();
  const bool is_text = changed_.IsSamePosition(place_) || (player && player->IsPlaying());
  if (pause_.isActive() && !is_text) BuildAtCursor();
  // The item is picked by running its command, since that keeps the window open while the item asks
  // the user something.
  const bool is_picked = SuggestionList::KeyToIndex(digit) < list_.GetCount() &&
                         frame_.router().Run(CommandOfDigit(digit));
  // Whoever deletes words from the list may go on picking from it.
  if (auto* const transcript = is_picked ? Active<CEngChildFrame>() : nullptr) {
    transcript->edit().typing.awaits_words = false;
  }
  return is_picked;
}

bool Suggestions::SelectSuggestionByDigit(char digit) {
  const int index = SuggestionList::KeyToIndex(digit);
  if (index >= list_.GetCount()) return false;
  // A copy, because carrying out the item renews the list.
  const SuggestionItem item = list_.items()[index];
  if (item.IsCommand()) {
    frame_.router().Run(item.command);
    Refresh();
  } else if (auto* const transcript = Active<CEngChildFrame>()) {
    OnSuggestionItem(*transcript, item, digit);
  } else if (auto* const notes = Active<CNoteChildFrame>()) {
    OnSuggestionItem(*notes, item);
  } else if (const auto* const dictionary = Active<CDixChildFrame>()) {
    dictionary->view().OnSuggestionPicked(item.code);
  } else if (item.code == str::kSuggestReopenLead) {
    frame_.windows().OpenDocumentFile(StoredPath(GetUserSet().settings.general.last_job));
  }
  return true;
}

void Suggestions::OnSuggestionItem(CEngChildFrame& window, const SuggestionItem& item, char digit) {
  EditSession& edit = window.edit();
  const std::optional<int> destination = item.code == str::kSuggestJustThisDocument
                                             ? kGlobalTrash
                                             : DestinationOfSuggestion(item.code);
  if (destination) {
    DefineGlobal(window, {.entry = list_.selected_entry, .destination = *destination});
    return;
  }
  switch (item.code) {
    case SuggestionList::kEntry:
      if (const std::optional<DixEntry> entry = ReplaceByEntry(edit, item.entry)) {
        list_.selected_entry = *entry;
        ShowMenu(SuggestionContext::kDictionaryForText);
      }
      return;
    case SuggestionList::kChoice:
      quorvex::PickConflictAlternative(edit, digit, GetMainDictionary());
      return;
    case str::kSuggestWebSearchLead:
      return SearchTheWeb(item.value);
    case str::kSuggestChangePunctuationTo:
    case str::kSuggestPunctuationInsert:
      return ShowMenu(SuggestionContext::kPunctuation);
    case str::kSuggestPunctuationSurround:
      return ShowMenu(SuggestionContext::kSurround);
    default:
      return ApplySuggestion(edit, item);
  }
}

void Suggestions::OnSuggestionItem(CNoteChildFrame& window, const SuggestionItem& item) {
  if (item.code == SuggestionList::kEntry) {
    list_.selected_entry = item.entry;
    ShowMenu(SuggestionContext::kDictionaryForStrokes);
  } else if (const std::optional<int> destination = DestinationOfSuggestion(item.code)) {
    StoreEntryInDictionary(window, {.entry = list_.selected_entry, .destination = *destination});
    Refresh();
  }
}

}  // namespace quorvex
