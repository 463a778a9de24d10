#pragma once

#include <map>
#include <memory>
#include <stdexcept>
#include <string>
#include <typeindex>
#include <utility>
#include <vector>

namespace quorvex {

/// What the folders of windows do for each other, found by the type of its interface. That is how a
/// subject reaches one above it: the interface has a small header of its own in this folder.
///
///   frame.services().Offer<MacroPlayer>(frame.services().Keep<Macros>(frame));  // above
///   if (auto* macros = FindService<MacroPlayer>()) macros->RunMacro(name);      // below
///
/// A service is looked up when it is needed: while a part is added, those above it aren't there.
class Services {
 public:
  /// From now on, FindService looks in this object.
  Services();
  ~Services();
  Services(const Services&) = delete;
  Services& operator=(const Services&) = delete;

  /// Makes an object that lives as long as the main window. Objects are destroyed in reverse order,
  /// after the document windows and the utility windows.
  template <class Object, class... Arguments>
  Object& Keep(Arguments&&... arguments) {
    auto object = std::make_shared<Object>(std::forward<Arguments>(arguments)...);
    kept_.push_back(object);
    return *object;
  }

  /// Offers a service. Offering it twice is a programming error and throws.
  template <class Service>
  void Offer(std::type_identity_t<Service>& service) {
    if (!offered_.emplace(typeid(Service), &service).second) {
      throw std::logic_error(std::string("A service is offered twice: ") + typeid(Service).name());
    }
  }
  /// Offers a service in place of the present one, as tests do; null withdraws it.
  template <class Service>
  void Replace(std::type_identity_t<Service>* service) {
    offered_[typeid(Service)] = service;
  }

  /// Withdraws all offers and destroys all objects that are kept.
  void Clear();

 private:
  template <class Service>
  friend Service* FindService();
  static void* Find(std::type_index type);

  std::map<std::type_index, void*> offered_;
  std::vector<std::shared_ptr<void>> kept_;
  Services* before_;
};

/// The service; null when nobody offers it.
template <class Service>
Service* FindService() {
  return static_cast<Service*>(Services::Find(typeid(Service)));
}

}  // namespace quorvex
