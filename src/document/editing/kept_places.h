#pragma once

#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

/// The places of windows in the last words: `document.Get<KeptPlaces>()`. The next stroke may take
/// back words that have waited for it and write them anew. Whoever stands in front of one of them,
/// or has marked it, still does so then.
class KeptPlaces {
 public:
  class Window {
   public:
    /// The cursor and the ends of what is marked; nothing if the cursor goes along with live text.
    virtual std::vector<CDocHandle> GetPlaces() const = 0;
    virtual void SetPlaces(const std::vector<CDocHandle>& places) = 0;

   protected:
    ~Window() = default;
  };

  explicit KeptPlaces(CEngDoc& document) : document_(document) {}

  void Add(Window& window) { windows_.push_back({&window, {}}); }
  void Remove(const Window& window) {
    std::erase_if(windows_, [&](const Entry& each) { return each.window == &window; });
  }

  void Keep();
  /// Whether a window has lost its place since then.
  bool AreLost() const;
  void Restore();

 private:
  /// Counted in letters, since codes may have gone with the words.
  struct Place {
    explicit Place(const CDocHandle& at);
    bool operator==(const Place&) const = default;

    int paragraph;
    int paragraph_before;  ///< 0 in front of the first one
    int letters;
    bool ends_word;
    bool is_at_end;  ///< of the transcript
  };
  struct Entry {
    Window* window;
    std::vector<Place> places;
  };

  static bool IsLost(const Entry& entry);
  CDocHandle Find(const Place& place) const;

  CEngDoc& document_;
  std::vector<Entry> windows_;
};

}  // namespace quorvex
