// The creatures of ordinary trainers in the older pair: their personalities are computed from names, and none of them is shiny.
#include "creatures/text_ir.hpp"
#include "gen3/battle/dunlow_policies.hpp"
#include "gen3/creatures/kivvet.hpp"

namespace gen3::dunlow {

// Adds up the bytes of the name in the cartridge's encoding, not those of the text, up to the end
// byte.
static uint32_t nameChecksum(std::string_view name) {
  constexpr size_t LONGEST = 32;
  uint32_t sum = 0;
  for (const char letter : creatures::TextIr::encodeName(name, LONGEST)) {
    if (uint8_t(letter) == creatures::TextIr::END) break;
    sum += uint8_t(letter);
  }
  return sum;
}

std::vector<uint32_t> TrainerParties::personalities(const Value& trainer, const Kivvet& creatures) const {
  const bool two = trainer["doubleBattle"].truthy() || trainer["double"].truthy();
  // This becomes the whole lowest byte of each personality, because the hash is shifted above it.
  const uint32_t first = two ? 0x80 : trainer["gender"].whole() == 1 ? 0x78 : 0x88;
  std::vector<uint32_t> all;
  uint32_t hash = 0;  // it goes on from one creature to the next
  const Table* party = trainer["party"].table();
  for (int place = 1; party && place <= int(party->length()); ++place) {
    // The trainer's name is added again for every creature. With 500 for the trainer and 300 and
    // 400 for two species, the hash is 800 and then 1700, so the first personality is 0x88 + 800 *
    // 256 = 204936.
    hash += nameChecksum(trainer["name"].text()) + nameChecksum(creatures.name(party->get(place)["species"].whole()).value_or(""));
    all.push_back(first + (hash << 8));
  }
  return all;
}

Ref<Table> TrainerParties::prepareDez(Game& game, const Table& row) const {
  auto prepared = table();
  for (const auto& [key, value] : row) prepared->set(key, value);
  uint32_t personality = 0, id = 0;
  base::As<uint32_t>::set(personality, row.get("personality"));
  // The personality stays fixed and the id is drawn again until the pair isn't shiny. Each try
  // advances the game's random numbers.
  do {
    id = game.rng.Random32();
  } while (Kivvet::isShiny(personality, int(id & 0xFFFF), int(id >> 16)));
  prepared->set("otId", int(id & 0xFFFF));
  prepared->set("otSecretId", int(id >> 16));
  const Value held = row.get("heldItem");
  // A numeric "heldItem" wins, even if it is 0; otherwise "item" is used.
  prepared->set("item", held.isNumber() ? held : Value(row.get("item").whole()));
  return prepared;
}

}  // namespace gen3::dunlow
