// The museum's fossils behind glass, and the creature that sings its listeners to sleep.
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "gen1/creatures/follower_creature.hpp"
#include "gen1/scripts/story.hpp"
#include "render/text_box.hpp"
#include "sound/music.hpp"

namespace gen1 {
namespace {

// Shows two fossil pictures with their plaques and plays the singer's performance. A look at a
// case opens a picture box. The singer's talk opens a text box whose tick drives a Performance
// through silence, song and pause, while its sound handle reports that it is still going until the
// last phase is reached. At the end the follower may be put to sleep.
bool look(Overworld& ow, int x, int y) {
  if (ow.player->facing != "up" || x != 2 || (y != 3 && y != 6)) return false;
  bool first = y == 3;
  ow.runner->run([first](Scene& scene) {
    std::string plaque = scene.words(first ? lines::Museum1FFossil1 : lines::Museum1FFossil2);
    std::string picture = first ? "assets/generated/battle/front/fossilresin_dez.png" : "assets/generated/battle/front/fossildome_dez.png";
    scene.game.screens.push(scene.game, "PicBox", picture, plaque);
  });
  return true;
}

// Silence, then the song with a turn every 24 steps, then a pause. The box stays until it is over.
struct Performance {
  // Counted in ticks of the text box; sing converts them to seconds at 60 a second.
  static constexpr int SILENCE = 32, TURN = 24, TAIL = 48;
  static constexpr std::string_view TURNS[] = {"down", "left", "up", "right"};
  enum class Phase { Silence, Spin, Tail, Over } phase = Phase::Silence;
  Overworld& ow;
  Ref<Actor> singer;
  int count = 0;
  size_t facing = 0;

  // Starts from the way the singer already looks, so that the first turn goes on from there.
  // Without a singer, or with no match, it starts from "down".
  Performance(Overworld& ow, Ref<Actor> npc) : ow(ow), singer(std::move(npc)) {
    for (size_t i = 0; singer && i < 4; ++i)
      if (singer->facing == TURNS[i]) facing = i;
  }
  void enter(Phase next) {
    phase = next;
    count = 0;
  }
  void tick() {
    ++count;
    sound::Music* music = ow.game.music;
    if (phase == Phase::Silence && count >= SILENCE) {
      // If the song cannot start, the map's music comes back and the spin is left out. Spin is
      // thus entered only after music was found, and its branch relies on that.
      bool sings = music && music->playOnce(ow.game.data, songs::Music_Singer);
      if (music && !sings) music->restoreMap(ow.game.data);
      enter(sings ? Phase::Spin : Phase::Tail);
    } else if (phase == Phase::Spin && count >= TURN) {
      count = 0;
      // The song is checked once per turn, so its end may be noticed up to 24 ticks late.
      if (!music->oneShotPlaying()) return enter(Phase::Tail);
      facing = (facing + 1) % 4;
      if (singer) singer->facing = TURNS[facing];
    } else if (phase == Phase::Tail && count >= TAIL) {
      // No branch matches Over, so later ticks do nothing and the follower is lulled once.
      phase = Phase::Over;
      lullFollower();
    }
  }
  void lullFollower() {
    Table& party = ow.game.save->child("party");
    // Stops at the first starter follower. One that already has a status does not set off the
    // sleep scene.
    for (int i = 1; Ref<Creature> creature = Creature::at(party, i, ow.game.data); ++i)
      if (FollowerCreature(ow.game).isStarterFollower(creature.get())) {
        if (!creature->status) ow.set("followerCenterSleepScene", true);
        return;
      }
  }
};

void sing(Scene& scene) {
  // Shared, because the box's callbacks go on using it after the setup below has returned.
  auto performance = std::make_shared<Performance>(scene.ow, scene.npc);
  scene.await([&](Scene::Done done) {
    render::TextBoxOptions options;
    auto& box = *(options.automatic = render::TextBoxOptions::Auto{});
    box.tick = [performance] { performance->tick(); };
    box.sound = [performance]() -> render::SoundHandle {
      if (performance->ow.game.music) performance->ow.game.music->stop();
      // An upper limit for the wait: 104 ticks around the longest song allowed, plus one second to
      // spare.
      double longest = (Performance::SILENCE + sound::Music::ONE_SHOT_CEILING + Performance::TURN + Performance::TAIL) / 60. + 1;
      return {[performance] { return performance->phase != Performance::Phase::Over; }, [longest] { return longest; }};
    };
    scene.game.stack->push(
        base::make<render::TextBox>(scene.game, scene.words(lines::Town3KivcenterSinger), std::move(done), std::move(options)));
  });
}

constexpr TalkRow EXHIBIT_TALK[] = {{texts::TEXT_TOWN3KIVCENTER_SINGER, sing}};
constexpr MapModule EXHIBIT_MAPS[] = {{.map = maps::MUSEUM_1F, .onInteract = look}, {.map = maps::TOWN3_KIVCENTER, .talk = EXHIBIT_TALK}};

}  // namespace

std::span<const MapModule> exhibitMaps() { return EXHIBIT_MAPS; }

}  // namespace gen1
