/*
 * Picks one move for a trainer in battle by score. `choose` drops moves without PP, works out the
 * expected damage of the rest, passes each move's score through the layers that the class flags
 * switch on, and draws among the moves that end lowest. `layersFor` builds that list from the
 * built-in rows and the records under `gen2AiClasses`, so a record can replace, silence or add a
 * layer. The layers share one `AiLayerView`: its `best` is final before the first layer runs,
 * while move, damage and status are rewritten for each move.
 */
#include "gen2/battle/ai.hpp"

#include "core/ids/gen2_moves.hpp"

namespace gen2 {

FIELDS(Gen2AiView, enemyHp, playerHp, enemyMaxHp, playerMaxHp, enemyLevel, playerLevel, enemyFaster, enemyStatus, playerStatus, weather,
       enemyTurns, playerTurns, stages, playerStages, enemyTypes, playerTypes, playerMatchupScore, playerLastMove, playerLastMovePp,
       playerLastMoveMatchup, playerLastMoveSpecial, playerPhysicalMoves, playerSpecialMoves, playerFuryCutter, playerUsedEffects,
       playerToxic, playerLeechSeed, playerCharged, playerFlying, playerFlyingUp, playerUnderground, playerLockOn, playerIdentified,
       playerCursed, playerNightmare, playerTrapped, playerRollout, playerSpecialType, playerLastDez, enemyToxic, enemyLeechSeed, enemyRage,
       enemyConfused, enemySpikes, enemyPartyStatus, enemyHasBench, enemyInaccurateEffectiveMove, enemyRageCount, enemyProtectCount,
       enemyFuryCutterCount, enemyPerishCount, enemySleepTurns, knownEffects, enemyMoveIds, hiddenPowerPower, hiddenPowerMatchup)
FIELDS(AiSide, level, hp, stats, gender, status, attract, nightmare, confused, types)
FIELDS(AiContext, moves, moveDef, attacker, defender, attackerStages, defenderStages, typeChart, data, flags, random, enemyHp, enemyMaxHp,
       playerLastPower, enemyTurns, playerTurns, smart)
FIELDS(AiLayerView, context, random, flags, attacker, defender, best, move, damage, damaging, status)

namespace {

struct StatusEffect {
  std::string_view effect, status;
};
constexpr StatusEffect STATUS_EFFECTS[] = {
    {effects::EFFECT_SLEEP, "sleep"},       {effects::EFFECT_POISON, "poison"}, {effects::EFFECT_TOXIC, "toxic"},
    {effects::EFFECT_PARALYZE, "paralyze"}, {effects::EFFECT_BURN, "burn"},     {effects::EFFECT_FREEZE, "freeze"},
    {effects::EFFECT_CONFUSE, "confuse"},
};

std::optional<std::string> statusByEffect(std::string_view effect) {
  for (const StatusEffect& row : STATUS_EFFECTS)
    if (row.effect == effect) return std::string(row.status);
  return {};
}

// A layer of this decision: built in, or its replacement from the registry.
struct Running {
  // A set `own` is called directly; when it is null, `choose` runs `score` through the script
  // runtime instead.
  Ai::Layer own = nullptr;
  Value score = {};
};

// Wraps a built-in layer as a callable record that takes view, move and score, the same three
// arguments that `choose` passes to a replacement. If the first argument is no layer view, the
// score comes back unchanged.
Value recordOf(const Ai::LayerRow& row) {
  auto score = [own = row.score](Args a) {
    auto* view = argument(a, 0).as<AiLayerView>();
    const int before = argument(a, 2).whole(Ai::BASE_SCORE);
    return Results(view ? own(*view, argument(a, 1), before) : before);
  };
  return table({{"kind", "layer"}, {"flag", row.id}, {"score", function(score)}});
}

// An unknown name gives 0, which matches no flag word, so a record with such a flag is left out by
// `layersFor`.
int flagNamed(const Value& name) {
  for (const Ai::LayerRow& row : Ai::layers())
    if (name == row.id) return row.flag;
  return 0;
}

bool isBuiltIn(std::string_view id) {
  return std::ranges::any_of(Ai::layers(), [&](const Ai::LayerRow& row) { return row.id == id; });
}

std::vector<Running> layersFor(const Value& data, int flags) {
  std::vector<Running> layers;
  const Table* merged = data["gen2AiClasses"].table();
  for (const Ai::LayerRow& row : Ai::layers()) {
    if (!(flags & row.flag)) continue;
    const Value record = merged ? merged->get(row.id) : Value();
    // Without a record the built-in function runs. A record with a function takes its place in the
    // order, and a record whose `score` is no function switches the layer off.
    if (record.isNone())
      layers.push_back({row.score});
    else if (record["score"].isFunction())
      layers.push_back({nullptr, record["score"]});
  }
  if (!merged) return layers;
  std::vector<std::string_view> others;  // of mods, sorted by id, so that the order is the same everywhere
  for (const auto& [id, record] : *merged) {
    const Value kind = record["kind"], flag = record["flag"];
    // A record without a flag runs for each trainer that gets this far; `choose` has already
    // returned for those with flags 0.
    const bool runs = (kind.isNone() || kind == "layer") && (flag.isNone() || (flagNamed(flag) & flags));
    if (!isBuiltIn(id.text()) && record["score"].isFunction() && runs) others.push_back(id.text());
  }
  std::sort(others.begin(), others.end());
  for (std::string_view id : others) layers.push_back({nullptr, merged->get(id)["score"]});
  return layers;
}

// The least damage that a move does, by which moves are compared. Draws no random numbers.
class Expected {
 public:
  // Fills in what stays the same for the whole decision, so that `of` changes just the power, type
  // and halved defense from move to move.
  Expected(const AiContext& context, const core::Edition& edition) : edition_(edition) {
    const AiSide &attacker = *context.attacker, &defender = *context.defender;
    request_.level = attacker.level;
    request_.types = context.typeChart["types"];
    request_.matchups = context.typeChart["matchups"];
    // Without stats the request keeps its own defaults.
    if (attacker.stats) {
      request_.attacker->attack = attacker.stats->attack;
      request_.attacker->specialAttack = attacker.stats->specialAttack;
    }
    if (defender.stats) {
      request_.defender->defense = defender.stats->defense;
      request_.defender->specialDefense = defender.stats->specialDefense;
    }
    request_.attacker->types = attacker.types;
    request_.defender->types = defender.types;
    request_.attacker->stages = context.attackerStages;
    request_.defender->stages = context.defenderStages;
  }
  int of(const Value& move) {
    request_.power = move["power"].whole();
    if (request_.power <= 0) return 0;
    request_.moveType = move["type"].text();
    request_.defenseHalved = move["effect"] == effects::EFFECT_SELFDESTRUCT;
    return Damage::calc(request_, edition_).amount;
  }

 private:
  DamageRequest request_;
  const core::Edition& edition_;
};

// Joins two bytes, the low one first: 0x10 and 0x02 give 16 + 512 = 0x210, which is SMART and
// RISKY. Each byte is clamped first, so a bad value cannot spill into the other byte's flags.
int wordAt(const Value& attributes, int low) {
  auto byte = [&](int place) { return std::clamp(attributes[place].whole(), 0, 255); };
  return attributes.isTable() ? byte(low) + 256 * byte(low + 1) : 0;
}

}  // namespace

int Ai::flagsOf(const Value& attributes) { return wordAt(attributes, 4); }
int Ai::switchFlagsOf(const Value& attributes) { return wordAt(attributes, 6); }

void Ai::registerInto(const Register& add) {
  for (const LayerRow& row : layers()) add(row.id, recordOf(row));
}

int Ai::matchupOf(const AiLayerView& view, const Value& move) {
  return Damage::typeMultiplier(move["type"].text(), view.defender->types, view.context->typeChart["matchups"]);
}

Ai::Choice Ai::choose(Game& game, const Ref<AiContext>& context) {
  std::vector<Ref<MoveEntry>> moves;
  for (const Ref<MoveEntry>& move : context->moves)
    if (move->pp > 0) moves.push_back(move);
  if (moves.empty()) return {};
  // Without a random source the first candidate is taken.
  auto below = [&](size_t n) { return context->random ? size_t(context->random->draw(0, int(n) - 1)) : 0; };
  // A class without layers picks evenly and returns no scores.
  if (context->flags == 0) return {moves[below(moves.size())]->id, {}};

  // The smart layer dereferences this board without a check, so an empty one has to stand in. It
  // is stored in the caller's context.
  if (!context->smart) context->smart = base::make<Gen2AiView>();
  auto view = base::make<AiLayerView>();
  view->context = context;
  view->random = context->random;
  view->flags = context->flags;
  view->attacker = context->attacker;
  view->defender = context->defender;
  Expected expected(*context, game.services.versions.active());
  std::vector<Value> rows;
  std::vector<int> damages, scores(moves.size(), BASE_SCORE);
  for (const Ref<MoveEntry>& move : moves) {
    rows.push_back(context->data->get("moves")[move->id]);
    damages.push_back(expected.of(rows.back()));
    // Needs a loop of its own: the aggressive layer compares each move with the best of them all,
    // including later ones.
    view->best = std::max(view->best, damages.back());
  }

  const std::vector<Running> layers = layersFor(context->data, context->flags);
  for (size_t i = 0; i < moves.size(); ++i) {
    // A move without data keeps the base score, and no layer sees it.
    if (!rows[i].isTable()) continue;
    view->move = moves[i];
    view->damage = damages[i];
    view->damaging = rows[i]["power"].whole() > 0;
    view->status = statusByEffect(rows[i]["effect"].text());
    for (const Running& layer : layers) {
      if (layer.own) {
        scores[i] = layer.own(*view, rows[i], scores[i]);
        continue;
      }
      const Value arguments[] = {view, rows[i], scores[i]};
      // If the run gives no answer, the score so far stands; it is also the fallback for the
      // conversion to a whole number.
      if (auto answer = game.runtime.run(layer.score, arguments)) scores[i] = (*answer)[0].whole(scores[i]);
    }
  }
  if ((context->flags & SMART) && context->smart->playerLockOn.value_or(false)) lockOnPostPass(scores, rows);

  const int lowest = *std::min_element(scores.begin(), scores.end());
  std::vector<size_t> tied;
  for (size_t i = 0; i < scores.size(); ++i)
    if (scores[i] == lowest) tied.push_back(i);
  // `tied` holds at least one index, because `moves` is not empty here. Scores of 18, 20, 18 leave
  // the first and third move with even chances.
  return {moves[tied[below(tied.size())]]->id, scores};
}

}  // namespace gen2
