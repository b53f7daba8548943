// Thirsty guards, the fan club's chairman and his voucher, and the shop whose bicycle nobody can afford.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "creatures/bag.hpp"
#include "gen1/scripts/bike_shop_window.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {

using ::creatures::Bag;

namespace {

// --- four gates; one drink opens them all

bool takeDrink(Scene& scene) {
  // The first drink in this order that can be removed is used up: someone with a soda and a
  // lemonade loses the soda. Only one is taken.
  for (std::string_view drink : {items::FRESH_WATER, items::SODA_POP, items::LEMONADE}) {
    if (!Bag::remove(*scene.game.save, drink, 1)) continue;
    // One flag serves the four gates, so a drink given at any of them silences the guards at the
    // others too.
    scene.set(flags::EVENT_GAVE_GUARDS_DRINK);
    // Has to be set before the next line is said, since it applies to the box opened then.
    scene.nextBox.sound = sounds::Get_Key_Item;
    scene.say(lines::ThirstyGuardParched);
    scene.say(lines::ThirstyGuardGoThrough);
    return true;
  }
  scene.say(lines::ThirstyGuardThirsty);
  // Tells stepInGate to turn the player back. gateGuard ignores the result, as talking to a guard
  // moves nobody.
  return false;
}

void gateGuard(Scene& scene) {
  if (scene.has(flags::EVENT_GAVE_GUARDS_DRINK)) return scene.say(lines::ThirstyGuardGaveDrink);
  takeDrink(scene);
}

// Describes one gate: the two neighbouring cells that block the passage, and the axis along which
// it is walked.
struct GuardedGate {
  std::string_view map;
  core::Cell cells[2];
  // True when the way runs up and down; stepInGate then sends the player back along that axis,
  // otherwise left or right.
  bool northSouth;
  std::string_view facing;  // towards the guard
};
constexpr GuardedGate GUARDED_GATES[] = {
    {maps::ROUTE_5_GATE, {{3, 3}, {4, 3}}, true, "left"},
    {maps::ROUTE_6_GATE, {{3, 2}, {4, 2}}, true, "right"},
    {maps::ROUTE_7_GATE, {{3, 3}, {3, 4}}, false, "up"},
    {maps::ROUTE_8_GATE, {{2, 3}, {2, 4}}, false, "left"},
};

bool stepInGate(Overworld& ow, int x, int y) {
  // The search result is used without a check, so a map may register stepInGate only if it has a
  // row in GUARDED_GATES.
  const GuardedGate& gate =
      *std::find_if(std::begin(GUARDED_GATES), std::end(GUARDED_GATES), [&](const GuardedGate& at) { return at.map == ow.map->id; });
  bool triggers = gate.cells[0] == core::Cell{x, y} || gate.cells[1] == core::Cell{x, y};
  // A running script also holds the trigger back, so the guard does not cut into a scene that is
  // already moving the player.
  if (!triggers || hasFlag(ow, flags::EVENT_GAVE_GUARDS_DRINK) || ow.runner->isRunning()) return false;
  // Must be worked out before the player is turned to the guard. On Route 5, someone walking up
  // gets "down"; read after the turn to "left", the same test would give "up" and push him through
  // the gate.
  std::string_view back = gate.northSouth ? (ow.player->facing == "up" ? "down" : "up") : (ow.player->facing == "left" ? "right" : "left");
  ow.player->facing = gate.facing;
  // The direction is captured by value because the script may outlive this call; it points to
  // string literals, which stay valid.
  ow.runner->run([back](Scene& scene) {
    if (!takeDrink(scene)) playCommand(scene, "move_player", {back, 1});
  });
  return true;
}

constexpr TalkRow GATE_5[] = {{texts::TEXT_ROUTE5GATE_GUARD, gateGuard, true}},
                  GATE_6[] = {{texts::TEXT_ROUTE6GATE_GUARD, gateGuard, true}},
                  GATE_7[] = {{texts::TEXT_ROUTE7GATE_GUARD, gateGuard, true}},
                  GATE_8[] = {{texts::TEXT_ROUTE8GATE_GUARD, gateGuard, true}};

// --- the fan club

void enterFanClub(Overworld& ow, const Arrival&) { ow.followerSees(Overworld::FollowerMoment::FanClubEntered); }

// The flag is tested first, so the voucher is offered only until it has been received. Declining
// the story jumps to the end without setting the flag, and the question comes again at the next
// talk.
constexpr ScriptRow CHAIRMAN[] = {
    {"face_player"},
    {"check_flag", flags::EVENT_RECEIVED_BIKE_VOUCHER},
    {"jump_if_true", "received"},
    {"ask", lines::KivvetFanClubChairmanHearMyStory},
    {"jump_if_true", "story"},
    {"show_text", lines::KivvetFanClubChairmanNoStory},
    {"jump", "end"},
    {"label", "story"},
    {"show_text", lines::KivvetFanClubChairmanStory},
    {"give_item", items::BIKE_VOUCHER, 1, false, lines::KivvetFanClubChairmanBagFull},
    {"show_text", lines::KivvetFanClubChairmanReceivedVoucher},
    {"set_flag", flags::EVENT_RECEIVED_BIKE_VOUCHER},
    {"show_text", lines::KivvetFanClubChairmanVoucherExplanation},
    {"jump", "end"},
    {"label", "received"},
    {"show_text", lines::KivvetFanClubChairmanFinalLine},
};

// --- the bicycle

void clerk(Scene& scene) {
  Game& game = scene.game;
  Value bag = game.save->get("inventory");
  auto carries = [&](std::string_view item) { return bag[item].number() > 0; };
  // Either sign is enough: the flag still answers for a player who no longer carries the bicycle.
  if (carries(items::BICYCLE) || scene.has(flags::EVENT_GOT_BICYCLE)) return scene.say(lines::BikeShopClerkHowDoYouLikeIt);
  if (carries(items::BIKE_VOUCHER)) {
    scene.say(lines::BikeShopClerkSeesVoucher);
    // The bicycle goes in before the voucher comes out, so a refusal by the bag leaves the voucher
    // in place for another try.
    if (!Bag::add(*game.save, items::BICYCLE, 1, game.data)) return scene.say(lines::BikeShopClerkBagFull);
    Bag::remove(*game.save, items::BIKE_VOUCHER, 1);
    scene.set(flags::EVENT_GOT_BICYCLE);
    scene.nextBox.sound = sounds::Get_Key_Item;
    return scene.say(lines::BikeShopClerkExchanged);
  }
  scene.say(lines::BikeShopClerkWelcome);
  auto window = base::make<BikeShopWindow>(game, scene.words(lines::BikeShopClerkPitch));
  bool wanted = scene.awaitAnswer<bool>([&](std::function<void(bool)> done) {
    // The receiver is set before the window is pushed, so a choice always has somewhere to go and
    // ends the wait.
    window->onChoose = std::move(done);
    game.stack->push(window);
    // The pitch is typed over the window, which then keeps showing its last page.
    render::TextBoxOptions closing;
    closing.automatic = render::TextBoxOptions::Auto{};
    game.stack->push(base::make<render::TextBox>(game, scene.words(lines::BikeShopClerkPitch), nullptr, std::move(closing)));
  });
  // No purchase is possible here: wanting the bicycle only adds a line before the farewell, and
  // money is not looked at.
  if (wanted) scene.say(lines::BikeShopClerkCannotAfford);
  scene.say(lines::BikeShopClerkComeAgain);
  // The window is kept through the closing lines and taken off last; awaitAnswer does not remove
  // it.
  core::leave(*game.stack, window.get());
}

constexpr TalkRow FAN_CLUB_TALK[] = {{texts::TEXT_KIVVETFANCLUB_CHAIRMAN, CHAIRMAN}}, SHOP_TALK[] = {{texts::TEXT_BIKESHOP_CLERK, clerk}};
constexpr MapModule GATE_GUARD_MAPS[] = {
    {.map = maps::ROUTE_5_GATE, .talk = GATE_5, .onStep = stepInGate},
    {.map = maps::ROUTE_6_GATE, .talk = GATE_6, .onStep = stepInGate},
    {.map = maps::ROUTE_7_GATE, .talk = GATE_7, .onStep = stepInGate},
    {.map = maps::ROUTE_8_GATE, .talk = GATE_8, .onStep = stepInGate},
    {.map = maps::KIVVET_FAN_CLUB, .talk = FAN_CLUB_TALK, .onEnter = enterFanClub},
    {.map = maps::BIKE_SHOP, .talk = SHOP_TALK},
};

}  // namespace

Script fanClubChairman() { return CHAIRMAN; }
std::span<const MapModule> gateGuardMaps() { return GATE_GUARD_MAPS; }

}  // namespace gen1
