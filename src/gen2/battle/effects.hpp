// `Effects`: what a move does beyond damage, as tables by its effect and as small formulas. It keeps no state and never calls the battle.
#pragma once

#include "core/strings.hpp"
#include "gen2/battle/battle.hpp"

namespace gen2 {

struct Effects {
  static constexpr int MAX_STAGE = 6, WEATHER_TURNS = 5, PERISH_TURNS = 4;

  // --- stages
  struct StatChange {
    std::string_view effect, stat;
    int stages;
    bool self;  // changes the user's stat; else the target's
  };
  static const StatChange* statChange(std::string_view effect);       // null: the effect changes none
  static const StatChange* statChangeOnHit(std::string_view effect);  // as a side effect of a hit, by chance
  static constexpr std::string_view ALL_UP_STATS[] = {"attack", "defense", "speed", "specialAttack", "specialDefense"};
  static std::optional<int> applyStage(Stages& stages, std::string_view stat, int change);  // returns the real change; none: at the limit
  static std::string statName(const core::Strings& strings, std::string_view stat);
  static std::string stageMessage(const core::Strings& strings, std::string_view name, std::string_view stat, int applied);

  // --- hits
  static bool noCheckHit(std::string_view effect);
  static std::string_view afterAnim(std::string_view effect);  // "damage" "statdown", or empty
  static int hitCount(std::string_view effect, Random& random);
  static int recoilDamage(int dealt);
  static bool drains(std::string_view effect);
  static int drainAmount(int dealt);
  static bool ramps(std::string_view effect);
  static int rampedPower(int power, int count, bool curled);
  struct Magnitude {
    int power, number;
  };
  static Magnitude magnitudePower(Random& random);
  static int happinessPower(int happiness, bool frustration);
  static std::optional<int> fixedDamage(std::string_view effect, const Dez& attacker, const Dez& defender, Random& random, int power);
  static int counterDamage(int taken);
  static std::string_view counters(std::string_view effect);  // "physical" "special", or empty
  static int substituteCost(int maxHp);
  static std::optional<int> ohkoAccuracy(int accuracyRaw, int level, int targetLevel);  // none: it cannot hit
  static std::vector<int> beatUpParty(Table& party);                                    // places of the members that strike

  // --- two turns
  struct Charge {
    std::string_view effect, text;  // of the catalog, with the user's name
    bool vanishes;
  };
  static const Charge* charge(std::string_view effect);  // null: it hits at once
  static bool hitsVanished(std::string_view chargeMove, std::string_view move);

  // --- weather and the time of day
  static std::string_view weatherOf(std::string_view effect);
  static std::string_view weatherStartText(std::string_view weather);
  static std::string_view weatherTurnText(std::string_view weather);
  static std::string_view weatherEndText(std::string_view weather);
  static double weatherModifier(std::string_view weather, std::string_view moveType, std::string_view effect);
  struct WeatherAccuracy {
    bool alwaysHits = false;
    int accuracyRaw = 0;
  };
  static std::optional<WeatherAccuracy> weatherAccuracyOverride(std::string_view weather, std::string_view effect);
  static bool sandstormHits(const Value& types);
  static int sandstormDamage(int maxHp);
  static int sunHeal(std::string_view effect);                                             // the time of day at which it heals most
  static int timeBasedHeal(std::string_view weather, int wanted, const Value& timeOfDay);  // eighths of the maximum

  // --- durations and chances
  static int encoreTurns(Random& random);
  static int disableTurns(Random& random);
  static bool protectSucceeds(int successes, Random& random);
  static int bideTurns(Random& random);
  static int bideDamage(int stored);
  static bool encoreBlocked(std::string_view move);
  static void dropForBatonPass(Volatile& v);
  static std::optional<std::string> metronomePick(const Value& order, const Dez& user, Random& random);
};

}  // namespace gen2
