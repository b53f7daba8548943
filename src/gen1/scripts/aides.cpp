// People who give something once: the mentor's aides, a salesman, a worker, the copycat, the mind-reader, the girl with a wing.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "core/ids/gen1_species.hpp"
#include "creatures/bag.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {

using ::creatures::Bag;

namespace {

// What one aide gives and on what condition. `alsoGiven` is a second flag that counts as having
// received the item; left empty, it is not asked for.
struct Aide {
  int required;  // species owned
  std::string_view item, flag, explanation, alsoGiven = {};
};
// These are template arguments by reference, so they have to stay constants with static storage
// rather than locals.
constexpr Aide FLASH{10, items::HM_FLASH, flags::EVENT_GOT_HM05, lines::Route2GateAideFlashExplanation, flags::EVENT_GOT_HM_FLASH},
    ITEMFINDER{30, items::ITEMFINDER, flags::EVENT_GOT_ITEMFINDER, lines::Route11Gate2FAideItemfinderDescription},
    EXP_ALL{50, items::EXP_ALL, flags::EVENT_GOT_EXP_ALL, lines::Route15Gate2FAideExpAllExplanation};

// One conversation for all aides. The record is a template argument, so each instance is an
// ordinary function that a talk row can name. Saying no, owning too few species or having no room
// all return before the flag is set, and the player may try again.
template <const Aide& AIDE>
void aide(Scene& scene) {
  Game& game = scene.game;
  if (scene.has(AIDE.flag) || (!AIDE.alsoGiven.empty() && scene.has(AIDE.alsoGiven))) return scene.say(AIDE.explanation);
  const int owned = ownedSpecies(game);
  // Only `NUM` differs between the texts: the greeting gets the requirement, the later ones the
  // number owned. With 12 species at the aide who wants 30, it is 30 in the question and 12 in the
  // refusal.
  auto fill = [&](int number) {
    return table({{"RAM", itemName(game, AIDE.item)},
                  {"NUM", number},
                  {"hMentorsAideNumMonsOwned", owned},
                  {"hMentorsAideRequirement", AIDE.required}});
  };
  if (!scene.ask(lines::MentorsAideGreeting, fill(AIDE.required))) return scene.say(lines::MentorsAideComeBack, fill(AIDE.required));
  // Owning exactly the required number is enough.
  if (owned < AIDE.required) return scene.say(lines::MentorsAideNotEnough, fill(owned));
  scene.say(lines::MentorsAideHereYouGo, fill(owned));
  // The flag is set only after the item is in the bag; the other way round, a full bag would cost
  // the player the gift.
  if (!Bag::add(*game.save, AIDE.item, 1, game.data)) return scene.say(lines::MentorsAideNoRoom, fill(owned));
  scene.set(AIDE.flag);
  // Belongs to the text box opened next, so it has to stand directly before the text about the
  // item received.
  scene.nextBox.pageSound = sounds::Get_Item1;
  scene.say(lines::MentorsAideGotItem, fill(owned));
  scene.say(AIDE.explanation);
}

// The money is taken only after the creature has been handed over, so a player without room keeps
// the 500. Each branch but the last jumps to "end", or it would run on into the text of the next
// label.
constexpr ScriptRow SALESMAN[] = {
    {"check_flag", flags::EVENT_BOUGHT_FLOPFISH},
    {"jump_if_true", "bought"},
    {"text_opts",
     [](Game&) -> Value {
       return table({{"money", "choice"}});
     }},
    {"ask", lines::MtCragKivcenterSalesmanOffer},
    {"jump_if_false", "declined"},
    {"check_money", 500},
    {"jump_if_false", "poor"},
    {"give_kivvet", species::FLOPFISH, 5, false, true},
    {"jump_if_false", "full"},
    {"take_money", 500},
    {"set_flag", flags::EVENT_BOUGHT_FLOPFISH},
    {"jump", "end"},
    {"label", "bought"},
    {"show_text", lines::MtCragKivcenterSalesmanNoRefunds},
    {"jump", "end"},
    {"label", "declined"},
    {"show_text", lines::MtCragKivcenterSalesmanDeclined},
    {"jump", "end"},
    {"label", "poor"},
    {"show_text", lines::MtCragKivcenterSalesmanNoMoney},
    {"jump", "end"},
    {"label", "full"},
    {"show_text", lines::BoxIsFull},
};

// The flag follows the successful gift, so without room the worker offers it again. Once given,
// the text depends on whether the boss has been beaten.
constexpr ScriptRow WORKER[] = {
    {"face_player"},
    {"check_flag", flags::EVENT_GOT_SEASTEED},
    {"jump_if_true", "given"},
    {"show_text", lines::CorpCo7FCorpWorkerM1HaveThis},
    {"give_kivvet", species::SEASTEED, 15, false, true},
    {"jump_if_false", "full"},
    {"set_flag", flags::EVENT_GOT_SEASTEED},
    {"show_text", lines::CorpCo7FCorpWorkerM1SeasteedDescription},
    {"jump", "end"},
    {"label", "full"},
    {"show_text", lines::BoxIsFull},
    {"jump", "end"},
    {"label", "given"},
    {"check_flag", flags::EVENT_BEAT_CORP_CO_BOSS},
    {"jump_if_true", "saved"},
    {"show_text", lines::CorpCo7FCorpWorkerM1IsOurPresidentAllRight},
    {"jump", "end"},
    {"label", "saved"},
    {"show_text", lines::CorpCo7FCorpWorkerM1Saved},
};

// Without the doll in the inventory the talk ends after the mimicry. The flag set at the end leads
// later talks straight to the explanation.
void copycat(Scene& scene) {
  Game& game = scene.game;
  if (scene.has(flags::EVENT_GOT_TM31)) return scene.say(lines::CopycatsHouse2FCopycatTm31Explanation2);
  scene.say(lines::CopycatsHouse2FCopycatMimicry);
  if (game.save->get("inventory")[items::KIV_DOLL].number() <= 0) return;
  scene.say(lines::CopycatsHouse2FCopycatPreReceive);
  // The machine goes in while the doll still takes up its place, and the doll is removed only
  // afterwards. With no room the player keeps the doll and can return.
  if (!Bag::add(*game.save, items::TM_MIMIC, 1, game.data)) return scene.say(lines::CopycatsHouse2FCopycatNoRoom);
  game.stringBuffer = itemName(game, items::TM_MIMIC);
  Bag::remove(*game.save, items::KIV_DOLL, 1);
  scene.set(flags::EVENT_GOT_TM31);
  scene.nextBox.pageSound = sounds::Get_Item1;
  scene.say(lines::CopycatsHouse2FCopycatReceivedTm31);
  scene.say(lines::CopycatsHouse2FCopycatTm31Explanation1);
}

// Both gifts are plain data for `giveOnce`. The values are given by position, so they must follow
// the order of the fields in `Gift`.
constexpr Gift TM29{flags::EVENT_GOT_TM29,
                    items::TM_PSYCHIC_M,
                    lines::MrSeersHouseMrSeerYouWantedThis,
                    lines::MrSeersHouseMrSeerReceivedTm29,
                    lines::MrSeersHouseMrSeerNoRoom,
                    lines::MrSeersHouseMrSeerTm29Explanation,
                    sounds::Get_Item1},
    HM02{flags::EVENT_GOT_HM02,
         items::HM_FLY,
         lines::Route16FlyHouseGirlHereIsHm02,
         lines::Route16FlyHouseGirlReceivedHm02,
         lines::Route16FlyHouseGirlNoRoom,
         lines::Route16FlyHouseGirlExplanation,
         sounds::Get_Key_Item};

// A talk row pairs a text id with either a function or a table of script rows; SALESMAN and WORKER
// are tables, the others go through functions or templates.
constexpr TalkRow GATE_2_AIDE[] = {{texts::TEXT_ROUTE2GATE_AIDE, aide<FLASH>}},
                  GATE_11_AIDE[] = {{texts::TEXT_ROUTE11GATE2F_AIDE, aide<ITEMFINDER>}},
                  GATE_15_AIDE[] = {{texts::TEXT_ROUTE15GATE2F_AIDE, aide<EXP_ALL>}},
                  CENTRE[] = {{texts::TEXT_MTCRAGKIVCENTER_SALESMAN, SALESMAN}},
                  OFFICE_WORKER[] = {{texts::TEXT_CORPCO7F_CORP_WORKER_M1, WORKER}},
                  COPYCAT[] = {{texts::TEXT_COPYCATSHOUSE2F_COPYCAT, copycat}},
                  SEER[] = {{texts::TEXT_MRSEERSHOUSE_MR_SEER, giveOnce<TM29>}},
                  FLY_HOUSE[] = {{texts::TEXT_ROUTE16FLYHOUSE_GIRL, giveOnce<HM02>}},
                  TRADE_ROOM[] = {{texts::TEXT_TOWN10LABTRADEROOM_OLD_MAN, TRADE<8>}, {texts::TEXT_TOWN10LABTRADEROOM_WOMAN, TRADE<9>}};
// Ties each talk table to its map. A new person needs a row in the table of that map, and a new
// map an entry here.
constexpr MapModule AIDE_MAPS[] = {
    {.map = maps::ROUTE_2_GATE, .talk = GATE_2_AIDE},
    {.map = maps::ROUTE_11_GATE_2F, .talk = GATE_11_AIDE},
    {.map = maps::ROUTE_15_GATE_2F, .talk = GATE_15_AIDE},
    {.map = maps::MT_CRAG_KIVCENTER, .talk = CENTRE},
    {.map = maps::CORP_CO_7F, .talk = OFFICE_WORKER},
    {.map = maps::COPYCATS_HOUSE_2F, .talk = COPYCAT},
    {.map = maps::MR_SEERS_HOUSE, .talk = SEER},
    {.map = maps::ROUTE_16_FLY_HOUSE, .talk = FLY_HOUSE},
    {.map = maps::TOWN10_LAB_TRADE_ROOM, .talk = TRADE_ROOM},
};

}  // namespace

// The span points into a constant array that lasts as long as the program, so the caller may keep
// it.
std::span<const MapModule> aideMaps() { return AIDE_MAPS; }

}  // namespace gen1
