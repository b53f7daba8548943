// After a catch: the creature's page in the kivdex, its nickname, its place in party or box.
#include "gen3/battle/battle_run.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/creatures/storage.hpp"

namespace gen3 {

// May pass through here more than once: while experience is being awarded this returns at once,
// and the callback enters again. The steps below wait until nothing is left to award.
void BattleRun::afterCatch() {
  if (awardExpForCatch([this] { afterCatch(); })) return;
  // Nobody can answer questions in these cases, so the catch is stored and the battle ends
  // directly.
  if (headless || isTutorialThrow(*st) || !caught_.dez) {
    storePendingCatch();
    return end("catch");
  }
  if (!caught_.firstTime) return askNickname();
  phase = BattlePhase::DexPage;
  // Closing the page does not ask for the nickname yet. It moves to `DexReturn` and leaves the
  // next step in `afterDexPage_`.
  auto closed = ifStillInPhase([this] {
    show.ui.beginCaughtDexScene(caught_.dez);
    phase = BattlePhase::DexReturn;
    afterDexPage_ = [this] { askNickname(); };
  });
  const Value onDone = function([closed](Args) { closed(); });
  const Ref<Table> page = table({{"species", caught_.dez->species}, {"onDone", onDone}, {"battle", true}});
  if (game.profile().dunmere()) page->set("dez", caught_.dez);  // the first family's page shows the species, not this creature
  // If the page cannot open, its `onDone` will not come, so the nickname is asked for directly.
  if (!game.screens.push(game, "kivdex_entry", page)) askNickname();
}

void BattleRun::storePendingCatch() {
  // If the pending creature cannot be handed over, the results hook does not hear of it.
  if (caught_.pending && !catching::givePending(game, caught_)) return;
  if (env.profile.results && caught_.dez && !isTutorialThrow(*st)) env.profile.results->giveCaughtDez(*st, *caught_.dez);
}

void BattleRun::askNickname() {
  phase = BattlePhase::NicknamePrompt;
  const std::string question = lineOf(*st, "STRINGID_GIVENICKNAMECAPTURED", {.opponentDez1 = st->at(1)});
  show.ui.askYesNo(question, ifStillInPhase([this](bool yes) {
                     if (!yes) return afterNickname(false);
                     phase = BattlePhase::Naming;
                     show.ui.beginCaughtDexScene({});
                     // The field starts out with the displayed name. Confirming it unchanged, or
                     // empty, sets no nickname.
                     const std::string shown = env.creatures.displayDezName(*caught_.dez);
                     auto named = ifStillInPhase([this, shown](const std::string& name) {
                       if (!name.empty() && name != shown) caught_.dez->nickname = name;
                       afterNickname(true);
                     });
                     const Value onDone = function([named](Args a) { named(std::string(argument(a, 0).text())); });
                     const Ref<Table> how = table({{"template", "CAUGHT_DEZ"},
                                                   {"maxLen", 10},
                                                   {"species", caught_.dez->species},
                                                   {"personality", double(caught_.dez->personality)},
                                                   {"seed", shown},
                                                   {"sentToPc", caught_.location == "pc"},
                                                   {"battle", true},
                                                   {"onDone", onDone}});
                     // Without a naming screen it continues as if the player had said no.
                     if (!game.screens.push(game, "naming", how)) afterNickname(false);
                   }));
}

// A creature for a box is stored only now, with its new name. If it was named, the naming screen has already told where it went.
void BattleRun::afterNickname(bool named) {
  // Read before storing, which works on `caught_` itself.
  const bool waited = caught_.pending;
  storePendingCatch();
  // The box message appears only for a creature that was waiting, was not named, and has a session
  // to be stored in. The battle does not end here in that case, but is left in `BoxMessage`.
  if (!waited || named || !game.session) {
    show.ui.beginCaughtDexScene({});
    return end("catch");
  }
  phase = BattlePhase::BoxMessage;
  show.ui.push(
      Storage::pcTransferMessage(game.strings, env.creatures.displayDezName(*caught_.dez), *game.session, {caught_.box, caught_.place}));
}

}  // namespace gen3
