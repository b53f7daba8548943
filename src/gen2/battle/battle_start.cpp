#include "gen2/battle/battle_start.hpp"

#include "gen2/battle/battle_music.hpp"
#include "gen2/battle/battle_state.hpp"
#include "render/battle_wipe.hpp"
#include "sound/music.hpp"

namespace gen2 {

static constexpr int WIPE_STEPS = 60;

static std::string songOf(const Game& game, const BattleOptions& options) {
  BattleMusic::Options how;
  const std::string trainerClass(options.trainer["class"].text()), member(toText(options.trainer["memberId"]));
  how.nevrin = game.services.versions.active().engine == "nevrin";
  how.battleType = battleTypeId(options.battleType).value_or(0);
  how.trainerClass = trainerClass;
  how.landmark = game.data->get("gen2Maps")[options.map]["landmark"].whole();
  how.daytime = options.timeOfDay;
  std::vector<std::string> members;
  if (const Table* parties = game.data->get("gen2Trainers")[trainerClass]["parties"].table())
    for (size_t i = 1; i <= parties->length(); ++i) members.emplace_back(parties->get(double(i))["id"].text());
  how.members = members;
  how.member = member;
  return std::string(BattleMusic::battleSong(how));
}

void BattleStart::run(Game& game, BattleOptions options) {
  const bool trainer = !options.wild;
  if (game.music) game.music->playBattle(game.data, trainer ? "trainer" : "wild", options.trainer["class"], songOf(game, options));
  int strongest = 0;
  Table& party = game.save->child("party");
  for (int i = 1; i <= int(party.length()); ++i)
    if (Ref<Dez> dez = Dez::at(party, i); dez && dez->able()) strongest = std::max(strongest, dez->level);
  const render::BattleWipe::Omen omen{
      .trainer = trainer, .indoors = options.transition == "cave", .stronger = options.wild && options.wild->level > strongest};
  game.stack->push(make<render::BattleWipe>(game, omen, WIPE_STEPS, [&game, options = std::move(options)]() mutable {
    Battle::Options how;
    how.party = &game.save->child("party");
    how.wild = options.wild;
    how.trainer = options.trainer;
    how.save = game.save;
    how.roaming = options.roaming;
    how.battleType = options.battleType;
    how.timeOfDay = options.timeOfDay;
    Ref<Battle> battle = Battle::make(game, how);
    game.stack->push(make<BattleState>(game, battle, std::move(options)));
  }));
}

}  // namespace gen2
