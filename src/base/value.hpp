// `Value`: open data. Datasets, saves, options, registries and hook payloads are trees of these.
// Absent, false and 0 are three different things everywhere.
#pragma once

#include <array>
#include <concepts>
#include <cstdint>
#include <cstring>
#include <span>
#include <string>
#include <string_view>

#include "base/ref.hpp"

namespace base {

class Table;
struct Object;
struct Function;
class Value;

// Immutable bytes, counted. Mostly UTF-8, but any byte may stand in it.
class Text {
 public:
  static Ref<Text> make(std::string_view bytes);
  static void destroy(Text* text);

  std::string_view view() const { return {reinterpret_cast<const char*>(this + 1), size_}; }
  uint32_t hash() const { return hash_ ? hash_ : (hash_ = hashOf(view())); }
  static uint32_t hashOf(std::string_view bytes);

  uint32_t refs = 0;

 private:
  explicit Text(size_t size) : size_(size) {}
  mutable uint32_t hash_ = 0;  // 0: not computed yet
  size_t size_;
};

class Value {
 public:
  enum class Kind : uint8_t { None, Flag, Number, Text, Table, Object, Function };
  static constexpr Kind None = Kind::None, Flag = Kind::Flag, Number = Kind::Number, Text = Kind::Text, Table = Kind::Table,
                        Object = Kind::Object, Function = Kind::Function;

  Value() = default;
  Value(std::nullptr_t) {}
  template <std::same_as<bool> B>
  Value(B flag) : kind_(Flag), number_(flag) {}
  template <class N>
  requires((std::integral<N> || std::floating_point<N>)&&!std::same_as<N, bool>) Value(N number)
      : kind_(Number), number_(static_cast<double>(number)) {}
  Value(const char* text) : Value(std::string_view(text)) {}
  Value(std::string_view text) : Value(base::Text::make(text)) {}
  Value(const std::string& text) : Value(std::string_view(text)) {}
  Value(const Ref<base::Text>& text);
  Value(const Ref<base::Table>& table);
  Value(const Ref<base::Function>& function);
  Value(const Ref<base::Object>& object);
  template <class T>
  requires std::derived_from<T, base::Object> Value(const Ref<T>& object) : Value(Ref<base::Object>(object.get())) {}

  Value(const Value& o) : kind_(o.kind_), number_(o.number_) {
    if (kind_ >= Text) ++*refs_;
  }
  Value(Value&& o) noexcept : kind_(std::exchange(o.kind_, None)), number_(o.number_) {}
  Value& operator=(Value o) noexcept {
    std::swap(kind_, o.kind_);
    std::swap(number_, o.number_);
    return *this;
  }
  ~Value() {
    if (kind_ >= Text && --*refs_ == 0) destroy();
  }

  Kind kind() const { return kind_; }
  bool isNone() const { return kind_ == None; }
  bool isFlag() const { return kind_ == Flag; }
  bool isNumber() const { return kind_ == Number; }
  bool isText() const { return kind_ == Text; }
  bool isTable() const { return kind_ == Table; }
  bool isObject() const { return kind_ == Object; }
  bool isFunction() const { return kind_ == Function; }

  // What a rule means by "true": anything but absent and false. 0 and "" are true.
  bool truthy() const { return kind_ == Flag ? number_ != 0 : kind_ != None; }
  bool is(bool flag) const { return kind_ == Flag && (number_ != 0) == flag; }  // exactly true, exactly false
  double number(double otherwise = 0) const { return kind_ == Number ? number_ : otherwise; }
  // A whole number, rounded down; `otherwise` also for what no int can hold.
  int whole(int otherwise = 0) const;
  std::string_view text(std::string_view otherwise = {}) const;
  base::Table* table() const;
  base::Object* object() const;
  base::Function* function() const;
  template <class T>
  T* as() const {  // the record behind this value, when it is a T
    return dynamic_cast<T*>(object());
  }

  // A field of a table or record; none for everything else.
  Value operator[](std::string_view key) const;
  Value operator[](const char* key) const { return (*this)[std::string_view(key)]; }
  Value operator[](int key) const;

  // Equal kind and content; tables, records and functions by identity.
  bool operator==(const Value& o) const;
  template <class T>
  requires(!std::same_as<T, Value> && std::constructible_from<std::string_view, T>) bool operator==(const T& o) const {
    return kind_ == Text && text() == std::string_view(o);
  }
  template <class N>
  requires((std::integral<N> || std::floating_point<N>)&&!std::same_as<N, bool>) bool operator==(N o) const {
    return kind_ == Number && number_ == static_cast<double>(o);
  }

 private:
  friend class base::Table;
  const base::Text* textPointer() const { return reinterpret_cast<const base::Text*>(refs_); }
  void destroy();

  Kind kind_ = None;
  union {
    double number_ = 0;
    uint32_t* refs_;  // the reference count of the text, table, record or function, which is found through this address
  };
};

extern const Value NONE;

std::string_view kindName(Value::Kind kind);  // "nil", "boolean", "number", "string", "table", "record", "function"
std::string toText(const Value& value);       // "nil", "true", whole numbers without a point
std::string numberText(double number);        // 14 significant digits, as "%.14g" writes them

// Arguments of a function value: an argument passed as none is still an argument.
using Args = std::span<const Value>;
inline const Value& argument(Args arguments, size_t i) { return i < arguments.size() ? arguments[i] : NONE; }

// Up to four results.
class Results {
 public:
  Results() = default;
  template <class... V>
  requires(sizeof...(V) > 0 && sizeof...(V) <= 4 && (std::convertible_to<V, Value> && ...)) Results(V&&... values)
      : items_{Value(std::forward<V>(values))...}, count_(sizeof...(V)) {}

  size_t size() const { return count_; }
  const Value& operator[](size_t i) const { return i < count_ ? items_[i] : NONE; }
  void add(Value value) {
    if (count_ < items_.size()) items_[count_++] = std::move(value);
  }

 private:
  std::array<Value, 4> items_;
  uint8_t count_ = 0;
};

// A function as data: a mod's, or one of ours lent to mods.
struct Function {
  uint32_t refs = 0;
  virtual ~Function() = default;
  virtual Results call(Args arguments) = 0;
};

// What `body` returns; nothing gives no results.
template <class F, class... A>
Results resultsOf(F&& body, A&&... arguments) {
  if constexpr (std::is_void_v<std::invoke_result_t<F, A...>>) {
    body(std::forward<A>(arguments)...);
    return {};
  } else {
    return body(std::forward<A>(arguments)...);
  }
}

template <class F>
Value function(F body) {
  struct Native final : Function {
    explicit Native(F f) : body(std::move(f)) {}
    Results call(Args arguments) override { return resultsOf(body, arguments); }
    F body;
  };
  return Value(Ref<Function>(new Native(std::move(body))));
}

// A function that captures nothing, for constant tables.
template <class... A>
class PlainFunction {
 public:
  constexpr PlainFunction(Results (*call)(A...)) : call_(call) {}
  template <class F>
  requires std::is_empty_v<F>
  constexpr PlainFunction(F) : call_([](A... arguments) { return resultsOf(F(), std::forward<A>(arguments)...); }) {}

  Results operator()(A... arguments) const { return call_(std::forward<A>(arguments)...); }

 private:
  Results (*call_)(A...);
};

}  // namespace base
