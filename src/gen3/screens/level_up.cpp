/*
 * Chains the stat comparison, the learning of moves and a possible evolution for a level gained
 * outside of battle, and turns the callbacks of LearnMove into a call that returns only once the
 * learning is over.
 */
#include "gen3/screens/level_up.hpp"

#include "gen3/items/evolution.hpp"

namespace gen3 {

bool teach(Talk& talk, const Ref<Creature>& dez, FunctionRef<void(LearnMove::Options)> start) {
  Game& game = talk.game;
  // Empty until onDone writes the answer; the shared pointer keeps the slot alive for that
  // callback, and until() below waits for a value.
  auto over = std::make_shared<std::optional<bool>>();
  start({.pushMsg = [&game](std::string_view text, std::function<void()> read) { game.messageBox->show(text, {.done = std::move(read)}); },
         .askYesNo = [&game](std::string_view prompt, std::function<void(bool)> answer) { askPlayer(game, prompt, std::move(answer)); },
         .askForget =
             [&game, dez](const std::vector<std::string>&, const std::function<void(int)>& chosen) {
               auto how = table({{"party", list({Value(dez)})}, {"slot", 1}, {"mode", "forget"}, {"move", game.learnMove->move()}});
               // The menu counts slots from 1 and the learner from 0: slot 3 becomes 2, and no
               // slot, read as 0, becomes -1.
               how->set("onSelect", function([chosen](Args a) { chosen(argument(a, 0).whole(0) - 1); }));
               // If the menu can't open, -1 answers in its place, so the question isn't left
               // without an answer.
               if (!game.screens.push(game, "summary_menu", how)) chosen(-1);
             },
         .onDone = [over](bool learned) { *over = learned; }});
  talk.until([&] { return over->has_value(); });
  return **over;
}

Ref<Table> statsOf(const Creature& dez) {
  return table(
      {{"maxHp", dez.maxHp}, {"atk", dez.attack}, {"def", dez.defense}, {"spa", dez.spAtk}, {"spd", dez.spDef}, {"spe", dez.speed}});
}

void handleLevelUp(Talk& talk, const Ref<Creature>& dez, const Ref<Table>& before) {
  Game& game = talk.game;
  talk.open("stat_growth", table({{"dez", dez}, {"old", before}, {"new", statsOf(*dez)}}), "done");
  teach(talk, dez, [&](LearnMove::Options how) { game.learnMove->beginQueue(dez, std::array{dez->level}, std::move(how)); });
  if (const auto target = Evolution(game).levelTarget(*dez))
    talk.open("evolution_scene", table({{"dez", dez}, {"target", target.species}, {"canStop", true}}));
}

}  // namespace gen3
