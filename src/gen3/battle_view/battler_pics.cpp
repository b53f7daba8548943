/*
 * Finds what a battler looks like in steps. `lookOf` reduces the battle state and the overrides of
 * the animations to a species, a form and flags; `picture` turns that look into an image, and
 * `center` into a place. The last two trust the look they are given, so it must come from the same
 * position. Even positions are seen from behind, odd ones from the front.
 */
#include "gen3/battle_view/battler_pics.hpp"

#include "gen3/creatures/dez_anim.hpp"
#include "gen3/creatures/dez_pics.hpp"
#include "gen3/creatures/kivvet.hpp"
#include "gen3/session/cache_faults.hpp"

namespace gen3 {

// The species that changes with the weather. Forms: normal, sun, rain, hail.
static constexpr int WEATHER_SPECIES = 385;
// Pairs of offset and elevation. From the front the first form lies 17 - 13 = 4 px below the base
// point, the last one 13 - 8 = 5 px above it.
static constexpr AnimPlaces::Figure WEATHER_FORMS[] = {{17, 13}, {9, 14}, {9, 13}, {8, 13}};

// A file that does not load leaves three empty tables without a report from here; one that loads
// but lacks a part is reported. Either way no table stays null, so `of` can read without checks.
PicCoords::PicCoords(DatasetCache& cache) {
  const std::string path = cache.paths.CACHE_ROOT + "/kivvet/pic_coords.tdat";
  const Ref<Table> file = cache.loadDataTable(path);
  auto part = [&](const char* name) { return file ? Ref<Table>(file->get(name).table()) : nullptr; };
  front_ = part("front");
  back_ = part("back");
  elevation_ = part("elevation");
  if (file && !(front_ && back_ && elevation_)) reportCacheFault(path, "is damaged");
  for (Ref<Table>* one : {&front_, &back_, &elevation_})
    if (!*one) *one = table();
}

AnimPlaces::Figure PicCoords::of(int species, bool back) const {
  const Value row = (back ? back_ : front_)->get(species);
  // Only the front has an elevation. A missing width or height counts as 64.
  return {row["y"].whole(), back ? 0 : elevation_->get(species).whole(), row["width"].whole(64), row["height"].whole(64)};
}

BattlerLook BattlerPics::lookOf(const Gen3BattleState& st, int position) const {
  const BattlerPresent& present = vm_.present[size_t(position)];
  BattlerLook look{.who = present.shown ? present.shown.get() : st.at(position)};
  if (!look.who) return look;
  const Gen3Battler& who = *look.who;
  look.species = who.species ? who.species : who.dez ? who.dez->species : 0;
  if (who.expTransform) {
    // The species set by an animation wins. While a transformation is still pending the battler
    // keeps its old look, although the battle state already has the new one; a species of 0 means
    // not transformed.
    std::optional<int> became = present.transformSpecies;
    if (!became && !present.pendingTransform) became = who.expTransform->get("species").whole();
    if ((look.transformed = became.value_or(0) != 0)) look.species = *became;
  }
  look.ghost = position % 2 && st.ghostBattle && !present.ghostUnveiled;
  // The form belongs to one creature. If another one now stands here, it must not inherit it.
  const bool his = !present.weatherFormDez || present.weatherFormDez == who.dez;
  // Only the part below 128 selects the form, so 130 gives form 2. Forms outside the table leave
  // 0.
  const int form = present.weatherForm.value_or(0) % 128;
  if (look.species == WEATHER_SPECIES && his && form >= 0 && form < int(std::size(WEATHER_FORMS))) look.form = form;
  return look;
}

Ref<host::Image> BattlerPics::picture(const Gen3BattleState& st, int position, const BattlerLook& look) const {
  DezPics* pics = game_.kivvet ? game_.kivvet->pics : nullptr;
  if (!pics || !look.who) return {};
  const bool back = position % 2 == 0;
  // Without a ghost picture the search goes on to the normal one.
  if (look.ghost)
    if (auto ghost = pics->ghostPic()) return ghost;
  if (!look.species) return {};

  // A transformed battler copies the personality of the other, and so its spots, but keeps its own rare colours.
  const Gen3Battler& who = *look.who;
  uint32_t personality = who.dez ? who.dez->personality : 0;
  // The copied personality counts only if the species shown is the one it was copied with, since
  // an animation may show another.
  if (look.transformed && who.expTransform->get("species") == look.species)
    if (const Value his = who.expTransform->get("personality"); his.isNumber()) personality = uint32_t(int64_t(his.number()));
  const bool own = back && !look.transformed && (!st.multi || position == st.linkOwn.value_or(0));
  const PicRequest request{.species = Kivvet::picSpecies(look.species, personality),
                           .form = look.form,
                           .shiny = who.dez && Kivvet::isShiny(*who.dez),
                           .personality = personality,
                           .altForm = own};
  // A missing back picture falls through to the front one. Animation frames exist only for the
  // front, and frame 0 is the plain picture.
  if (back)
    if (auto behind = pics->backPic(request)) return behind;
  const int frame = vm_.present[size_t(position)].dezFrame.value_or(0);
  if (!back && frame && game_.dezAnim)
    if (auto moving = game_.dezAnim->framePic(request.species, frame, request.shiny)) return moving;
  return pics->frontPic(request);
}

AnimPlaces::Point BattlerPics::center(int position, const BattlerLook& look) const {
  const auto [x, y] = vm_.places.center(position);
  const bool back = position % 2 == 0, older = game_.profile().ui.battleSpriteLayout == "dunlow";
  const AnimPlaces::Figure figure = look.species != WEATHER_SPECIES ? coords_.of(look.species, back)
                                    : back                          ? AnimPlaces::Figure()
                                                                    : WEATHER_FORMS[size_t(look.form)];
  // A ghost or an unknown species stays at the base point, so that its height does not tell what
  // it is.
  if (!back) return {x, look.ghost || !look.species ? y : y + figure.offset - figure.elevation};
  if (older) return {x, y + figure.offset};
  if (!look.species) return {x, y - 4};
  constexpr int LOWEST = 100;  // in double battles
  // From behind, the picture sits 4 px lower than its offset says. With a base of 80 and an offset
  // of 20 that is 104, which a double battle limits to 100.
  return {x, vm_.places.isDouble ? std::min(y + figure.offset + 4, LOWEST) : y + figure.offset + 4};
}

}  // namespace gen3
