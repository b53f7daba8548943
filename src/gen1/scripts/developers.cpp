// The developers' floor: a diploma for a complete KIVDEX, which the third edition can print.
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "gen1/scripts/story.hpp"
#include "gen1/session/printer.hpp"
#include "render/choice_box.hpp"

namespace gen1 {
namespace {

// Rewards a complete dex: the designer shows the diploma, and in one edition the artist offers to
// save it as a picture. Both compare ownedSpecies with COMPLETE_DEX and otherwise fall back to an
// ordinary line. The artist passes print a drawing callback, and print tells the player where the
// picture went or what failed.
void designer(Scene& scene) {
  if (ownedSpecies(scene.game) < COMPLETE_DEX) return scene.say(lines::Town7Mansion3FGameDesignerOrdinary);
  scene.say(lines::Town7Mansion3FGameDesignerCompleted);
  scene.screen("Diploma");
  std::string_view more = lines::Town7Mansion3FGameDesignerCompleted2;
  // The extra line is said only if the loaded text data has it.
  if (isVessik(scene.game) && scene.game.dataset["text"][more].isText()) scene.say(more);
}

void artist(Scene& scene) {
  Game& game = scene.game;
  if (!isVessik(game) || ownedSpecies(game) < COMPLETE_DEX) return scene.say(lines::Town7Mansion3FGraphicArtistOrdinary);
  scene.say(lines::Town7Mansion3FGraphicArtistPrintOffer);
  // The scene waits here until the choice box calls done with the answer.
  bool yes = scene.awaitAnswer<bool>(
      [&](std::function<void(bool)> done) { game.stack->push(base::make<render::ChoiceBox>(game, std::move(done))); });
  if (!yes) return scene.say(lines::Town7Mansion3FGraphicArtistDeclined);
  // The diploma screen gives its own height, with 144 as the fallback; the width of 160 is fixed
  // in print.
  print(scene, "diploma", game.screens.call(game, "Diploma", "printHeight", {})[0].whole(144), "There you go!\f",
        [&] { game.screens.call(game, "Diploma", "renderPrint", {}); });
}

constexpr TalkRow DEVELOPER_TALK[] = {{texts::TEXT_TOWN7MANSION3F_GAME_DESIGNER, designer},
                                      {texts::TEXT_TOWN7MANSION3F_GRAPHIC_ARTIST, artist}};
constexpr MapModule DEVELOPER_MAPS[] = {{.map = maps::TOWN7_MANSION_3F, .talk = DEVELOPER_TALK}};

}  // namespace

void print(Scene& scene, std::string_view name, int height, std::string_view success, FunctionRef<void()> draw) {
  Game& game = scene.game;
  // On success the result holds what savedWhereText needs, on failure the error text; each is read
  // only in its own branch.
  auto printed = Printer::save(game, name, 160, height, draw);
  scene.say(printed ? game.strings(success) + Printer::savedWhereText(game, *printed)
                    : game.strings("Printer error!\n%s", printed.error()));
}

std::span<const MapModule> developerMaps() { return DEVELOPER_MAPS; }

}  // namespace gen1
