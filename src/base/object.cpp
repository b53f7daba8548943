/*
 * Gives access to the members of an object by name. A RecordType lists fields, each with an offset
 * and a type that reads, writes, copies and compares the memory there. Reading a name tries the
 * fields, then the operations, then a table of extra fields; writing passes over the operations
 * and creates that table when first needed.
 */
#include "base/object.hpp"

#include <algorithm>
#include <cassert>

namespace base {

RecordType::RecordType(std::string_view name, std::span<const Field> fields, std::span<const Alias> aliases,
                       std::span<const Operation> operations, bool isData)
    : name_(name), fields_(fields), isData_(isData) {
  for (const Operation& operation : operations) operations_.emplace_back(operation.name, function(operation.call));
  // The pointers lead into the caller's array, which therefore has to outlive this type.
  for (const Field& field : fields) byName_.emplace_back(field.name, &field);
  for (const Alias& alias : aliases) {
    auto field = std::find_if(fields.begin(), fields.end(), [&](const Field& f) { return f.name == alias.field; });
    assert(field != fields.end());
    byName_.emplace_back(alias.name, &*field);
  }
  // The binary search in find needs this order. Aliases are sorted in among the names and lead to
  // the same Field.
  std::sort(byName_.begin(), byName_.end());
}

const Field* RecordType::find(std::string_view name) const {
  auto at = std::lower_bound(byName_.begin(), byName_.end(), name, [](const auto& a, std::string_view b) { return a.first < b; });
  return at != byName_.end() && at->first == name ? at->second : nullptr;
}

Value RecordType::operation(std::string_view name) const {
  for (const auto& [known, call] : operations_)
    if (known == name) return call;
  // None tells Object::get to go on to the extra fields.
  return {};
}

static const void* place(const Object& o, const Field& f) { return reinterpret_cast<const char*>(&o) + f.offset; }
static void* place(Object& o, const Field& f) { return reinterpret_cast<char*>(&o) + f.offset; }

Object::~Object() {
  if (!anchor_) return;
  // Other holders of the anchor see from this null that the object is gone; whoever gives up the
  // last reference deletes the anchor.
  anchor_->target = nullptr;
  if (--anchor_->refs == 0) delete anchor_;
}

Object& Object::operator=(const Object& o) {
  // A deep copy keeps the two objects from sharing nested tables. The anchor is not copied, since
  // it points to one particular object.
  if (this != &o) extraFields = o.extraFields ? deepCopy(o.extraFields).table() : nullptr;
  return *this;
}

Value Object::get(std::string_view name) const {
  if (const Field* field = type().find(name)) return field->type->get(place(*this, *field));
  if (Value operation = type().operation(name); !operation.isNone()) return operation;
  return extraFields ? extraFields->get(name) : Value();
}

bool Object::set(std::string_view name, const Value& value) {
  if (const Field* field = type().find(name)) return field->type->set(place(*this, *field), value);
  // Clearing an extra field that cannot exist succeeds without creating a table.
  if (value.isNone() && !extraFields) return true;
  if (!extraFields) extraFields = table();
  return extraFields->set(name, value);
}

void Object::copyFrom(const Object& o) {
  // One list of offsets is applied to both objects, so they must have the same type.
  assert(&type() == &o.type());
  for (const Field& field : type().fields()) field.type->copy(place(*this, field), place(o, field));
  // The qualified call runs just the base assignment, which brings over the extra fields.
  Object::operator=(o);
}

bool Object::sameFields(const Object& o) const {
  if (&type() != &o.type() || !deepEqual(extraFields, o.extraFields)) return false;
  for (const Field& field : type().fields())
    if (!field.type->same(place(*this, field), place(o, field))) return false;
  return true;
}

Ref<Table> Object::toTable() const {
  auto made = table();
  made->reserve(type().fields().size());
  // Fields appear under their own names; aliases and operations are left out.
  for (const Field& field : type().fields()) made->set(field.name, field.type->get(place(*this, field)));
  if (extraFields)
    for (const auto& [key, value] : *extraFields) made->insert(key, value);
  return made;
}

}  // namespace base
