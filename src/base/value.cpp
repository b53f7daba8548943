/*
 * Implements the tagged 16-byte value and the counted texts behind it. A value holds either a
 * number, which also serves flags, or the address of the reference count inside a heap object; the
 * destructor calls `destroy` when that count reaches zero. `owner` steps back from the count to
 * the object, and the accessors use it to give a typed pointer, or null for another kind. The
 * functions at the end turn values into readable text.
 */
#include "base/value.hpp"

#include <charconv>
#include <cmath>
#include <new>

#include "base/object.hpp"
#include "base/table.hpp"
#include "base/value_memory.hpp"

namespace base {

const Value NONE{};

static_assert(sizeof(Value) == 16);

// Header and bytes share one allocation, with the bytes right behind the header where `view` looks
// for them. No terminating zero is added.
Ref<Text> Text::make(std::string_view bytes) {
  void* memory = ::operator new(sizeof(Text) + bytes.size());
  valueMemory += int64_t(sizeof(Text) + bytes.size());
  auto* text = new (memory) Text(bytes.size());
  if (!bytes.empty()) std::memcpy(static_cast<void*>(text + 1), bytes.data(), bytes.size());
  return Ref<Text>(text);
}

void Text::destroy(Text* text) {
  // The size has to be read before the destructor ends the object's life.
  valueMemory -= int64_t(sizeof(Text) + text->size_);
  text->~Text();
  ::operator delete(text);
}

// Its address differs at each start and seeds the hash: otherwise a hostile file could bring names that all collide in a table's index.
static const char SEED = 0;

uint32_t Text::hashOf(std::string_view bytes) {
  // The length goes into the start value because the last word is padded with zeros: "a" and "a"
  // followed by a zero byte give the same word but start differently.
  uint64_t h = reinterpret_cast<uintptr_t>(&SEED) * 0x9E3779B97F4A7C15u ^ bytes.size();
  auto mix = [&h](uint64_t word) {
    h = (h ^ word) * 0xFF51AFD7ED558CCDu;
    h = (h ^ h >> 32) * 0xC4CEB9FE1A85EC53u;
  };
  const char* p = bytes.data();
  size_t left = bytes.size();
  for (; left >= 8; p += 8, left -= 8) {
    uint64_t word;
    std::memcpy(&word, p, 8);
    mix(word);
  }
  if (left) {
    uint64_t word = 0;
    std::memcpy(&word, p, left);
    mix(word);
  }
  auto hash = static_cast<uint32_t>(h ^ (h >> 29));
  // 0 means "not computed yet" in `hash_`, so a real 0 becomes 1.
  return hash ? hash : 1;
}

// In all four of these constructors an empty reference gives none. Kinds from `Text` upward
// therefore have a counted object behind them, which copying and destruction rely on.
Value::Value(const Ref<base::Text>& text) {
  if (!text) return;
  kind_ = Text;
  refs_ = &text->refs;
  ++*refs_;
}
Value::Value(const Ref<base::Table>& table) {
  if (!table) return;
  kind_ = Table;
  refs_ = &table->refs;
  ++*refs_;
}
Value::Value(const Ref<base::Function>& function) {
  if (!function) return;
  kind_ = Function;
  refs_ = &function->refs;
  ++*refs_;
}
Value::Value(const Ref<base::Object>& object) {
  if (!object) return;
  kind_ = Object;
  refs_ = &object->refs;
  ++*refs_;
}

#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Winvalid-offsetof"
// `refs` need not be the first field, as in `Function` with its virtual methods. `Text` is
// different: `textPointer` takes the address of the count as that of the text, so there `refs`
// must stay first.
template <class T>
static T* owner(uint32_t* refs) {
  return reinterpret_cast<T*>(reinterpret_cast<char*>(refs) - offsetof(T, refs));
}
#pragma GCC diagnostic pop

base::Table* Value::table() const { return kind_ == Table ? owner<base::Table>(refs_) : nullptr; }
base::Object* Value::object() const { return kind_ == Object ? owner<base::Object>(refs_) : nullptr; }
base::Function* Value::function() const { return kind_ == Function ? owner<base::Function>(refs_) : nullptr; }

// Runs when the last reference has gone. Texts and tables have their own way out, for raw memory
// and for deferred deletion.
void Value::destroy() {
  switch (kind_) {
    case Text:
      return base::Text::destroy(owner<base::Text>(refs_));
    case Table:
      return base::Table::destroy(owner<base::Table>(refs_));
    case Object:
      delete owner<base::Object>(refs_);
      return;
    case Function:
      delete owner<base::Function>(refs_);
      return;
    default:
      return;
  }
}

std::string_view Value::text(std::string_view otherwise) const { return kind_ == Text ? textPointer()->view() : otherwise; }

// 2.7 gives 2 and -0.5 gives -1. The range is checked before the cast, and NaN fails both
// comparisons, so it gives `otherwise` too.
int Value::whole(int otherwise) const {
  if (kind_ != Number) return otherwise;
  double down = std::floor(number_);
  return down >= -2147483648.0 && down <= 2147483647.0 ? static_cast<int>(down) : otherwise;
}

Value Value::operator[](std::string_view key) const {
  if (kind_ == Table) return table()->get(key);
  if (kind_ == Object) return object()->get(key);
  return {};
}
Value Value::operator[](int key) const { return kind_ == Table ? table()->get(double(key)) : Value(); }

bool Value::operator==(const Value& o) const {
  if (kind_ != o.kind_) return false;
  switch (kind_) {
    case None:
      return true;
    case Flag:
    case Number:
      return number_ == o.number_;
    case Text:
      return refs_ == o.refs_ || textPointer()->view() == o.textPointer()->view();
    default:
      return refs_ == o.refs_;
  }
}

std::string_view kindName(Value::Kind kind) {
  // Must keep the order of `Value::Kind`, whose number is the index.
  static constexpr std::string_view NAMES[] = {"nil", "boolean", "number", "string", "table", "record", "function"};
  return NAMES[static_cast<size_t>(kind)];
}

std::string numberText(double number) {
  char buffer[40];
  // Whole numbers below 14 digits are the bulk of all data and need no rounding.
  if (std::fabs(number) < 1e14 && number == std::trunc(number) && !(number == 0 && std::signbit(number)))
    return {buffer, std::to_chars(buffer, buffer + sizeof buffer, static_cast<long long>(number)).ptr};
  // Negative zero comes here to keep its sign, which the integer path would lose. 1e14 is written
  // as "1e+14".
  return {buffer, std::to_chars(buffer, buffer + sizeof buffer, number, std::chars_format::general, 14).ptr};
}

// Unlike `numberText`, this drops the sign of zero and writes whole numbers in full up to 2^53:
// 1e14 becomes "100000000000000".
std::string toText(const Value& value) {
  switch (value.kind()) {
    case Value::None:
      return "nil";
    case Value::Flag:
      return value.truthy() ? "true" : "false";
    case Value::Text:
      return std::string(value.text());
    case Value::Number: {
      double n = value.number();
      if (n == 0) return "0";
      if (std::fabs(n) < 9007199254740992.0 && n == std::trunc(n)) return std::to_string(static_cast<long long>(n));
      return numberText(n);
    }
    default:
      return std::string(kindName(value.kind()));
  }
}

}  // namespace base
