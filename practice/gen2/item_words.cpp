// What the bag says of an item: two lines.
#include "practice/gen2/tables.hpp"
#include "practice/gen3/tables.hpp"

namespace practice::gen2 {

// A label of this edition's own. The item has to be spelt like ItemInfo::id, or labelOf will not
// find it and falls back on the third generation.
struct Label {
  std::string_view item, words;
};
// Where the third generation's label is too long, or says what is not so here.
static constexpr Label ITEM_LABELS[] = {
    {"FULL_RESTORE", "All HP, and no ailment stays."},
    {"ANTIDOTE", "Cures poison, and curiosity."},
    {"AWAKENING", "Rings until all are awake."},
    {"FULL_HEAL", "Cures every ailment."},
    {"REVIVE", "Wakes the fainted with half the HP."},
    {"MAX_REVIVE", "Wakes the fainted with all the HP."},
    {"CALCIUM", "More special, for good."},
    {"RARE_CANDY", "One year older. With candles."},
    {"SUN_STONE", "Warm. Some grow up near it."},
    {"REPEL", "No weak ones for 100 steps."},
    {"SUPER_REPEL", "No weak ones for 200 steps."},
    {"MAX_REPEL", "No weak ones for 250 steps."},
    {"ESCAPE_ROPE", "Leads out of any cave."},
    {"GUARD_SPEC", "Nobody weakens the party."},
    {"KIV_DOLL", "Wild ones look at it, not at you."},
    {"KIV_BALL", "Wicker, with a little door."},
    {"MASTER_BALL", "Whatever it lands on stays."},
    {"PARK_BALL", "Only for guests of the contest."},
    {"FRIEND_BALL", "Whoever is caught likes you."},
    {"HEAVY_BALL", "Best for heavy ones."},
    {"LEVEL_BALL", "Best for those below your level."},
    {"LURE_BALL", "Best for what bites."},
    {"FAST_BALL", "Best for those who run."},
    {"MOON_BALL", "Best for those who like the moon."},
    {"LOVE_BALL", "Best where love is in the air."},
    {"NUGGET", "Useless. Shops love it."},
    {"ITEMFINDER", "It hums near what lies hidden."},
    {"OLD_ROD", "For small fish and small hopes."},
    {"SUPER_ROD", "For fish that people talk about."},
    {"COIN_CASE", "For coins. It rattles."},
    {"S_S_TICKET", "For the ship. Both ways."},
    {"LIFT_KEY", "It starts a lift."},
    {"BASEMENT_KEY", "It opens a cellar."},
    {"MYSTERYBERRY", "5 PP for one move."},
    {"BURNT_BERRY", "Thaws the frozen."},
    {"ICE_BERRY", "Cures burns."},
    {"LEFTOVERS", "A little HP, turn after turn."},
    {"EXP_SHARE", "Whoever holds it learns too."},
    {"BERSERK_GENE", "Attack soars, and the head spins."},
    {"LUCKY_PUNCH", "One round creature hits harder."},
    {"LIGHT_BALL", "One small creature looks for it."},
    {"METAL_POWDER", "One soft creature keeps its shape."},
    {"KINGS_ROCK", "It startles, now and then."},
    {"EARMUFFS", "Nobody confuses who wears them."},
    {"DRUMSTICKS", "Somebody beats time with them."},
    {"DRAGON_SCALE", "Somebody went far with it."},
    {"GRANDFATHER_BOX", "Something ticks in it."},
    {"PLAIN_MAIL", "A view of the sea, and some room."},
    {"CLOCK_MAIL", "A view of the tower."},
    {"FLOWER_MAIL", "A view of somebody's roses."},
};

// Takes the item's own words from ITEM_LABELS if it has any, or else the label of the third
// generation, and lays them out as a Book page. Either way the result passes the same check, so a
// caller gets a text of one or two lines or an exception.
std::string labelOf(const ItemInfo& item) {
  // An item may well have no row here. That is the usual way to the other label and no error.
  const auto own = std::ranges::find(ITEM_LABELS, item.id, &Label::item);
  // item.third is looked at just when there are no own words, so an item with a row in ITEM_LABELS
  // does not depend on it.
  const std::string label = page(own == std::end(ITEM_LABELS) ? gen3::labelOf(item.third) : own->words, PageKind::Book);
  // Tested after the layout, because the line breaks count as page leaves them. One '\n' makes two
  // lines and passes, while two would make a third line and throw. A \v or \f is refused however
  // short the text is.
  if (label.empty() || std::ranges::count(label, '\n') > 1 || label.find_first_of("\v\f") != label.npos)
    throw std::runtime_error("no label for " + std::string(item.id));
  return label;
}

}  // namespace practice::gen2
