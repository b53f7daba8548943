// Hatching: turns an egg of the party into a young creature of the player's own.
#include "gen3/creatures/dex.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/field/daycare.hpp"
#include "gen3/field/field.hpp"

namespace gen3 {

// Changes the egg in place and returns the same reference, so a caller that needs the old state
// must copy it first. The session must exist; without `kivvet` the name and the stats stay as they
// are.
Ref<Creature> Breeding::hatchNative(const Ref<Creature>& egg) const {
  constexpr int LANGUAGE = 2, FRIENDSHIP = 120;
  Game& game = field_.game;
  Gen3Session& session = *game.session;
  Creature& dez = *egg;
  dez.isEgg = false;
  dez.level = EGG_HATCH_LEVEL;
  dez.nickname.reset();
  if (const auto name = game.kivvet ? game.kivvet->name(dez.species) : std::nullopt) dez.name = *name;
  dez.language = LANGUAGE;
  // Keeps the lower 16 bits: 70000 becomes 4464.
  dez.otId = uint32_t(session.trainerId) & 0xFFFF;
  dez.otSecretId = Kivvet::playerSecretId(session);
  if (!session.name.empty()) dez.otName = session.name;
  dez.otGender = Party::otGender(session);
  dez.isShiny.reset();
  // These fields hold names in another form, which would no longer agree with the ones set above.
  if (dez.cartExtra)
    for (const char* field : {"nicknameBytes", "nicknameLanguage", "nicknameRaw", "otNameRaw"}) dez.cartExtra->set(field, {});
  dez.friendship = FRIENDSHIP;
  dez.eggCycles.reset();
  dez.kivball = Party::KIV_BALL;
  dez.metLevel = 0;
  Party::stampPlace(game, session, dez);
  // Fills each move's PP to its maximum; a slot without a numeric maximum is left alone.
  for (int slot = 1; dez.pp && dez.maxPp && slot <= Creature::MOVES; ++slot)
    if (const Value most = dez.maxPp->get(slot); most.isNumber()) dez.pp->set(slot, most);
  dez.hp.reset();  // absent: full HP, even if inherited IVs raise the maximum
  if (game.kivvet) game.kivvet->applyStats(dez);
  if (session.dex && game.dex && dez.species) game.dex->registerCapture(session.dex.get(), dez.species, &session, dez.personality);
  return egg;
}

Ref<Creature> Breeding::hatchDez(const Ref<Creature>& egg) {
  Game& game = field_.game;
  if (!egg || !game.session) return nullptr;
  // Stays empty if the creature is no egg, nobody wants the event or the egg is not in the party;
  // it then hatches without an event.
  std::optional<int> place;
  if (egg->egg() && game.runtime.wants(events::Event::EggHatched))
    for (int i = 1; !place && i <= Daycare::PARTY_SIZE; ++i)
      if (Party::at(*game.session, i, game.kivvet) == egg) place = i;
  if (!place) return hatchNative(egg);
  // Copied now because `hatchNative` overwrites the egg, and the event shows both states.
  const Ref<Creature> before = egg->copy();
  Ref<Creature> dez = hatchNative(egg);
  const bool named = dez->nickname && !dez->nickname->empty();
  game.runtime.emit(events::Event::EggHatched, table({{"dez", dez},
                                                      {"egg", before},
                                                      {"slot", *place},
                                                      {"species", before->species},
                                                      {"nickname", named ? Value(*dez->nickname) : Value()}}));
  return dez;
}

}  // namespace gen3
