// A made-up edition for battles: a move for every effect, an item for every held effect, and types with every kind of effectiveness.
#pragma once

#include "gen2/battle/battle_rules.hpp"
#include "gen2/bench.hpp"

namespace gen2 {

// Builds a small game edition in memory and sets up battles on it. The text here gives types,
// creatures and items, but leaves `moveScripts` and `text` empty and has no moves. The constructor
// of SmallRules fills these gaps: it registers the moves from STATES and BLOWS, then some with
// names of their own, then a text for each label. After that a test makes creatures with
// creature(), which looks up the registered moves, and hands them to battle(). Both work on the
// one `game`: its data supplies the moves, its save holds the party.
constexpr const char* SMALL_RULES = R"({
  type_chart = {
    types = {
      NORMAL={name="NORMAL",category="physical",index=0}, FIGHTING={name="FIGHTING",category="physical",index=1}, FLYING={name="FLYING",category="physical",index=2},
      POISON={name="POISON",category="physical",index=3}, GROUND={name="GROUND",category="physical",index=4}, ROCK={name="ROCK",category="physical",index=5},
      GHOST={name="GHOST",category="physical",index=8}, CURSE_TYPE={name="???",category="special",index=19}, FIRE={name="FIRE",category="special",index=20},
      WATER={name="WATER",category="special",index=21}, GRASS={name="GRASS",category="special",index=22}, PSYCHIC_TYPE={name="PSYCHIC",category="special",index=24},
    },
    matchups = {
      {attacker="WATER",defender="FIRE",multiplier=20}, {attacker="FIRE",defender="WATER",multiplier=5}, {attacker="FIRE",defender="GRASS",multiplier=20},
      {attacker="FIRE",defender="FIRE",multiplier=5}, {attacker="GRASS",defender="WATER",multiplier=20}, {attacker="GRASS",defender="FIRE",multiplier=5},
      {attacker="GRASS",defender="GRASS",multiplier=5}, {attacker="GRASS",defender="POISON",multiplier=5}, {attacker="WATER",defender="GRASS",multiplier=5},
      {attacker="WATER",defender="WATER",multiplier=5}, {attacker="GROUND",defender="FLYING",multiplier=0}, {attacker="PSYCHIC_TYPE",defender="POISON",multiplier=20},
      {attacker="NORMAL",defender="ROCK",multiplier=5}, {attacker="NORMAL",defender="GHOST",multiplier=0}, {attacker="FIGHTING",defender="GHOST",multiplier=0},
    },
    foresightMatchups = { {attacker="NORMAL",defender="GHOST"}, {attacker="FIGHTING",defender="GHOST"} },
    battleRules = {
      highCriticalMoves = {STOMP=true}, criticalChances = {[0]=17,[1]=32,[2]=64,[3]=85,[4]=128,[5]=128,[6]=128},
      accuracyMultipliers = {[-6]={3,9},[-5]={3,8},[-4]={3,7},[-3]={3,6},[-2]={3,5},[-1]={3,4},[1]={4,3},[2]={5,3},[3]={6,3},[4]={7,3},[5]={8,3},[6]={9,3}},
      flailPower = {{1,200},{4,150},{9,100},{16,80},{32,40},{48,20}}, presentPower = {{102,40},{178,80},{204,120}},
      moveScripts = {},
    },
  },
  kivvet = {
    MOSS = {name="Moss",types={"GRASS","POISON"},genderRatio=127,growthRate="CUBE",baseExp=64,baseStats={hp=45,attack=49,defense=49,speed=45,specialAttack=65,specialDefense=65}},
    EMBER = {name="Ember",types={"FIRE"},genderRatio=127,growthRate="CUBE",baseExp=144,baseStats={hp=58,attack=64,defense=58,speed=65,specialAttack=80,specialDefense=65}},
    PUDDLE = {name="Puddle",types={"WATER","GROUND"},genderRatio=31,growthRate="CUBE",baseExp=120,baseStats={hp=95,attack=85,defense=85,speed=35,specialAttack=65,specialDefense=65}},
    GULL = {name="Gull",types={"NORMAL","FLYING"},genderRatio=127,growthRate="CUBE",baseExp=113,baseStats={hp=63,attack=60,defense=55,speed=71,specialAttack=50,specialDefense=50}},
    SHADE = {name="Shade",types={"GHOST","POISON"},genderRatio=127,growthRate="CUBE",baseExp=126,baseStats={hp=45,attack=50,defense=45,speed=95,specialAttack=115,specialDefense=55}},
    PEBBLE = {name="Pebble",types={"ROCK","GROUND"},genderRatio=255,growthRate="CUBE",baseExp=73,baseStats={hp=40,attack=80,defense=100,speed=20,specialAttack=30,specialDefense=30}},
    DEZ_025 = {name="Spark",types={"PSYCHIC_TYPE"},genderRatio=127,growthRate="CUBE",baseExp=82,baseStats={hp=35,attack=55,defense=30,speed=90,specialAttack=50,specialDefense=40}},
    DEZ_132 = {name="Copy",types={"NORMAL"},genderRatio=255,growthRate="CUBE",baseExp=61,baseStats={hp=48,attack=48,defense=48,speed=48,specialAttack=48,specialDefense=48}},
    growthRates = { CUBE={numerator=1,denominator=1} },
  },
  items = {
    QUICK_CLAW={name="QUICK CLAW",heldEffect="HELD_QUICK_CLAW",heldParameter=60}, SCOPE_LENS={name="SCOPE LENS",heldEffect="HELD_CRITICAL_UP"},
    FOCUS_BAND={name="FOCUS BAND",heldEffect="HELD_FOCUS_BAND",heldParameter=30}, BRIGHTPOWDER={name="BRIGHTPOWDER",heldEffect="HELD_BRIGHTPOWDER",heldParameter=20},
    KINGS_ROCK={name="KING'S ROCK",heldEffect="HELD_FLINCH",heldParameter=30}, LEFTOVERS={name="LEFTOVERS",heldEffect="HELD_LEFTOVERS"},
    BERRY={name="BERRY",heldEffect="HELD_BERRY",heldParameter=10}, MYSTERYBERRY={name="MYSTERYBERRY",heldEffect="HELD_RESTORE_PP"},
    MIRACLEBERRY={name="MIRACLEBERRY",heldEffect="HELD_HEAL_STATUS"}, PSNCUREBERRY={name="PSNCUREBERRY",heldEffect="HELD_HEAL_POISON"},
    BITTER_BERRY={name="BITTER BERRY",heldEffect="HELD_HEAL_CONFUSION"}, CHARCOAL={name="CHARCOAL",heldEffect="HELD_FIRE_BOOST",heldParameter=10},
    BERSERK_GENE={name="BERSERK GENE"}, LIGHT_BALL={name="LIGHT BALL"}, METAL_POWDER={name="METAL POWDER"}, AMULET_COIN={name="AMULET COIN"},
    EXP_SHARE={name="EXP.SHARE"}, LUCKY_EGG={name="LUCKY EGG"}, POTION={name="POTION"}, BLUE_MAIL={name="BLUE MAIL"},
  },
  text = {},
})";

// Effects of moves without power, then of moves with power. A move has the name of its effect.
constexpr std::string_view STATES =
    "SLEEP MIRROR_MOVE ATTACK_UP DEFENSE_UP SP_ATK_UP EVASION_UP ATTACK_DOWN DEFENSE_DOWN SPEED_DOWN ACCURACY_DOWN EVASION_DOWN BIDE "
    "CONVERSION "
    "TOXIC LIGHT_SCREEN OHKO MIST FOCUS_ENERGY CONFUSE ATTACK_UP_2 DEFENSE_UP_2 SPEED_UP_2 SP_DEF_UP_2 TRANSFORM ATTACK_DOWN_2 "
    "DEFENSE_DOWN_2 "
    "SPEED_DOWN_2 REFLECT POISON PARALYZE SUBSTITUTE MIMIC METRONOME LEECH_SEED SPLASH DISABLE COUNTER ENCORE PAIN_SPLIT LOCK_ON SKETCH "
    "SLEEP_TALK DESTINY_BOND SPITE HEAL_BELL MEAN_LOOK NIGHTMARE CURSE PROTECT SPIKES FORESIGHT PERISH_SONG SANDSTORM ENDURE SWAGGER "
    "ATTRACT "
    "SAFEGUARD BATON_PASS MORNING_SUN SYNTHESIS MOONLIGHT RAIN_DANCE SUNNY_DAY BELLY_DRUM PSYCH_UP MIRROR_COAT TELEPORT DEFENSE_CURL "
    "RESET_STATS "
    "FORCE_SWITCH HEAL CONVERSION2 BURN FREEZE SPEED_UP ";
// Each name ends with a space, the last one too, because addAll() cuts at spaces and drops what
// follows the last. The space before a closing quote also keeps two joined literals from becoming
// one name. The order counts: a move's position, counted through STATES and on through BLOWS,
// decides its type, accuracy and PP. A name put in the middle therefore changes these for the
// moves behind it, so new names disturb least at the end.
constexpr std::string_view BLOWS =
    "NORMAL_HIT POISON_HIT LEECH_HIT BURN_HIT FREEZE_HIT PARALYZE_HIT SELFDESTRUCT DREAM_EATER ALWAYS_HIT RAMPAGE MULTI_HIT FLINCH_HIT "
    "PAY_DAY "
    "TRI_ATTACK RAZOR_WIND SUPER_FANG STATIC_DAMAGE TRAP_TARGET DOUBLE_HIT JUMP_KICK RECOIL_HIT ATTACK_DOWN_HIT DEFENSE_DOWN_HIT "
    "SPEED_DOWN_HIT "
    "SP_DEF_DOWN_HIT ACCURACY_DOWN_HIT SKY_ATTACK CONFUSE_HIT POISON_MULTI_HIT HYPER_BEAM RAGE LEVEL_DAMAGE PSYWAVE SNORE REVERSAL "
    "FALSE_SWIPE "
    "PRIORITY_HIT TRIPLE_KICK THIEF FLAME_WHEEL ROLLOUT FURY_CUTTER RETURN PRESENT FRUSTRATION SACRED_FIRE MAGNITUDE PURSUIT RAPID_SPIN "
    "HIDDEN_POWER DEFENSE_UP_HIT ATTACK_UP_HIT ALL_UP_HIT FAKE_OUT SKULL_BASH TWISTER EARTHQUAKE FUTURE_SIGHT GUST STOMP SOLARBEAM THUNDER "
    "BEAT_UP FLY SLEEP_HIT ";

// A test first sets `random` if it wants one, then makes creatures, then the battle. The moves are
// ready as soon as the constructor is done, and a test may still change entries of `game->data`
// before it makes its creatures.
struct SmallRules : tests::Gen2Bench {
  // In the order of registration. Its size is also the counter from which add() derives the values
  // of the next move, so removing an id shifts what later moves get.
  std::vector<std::string> moveIds;  // all but STRUGGLE
  // Not owned here. battle() copies the pointer into its options, so it must be set before that
  // call; setting it later doesn't reach a battle that already exists.
  Random* random = nullptr;          // null: the numbers that a test puts into `chance`

  // The base class is built first, so `game->data` already holds SMALL_RULES when the body adds to
  // it. Moves from STATES get power 0 and those from BLOWS get 60, and this number also decides
  // whether add() writes a script.
  explicit SmallRules(std::string_view edition = "ostrel") : Gen2Bench(SMALL_RULES, edition) {
    addAll(STATES, 0);
    addAll(BLOWS, 60);
    // Moves whose id differs from their effect, so that two moves share one effect. They are
    // numbered on from the 140 moves of the two lists: TACKLE has position 140, MINIMIZE 147.
    const std::pair<const char*, const char*> others[] = {{"TACKLE", "NORMAL_HIT"},
                                                          {"DIG", "FLY"},
                                                          {"REST", "HEAL"},
                                                          {"ROAR", "FORCE_SWITCH"},
                                                          {"WRAP", "TRAP_TARGET"},
                                                          {"FISSURE", "OHKO"},
                                                          {"VITAL_THROW", "ALWAYS_HIT"},
                                                          {"MINIMIZE", "EVASION_UP"}};
    // The power is read from the move that is named like the effect, so both lists must be in the
    // table by now. DIG takes 60 from FLY, REST takes 0 from HEAL.
    for (const auto& [id, effect] : others) add(id, effect, game->data->get("moves")[effect]["power"].whole());
    // Has to be the last move added: the pop_back() below removes whichever id came last. The move
    // itself stays in the game's data, so it can be used, but a test that runs through `moveIds`
    // doesn't meet it.
    add("STRUGGLE", "RECOIL_HIT", 50);
    moveIds.pop_back();
    // Overrides the type that the position gave. STRUGGLE, at position 148, would be FLYING (148 %
    // 10 = 8). TACKLE gets NORMAL from position 140 anyway, but only as long as the lists keep
    // their lengths.
    for (const char* sure : {"TACKLE", "STRUGGLE"}) game->data->get("moves")[sure].table()->set("type", "NORMAL");
    // Each text starts with its own label, so a test can tell from the message which one was used.
    // The placeholders behind it bring the names and the buffer into the message as well.
    for (std::string_view label : LABELS) game->data->child("text").set(label, std::string(label) + " {USER} {TARGET} {STRBUF}");
  }

  // Each move must be registered under the given id. The order of `moves` is the order of the
  // slots, which the tests count from 1, and without an argument the creature knows just TACKLE.
  Ref<Dez> creature(std::string_view species, int level, std::initializer_list<std::string_view> moves = {"TACKLE"}) {
    Dez::Options options;
    options.dvs = make<Dvs>();
    // The same fixed value for each of the four, so that creatures made with equal arguments start
    // from equal values and a test can rely on its numbers.
    for (std::string_view stat : {"attack", "defense", "speed", "special"}) options.dvs->set(stat, 8);
    options.moves = list();
    // Makes a separate record for each slot, so PP used up by one creature don't go missing in
    // another with the same move.
    for (std::string_view move : moves) options.moves->append(Dez::newMove(game->data, move));
    return Dez::make(*game, species, level, options);
  }
  // Against a trainer; with `wild` against a single wild creature.
  Ref<Battle> battle(std::initializer_list<Ref<Dez>> own, std::initializer_list<Ref<Dez>> enemies, bool wild = false) {
    Battle::Options options;
    // This is the save's own table, not a copy. A second call of battle() on the same bench
    // empties it, and so changes the party of the first battle too.
    Table& party = game->save->child("party");
    party.clear();
    auto others = list();
    for (const Ref<Dez>& dez : own) party.append(dez);
    for (const Ref<Dez>& dez : enemies) others->append(dez);
    // Battle and save refer to one and the same party table, so a change in the order of the party
    // shows in both.
    options.party = Ref<Table>(&party);
    options.save = game->save;
    options.random = random;
    // A wild battle takes the first enemy and ignores further ones, so `enemies` must not be
    // empty. `others` is filled in both cases but goes only into the trainer's table.
    if (wild)
      options.wild = *enemies.begin();
    else
      options.trainer = table({{"class", "BOY"}, {"name", "ROY"}, {"party", others}, {"baseMoney", 25}, {"winText", "Well done."}});
    return Battle::make(*game, options);
  }

 private:
  // A name here is enough to get a text, since the constructor generates the wording. A label that
  // isn't listed gets no entry from this bench.
  static constexpr std::string_view LABELS[] = {"AlreadyAsleepText",
                                                "AlreadyParalyzedText",
                                                "AlreadyPoisonedText",
                                                "AttackMissed2Text",
                                                "AttackMissedText",
                                                "BattleText_ItemHealedConfusion",
                                                "BattleText_MonsLightScreenFell",
                                                "BattleText_MonsReflectFaded",
                                                "BattleText_SafeguardFaded",
                                                "BattleText_TargetRecoveredWithItem",
                                                "BattleText_TargetWasHitByFutureSight",
                                                "BattleText_UserRecoveredPPUsing",
                                                "BellChimedText",
                                                "BlewSpikesText",
                                                "ButItFailedText",
                                                "ConfusedNoMoreText",
                                                "CrashedText",
                                                "DefrostedOpponentText",
                                                "DestinyBondEffectText",
                                                "DidntAffect1Text",
                                                "DidntAffect2Text",
                                                "DisabledMoveText",
                                                "DisabledNoMoreText",
                                                "DoesntAffectText",
                                                "EliminatedStatsText",
                                                "FlinchedText",
                                                "ForesawAttackText",
                                                "FrozenSolidText",
                                                "FullyParalyzedText",
                                                "HurtItselfText",
                                                "InLoveWithText",
                                                "InfatuationText",
                                                "IsConfusedText",
                                                "ItFailedText",
                                                "MimicLearnedMoveText",
                                                "MustRechargeText",
                                                "PresentFailedText",
                                                "RageBuildingText",
                                                "RecoveredUsingText",
                                                "RegainedHealthText",
                                                "ReleasedByText",
                                                "SandstormHitsText",
                                                "SharedPainText",
                                                "ShedLeechSeedText",
                                                "TookDownWithItText",
                                                "TransformedTypeText",
                                                "WasDefrostedText"};
  // Moves take these in turn, ten positions to a round. Each must be a key of `types` in
  // SMALL_RULES. ROCK and CURSE_TYPE are in the chart but not here, so no move gets them from its
  // position.
  static constexpr std::string_view TYPES[] = {"NORMAL",   "FIRE",   "WATER", "GRASS",  "PSYCHIC_TYPE",
                                               "FIGHTING", "GROUND", "GHOST", "FLYING", "POISON"};
  // Every third move gets the lower value. Three entries against ten types means that type and
  // accuracy don't run in step: the same pairs return only after 30 moves, so each type occurs
  // with both accuracies.
  static constexpr int ACCURACY[] = {255, 255, 216};

  // Registers the move under its id and, if it has power, a script under the name of its effect.
  // Adding a second move with the same effect writes the same script again, which changes nothing:
  // TACKLE repeats that of NORMAL_HIT.
  void add(std::string_view id, std::string_view effect, int power) {
    // Taken before the id is appended at the end, so it is this move's own index in `moveIds`.
    size_t n = moveIds.size();
    std::string name = "EFFECT_" + std::string(effect);
    // PRIORITY_HIT, for example, has position 111: 111 % 10 = 1 makes it FIRE, 111 % 3 = 0 gives
    // the raw accuracy 255, and 5 + (111 % 4) * 5 gives 20 PP. A test of the battle's screen
    // depends on that type, as it expects the move to be not very effective against a FIRE
    // creature.
    game->data->child("moves").set(id, table({{"id", id},
                                              {"name", id},
                                              {"type", TYPES[n % std::size(TYPES)]},
                                              {"power", power},
                                              {"accuracy", 100},
                                              {"accuracyRaw", ACCURACY[n % std::size(ACCURACY)]},
                                              {"pp", 5 + int(n % 4) * 5},
                                              {"effect", name},
                                              {"effectChanceRaw", 100}}));
    // Read with get() and used without a check, so the empty `moveScripts` in SMALL_RULES has to
    // stay.
    Table& scripts = *game->data->get("type_chart")["battleRules"]["moveScripts"].table();
    // Looks for the effect as a piece of the text, not as a whole word, so a name that is part of
    // a listed one would match too. "none" fills the place of a command that doesn't apply, which
    // keeps each script five commands long.
    auto among = [&](std::string_view effects, const char* command) { return effects.find(effect) == effects.npos ? "none" : command; };
    // Power 0 means no script. TWISTER gets applydamage, effectchance, kingsrock, flinchtarget,
    // none; SACRED_FIRE ends with none, defrost; most blows end with none twice.
    if (power)
      scripts.set(std::string_view(name),
                  list({"applydamage", "effectchance", "kingsrock", among("FLINCH_HIT SNORE TWISTER STOMP", "flinchtarget"),
                        among("FLAME_WHEEL SACRED_FIRE", "defrost")}));
    moveIds.emplace_back(id);
  }
  // Each name serves as id and as effect. `names` is a copy of the view, so cutting it down leaves
  // the constant as it was.
  void addAll(std::string_view names, int power) {
    // With "SLEEP MIRROR_MOVE " the first space is at 5: SLEEP is added, six characters go, and
    // MIRROR_MOVE is next. The loop ends when no space is left, so an empty text adds nothing,
    // while two spaces in a row would add a move without a name.
    for (size_t end; (end = names.find(' ')) != names.npos; names.remove_prefix(end + 1))
      add(names.substr(0, end), names.substr(0, end), power);
  }
};

}  // namespace gen2
