/*
 * Builds a battle that is ready to be entered. The constructor picks the ruleset and clears old
 * menu positions; `newWild` and `newTrainer` then fill in the opponent, wrap creatures as battlers
 * with `makeBattler`, mark the opponent's species as seen, set the intro text and prewarm the
 * sounds. If no party member can fight, the battle still comes back, with `dead` set and `player`
 * null. The variants at the end change a finished battle and read its `enemy`, so they have to
 * come after its creation. An unknown species, trainer class or party throws.
 */
#include "gen1/battle/battle_setup.hpp"

#include "base/logger.hpp"
#include "core/ids/gen1_moves.hpp"
#include "core/ids/gen1_species.hpp"
#include "events/contexts.hpp"
#include "gen1/battle/battle_fx.hpp"
#include "gen1/battle/battle_view.hpp"
#include "gen1/battle/damage.hpp"
#include "gen1/battle/effect.hpp"
#include "gen1/battle/status.hpp"
#include "gen1/battle/timing.hpp"
#include "gen1/battle/trainer_ai.hpp"
#include "gen1/creatures/kivvet.hpp"
#include "gen1/creatures/sprites.hpp"
#include "sound/chip_audio.hpp"
#include "sound/sound.hpp"

namespace gen1 {

// Looks the player's option up in the dataset's rulesets, or in the built-in ones if the dataset
// has no such table. An empty option takes the default silently, an unknown one with a warning.
static Ruleset chooseRuleset(const Game& game) {
  Value merged = game.dataset["rulesets"], known = merged.isTable() ? merged : Value(Ruleset::builtIns());
  std::string fallback(game.dataset["constants"]["defaultRuleset"].text("gen1_faithful")), chosen(game.options->get("ruleset").text());
  if (!known[chosen].isTable()) {
    if (!chosen.empty()) Logger::warn("unknown ruleset %s; using %s", chosen, fallback);
    chosen = fallback;
  }
  // A dataset's table stands in place of the built-ins, so it may lack the default too; the
  // built-in "gen1_faithful" is the last resort.
  Value record = known[chosen].isTable() ? known[chosen] : Ruleset::builtIns()->get("gen1_faithful");
  return {Ref<Table>(record.table())};
}

// `rng` is a reference, so a `chance` passed in has to outlive the battle. Members are set up in
// the order of their declaration: `draws` can wrap `rng`, and `fx` is given the battle after the
// data, rules and message box exist.
BattleState::BattleState(Game& owner, Random* chance)
    : game(owner),
      data(owner.data),
      ruleset(chooseRuleset(owner)),
      rng(chance ? *chance : owner.services.chance),
      draws(events::rngValue(rng)),
      field(make<BattleField>()),
      message(owner),
      fx(std::make_unique<BattleFx>(*this)) {
  screenId = "BattleState";
  isOpaque = isBattle = true;
  // These positions live in the game, not in the battle, and would otherwise carry over from an
  // earlier one.
  game.partyMenuSavedIndex.reset();
  game.bagSavedMenuItem.reset();
  game.bagListScrollOffset.reset();
  // The order matters: `sideOf` takes element 0 for the player's side and element 1 for the
  // opponent's.
  for (int i = 1; i <= 2; ++i) {
    sides.push_back(make<BattleSide>());
    sides.back()->index = i;
  }
  // The references are copied, not the sides, so a token put on a side is seen through the field
  // as well.
  field->sides = sides;
}

BattleState::~BattleState() = default;

// Without a restricted party this is the save's own table, not a copy, so changes to it reach the
// save.
Ref<Table> BattleState::playerPartyView() const { return playerParty ? playerParty : Ref<Table>(&game.save->child("party")); }

std::string BattleState::displayName(const Gen1Battler& battler) const {
  return battler.isPlayer ? battler.name : game.strings("Enemy %s", battler.name);
}

BattlePicture speciesSprite(const BattleState& battle, std::string_view species, bool back) {
  // `Sprites::of` is asked for the front picture, hence the inverted flag.
  auto picture = Sprites::of(battle.data, species, !back);
  return {picture.path, std::string(species), picture.trueColor};
}

BattlePicture copiedSprite(const BattleState& battle, std::string_view species, bool back) {
  BattlePicture picture = speciesSprite(battle, species, back);
  picture.palette = "GRAYMON";
  return picture;
}

// The battler refers to the creature itself through `dez`, so HP lost in battle is lost by the
// creature. Stages, current stats and current types are kept on the battler, which is made anew at
// each send-out.
Ref<Gen1Battler> makeBattler(const BattleState& battle, const Ref<Creature>& creature, bool isPlayer, const Table* save) {
  auto battler = make<Gen1Battler>();
  battler->dez = creature;
  battler->def = battle.data->get("kivvet")[creature->species];
  // Has to come before the stats are read for the HP bar and `curStats` below.
  Stats::ensure(battler->def, *creature);
  battler->name = Kivvet::displayName(battle.data, *creature);
  battler->isPlayer = isPlayer;
  battler->badgeBoosts = battle.data->get("constants")["badgeBoosts"];
  if (isPlayer && save) battler->badges = DamageRules::badgesHeld(*save, battler->badgeBoosts);
  Value merged = battle.data->get("statuses");
  battler->statuses = merged.isTable() ? merged : Value(Status::builtIns());
  // What the screen shows is kept apart from the real HP and status. Both start out equal, so
  // there is nothing to drain on entry.
  battler->shownHP = creature->hp;
  battler->shownPx = Timing::hpBarPixels(creature->hp, battler->maxHP());
  battler->shownStatus = creature->status;
  // A creature that enters asleep goes on with the turns it has left.
  if (creature->status == "SLP") battler->sleepTurns = creature->sleepTurns;
  battler->stages = table();
  battler->curStats = creature->stats;
  battler->curTypes = battler->def["types"];
  if (!creature->moves) creature->moves = list();
  battler->curMoves = creature->moves;
  // The player's creature is seen from behind, so `isPlayer` serves as `back`.
  battler->sprite = speciesSprite(battle, creature->species, isPlayer);
  return battler;
}

// Takes the first healthy creature of the party view, so a restricted `playerParty` has to be set
// before this call. With none, it marks the battle as dead and leaves `player` null, and the
// caller goes on building the rest.
static void createPlayerBattler(BattleState& battle, const char* warning) {
  Ref<Creature> first = Party::firstHealthy(*battle.playerPartyView(), battle.data);
  if (!first) {
    Logger::warn(warning);
    battle.dead = true;
    return;
  }
  battle.player = makeBattler(battle, first, true, battle.game.save.get());
}

// Renders the sounds of the battle in the background, the cries first.
static void prewarmSounds(BattleState& battle) {
  if (!battle.game.sound) return;
  sound::Sound& sound = *battle.game.sound;
  // Just the two battlers on the field; the other party members' cries follow after the moves and
  // hit sounds. `player` is null in a dead battle, hence the test.
  auto cries = [&] {
    for (const Gen1Battler* battler : {battle.enemy.get(), battle.player.get()})
      if (battler) sound.prewarmCry(battle.data, battler->dez->species);
  };
  if (battle.game.services.chip)
    battle.game.services.chip->prewarmFront(cries);
  else
    cries();
  // Moves count from 1, and `move(i)` gives null past the last one, which ends the loop.
  for (const Gen1Battler* battler : {battle.enemy.get(), battle.player.get()})
    for (int i = 1; battler && battler->move(i); ++i) sound.prewarmMove(battle.data, battle.moveData(battler->move(i)->id)["anim"]);
  for (const HitSound& hit : {NEUTRAL_HIT, SUPER_HIT, WEAK_HIT}) sound.prewarmMove(battle.data, hit.toValue());
  // A wild battle has no `enemyParty`, so a list may be null here.
  for (const auto& party : {battle.enemyParty, battle.playerPartyView()})
    for (size_t i = 1; party && i <= party->length(); ++i) sound.prewarmCry(battle.data, party->get(double(i))["species"].text());
  for (const char* name : {"Faint_Fall", "Faint_Thud", "Ball_Toss", "Ball_Poof", "Run", "Level_Up", "Caught_Dez"})
    sound.prewarmSfx(battle.data, name);
}

// The opponent is made even if the player has nobody to send, because `makeOldManDemo` can still
// rescue such a battle with a creature of the enemy's species. `hooked` chooses between the two
// intro texts.
Ref<BattleState> newWild(Game& game, std::string_view species, int level, bool hooked) {
  auto battle = make<BattleState>(game);
  battle->kind = "wild";
  createPlayerBattler(*battle, "wild battle with no healthy party; skipping");
  Ref<Creature> creature = Kivvet::make(game.data, species, level, battle->rng);
  if (!creature) throw std::runtime_error("unknown species " + std::string(species));
  battle->enemy = makeBattler(*battle, creature, false, nullptr);
  // Comes after the species has proved to exist, so an unknown name is not entered in the save.
  markSeen(*game.save, species);
  battle->introText = hooked ? battle->romText("_HookedDezAttackedText", "The hooked\n%s\vattacked!", battle->enemy->name)
                             : battle->romText("_WildDezAppearedText", "Wild %s\nappeared!", battle->enemy->name);
  prewarmSounds(*battle);
  return battle;
}

// --- trainers

// A copy of the class's row with another name: the shared row is never changed.
static Value renamed(const Value& row, const std::string& name) {
  auto own = table();
  // The copy is shallow: nested tables such as `parties` still belong to the dataset and must not
  // be changed through it.
  for (const auto& [key, value] : *row.table()) own->insert(key, value);
  own->set("name", name);
  return own;
}

// Finds the class's row and puts in the names that depend on the save or the party. If a class
// named "SAILOR" has "ANN" as the second entry of `partyNames`, party 2 gets the name "SAILOR
// ANN", the `className` "SAILOR" and the `personalName` "ANN". Without such an entry the row keeps
// its common name.
static Value trainerRow(const Game& game, std::string_view trainerClass, int partyIndex) {
  Value row = game.dataset["trainers"][trainerClass];
  if (!row.isTable()) throw std::runtime_error("unknown trainer class " + std::string(trainerClass));
  if (trainerClass == "OPP_RIVAL1" || trainerClass == "OPP_RIVAL2" || trainerClass == "OPP_RIVAL3")
    row = renamed(row, std::string(game.save->get("player")["rival"].text("SEMMET")));
  if (Value own = row["partyNames"][partyIndex]; own.isText() && !own.text().empty()) {
    std::string common(row["name"].text());
    row = renamed(row, common + " " + std::string(own.text()));
    // Writing is allowed here because `row` is by now the copy made by `renamed`, not the
    // dataset's row.
    row.table()->set("className", common);
    row.table()->set("personalName", own);
  }
  return row;
}

// Null means the whole party, both when no scope was given and when the scope is refused, so a bad
// list costs a warning and not the battle. With a party of four, {3, 1} gives the third creature
// and then the first, while {1, 1}, {0} and {5} are refused.
static Ref<Table> scopedParty(const Game& game, const Value& scope) {
  if (scope.isNone()) return nullptr;
  auto refuse = [](const char* why) {
    Logger::warn("trainer battle party scope %s; using full party", why);
    return Ref<Table>();
  };
  if (!scope.isTable()) return refuse("is not a table");
  const Table &positions = *scope.table(), &party = game.save->child("party");
  // Keys must be whole numbers from 1 to the length; a text key, 1.5 or a key behind a gap is
  // refused.
  for (const auto& [key, position] : positions)
    if (!(key.whole(0) >= 1 && key == key.whole(0) && size_t(key.whole(0)) <= positions.length())) return refuse("is malformed");
  // An empty table has passed the loop above, having no key to fail on.
  if (positions.length() == 0) return refuse("is empty or sparse");
  auto view = list();
  std::set<int> taken;
  for (size_t i = 1; i <= positions.length(); ++i) {
    int position = positions.get(double(i)).whole(0);
    // The comparison catches fractions and values that are not numbers, and the failed insertion
    // into `taken` catches duplicates.
    if (!(positions.get(double(i)) == position) || position < 1 || size_t(position) > party.length() || !taken.insert(position).second)
      return refuse("contains an invalid index");
    view->append(Creature::at(const_cast<Table&>(party), position, game.data));
  }
  return view;
}

static void setMove(const BattleState& battle, int member, size_t slot, std::string_view move) {
  Creature* creature = battle.enemyParty->get(member).as<Creature>();
  if (!creature) return;
  // Keeps the list free of gaps: with two moves, slot 4 becomes slot 3. With four moves, slot 3
  // replaces the third.
  slot = std::min(slot, creature->moves->length() + 1);
  creature->moves->set(int(slot), Kivvet::newMove(battle.data, move));
}

namespace {
// `member` is a position in the enemy's party, counted from 1; one beyond its end has no effect,
// since `setMove` ignores it. The move goes into the third slot.
struct SpecialMove {
  std::string_view trainerClass;
  int member;
  std::string_view move;
  int party = 0;  // 0: any
};
constexpr SpecialMove SPECIAL_MOVES[] = {
    {"OPP_LEADER1", 2, "BIDE"},       {"OPP_LEADER2", 2, "BUBBLEBEAM"}, {"OPP_LT_LEADER3", 3, "THUNDERBOLT"},
    {"OPP_LEADER4", 3, "MEGA_DRAIN"}, {"OPP_LEADER5", 4, "TOXIC"},      {"OPP_LEADER6", 4, "PSYWAVE"},
    {"OPP_LEADER7", 4, "FIRE_BLAST"}, {"OPP_BOSS", 5, "FISSURE", 3},    {"OPP_ELITE1", 5, "BLIZZARD"},
    {"OPP_ELITE2", 5, "FISSURE"},     {"OPP_ELITE3", 5, "TOXIC"},       {"OPP_ELITE4", 5, "BARRIER"},
    {"OPP_RIVAL3", 1, "SKY_ATTACK"},
};
}  // namespace

// What the rival's last creature has learned, by the starter from which it evolved.
static constexpr std::pair<std::string_view, std::string_view> STARTER_MOVES[] = {
    {species::STARTER_GRASS, moves::MEGA_DRAIN}, {species::STARTER_FIRE, moves::FIRE_BLAST}, {species::STARTER_WATER, moves::BLIZZARD}};
static constexpr int MOST_FORMS = 10;  // a mod's evolutions may form a circle

// Follows the first evolution of each form. Where there is none, the name stays as it is: for a
// line of three forms, two rounds reach the last and the other eight change nothing.
static std::string finalForm(const BattleState& battle, std::string_view starter) {
  std::string form(starter);
  for (int i = 0; i < MOST_FORMS; ++i) form = battle.data->get("kivvet")[form]["evolutions"][1]["species"].text(form);
  return form;
}

// Needs `enemyParty`, `oppClass` and `trainer` to be set, since it overwrites moves of creatures
// that already exist.
static void applySpecialMoves(const BattleState& battle) {
  // This version takes its moves from the trainer's row and ignores the table above. The first
  // entry for the party is applied and later ones are skipped; without an entry nothing changes.
  if (battle.game.services.versions.get() == "vessik") {
    const Table* entries = battle.trainer["specialMoves"].table();
    for (size_t i = 1; entries && i <= entries->length(); ++i) {
      Value entry = entries->get(double(i));
      if (!(entry["party"] == battle.partyIndex.value_or(1))) continue;
      for (size_t m = 1; entry["moves"].isTable() && m <= entry["moves"].table()->length(); ++m) {
        Value row = entry["moves"].table()->get(double(m));
        setMove(battle, row["dez"].whole(), size_t(std::max(1, row["slot"].whole(1))), row["move"].text());
      }
      return;
    }
    return;
  }
  for (const SpecialMove& special : SPECIAL_MOVES)
    if (special.trainerClass == *battle.oppClass && (!special.party || special.party == battle.partyIndex))
      setMove(battle, special.member, 3, special.move);
  // Beyond the table's row for its first member, this class's sixth member gets a move chosen by
  // species. One that is not the last form of a starter matches nothing and keeps its moves, and a
  // shorter party has no sixth member to change.
  if (*battle.oppClass != "OPP_RIVAL3") return;
  const Creature* last = battle.enemyParty->get(6).as<Creature>();
  for (const auto& [starter, move] : STARTER_MOVES)
    if (last && last->species == finalForm(battle, starter)) setMove(battle, 6, 3, move);
}

// The party has to exist in the data even when a mod would replace it, since the check comes
// before the hook. The innermost handler returns its third argument, so a mod can pass a changed
// party down as well as answer with one.
static Value partyDefinition(BattleState& battle) {
  Value party = battle.trainer["parties"][*battle.partyIndex];
  if (!party.isTable()) throw std::runtime_error("trainer " + *battle.oppClass + " has no party " + std::to_string(*battle.partyIndex));
  if (!battle.game.runtime.wantsHook(events::Hook::TrainerParty)) return party;
  const Value arguments[] = {*battle.oppClass, *battle.partyIndex, party};
  Value other = battle.game.runtime.call(
      events::Hook::TrainerParty, [](Args a) { return Results(argument(a, 2)); }, arguments)[0];
  return other.isTable() && other.table()->length() > 0 ? other : party;  // an empty party cannot fight
}

// The steps build on each other: the scope comes before the player's battler, the row before the
// party definition, and the enemy's party with its final moves before the enemy's battler.
Ref<BattleState> newTrainer(Game& game, std::string_view trainerClass, int partyIndex, const Value& playerPartyIndices) {
  auto battle = make<BattleState>(game);
  battle->kind = "trainer";
  battle->oppClass = trainerClass;
  battle->partyIndex = partyIndex;
  battle->playerParty = scopedParty(game, playerPartyIndices);
  // Kept only when the scope was accepted, so that the indices and `playerParty` agree.
  if (battle->playerParty) battle->playerPartyIndices = playerPartyIndices;
  battle->trainer = trainerRow(game, trainerClass, partyIndex);
  battle->enemyAIMods = battle->trainer["aiMods"];
  Value definition = partyDefinition(*battle);

  auto dvs = make<creatures::Dvs>();  // shared by the whole party
  // The defaults fit the generation's rule that the HP value is made of the lowest bits of the
  // other four: 9 is odd and gives 8, the three 8s give 0. HP is read here and not derived, so
  // data that changes the others has to set it too.
  Value own = game.dataset["constants"]["trainerDvs"];
  dvs->attack = own["attack"].whole(9);
  dvs->defense = own["defense"].whole(8);
  dvs->speed = own["speed"].whole(8);
  dvs->special = own["special"].whole(8);
  dvs->hp = own["hp"].whole(8);
  battle->enemyParty = list();
  for (size_t i = 1; i <= definition.table()->length(); ++i) {
    Value slot = definition.table()->get(double(i));
    Ref<Creature> creature = Kivvet::make(game.data, slot["species"].text(), slot["level"].whole(1), battle->rng);
    if (!creature) throw std::runtime_error("unknown species " + std::string(slot["species"].text()));
    // New DVs call for new stats, and HP comes last because it is filled up to the new maximum.
    creature->dvs = dvs;
    creature->stats = Stats::calc(game.dataset["kivvet"][creature->species], creature->level, dvs);
    creature->hp = creature->stats->hp;
    battle->enemyParty->append(creature);
  }
  applySpecialMoves(*battle);
  // Moves listed in the definition replace the creature's whole list, special moves included, so
  // this has to follow `applySpecialMoves`. Each slot above has added one creature or thrown, so
  // the positions match.
  for (size_t i = 1; i <= definition.table()->length(); ++i) {
    Value moves = definition.table()->get(double(i))["moves"];
    if (!moves.isTable()) continue;
    Creature& creature = *battle->enemyParty->get(double(i)).as<Creature>();
    creature.moves = list();
    for (size_t m = 1; m <= moves.table()->length(); ++m)
      creature.moves->append(Kivvet::newMove(game.data, moves.table()->get(double(m)).text()));
  }

  createPlayerBattler(*battle, "trainer battle with no healthy party; skipping");
  // The first member is sent out, in line with `enemyIndex`, which starts at 1.
  battle->enemy = makeBattler(*battle, battle->enemyParty->get(1).as<Creature>(), false, nullptr);
  battle->aiUses = TrainerAI::usesFor(*battle);
  markSeen(*game.save, battle->enemy->dez->species);
  battle->introText = game.strings("%s wants\nto fight!", battle->trainer["name"]);
  prewarmSounds(*battle);
  return battle;
}

// --- variants

static void disguiseAsGhost(BattleState& battle) {
  // The real name and picture have to be saved before they are overwritten; a second call would
  // save "GHOST" as the real name. The creature itself and its species stay as they are.
  battle.ghostReal = BattleState::Disguise{battle.enemy->name, battle.enemy->sprite};
  battle.enemy->name = "GHOST";
  battle.enemy->sprite.path = "assets/generated/battle/front/ghost.png";
  battle.introText = battle.romText("_EnemyAppearedText", "%s appeared!", "GHOST");
}
void makeGhost(BattleState& battle) {
  battle.ghost = true;
  disguiseAsGhost(battle);
}
// Differs from `makeGhost` in the flag alone. The reveal does not start here: `queueScopeReveal`
// has to queue it.
void makeUnveiledGhost(BattleState& battle) {
  battle.scopeReveal = true;
  disguiseAsGhost(battle);
}

// Queues the reveal as rows that run in turn. The name in the last message is read now, from the
// saved disguise if there is one.
void queueScopeReveal(BattleState& battle) {
  battle.say(battle.romText("_UnveiledGhostText", "VARRO SCOPE\nunveiled the\vGHOST's identity!"));
  battle.act([&battle] { battle.ghostReveal = 0; });
  // The 150 frames are the sum of the flash (80), the fade out (30) and the fade in (40), so the
  // message waits for the whole reveal. Change them together.
  battle.queue.push_back(std::make_shared<Row>(WaitRow{GHOST_REVEAL_FRAMES}));
  battle.say(battle.romText("_WildDezAppearedText", "Wild %s\nappeared!", battle.ghostReal ? battle.ghostReal->name : battle.enemy->name));
}

void makeOldManDemo(BattleState& battle, bool mentor, bool fails) {
  battle.demo = true;
  if (mentor) battle.mentorDemo = true;
  battle.demoName =
      battle.romText(mentor ? "DisplayBattleMenu.profMentorName" : "DisplayBattleMenu.oldManName", mentor ? "MENTOR" : "OLD MAN");
  battle.demoFails = fails;
  if (battle.player) return;
  battle.dead.reset();  // a demonstration: the phases need a creature of the player's, though it does not fight
  battle.player = makeBattler(battle, Kivvet::make(battle.data, battle.enemy->dez->species, 5, battle.rng), true, nullptr);
}

void makeSafari(BattleState& battle, const Ref<Table>& safari) {
  battle.safari = safari;
  // The battle keeps a catch rate of its own, so that changing it leaves the species' row alone.
  battle.safariCatchRate = battle.enemy->def["catchRate"].whole();
  battle.baitFactor = battle.escapeFactor = 0;
}

}  // namespace gen1
