// Catching: a ball's odds, the throw, and where the caught creature goes.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "creatures/bag.hpp"
#include "creatures/boxes.hpp"
#include "gen1/battle/battle_fx.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/status.hpp"

namespace gen1 {

using events::Event;
using events::Hook;

// --- the odds

namespace {
// One row per built-in ball. ballRecord turns a row into the same kind of table that game data
// supplies, so the odds code reads one format only.
struct Ball {
  std::string_view id;
  int randMax, hpFactor, wobbleFactor;
  std::string_view toss;
  bool sure = false, flicker = false;
};
constexpr Ball BALLS[] = {{items::MASTER_BALL, 0, 12, 150, "ULTRATOSS_ANIM", true, true},
                          {items::KIV_BALL, 255, 12, 255, "TOSS_ANIM"},
                          {items::GREAT_BALL, 200, 8, 200, "GREATTOSS_ANIM"},
                          {items::ULTRA_BALL, 150, 12, 150, "ULTRATOSS_ANIM", false, true},
                          {items::SAFARI_BALL, 150, 12, 150, "ULTRATOSS_ANIM"}};

Value ballRecord(const Ball& ball) {
  auto record =
      table({{"randMax", ball.randMax}, {"hpFactor", ball.hpFactor}, {"wobbleFactor", ball.wobbleFactor}, {"tossAnim", ball.toss}});
  if (ball.sure) record->set("autoCatch", true);
  if (ball.flicker) record->set("flicker", true);
  return record;
}

// The numbers that vanillaAttempt and chance share, computed in one place so that the shown odds
// and the real throw agree.
struct Factors {
  int rate, bonus, shakeBonus, hp;
};
Factors factorsOf(const BattleState& b, const Value& ball, const Creature& target, const Value& species, std::optional<int> rate) {
  Value merged = b.data->get("statuses"), status = Status::recordFor(merged.isTable() ? merged : Value(Status::builtIns()), target.status);
  // A creature without stats counts as having 1 maximum HP, and the quarter of its current HP is
  // at least 1, so the division below is defined even at 0 HP.
  int most = target.stats ? target.stats->hp : 1, quarter = std::max(1, target.hp / 4);
  // Integer division runs left to right. With 100 of 100 HP and factor 12: 25500 / 12 = 2125, then
  // 2125 / 25 = 85. At 1 HP the quarter is 1 and the result is capped at 255. A given rate
  // replaces the species' own.
  return {rate.value_or(species["catchRate"].whole()), status["catchBonus"].whole(), target.status ? status["shakeBonus"].whole(5) : 0,
          std::min(255, most * 255 / std::max(1, ball["hpFactor"].whole(12)) / quarter)};
}

Catching::Throw vanillaAttempt(BattleState& b, const Value& ball, const Creature& target, const Value& species, std::optional<int> given) {
  if (ball["autoCatch"].truthy()) return {true, 3};
  auto [rate, bonus, shakeBonus, hp] = factorsOf(b, ball, target, species, given);
  // The status bonus is subtracted from the roll, so a roll below the bonus turns negative and
  // catches without the HP test. The second draw happens only when the first one passes, so the
  // order of these conditions decides how many random numbers a throw uses.
  int roll = b.rng.draw(0, std::max(0, ball["randMax"].whole(255))) - bonus;
  if (roll < 0 || (roll <= rate && b.rng.draw(0, 255) <= hp)) return {true, 3};
  // Only a miss gets here, and the value just picks the number of shakes. Rate 45, wobble factor
  // 255 and HP factor 85 give y = 17 and z = 5, so no shake; a shake bonus of 5 makes it 10, which
  // is one shake.
  int y = rate * 100 / std::max(1, ball["wobbleFactor"].whole(150)), z = (y > 255 ? 255 : hp * y / 255) + shakeBonus;
  return {false, z < 10 ? 0 : z < 30 ? 1 : z < 70 ? 2 : 3};
}

Results toResults(const Catching::Throw& thrown) { return {thrown.caught, thrown.shakes}; }
Catching::Throw fromResults(const Results& answer) {
  // A script or hook may leave out the shakes: a catch then counts as 3 and a miss as 0. Other
  // values are brought into 0 to 3, the range that the miss messages cover.
  return {answer[0].truthy(), std::clamp(answer[1].whole(answer[0].truthy() ? 3 : 0), 0, 3)};
}

// Single throw without the CatchRate hook. A ball whose record has an "attempt" function decides
// for itself; the others use the vanilla formula.
Catching::Throw roll(BattleState& b, std::string_view id, const Ref<Creature>& target, const Value& species, std::optional<int> rate) {
  Value ball = Catching::ballDef(b, id);
  if (!ball["attempt"].isFunction()) return vanillaAttempt(b, ball, *target, species, rate);
  auto ctx = table({{"ballDef", ball},
                    {"targetDez", target},
                    {"targetDef", species},
                    {"rng", b.draws},
                    {"rateOverride", rate ? Value(*rate) : Value()},
                    {"battle", Ref<BattleState>(&b)}});
  // The callback lets a ball's own function fall back on the normal odds. It reads rateOverride
  // from the context when called, so the function can change the rate first; anything that is not
  // a number means the species' rate.
  ctx->set("vanillaAttempt", function(whileAlive(b, [&b, ctx, ball, target, species](Args) {
             Value own = ctx->get("rateOverride");
             return toResults(vanillaAttempt(b, ball, *target, species, own.isNumber() ? std::optional(own.whole()) : std::nullopt));
           })));
  const Value arguments[] = {ctx};
  auto answer = b.game.runtime.run(ball["attempt"], arguments);
  ctx->set("vanillaAttempt", {});  // the function holds `ctx`, which holds the function: without this neither would be freed
  // If the run gives no answer, the throw is still settled by the vanilla formula with the rate
  // the caller passed, not one that the function put in the context.
  return answer ? fromResults(*answer) : vanillaAttempt(b, ball, *target, species, rate);
}
}  // namespace

void Catching::registerInto(const std::function<void(std::string_view, const Value&)>& add) {
  for (const Ball& ball : BALLS) add(ball.id, ballRecord(ball));
}

Value Catching::ballDef(const BattleState& b, std::string_view id) {
  // A table from the loaded data replaces the built-in record as a whole; fields are not merged.
  // An id found in neither place gives an empty value, for which the formula uses its default
  // factors.
  if (Value merged = b.data->get("balls")[id]; merged.isTable()) return merged;
  for (const Ball& ball : BALLS)
    if (ball.id == id) return ballRecord(ball);
  return {};
}

// Decides a throw in full, with hook and event, but queues no animation or message. The caller
// turns the answer into those.
Catching::Throw Catching::attempt(BattleState& b, std::string_view ball, std::optional<int> rate) {
  Throw thrown;
  if (!b.game.runtime.wantsHook(Hook::CatchRate)) {
    thrown = roll(b, ball, b.enemy->dez, b.enemy->def, rate);
  } else {
    const Value arguments[] = {
        ball, b.enemy->dez, b.enemy->def,
        table({{"rng", b.draws}, {"rateOverride", rate ? Value(*rate) : Value()}, {"battle", Ref<BattleState>(&b)}})};
    // The vanilla step works from the arguments it is handed, not from the captured ones, so a
    // hook can pass on another ball, target, species or rate. A target that is not a creature is
    // replaced by the current enemy.
    auto vanilla = [&](Args a) {
      auto* target = argument(a, 1).as<Creature>();
      Value own = argument(a, 3)["rateOverride"];
      return toResults(roll(b, argument(a, 0).text(), target ? Ref<Creature>(target) : b.enemy->dez, argument(a, 2),
                            own.isNumber() ? std::optional(own.whole()) : std::nullopt));
    };
    thrown = fromResults(b.game.runtime.call(Hook::CatchRate, vanilla, arguments));
  }
  // Emitted after any hook has had its say, so listeners see the final outcome, including for
  // misses.
  if (b.game.runtime.wants(Event::BattleBallThrown))
    b.game.runtime.emit(Event::BattleBallThrown,
                        table({{"battle", Ref<BattleState>(&b)}, {"ball", ball}, {"caught", thrown.caught}, {"shakes", thrown.shakes}}));
  return thrown;
}

// Gives the catch chance in percent without drawing random numbers. It returns nothing when a hook
// or the ball's own function decides, as their answer cannot be computed ahead.
std::optional<double> Catching::chance(const BattleState& b, std::string_view id, std::optional<int> rate) {
  Value ball = ballDef(b, id);
  if (b.game.runtime.wantsHook(Hook::CatchRate) || ball["attempt"].isFunction()) return {};
  if (ball["autoCatch"].truthy()) return 100;
  Factors f = factorsOf(b, ball, *b.enemy->dez, b.enemy->def, rate);
  // Counts the first draw's outcomes among n: "sure" ones fall below the bonus, "passed" ones also
  // include those up to the rate. Both are held within 0 to n.
  double n = ball["randMax"].whole(255) + 1, sure = std::min(n, std::max(0.0, double(f.bonus)));
  double passed = std::min(n, std::max(0.0, double(f.rate + f.bonus + 1)));
  // The outcomes between the two counts still need the HP draw, which passes in hp + 1 of 256
  // cases. With randMax 255, rate 45, no bonus and hp 85: 46 * 86 / 256 is about 15.5 of 256, or 6
  // percent.
  return (sure + (passed - sure) * (f.hp + 1) / 256) * 100 / n;
}

// --- the throw

static std::string tossAnimFor(const BattleState& b, std::string_view id) {
  // The fallback for a ball that is not built in. A data record that replaces a built-in ball but
  // names no animation keeps that ball's usual one.
  std::string_view usual = "ULTRATOSS_ANIM";
  for (const Ball& ball : BALLS)
    if (ball.id == id) usual = ball.toss;
  return std::string(Catching::ballDef(b, id)["tossAnim"].text(usual));
}

// A caught creature needs a place. With the party and all boxes full the ball stays in the bag, and the turn is not spent.
bool refuseBallIfBoxesFull(BattleState& b) {
  Table& save = *b.game.save;
  // True means refused. Outside wild battles nothing can be caught, and with a CatchPartyFull hook
  // a mod may still take the creature, so neither case is stopped here.
  if (!isWild(b) || int(save.child("party").length()) < Party::max(b.data) || b.game.runtime.wantsHook(Hook::CatchPartyFull)) return false;
  // Must come before the loop, which reads the boxes in the current save layout.
  creatures::Boxes::convertOldSave(save);
  for (int i = 1; i <= creatures::Boxes::COUNT; ++i)
    if (save.get("boxes")[i].table()->length() < creatures::Boxes::SIZE) return false;
  b.say(b.game.strings("But every BOX\nis full!"));
  return true;
}

// Queues the animations for a throw already decided. A miss without shakes ends after the first
// puff, so the creature's picture is never hidden.
void ballChain(BattleState& b, const std::string& toss, const Catching::Throw& thrown, const std::string& ball) {
  b.animNext(toss, true, {}, ball);
  b.animNext("POOF_ANIM", true);
  if (!thrown.caught && thrown.shakes == 0) return;
  b.animNext("HIDEPIC_ANIM", true);
  b.animNext("SHAKE_ANIM", true, thrown.shakes);
  // After a catch the picture stays hidden and the ball stays on screen; askNickname releases it.
  // The steps below are for a creature that breaks out and must be shown again.
  if (thrown.caught) return b.actNext([&b] { b.fx->lockedBall = true; });
  b.animNext("POOF_ANIM", true);
  b.animNext("SHOWPIC_ANIM", true);
}

std::string caughtText(const BattleState& b) { return b.romText("_ItemUseBallText05", "All right!\n%s was\vcaught!", b.enemy->name); }

std::string ballMissMessage(const BattleState& b, int shakes) {
  static constexpr std::pair<const char*, const char*> TEXTS[] = {{"_ItemUseBallText01", "You missed the\nKIVVET!"},
                                                                  {"_ItemUseBallText02", "Darn! The KIVVET\nbroke free!"},
                                                                  {"_ItemUseBallText03", "Aww! It appeared\nto be caught!"},
                                                                  {"_ItemUseBallText04", "Shoot! It was so\nclose too!"}};
  const auto& [label, otherwise] = TEXTS[std::clamp(shakes, 0, 3)];
  std::string text = b.romText(label, otherwise);
  // Drops trailing white space. For a text of nothing else, npos + 1 wraps to 0 and the whole text
  // is erased.
  text.erase(text.find_last_not_of(" \n\t\r") + 1);
  return text;
}

// --- the caught creature

// The cartridge's own line may or may not have a place for the name.
static std::string nicknameQuestion(const BattleState& b, const std::string& name) {
  Value line = b.data->get("text")["_DoYouWantToNicknameText"];
  if (!line.isText()) return b.game.strings("Do you want to\ngive a nickname\nto %s?", name);
  std::string text(line.text());
  std::replace(text.begin(), text.end(), '\t', '\n');
  // Replaces each placeholder from "{RAM" to its closing brace, or to the end of the text if there
  // is none. The step past the inserted name keeps a name that itself contains "{RAM" from being
  // replaced again without end.
  for (size_t at = 0; (at = text.find("{RAM", at)) != text.npos; at += name.size()) {
    size_t end = text.find('}', at);
    text.replace(at, end == text.npos ? end : end + 1 - at, name);
  }
  return text;
}

static void askNickname(BattleState& b, const Ref<Creature>& creature, const std::string& name) {
  // The box is built when the queue reaches it, not now. The screen stays blank until the player
  // answers, and the callbacks hold the creature by reference count, so it outlives the battle's
  // own hold on it.
  b.uiNext([&b, creature, name]() -> Ref<core::ScreenState> {
    b.fx->lockedBall = false;
    b.fx->blank = true;
    auto answered = [&b, creature](bool yes) {
      b.fx->blank = false;
      if (!yes) return;
      Value done = function([creature](Args a) {
        // An empty entry leaves the nickname as it was.
        if (!argument(a, 0).text().empty()) creature->nickname = argument(a, 0).text();
        return Results();
      });
      b.game.screens.push(b.game, "NamingScreen",
                          table({{"title", b.game.strings("NICKNAME?")}, {"maxLen", 10}, {"dez", creature}, {"onDone", done}}));
    };
    return make<render::TextBox>(b.game, nicknameQuestion(b, name), nullptr, render::TextBoxOptions{.choice = answered});
  });
}

// At most 10 bytes, as the naming screen takes, without cutting a character in two.
static std::string_view fitNickname(std::string_view name) {
  // Steps back while the first byte cut off is a UTF-8 continuation byte. Nine ASCII letters and a
  // two-byte character make 11 bytes: the cut at 10 would split the last one, so it moves to 9.
  size_t end = std::min(name.size(), size_t(10));
  while (end > 0 && end < name.size() && (static_cast<unsigned char>(name[end]) & 0xC0) == 0x80) --end;
  return name.substr(0, end);
}

static void offerNickname(BattleState& b, const Ref<Creature>& creature, const std::string& name) {
  if (b.game.runtime.wantsHook(Hook::CatchNickname)) {
    const Value arguments[] = {creature, table({{"battle", Ref<BattleState>(&b)}, {"name", name}, {"game", Ref<Object>(&b.game)}})};
    Value answer = b.game.runtime.call(
        Hook::CatchNickname, [](Args) { return Results(true); }, arguments)[0];
    if (std::string_view own = fitNickname(answer.text()); !own.empty()) creature->nickname = own;
    // A text answer, even an empty one, or false settles the matter without asking. Any other
    // answer, such as the default true, leads to the usual question.
    if (answer.isText() || answer.is(false)) return;
  }
  askNickname(b, creature, name);
}

// Asked only once the party has turned the creature down. A true answer means that the mod keeps
// it, so it is neither boxed nor given a nickname here.
static bool takenByMod(BattleState& b, const Ref<Creature>& creature) {
  if (!b.game.runtime.wantsHook(Hook::CatchPartyFull)) return false;
  const Value arguments[] = {
      table({{"battle", Ref<BattleState>(&b)}, {"dez", creature}, {"name", b.enemy->name}, {"game", Ref<Object>(&b.game)}})};
  return b.game.runtime
      .call(
          Hook::CatchPartyFull, [](Args) { return Results(false); }, arguments)[0]
      .truthy();
}

// Where the creature went: "party", "mod" or "box"; empty: all boxes are full.
static std::string storeInPartyOrBox(BattleState& b, const Ref<Creature>& creature) {
  Table& save = *b.game.save;
  const std::string& name = b.enemy->name;
  // The party comes first, then a mod, then the boxes. Each step runs only if the one before did
  // not take the creature, so it ends up in one place.
  if (Party::add(save.child("party"), creature, b.data)) {
    offerNickname(b, creature, name);
    return "party";
  }
  if (takenByMod(b, creature)) return "mod";
  if (!creatures::Boxes::deposit(save, creature)) {
    b.sayNext(b.game.strings("But every BOX\nis full!"));
    return "";
  }
  offerNickname(b, creature, name);
  bool met = save.get("flags")[flags::EVENT_MET_TINKER].truthy();
  b.sayNext(met ? b.romText("_ItemUseBallText07", "%s was\ntransferred to\nthe keeper's PC!", name)
                : b.romText("_ItemUseBallText08", "%s was\ntransferred to\nsomeone's PC!", name));
  return "box";
}

static void storeCaughtDez(BattleState& b) {
  Table& save = *b.game.save;
  Ref<Creature> creature = b.enemy->dez;
  // Done before anything is stored, so that the creature is kept in its restored state.
  restoreMimicked(b, b.enemy.get());
  if (b.game.runtime.wantsHook(Hook::BattleCatchExp)) {
    const Value arguments[] = {table({{"battle", Ref<BattleState>(&b)}})};
    if (b.game.runtime
            .call(
                Hook::BattleCatchExp, [](Args) { return Results(false); }, arguments)[0]
            .truthy())
      awardExp(b);
  }
  // Must be read before markOwned, after which the species would always count as known.
  bool isNew = !save.get("kivdex")["owned"][creature->species].truthy();
  markSeen(save, creature->species);
  markOwned(save, creature->species);
  Kivvet::stampOT(save, *creature, b.rng);
  if (isNew) {
    sayWithSound(b, b.romText("_ItemUseBallText06", "New KIVDEX data\nwill be added for\v%s!", b.enemy->name), "Dex_Page_Added");
    b.uiNext([&b, species = creature->species] {
      return b.game.screens.build(b.game, "DexEntryMenu", std::array{Value(table({{"species", species}, {"forceOwned", true}}))});
    });
    b.actNext([&b] { b.fx->fieldCleared = true; });
  }
  if (b.game.services.versions.get() == "vessik") {
    save.set("followerEmotionModifier", 1);
    save.set("followerMood", 0x85);
  }
  std::string destination = storeInPartyOrBox(b, creature);
  // Emitted while the queued messages are still waiting, so a nickname that the player types comes
  // later than this event. Nothing is emitted when no place was found.
  if (!destination.empty() && b.game.runtime.wants(Event::KivvetCaught))
    b.game.runtime.emit(Event::KivvetCaught, table({{"battle", Ref<BattleState>(&b)},
                                                    {"dez", creature},
                                                    {"species", creature->species},
                                                    {"isNew", isNew},
                                                    {"ball", b.lastBall.value_or("")},
                                                    {"destination", destination},
                                                    {"game", Ref<Object>(&b.game)}}));
  b.result = "caught";
  // Replaces the Menu that throwBall had set, so the battle ends once the remaining messages are
  // through. This holds even if the creature found no place.
  b.afterQueue = AfterQueue::Finish;
}

// The caller supplies what follows a miss; throwBall passes the enemy's turn. Storing is queued as
// an action rather than done at once, so it waits for the caught message.
void queueBallResult(BattleState& b, const Catching::Throw& thrown, const std::function<void()>& missed) {
  if (thrown.caught) {
    sayWithSound(b, caughtText(b), "Caught_Dez");
    b.act([&b] { storeCaughtDez(b); });
  } else {
    b.sayNext(ballMissMessage(b, thrown.shakes));
    missed();
  }
}

static void showBlockedBall(BattleState& b, const std::string& ball) {
  b.animNext("TOSS_ANIM", true, {}, ball);
  b.actNext([&b] { playSfx(b, "Faint_Thud"); });
  b.animNext("BLOCKBALL_ANIM", true);
  b.sayNext(b.romText("_ThrowBallAtTrainerDezText1", "The trainer\nblocked the BALL!"));
  b.sayNext(b.romText("_ThrowBallAtTrainerDezText2", "Don't be a thief!"));
  // A blocked ball still costs the turn, and throwBall has already taken it out of the bag.
  queueEnemyTurn(b);
}

void sayPages(BattleState& b, const std::string& text) {
  // One message per form feed: "A\fB" gives "A" and then "B". The "<=" makes an empty text, or one
  // that ends in a form feed, still give an empty page.
  for (size_t from = 0; from <= text.size();) {
    size_t to = std::min(text.find('\f', from), text.size());
    b.sayNext(text.substr(from, to - from));
    from = to + 1;
  }
}

// Taken for creatures that cannot be caught. Catching::attempt is not called, so there is no roll,
// no hook and no ball event.
static void showDodgedBall(BattleState& b, const std::string& ball) {
  b.animNext(tossAnimFor(b, ball), true, {}, ball);
  sayPages(b, b.romText("_ItemUseBallText00", "It dodged the\nthrown BALL!\fThis KIVVET\ncan't be caught!"));
  queueEnemyTurn(b);
}

void sayBallThrown(BattleState& b, std::string_view ball) {
  b.sayAuto(b.romText("_ItemUseText001", "%s used\n%s!", playerName(b), b.data->get("items")[ball]["name"].text(ball)));
}

void throwBall(BattleState& b, const std::string& ball) {
  b.phase = BattlePhase::Messages;
  // Set before the refusal check, so that a refused throw returns to the menu after its message
  // without an enemy turn.
  b.afterQueue = AfterQueue::Menu;
  if (refuseBallIfBoxesFull(b)) return;
  // The cartridge takes the ball out of the bag before it flies.
  if (ball != items::SAFARI_BALL) creatures::Bag::remove(*b.game.save, ball, 1);
  if (isWild(b)) sayBallThrown(b, ball);
  b.act([&b, ball] {
    if (!isWild(b)) return showBlockedBall(b, ball);
    if (b.ghost.value_or(false) || b.noCatch.value_or(false)) return showDodgedBall(b, ball);
    // Remembered for the KivvetCaught event, which storeCaughtDez emits later, when the ball is no
    // longer passed along.
    b.lastBall = ball;
    // The outcome is settled before any animation is queued, because the chain needs the number of
    // shakes.
    Catching::Throw thrown = Catching::attempt(b, ball);
    b.waitNext(20);
    ballChain(b, tossAnimFor(b, ball), thrown, ball);
    queueBallResult(b, thrown, [&b] { queueEnemyTurn(b); });
  });
}

}  // namespace gen1
