#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/steno/steno.h"
#include "core/steno/steno_outline.h"
#include "writers/notes/stroke_file.h"

namespace quorvex {

/// What the notes need of the dictionaries.
class StrokeDictionary {
 public:
  struct Found {
    std::string text;  ///< empty: no entry
    int strokes = 0;
    bool from_job = false;  ///< of the transcript that is being translated
  };

  virtual ~StrokeDictionary() = default;
  /// The longest entry that the strokes begin with.
  virtual Found FindLongest(const StenoOutline& strokes) = 0;
};

/// An open steno notes file: the raw record of a session, every stroke in the order of arrival. A
/// stroke is in the file as soon as it is appended. One that can't be written is kept in memory;
/// the user is told at once and can go on in another file, and it is written as soon as that is
/// possible again.
class CNoteDoc {
 public:
  CNoteDoc() = default;
  CNoteDoc(const CNoteDoc&) = delete;
  CNoteDoc& operator=(const CNoteDoc&) = delete;
  ~CNoteDoc();

  /// Opens the file or begins a new one. Nobody else can open it meanwhile. False when that failed,
  /// which the user has been told.
  bool OnOpenDocument(const std::filesystem::path& path);
  /// Closes the file. False while a session holds the document, or when the user doesn't want to
  /// give up strokes that could not be written.
  bool OnCloseDocument();
  const std::filesystem::path& path() const { return path_; }

  /// Cleared by a translation session for as long as it needs the notes.
  bool close_allowed = true;
  /// Called when the strokes have gone over to another file.
  std::function<void()> on_moved;

  int GetStrokeCount() const;
  /// Reads a stroke. False when there is no such stroke; `stroke` stays as it was then. Times come
  /// back as the last hundredth of their frame, a thirtieth of a second.
  bool ReadStroke(int index, TimedStroke& stroke) const;
  /// Up to `count` strokes, as many as there are and can be read.
  std::vector<TimedStroke> ReadStrokes(int first, int count) const;
  void AppendStroke(const TimedStroke& stroke);
  /// Appends strokes that exist elsewhere: those that can't be written are not kept. Notes that a
  /// session holds take none, since they must match its transcript.
  Result AppendStrokes(std::span<const TimedStroke> strokes);
  /// Appends the strokes of older notes (".not"), steno text (".txt") or RTF/CRE (".rtf"). False
  /// when the user has cancelled or has been told what went wrong; what came before that stays.
  bool ImportFile(const std::filesystem::path& path);
  /// Replaces a stroke; the place after the last one appends. False when that is impossible.
  bool WriteStroke(int index, const TimedStroke& stroke);
  /// Keeps the first `count` strokes.
  void TruncateStrokes(int count);
  /// Is another number after every change of the strokes.
  unsigned revision() const { return revision_; }

  /// Strokes that could not be written so far.
  int waiting() const { return static_cast<int>(waiting_.size()); }
  /// Why they could not.
  const std::string& trouble() const { return trouble_; }
  /// Tries again to write them. True when none is left.
  bool WriteWaiting();
  /// Goes on in a new file, which gets all strokes of this one. The old file stays.
  Result MoveTo(const std::filesystem::path& path);

  /// The keys of a stroke as the writer's companion file has them: 28 characters, and for each key
  /// the colour in which it is shown, 0 for none. Empty when there is no companion for the stroke;
  /// `values` stays as it was then.
  std::string GetPntKeyRow(int index, std::vector<std::uint8_t>& values) const;

  /// The translation that begins at a stroke. `covered` goes from one stroke to the next, beginning
  /// with 0: a stroke inside a longer entry gives an empty text.
  std::string TranslationAt(int index, int& covered, bool& from_job,
                            StrokeDictionary& dictionary) const;

 private:
  void OnTrouble();
  void TryLater();
  bool AskAtClosing();
  void AskAboutTrouble();
  void WarnAgainLater();
  bool AskForNewPlace();

  std::filesystem::path path_;
  std::unique_ptr<StrokeFile> file_;
  std::vector<StrokeRecord> waiting_;  ///< follow the strokes in the file
  std::string trouble_;                ///< why they could not be written
  bool warned_ = false;                ///< of the present trouble
  unsigned revision_ = 0;
  bool asking_ = false;
  bool trying_later_ = false;
  std::string companion_;
  /// Lets tasks that come later see whether the document still exists.
  std::shared_ptr<const bool> alive_ = std::make_shared<bool>(true);
};

}  // namespace quorvex
