#include "gen3/creatures/storage.hpp"

namespace gen3 {

// Converts keys that files have written as text into numbers.
static void numberKeys(Table& list, int last) {
  for (int number = 1; number <= last; ++number) {
    const Value text = std::to_string(number), value = list.get(text);
    if (value.isNone()) continue;
    list.insert(number, value);
    list.set(text, {});
  }
}

static void completeStorage(Table& storage) {
  storage.insert("currentBox", 1);
  storage.child("items");
  Table& boxes = storage.child("boxes");
  numberKeys(boxes, Storage::BOXES);
  for (int number = 1; number <= Storage::BOXES; ++number) {
    if (!boxes.get(number).isTable()) boxes.set(number, table());
    Table& box = *boxes.get(number).table();
    box.insert("name", "BOX " + std::to_string(number));
    box.insert("wallpaper", (number - 1) % 4);
    numberKeys(box.child("mons"), Storage::SLOTS);
  }
}

Table& Storage::ensure(Gen3Session& session) {
  if (!session.storage) session.storage = table();
  completeStorage(*session.storage);
  return *session.storage;
}

static Table& creaturesIn(Table& storage, int box) { return *storage.get("boxes")[box]["mons"].table(); }

std::optional<Storage::Place> Storage::openSlot(Gen3Session& session) {
  Table& storage = ensure(session);
  const int first = std::clamp(storage.get("currentBox").whole(1), 1, BOXES);
  for (int i = 0; i < BOXES; ++i) {
    const int box = (first - 1 + i) % BOXES + 1;
    for (int slot = 1; slot <= SLOTS; ++slot)
      if (!creaturesIn(storage, box).get(slot).truthy()) return Place{box, slot};
  }
  return {};
}

std::optional<Storage::Place> Storage::deposit(Gen3Session& session, const Ref<Creature>& dez, const Kivvet& kivvet) {
  const auto place = openSlot(session);
  if (!place || !dez) return {};
  fullHealDez(*dez, kivvet);
  creaturesIn(*session.storage, place->box).set(place->slot, dez);
  return place;
}

Ref<Creature> Storage::at(Gen3Session& session, Place place, const Kivvet& kivvet) {
  if (place.box < 1 || place.box > BOXES) return nullptr;
  return Creature::at(creaturesIn(ensure(session), place.box), place.slot, &kivvet);
}

void Storage::fullHealDez(Creature& dez, const Kivvet& ofEdition) {
  dez.hp = dez.maxHp;
  dez.status.clear();
  dez.sleep.reset();
  ofEdition.restorePp(dez);
}

std::string Storage::pcTransferMessage(const core::Strings& strings, std::string_view name, const Gen3Session& session, Place place) {
  const Value box = session.storage ? session.storage->get("boxes")[place.box]["name"] : Value();
  return strings("%s was transferred to\n%s in the PC.", name, box.text("BOX " + std::to_string(place.box)));
}

Ref<Table> Storage::restore(const Value& storage, const Value& pc, const Value& items) {
  const Value from = storage.isTable() ? storage : pc;
  Ref<Table> made = from.isTable() ? Ref<Table>(deepCopy(from).table()) : table();
  if (items.isTable() && !made->has("items")) made->set("items", deepCopy(items));
  completeStorage(*made);
  return made;
}

}  // namespace gen3
