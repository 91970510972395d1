// The server's records of one kind, by their ids. Whoever reads one gets it const; whoever changes one asks
// for it with Edit, and the next save writes it.
#pragma once

#include <map>
#include <set>
#include <string>

namespace dev_server {

template <class T>
class Rows {
 public:
  using mapped_type = T;

  auto begin() const { return all.begin(); }
  auto end() const { return all.end(); }
  auto find(std::string_view id) const { return all.find(id); }
  bool contains(std::string_view id) const { return all.contains(id); }
  bool empty() const { return all.empty(); }
  size_t size() const { return all.size(); }

  const T* Find(std::string_view id) const {
    auto found = all.find(id);
    return found == all.end() ? nullptr : &found->second;
  }
  // Null where there is no such record.
  T* Edit(std::string_view id) {
    auto found = all.find(id);
    if (found == all.end()) return nullptr;
    edited.insert(found->first);
    return &found->second;
  }
  // Makes the record where it is missing. Pointers to it stay valid; changes through them need Edit.
  T& operator[](const std::string& id) {
    edited.insert(id);
    return all[id];
  }
  void erase(std::string id) {  // a copy: the id may be the record's own
    if (all.erase(id)) edited.insert(std::move(id));
  }

  std::set<std::string> edited;  // since the last save; those that are gone too

 private:
  std::map<std::string, T, std::less<>> all;
};

}  // namespace dev_server
