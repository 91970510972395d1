// A short list that lives in place: it never allocates and copies as a block of memory, so hands, tricks and
// play histories can be copied for every simulated round. Named like the standard containers it stands in
// for.
#pragma once

#include <algorithm>
#include <cassert>
#include <cstdint>
#include <initializer_list>
#include <span>

namespace card_core {

// Holds up to `Capacity` items; what is added to a full list is dropped.
template <class T, int Capacity>
class InlineList {
 public:
  using value_type = T;
  using size_type = int;
  using difference_type = std::ptrdiff_t;
  using reference = T&;
  using const_reference = const T&;
  using iterator = T*;
  using const_iterator = const T*;

  constexpr InlineList() = default;
  constexpr InlineList(std::initializer_list<T> source) { append(std::span<const T>(source)); }
  constexpr explicit InlineList(std::span<const T> source) { append(source); }

  constexpr int size() const { return count; }
  constexpr bool empty() const { return count == 0; }
  constexpr bool full() const { return count == Capacity; }
  constexpr T* data() { return items; }
  constexpr const T* data() const { return items; }
  constexpr T* begin() { return items; }
  constexpr T* end() { return items + count; }
  constexpr const T* begin() const { return items; }
  constexpr const T* end() const { return items + count; }
  constexpr T& operator[](int index) {
    assert(index >= 0 && index < count);
    return items[index];
  }
  constexpr const T& operator[](int index) const {
    assert(index >= 0 && index < count);
    return items[index];
  }
  constexpr const T& front() const { return (*this)[0]; }
  constexpr const T& back() const { return (*this)[count - 1]; }

  constexpr void clear() { count = 0; }
  constexpr void push_back(const T& item) {
    if (count < Capacity) items[count++] = item;
  }
  constexpr void append(std::span<const T> source) {
    for (const T& item : source) push_back(item);
  }
  constexpr void erase(const T* place) {
    std::copy(place + 1, static_cast<const T*>(end()), items + (place - items));
    --count;
  }
  constexpr bool contains(const T& item) const { return std::find(begin(), end(), item) != end(); }

  friend constexpr bool operator==(const InlineList& a, const InlineList& b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end());
  }

 private:
  T items[Capacity] = {};
  int16_t count = 0;
};

}  // namespace card_core
