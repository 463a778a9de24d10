#pragma once

#include <memory>
#include <typeindex>
#include <utility>
#include <vector>

namespace quorvex {

/// Objects of other files that live as long as a document, one of each type: saving, statistics,
/// the shared session, a translation. So the document doesn't need to know these types.
class Companions {
 public:
  Companions() = default;
  ~Companions() { Clear(); }
  Companions(const Companions&) = delete;
  Companions& operator=(const Companions&) = delete;

  template <typename T>
  T* Find() const {
    for (const auto& [type, object] : objects_) {
      if (type == typeid(T)) return static_cast<T*>(object.get());
    }
    return nullptr;
  }

  template <typename T, typename... Arguments>
  T& Add(Arguments&&... arguments) {
    auto object = std::make_shared<T>(std::forward<Arguments>(arguments)...);
    T& added = *object;
    objects_.emplace_back(typeid(T), std::move(object));
    return added;
  }

  template <typename T>
  void Remove() {
    for (auto it = objects_.begin(); it != objects_.end(); ++it) {
      if (it->first != typeid(T)) continue;
      const std::shared_ptr<void> removed = std::move(it->second);
      objects_.erase(it);
      return;
    }
  }

  /// Destroys the last object first, since it may use earlier ones.
  void Clear() {
    while (!objects_.empty()) {
      const std::shared_ptr<void> last = std::move(objects_.back().second);
      objects_.pop_back();
    }
  }

 private:
  std::vector<std::pair<std::type_index, std::shared_ptr<void>>> objects_;
};

}  // namespace quorvex
