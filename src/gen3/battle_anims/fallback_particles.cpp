// Particles that strike, glow and fade in place; and where each particle begins.
#include "gen3/battle_anims/fallback_particles.hpp"

#include "gen3/battle_view/anim_create.hpp"

namespace gen3::fallback {

// --- beginnings and aims

namespace {
// Says which battler a particle starts at and which arguments hold its offset. Row is the plain
// case: args 0 and 1 are the offset and the script's row names the battler.
enum class Aims : uint8_t { Row, Cutting, Slash, Bite, Thrown, Diagonal, Attacker, Target, Third, First, Noise };
struct Known {
  Aims aims;
  std::string_view names;  // each with a blank on both sides
};
}  // namespace
// The first entry that holds the name wins. Pieces of a long list are joined as they stand, so
// each has to end with a blank, or two names would grow into one.
static constexpr Known AIMS[] = {
    {Aims::Cutting, " CuttingSlice AirCutterSlice "},
    {Aims::Slash, " SlashSlice FalseSwipeSlice ClawSlash FurySwipes "},
    {Aims::Bite, " Bite Fang SuperFang "},
    {Aims::Thrown,
     " ThrowProjectile BulletSeed WaterBubbleProjectile SludgeProjectile BoneHitProjectile TranslateAnimSpriteToTargetDezLocation "
     "TranslateLinearSingleSineWave PainSplitProjectile RedHeartProjectile ThrowMistBall "},
    {Aims::Diagonal, " TravelDiagonally EmberFlare BurnFlame "},
    {Aims::Noise, " RoarNoiseLine "},
    {Aims::Attacker, " FireRing FireSpiralOutward FirePlume LargeFlame EruptionLaunchRock WillOWispOrb "},
    {Aims::Target,
     " AbsorptionOrb BubbleEffect ConfuseRayBallSpiral ConstrictBinding CrossChopHand DizzyPunchDuck Electricity EllipticalGust "
     "FlatterSpotlight IceEffectParticle InitIceBallParticle ItemSteal Lick PresentHealParticle SlidingKick SmallDriftingBubbles "
     "SpinningKickOrPunch SporeParticle Spotlight StompFoot TealAlert WaterGunDroplet WaveFromCenterOfTarget FireCross FireSpread "
     "FireSpiralInward Sunlight WeatherBallDown EruptionFallingRock WillOWispFire "},
    {Aims::Third,
     " SpriteOnDezPos SpinningSparkle HitSplatBasic HitSplatPersistent HitSplatRandom CrossImpact FlashingHitSplat BasicFistOrFoot "
     "RevengeScratch ParticleInVortex SmallBubblePair WhirlwindLine "},
    {Aims::First, " EndureEnergy "}};

static Aims aimsOf(const AnimVm& vm, const Value& row) {
  const std::string name = routineOf(vm, row).name;
  // With a blank on both sides just whole names match: "AnimFang" becomes " Fang ", which is not
  // found inside "SuperFang". A name in no list falls to Row.
  const std::string bare = " " + name.substr(name.starts_with("Anim") ? 4 : 0) + " ";
  for (const Known& known : AIMS)
    if (known.names.find(bare) != known.names.npos) return known.aims;
  return Aims::Row;
}

// Places the sprite and works out `to`, `home` and the number of pictures. The motions rely on all
// of these, so they create this object before they move anything.
FallbackParticle::FallbackParticle(AnimSprite& sprite, SpriteFlow& flow) : s(sprite), f(flow), words(sprite, flow) {
  // The lists of its template are not played.
  f.frames = {};
  f.turns = {};
  const AnimVm& vm = *f.vm;
  const Value row(s.row);
  const Aims aims = aimsOf(vm, row);
  const bool turned = vm.isReversed();
  auto aside = [&](int x) { return turned ? -x : x; };
  auto named = [&](int word, bool otherwise) {  // whether that argument means the target
    // The script's own list counts from 1, hence the + 1. It is read directly because an argument
    // may be a word such as "attacker" as well as a number.
    const Value value = row["args"][word + 1];
    return value.isNone() ? otherwise : value != 0 && value != "attacker";
  };
  bool atTarget = row["animBattler"] == "target";
  int x = aside(words(0)), y = words(1);
  switch (aims) {
    case Aims::Noise:
      x = aside(words(0, 24));
      way = words(2);
      atTarget = false;
      break;
    case Aims::Thrown:
    case Aims::Attacker:
      atTarget = false;
      break;
    case Aims::Diagonal:
      // Index 6 in the script's list is the same argument as words(5), once as a word and once as
      // a number.
      atTarget = words(5) == 1 || row["args"][6] == "target";
      break;
    case Aims::Cutting:
      way = words(2);
      // The sideways start is fixed by the way and arg 0 is not read; cutting() flies from there
      // across the target.
      x = way == 0 ? 40 : -40;
      y = words(1, -32);
      atTarget = true;
      f.hFlip = way == 1;
      break;
    case Aims::Bite:
    case Aims::Target:
      atTarget = true;
      break;
    case Aims::Third:
      atTarget = named(2, atTarget);
      break;
    case Aims::Slash:
      // Arg 0 names the battler here, so the offset moves on to args 1 and 2. The fall through
      // then reads arg 0.
      x = aside(words(1));
      y = words(2);
      [[fallthrough]];
    case Aims::First:
      atTarget = named(0, true);
      break;
    case Aims::Row:
      break;
  }
  // Has to come before the tiles are counted below, as the size of a picture decides how many the
  // sheet holds.
  if (aims == Aims::Cutting || aims == Aims::Slash || aims == Aims::Bite || aims == Aims::Noise) s.w = s.h = 32;
  const int anchor = atTarget ? f.target() : f.attacker();
  // A diagonal flight aims from the battler it starts at, so args 2 and 3 lead it away from there
  // and not to the target.
  Spot at = vm.center(anchor), goal = vm.center(aims == Aims::Diagonal ? anchor : f.target());
  if (aims == Aims::Cutting && !f.isFoe(anchor)) at.y += 8;
  if (aims == Aims::Thrown || aims == Aims::Diagonal) {
    goal.x += aside(words(2));
    goal.y += words(3);
  }
  f.place({at.x + x, at.y + y});
  // Both goals are counted from the start, offset included: a start at 50 + 8 and a goal at 170
  // give 112. An offset equal to `to` is therefore exactly the goal.
  to = {goal.x - at.x - x, goal.y - at.y - y};
  const Spot user = vm.center(f.attacker());
  home = {user.x - at.x - x, user.y - at.y - y};
  tiles_ = std::max(s.w / 8 * (s.h / 8), 1);
  // A 32 by 128 px sheet has 64 tiles, so with 16 tiles to a picture it holds 4. The count is at
  // least 1, since motions divide by it.
  if (s.tag && s.tag->w) cells_ = std::max(s.tag->w * s.tag->h / 64 / tiles_, 1);
}

// --- particles that stay in place

static void fadeAfter(FallbackParticle& p, int frames) {
  // Up to call `frames` the formula gives 1 or more and is cut to 1; then alpha drops by a sixth a
  // call and is 0 at the last.
  p.live(frames + 6, [&](int n) { p.s.alpha = std::min(1.f, 1 - float(n - frames) / 6); });
}
static void splat(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  fadeAfter(p, 10);
}
static void splatByChance(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  // Drawn once, before the fade, so the splat stays where it lands, up to 16 px off on either
  // axis.
  f.offset(f.chance(33) - 16, f.chance(33) - 16);
  fadeAfter(p, 8);
}
static void slice(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  p.live(16, [&](int n) { p.once(n, 4); });
}
static void eclipse(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  p.live(42, [&](int n) {
    // Two rounds of 21 calls, with seven steps of three calls each. The pictures run 0, 1, 2, 3,
    // 2, 1, 0, and the way back is mirrored, so four pictures show a whole eclipse.
    const int step = (n - 1) % 21 / 3;
    p.cell(step < 4 ? step : 6 - step);
    f.hFlip = step > 3;
  });
}
static void allCells(AnimSprite& s, SpriteFlow& f) {
  // This has to come first: eclipse() creates a FallbackParticle of its own, and two would place
  // the sprite twice.
  if (s.tag && s.tag->name == "ECLIPSING_ORB") return eclipse(s, f);
  FallbackParticle p(s, f);
  // The life follows the sheet: three calls for each picture, so five pictures last 15 calls.
  p.live(3 * p.cells(), [&](int n) { p.once(n, 3); });
}
static void glitter(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  p.live(20, [&](int n) { p.cycle(n, 3); });
}
static void turningOrb(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  p.live(28, [&](int n) {
    s.rotation += .15f;
    // One and a half waves: it grows to 1.25, shrinks to .75, grows again and ends at its own
    // size.
    s.scaleX = s.scaleY = 1 + .25f * float(std::sin(3 * M_PI * n / 28));
  });
}
static void wall(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  s.additive = true;
  // Alpha swings twice between .25 and .95, so the wall neither vanishes nor turns quite solid.
  p.live(36, [&](int n) { s.alpha = .6f + .35f * float(std::sin(4 * M_PI * n / 36)); });
}
static void finger(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  // Three full swings of .35 radians to either side, ending upright.
  p.live(36, [&](int n) { s.rotation = .35f * float(std::sin(6 * M_PI * n / 36)); });
}
static void lightning(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  p.live(20, [&](int n) { p.once(n, 4); });
}
// args: 2 frames, 4 which of four pictures
static void fist(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  // The mask keeps the number from 0 to 3 whatever the script says: 5 shows picture 1. It is set
  // once, and the empty body below merely holds it.
  p.cell(p.words(4) & 3);
  p.live(std::max(12, p.words(2, 18)), [](int) {});
}
static void electricity(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  p.live(16, [&](int n) {
    // Both the place and the mirroring are drawn anew on each call, within 8 px of the start,
    // which makes it flicker.
    f.offset(f.chance(17) - 8, f.chance(17) - 8);
    f.hFlip = f.chance(2) != 0;
    p.cycle(n, 2);
  });
}
static void spinningOrb(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  p.live(24, [&](int) { s.rotation += .15f; });
}
static void wave(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  p.live(20, [&](int n) { s.alpha = 1 - part(n, 20); });
}
static void sunlight(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  p.live(30, [&](int n) { s.alpha = swell(n, 30); });
}

// Enters one callback under many names. A name that is already there gets the new callback. Names
// must be parted by a single blank, as two in a row would enter an empty name.
void addAll(AnimNames& names, SpriteCallback callback, std::string_view all) {
  while (!all.empty()) {
    // Without a further blank, find() gives npos; the smaller of the two then takes the rest as
    // the last name, and the cut below stops at the end of the text.
    const size_t end = std::min(all.find(' '), all.size());
    names.callbacks.insert_or_assign(std::string(all.substr(0, end)), callback);
    all.remove_prefix(std::min(end + 1, all.size()));
  }
}

// As with the flights, the names here choose what a particle does in its place, while AIMS chooses
// the place. A name missing there still works, with the plain Row start.
void addFallbackParticles(AnimNames& names) {
  for (const auto& [callback, all] : std::initializer_list<std::pair<SpriteCallback, std::string_view>>{
           {sprite<splat>, "HitSplatBasic CrossImpact FlashingHitSplat HitSplatPersistent"},
           {sprite<splatByChance>, "HitSplatRandom HitSplatHandleInvert"},
           {sprite<slice>, "SlashSlice ClawSlash FalseSwipeSlice FalseSwipePositionedSlice FurySwipes RevengeScratch Bite Fang SuperFang"},
           {sprite<allCells>,
            "SpriteOnDezPos AngerMark TealAlert TearDrop PinkHeart RedHeartRising BlockX RedX SpiderWeb StringWrap MovementWaves "
            "BellyDrumHand HelpingHandClap SmellingSaltsHand ClappingHand ClappingHand2 ForesightMagnifyingGlass MeanLookEye BentSpoon "
            "Pencil ThoughtBubble TrickBag BatonPassKivball Present Moon Angel Devil QuestionMark SmellingSaltExclamation "
            "WeakFrustrationAngerMark KnockOffStrike LockOnTarget LockOnMoveTarget MilkBottle Leer FlatterSpotlight Spotlight "
            "FistOrFootRandomPos Lick Conversion Conversion2 RaiseSprite ComplexPaletteBlend IngrainRoot FrenzyPlantRoot ConstrictBinding "
            "ThunderWave AssistPawprint"},
           {sprite<eclipse>, "EclipsingOrb"},
           {sprite<glitter>, "GrantingStars SparklingStars EyeSparkle WallSparkle MoonlightSparkle GreenStar"},
           {sprite<turningOrb>,
            "DragonDanceOrb MeteorMashStar ReversalOrb SpitUpOrb SwallowBlueOrb SuperpowerOrb SuperpowerRock SuperpowerFireball "
            "EndureEnergy "
            "TailGlowOrb ThunderboltOrb GrowingShockWaveOrb SharpenSphere TriAttackTriangle"},
           {sprite<wall>, "DefensiveWall GuardRing BlendThinRing Protect WhiteHalo UproarRing"},
           {sprite<finger>, "MetronomeFinger FollowMeFinger TauntFinger"},
           {sprite<lightning>, "Lightning ElectricPuff ElectricBoltSegment ShockWaveLightning"},
           {sprite<fist>, "BasicFistOrFoot SpinningKickOrPunch SlidingKick JumpKick StompFoot CrossChopHand"},
           {sprite<electricity>, "Electricity SparkElectricity ThunderboltSegment"},
           {sprite<spinningOrb>, "SolarBeamBigOrb SolarBeamSmallOrb GrowingChargeOrb"},
           {sprite<wave>, "WaveFromCenterOfTarget AirWaveCrescent SoundWave SimpleFadeOut"},
           {sprite<sunlight>, "Sunlight"}})
    addAll(names, callback, all);
}

}  // namespace gen3::fallback
