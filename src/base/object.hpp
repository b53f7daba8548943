// `Object`: a typed record whose fields can also be reached by name, as mods, checkpoints and hashes do.
// The fields are listed once, in the record's .cpp; get, set, copy and compare all come from that list.
//
//   struct Battler : Object {            // battler.hpp
//     RECORD(Battler)
//     Ref<Creature> creature;
//     std::optional<int> confusedTurns;  // absent: not confused
//     static constexpr Alias ALIASES[] = {{"confusion", "confusedTurns"}};  // second names, where there are any
//   };
//   FIELDS(Battler, creature, confusedTurns)   // battler.cpp
//
// What scripts may call stands in OPERATIONS: {"top", [](Args a) { return Results(self<StateStack>(a).top()); }}
#pragma once

#include <cstddef>
#include <limits>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <vector>

#include "base/table.hpp"

namespace base {

// Converts between a field's C++ type and `Value`: `get` makes the value, `set` takes one or answers false for a wrong kind.
template <class T>
struct As;

struct FieldType {
  Value (*get)(const void*);
  bool (*set)(void*, const Value&);
  void (*copy)(void* to, const void* from);
  bool (*same)(const void*, const void*);
};
struct Field {
  std::string_view name;
  uint32_t offset;
  const FieldType* type;
};
struct Alias {
  std::string_view name, field;
};

// Called as `record:name(…)`: the record itself is the first argument.
struct Operation {
  std::string_view name;
  PlainFunction<Args> call;
};

class RecordType {
 public:
  RecordType(std::string_view name, std::span<const Field> fields, std::span<const Alias> aliases, std::span<const Operation> operations,
             bool isData);
  Value operation(std::string_view name) const;  // a function value, or none
  const Field* find(std::string_view name) const;
  std::string_view name() const { return name_; }
  bool isData() const { return isData_; }  // may be saved; a type says so by `static constexpr bool IS_DATA = true`
  std::span<const Field> fields() const { return fields_; }

 private:
  std::string_view name_;
  std::span<const Field> fields_;
  std::vector<std::pair<std::string_view, const Field*>> byName_;  // sorted, aliases too
  std::vector<std::pair<std::string_view, Value>> operations_;
  bool isData_;
};

struct Object {
  uint32_t refs = 0;
  Ref<Table> extraFields;  // fields that mods or newer saves bring; made when the first one arrives

  Object() = default;
  Object(const Object& o) : extraFields(o.extraFields ? deepCopy(o.extraFields).table() : nullptr) {}
  Object& operator=(const Object& o);
  virtual ~Object();

  virtual const RecordType& type() const = 0;

  Value get(std::string_view name) const;
  // False: the field exists and cannot hold a value of this kind; nothing changed. Unknown names go to `extraFields`.
  bool set(std::string_view name, const Value& value);

  void copyFrom(const Object& o);          // every field of an object of the same type; references stay shared
  bool sameFields(const Object& o) const;  // references by identity
  Ref<Table> toTable() const;              // present fields by name, aliases left out

 private:
  template <class T>
  friend class Weak;
  struct Anchor {
    uint32_t refs;
    Object* target;
  };
  Anchor* anchor_ = nullptr;  // made with the first weak reference
};

// `Weak`: a reference to an owner that does not keep it alive; empty once the owner has gone.
template <class T>
class Weak {
 public:
  Weak() = default;
  Weak(T* target) {
    if (!target) return;
    Object* object = target;
    if (!object->anchor_) object->anchor_ = new Object::Anchor{1, object};
    anchor_ = object->anchor_;
    ++anchor_->refs;
  }
  Weak(const Ref<T>& target) : Weak(target.get()) {}
  Weak(const Weak& o) : anchor_(o.anchor_) {
    if (anchor_) ++anchor_->refs;
  }
  Weak& operator=(Weak o) noexcept {
    std::swap(anchor_, o.anchor_);
    return *this;
  }
  ~Weak() {
    if (anchor_ && --anchor_->refs == 0) delete anchor_;
  }
  T* get() const { return anchor_ ? static_cast<T*>(anchor_->target) : nullptr; }
  T* operator->() const { return get(); }
  explicit operator bool() const { return get() != nullptr; }
  bool operator==(const Weak& o) const { return get() == o.get(); }

 private:
  Object::Anchor* anchor_ = nullptr;
};

// `body`, but calling it after `owner` has died is an error. Wrap every function given to scripts like this, since they may keep it:
//   function(whileAlive(*this, [this](Args a) { … }))
template <class T, class F>
auto whileAlive(T& owner, F body) {
  return [owner = Weak<T>(&owner), body = std::move(body)](auto&&... arguments) mutable {
    const Ref<T> alive(owner.get());
    if (!alive) throw std::runtime_error("called too late: what it belonged to has gone");
    return body(std::forward<decltype(arguments)>(arguments)...);
  };
}

template <>
struct As<bool> {
  static Value get(bool b) { return b; }
  static bool set(bool& b, const Value& v) {
    if (v.isFlag()) b = v.truthy();
    return v.isFlag();
  }
};
template <class N>
requires std::integral<N>
struct As<N> {
  static Value get(N n) { return n; }
  static bool set(N& n, const Value& v) {
    double d = v.number(0.5);
    if (d != double(static_cast<long long>(d > -9e18 && d < 9e18 ? d : 0.5))) return false;  // not a whole number, or not a number
    if (d < double(std::numeric_limits<N>::min()) || d > double(std::numeric_limits<N>::max())) return false;
    n = static_cast<N>(d);
    return true;
  }
};
template <>
struct As<double> {
  static Value get(double n) { return n; }
  static bool set(double& n, const Value& v) {
    if (v.isNumber()) n = v.number();
    return v.isNumber();
  }
};
template <>
struct As<std::string> {
  static Value get(const std::string& s) { return s; }
  static bool set(std::string& s, const Value& v) {
    if (v.isText()) s = v.text();
    return v.isText();
  }
};
template <>
struct As<Value> {
  static Value get(const Value& value) { return value; }
  static bool set(Value& to, const Value& v) {
    to = v;
    return true;
  }
};
template <>
struct As<Ref<Table>> {
  static Value get(const Ref<Table>& t) { return t; }
  static bool set(Ref<Table>& t, const Value& v) {
    if (!v.isNone() && !v.isTable()) return false;
    t = v.table();
    return true;
  }
};
template <>
struct As<Ref<Function>> {
  static Value get(const Ref<Function>& f) { return f; }
  static bool set(Ref<Function>& f, const Value& v) {
    if (!v.isNone() && !v.isFunction()) return false;
    f = v.function();
    return true;
  }
};
template <class T>
struct As<Ref<T>> {
  static Value get(const Ref<T>& r) { return Value(r); }
  static bool set(Ref<T>& r, const Value& v) {
    T* t = v.as<T>();
    if (!t && !v.isNone()) return false;
    r = t;
    return true;
  }
};
template <class T>
struct As<Weak<T>> {
  static Value get(const Weak<T>& w) { return Value(Ref<T>(w.get())); }
  static bool set(Weak<T>& w, const Value& v) {
    T* t = v.as<T>();
    if (!t && !v.isNone()) return false;
    w = Weak<T>(t);
    return true;
  }
};
template <class T>
struct As<std::optional<T>> {
  static Value get(const std::optional<T>& o) { return o ? As<T>::get(*o) : Value(); }
  static bool set(std::optional<T>& o, const Value& v) {
    if (v.isNone()) {
      o.reset();
      return true;
    }
    T t{};
    if (!As<T>::set(t, v)) return false;
    o = std::move(t);
    return true;
  }
};
// A list is passed as a copy: to change it, `set` the whole field.
template <class T>
struct As<std::vector<T>> {
  static Value get(const std::vector<T>& items) {
    auto made = list();
    for (const T& item : items) made->append(As<T>::get(item));
    return made;
  }
  static bool set(std::vector<T>& items, const Value& v) {
    if (!v.isTable()) return false;
    std::vector<T> taken(v.table()->length());
    for (size_t i = 0; i < taken.size(); ++i) {
      T item{};
      if (!As<T>::set(item, v.table()->get(double(i + 1)))) return false;
      taken[i] = std::move(item);
    }
    items = std::move(taken);
    return true;
  }
};

template <class T>
constexpr FieldType FIELD_TYPE{[](const void* p) -> Value { return As<T>::get(*static_cast<const T*>(p)); },
                               [](void* p, const Value& v) { return As<T>::set(*static_cast<T*>(p), v); },
                               [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); },
                               [](const void* a, const void* b) { return *static_cast<const T*>(a) == *static_cast<const T*>(b); }};

template <class T>
constexpr std::span<const Alias> aliasesOf() {
  if constexpr (requires { T::ALIASES; })
    return T::ALIASES;
  else
    return {};
}

template <class T>
constexpr std::span<const Operation> operationsOf() {
  if constexpr (requires { T::OPERATIONS; })
    return T::OPERATIONS;
  else
    return {};
}

template <class T>
constexpr bool isDataOf() {
  return requires { T::IS_DATA; };
}

// The record that an operation was called on.
template <class T>
T& self(Args arguments) {
  T* record = argument(arguments, 0).as<T>();
  if (!record) throw std::invalid_argument("called without its " + std::string(T::TYPE().name()) + " (use ':')");
  return *record;
}

// The record that an operation was given; the first argument has the number 0.
template <class T>
T& recordAt(Args arguments, size_t i) {
  T* record = argument(arguments, i).as<T>();
  if (!record) throw std::invalid_argument("argument " + std::to_string(i + 1) + " must be a " + std::string(T::TYPE().name()));
  return *record;
}

#define RECORD(T)                        \
  static const base::RecordType& TYPE(); \
  const base::RecordType& type() const override { return TYPE(); }

#define FIELDS_EXPAND(...) FIELDS_EXPAND4(FIELDS_EXPAND4(FIELDS_EXPAND4(FIELDS_EXPAND4(__VA_ARGS__))))  // enough for 340 fields
#define FIELDS_EXPAND4(...) FIELDS_EXPAND3(FIELDS_EXPAND3(FIELDS_EXPAND3(FIELDS_EXPAND3(__VA_ARGS__))))
#define FIELDS_EXPAND3(...) FIELDS_EXPAND2(FIELDS_EXPAND2(FIELDS_EXPAND2(FIELDS_EXPAND2(__VA_ARGS__))))
#define FIELDS_EXPAND2(...) FIELDS_EXPAND1(FIELDS_EXPAND1(FIELDS_EXPAND1(FIELDS_EXPAND1(__VA_ARGS__))))
#define FIELDS_EXPAND1(...) __VA_ARGS__
#define FIELDS_PARENS ()
#define FIELDS_EACH(T, f, ...) \
  base::Field{#f, uint32_t(offsetof(T, f)), &base::FIELD_TYPE<decltype(T::f)>}, __VA_OPT__(FIELDS_AGAIN FIELDS_PARENS(T, __VA_ARGS__))
#define FIELDS_AGAIN() FIELDS_EACH
#define FIELDS(T, ...)                                                                                                          \
  _Pragma("GCC diagnostic push") _Pragma("GCC diagnostic ignored \"-Winvalid-offsetof\"") const base::RecordType& T::TYPE() {   \
    static constexpr base::Field LIST[] = {__VA_OPT__(FIELDS_EXPAND(FIELDS_EACH(T, __VA_ARGS__))) base::Field{}};               \
    static const base::RecordType type(#T, std::span(LIST, std::size(LIST) - 1), base::aliasesOf<T>(), base::operationsOf<T>(), \
                                       base::isDataOf<T>());                                                                    \
    return type;                                                                                                                \
  }                                                                                                                             \
  _Pragma("GCC diagnostic pop")

}  // namespace base
