// `Table`: an open record or list. Keys are texts or finite numbers (3 and "3" differ) and keep the order in which they were added. Tables
// are shared by reference: a change is seen through every reference.
#pragma once

#include <initializer_list>
#include <memory>
#include <vector>

#include "base/value.hpp"

namespace base {

class Table {
 public:
  struct Entry {
    Value key, value;
  };

  Table() = default;
  Table(const Table&) = delete;
  static void destroy(Table* table);

  const Value& get(std::string_view key) const;
  const Value& get(const char* key) const { return get(std::string_view(key)); }
  const Value& get(double key) const;
  const Value& get(int key) const { return get(double(key)); }
  const Value& get(const Value& key) const;
  bool has(const Value& key) const { return !get(key).isNone(); }

  // Setting none removes the key. False: no table can have that key.
  bool set(std::string_view key, Value value);
  bool set(const char* key, Value value) { return set(std::string_view(key), std::move(value)); }
  bool set(double key, Value value);
  bool set(int key, Value value) { return set(double(key), std::move(value)); }
  bool set(const Value& key, Value value);
  bool insert(Value key, Value value);  // only where the key is absent

  size_t size() const { return live_; }  // all keys
  size_t length() const;                 // the largest n for which 1…n are all present
  void append(Value value) { set(double(length() + 1), std::move(value)); }
  bool plainList() const { return plainList_; }  // the entries are exactly 1…n in order
  void reserve(size_t entries) { entries_.reserve(entries); }
  void clear();

  // The table under this key, made where there is none.
  Table& child(std::string_view key);

  // The entry behind `key` in order; none = the first. Null at the end, or for an unknown key.
  const Entry* next(const Value& key) const;

  class Iterator {
   public:
    Iterator(const Table* table, size_t at) : table_(table), at_(at) { skip(); }
    const Entry& operator*() const { return table_->entries_[at_]; }
    const Entry* operator->() const { return &table_->entries_[at_]; }
    Iterator& operator++() {
      ++at_;
      skip();
      return *this;
    }
    bool operator==(std::default_sentinel_t) const { return at_ >= table_->entries_.size(); }

   private:
    void skip() {
      while (at_ < table_->entries_.size() && table_->entries_[at_].key.isNone()) ++at_;
    }
    const Table* table_;
    size_t at_;
  };
  Iterator begin() const { return {this, 0}; }
  std::default_sentinel_t end() const { return {}; }

  uint32_t refs = 0;

 private:
  static constexpr size_t SCANNED = 8;  // entries; up to here a linear scan beats an index
  static constexpr size_t NOWHERE = ~size_t(0);

  size_t find(std::string_view key) const;
  size_t find(double key) const;
  size_t find(const Value& key) const;
  bool put(size_t at, Value key, Value value);
  void add(Value key, Value value);
  void link(size_t at);
  void reindex();

  std::vector<Entry> entries_;         // a removed entry stays as a hole (key none) until the next re-index
  std::unique_ptr<uint32_t[]> index_;  // position + 1 by hash, open addressing; only above SCANNED and never for plain lists
  uint32_t indexSize_ = 0;
  uint32_t live_ = 0;
  mutable uint32_t length_ = 0;  // 1…length_ are present
  bool plainList_ = true;
};

Ref<Table> table(std::initializer_list<std::pair<std::string_view, Value>> fields = {});
Ref<Table> list(std::initializer_list<Value> items = {});
Ref<Table> listOf(std::span<const Value> items);

// A detached copy: tables copied at every depth, all else shared. A table referenced twice is copied twice; one that contains itself is an
// error (an exception).
Value deepCopy(const Value& value);
// Equal in content at every depth; records and functions by identity.
bool deepEqual(const Value& a, const Value& b);

}  // namespace base
