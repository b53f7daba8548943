// Particles that fly, fall, drift and circle.
#include "gen3/battle_anims/fallback_particles.hpp"

namespace gen3::fallback {

static double real(const SpriteFlow& f) { return f.chance(65536) / 65536.; }  // below 1
static double turned(int angle) { return angle * M_PI / 128; }                // 256 = a whole turn

// --- from one place to another

struct Flight {
  // `height` is the lift above the straight line at half way, in pixels; with 0 the path stays
  // straight. `calls` is also the divisor for the share of the way done, so it has to be at least
  // 1.
  int calls, height = 0, frames = 0;  // `frames`: of each picture; 0: there is only one
};
static void fly(FallbackParticle& p, Spot to, const Flight& how) {
  p.live(how.calls, [&](int n) {
    const double u = part(n, how.calls);
    // The sine is 0 at both ends and 1 half way, so the arch bends the path without moving its
    // start or its goal. With {16, 20} the 8th call is 20 px above the straight line. y grows
    // downwards, hence the minus.
    p.offset(to.x * u, down(to.y * u) - how.height * std::sin(M_PI * u));
    if (how.frames) p.cycle(n, how.frames);
  });
}
static void thrown(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  fly(p, p.to, {16, 20});
}
// args: 2 height, 3 frames
static void absorbed(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  // It flies to `home`, the attacker's centre as seen from its start, whichever battler it starts
  // at. However few frames the script asks for, it takes 12.
  fly(p, p.home, {std::max(12, p.words(3, 20)), p.words(2, 16), 3});
}
// args: 4 frames
static void gliding(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  fly(p, p.to, {std::max(1, p.words(4, 20)), 0, 4});
}
static void pointed(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  // The path is a straight line, so one angle set before the flight holds to its end. A goal of
  // {40, 40} gives a quarter of pi, half way between right and down.
  s.rotation = float(std::atan2(p.to.y, p.to.x));
  fly(p, p.to, {16});
}
static void iceBeam(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  p.live(18, [&](int n) {
    s.rotation += .2f;
    // The place is worked out anew from n, so no rounding adds up: a goal 90 px away is neared by
    // 5 px a call. The turning does add up, to 3.6 radians over the 18 calls.
    p.offset(p.to.x * n / 18. + .5, p.to.y * n / 18. + .5);
  });
}
// args: 2, 3 distance, 4 frames
static void needle(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  // The goal is args 2 and 3 themselves, counted from the start, and not p.to. The same pair gives
  // the angle, so the needle points along its path.
  const Spot to{p.words(2), p.words(3)};
  s.rotation = float(std::atan2(to.y, to.x));
  fly(p, to, {std::max(8, p.words(4, 16))});
}
static void spreading(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  // The script gives the sideways distance for one side of the field; it is mirrored when the foe
  // attacks, while the distance down is the same for both.
  fly(p, {f.mirrorForFoe(p.words(2)), p.words(3)}, {std::max(1, p.words(4, 16)), 0, 3});
}

// --- paths of their own

static void cutting(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  // The constructor has set `way` and the matching start: way 0 begins 40 px to the right and
  // flies left, way 1 begins 40 px to the left and flies right. 1024 is 4 px a call.
  int vx = p.way == 1 ? 1024 : -1024, vy = 1024, x = 0, y = 0;  // 1/256 px
  p.live(20, [&](int n) {
    x += vx;
    y += vy;
    // For ways 0 and 1 this works against vx, so the cut slows down on its way: from 1024 to 544
    // in 20 calls. Way 0 ends 63 px left of and 62 px below its start, which carries it across the
    // target.
    vx += p.way == 0 ? 24 : -24;
    vy -= 24;
    // The sums keep the fractions; the shift gives whole pixels and rounds down for negative
    // values too, so -15920 becomes -63 and not -62.
    f.offset(x >> 8, y >> 8);
    p.once(n, 5);
  });
}
static void noise(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  constexpr int SPEED = 640;
  // Way 0 rises, way 1 falls and any other way flies level. 640 is 2.5 px a call, so 14 calls
  // cover 35 px along an axis.
  const int vx = f.mirrorForFoe(SPEED), vy = p.way == 0 ? -SPEED : p.way == 1 ? SPEED : 0;
  f.vFlip = p.way == 1;
  f.hFlip = f.isFoe(f.attacker());
  p.live(14, [&](int n) {
    f.offset(n * vx >> 8, n * vy >> 8);
    // Two pictures take turns, three calls each: cells 0 and 1 for the slanting lines, 2 and 3 for
    // the level one. The falling line uses the slanting cells too, turned over by vFlip.
    p.cell((n - 1) / 3 % 2 + (vy ? 0 : 2));
  });
}
// args: 2 frames, 3 speed down (1/256 px), 4 how far it sways, 5 how fast
static void powder(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  const int far = f.mirrorForFoe(p.words(4, 5));
  // The sway is a sine of 256 steps a turn. With the defaults it is widest, 5 px, at call 64, and
  // the particle has sunk 25 px when its 80 calls are over.
  p.live(p.words(2, 80), [&](int n) { p.offset(far * std::sin(turned(n * p.words(5, 1))), n * p.words(3, 80) / 256.); });
}
// args: 2, 3 speed
static void petal(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  p.live(32, [&](int n) {
    // The speeds are added to the offset on each call, so 1 and 1 carry it 32 px aside and 32 px
    // down in all. Computing the place from n here as well would count the way twice.
    s.ox += float(f.mirrorForFoe(p.words(2, 1)));
    s.oy += float(p.words(3, 1));
    p.cycle(n, 4);
  });
}
// args: 2 frames, 3, 4 speed
static void fireCross(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  p.live(std::max(1, p.words(2, 13)), [&](int n) {
    s.ox += float(f.mirrorForFoe(p.words(3)));
    s.oy += float(p.words(4));
    p.cycle(n, 3);
  });
}
// args: 2 frames, 3 speed up and down, 4 speed aside
static void plume(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  const int calls = p.words(2, 20);
  p.live(calls, [&](int n) {
    s.ox += float(f.mirrorForFoe(p.words(4)));
    s.oy += float(p.words(3, -2));
    // It loses two fifths of its strength while it rises and is still at .6 when it ends; by
    // default it is 40 px up by then.
    s.alpha = 1 - .4f * part(n, calls);
    p.cycle(n, 3);
  });
}
static void fallingRock(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  p.live(20, [&](int n) {
    // The square makes it fall faster and faster: it is 45 px above its place after 10 calls, and
    // on it after 20. The place the constructor chose is thus where it lands.
    p.offset(0, -60 + 60 * part(n, 20) * part(n, 20));
    p.cycle(n, 3);
  });
}
static void weatherBall(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  p.live(20, [&](int n) {
    p.offset(0, 48 * n / 20.);
    s.rotation += .1f;
  });
}

struct Rise {  // with a sway
  int calls;
  // `speed` is px up a call, `wide` the sway in px to either side, `swing` the radians of sway a
  // call, and `fades` the share of alpha lost by the end.
  float speed, wide, swing, fades;
};
static void rise(AnimSprite& s, SpriteFlow& f, const Rise& how) {
  FallbackParticle p(s, f);
  p.live(how.calls, [&](int n) {
    // Place and alpha both follow from n alone, so what the offset held before does not matter. A
    // `wide` of 0 gives a straight climb, as flame() has it: 24 calls of .75 px, 18 px in all.
    s.ox = std::round(how.wide * std::sin(how.swing * float(n)));
    s.oy = -how.speed * float(n);
    s.alpha = 1 - how.fades * part(n, how.calls);
    p.cycle(n, 3);
  });
}
static void flame(AnimSprite& s, SpriteFlow& f) { rise(s, f, {24, .75f, 0, 0, 0}); }
static void note(AnimSprite& s, SpriteFlow& f) { rise(s, f, {32, .9f, 8, .15f, 0}); }
static void sleep(AnimSprite& s, SpriteFlow& f) { rise(s, f, {28, .7f, 6, .2f, .7f}); }
static void bubble(AnimSprite& s, SpriteFlow& f) { rise(s, f, {18 + f.chance(11), 1.2f, 6, .2945f, .3f}); }

// --- random directions

struct Spray {
  int calls;
  double wide, up, by, falls;  // px a frame: `wide` across both sides, `up` at least, `by` more by chance
  float turns = 0, fades = 0;
};
static void spray(AnimSprite& s, SpriteFlow& f, const Spray& how) {
  FallbackParticle p(s, f);
  // The random number is centred on 0, so half of `wide` goes to either side: 2.5 gives speeds
  // from -1.25 to 1.25.
  const double vx = how.wide * (real(f) - .5);
  double vy = -how.up - how.by * real(f), x = 0, y = 0;
  p.live(how.calls, [&](int n) {
    x += vx;
    // `falls` is added to the speed before the speed is added to the place, so it counts from the
    // first call. A splash that starts at nearly 2 px up a call with .18 turns back after about 11
    // calls.
    y += vy += how.falls;
    p.offset(x, y);
    s.rotation += how.turns;
    s.alpha = 1 - how.fades * part(n, how.calls);
    p.cycle(n, 3);
  });
}
static void splash(AnimSprite& s, SpriteFlow& f) { spray(s, f, {20, 2.5, 0, 2, .18}); }
// Negative `up` and `by` turn the throw downwards: the speed is 1.2 to 2 px down a call, and with
// `falls` at 0 it stays the same.
static void ice(AnimSprite& s, SpriteFlow& f) { spray(s, f, {20, 1.5, -1.2, -.8, 0, .12f}); }
static void dirt(AnimSprite& s, SpriteFlow& f) { spray(s, f, {22, 2, 2.5, 1.5, .25}); }
// args: 2 frames
static void mud(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  const int calls = std::max(10, p.words(2, 20)), vx = f.chance(25) - 12, vy = -15 - f.chance(16);
  p.live(calls, [&](int n) {
    const double t = n / 10.;
    // A throw under gravity with ten calls to a unit of t. At vy = -15 and 20 calls, t ends at 2
    // and the mud is 30 - 7.6 = 22.4 px up.
    p.offset(vx * t, vy * t + 1.9 * t * t);
    s.alpha = 1 - part(n, calls);
  });
}
static void burst(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  // Any direction of the full circle, at 1.5 to 3.5 px a call, so the pieces end between 36 and 84
  // px away, just as they have faded out.
  const double angle = 2 * M_PI * real(f), speed = 1.5 + 2 * real(f);
  p.live(24, [&](int n) {
    p.offset(n * speed * std::cos(angle), n * speed * std::sin(angle));
    s.alpha = 1 - part(n, 24);
  });
}
static void smallBubble(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  // One draw gives both signs: 0 to 255 stays as a speed down, 256 to 511 becomes 0 to -255. It
  // thus drifts less than 1 px a call up or down, but 1 to 2 px aside.
  const int vx = 256 + f.chance(256), up = f.chance(512), vy = up > 255 ? 256 - up : up;
  // An odd vx flies left, an even one right. The sign is put on after the shift, so both sides
  // round alike.
  p.live(21, [&](int n) { f.offset((n * vx >> 8) * (vx % 2 ? -1 : 1), n * vy >> 8); });
}

// --- circles

static void circle(FallbackParticle& p, double radius, double angle, double flat) {
  // `flat` shrinks the height alone, which makes the circle look tilted: radius 20 with .6 is 20
  // px wide and 12 px high to either side.
  p.offset(radius * std::cos(angle), flat * radius * std::sin(angle));
}
static void duck(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  p.live(36, [&](int n) { p.offset(16 * std::cos(4 * M_PI * n / 36), 6 * std::sin(4 * M_PI * n / 36) - 8); });
}
static void vortex(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  p.live(32, [&](int n) {
    s.rotation = .22f * float(n);
    circle(p, 24 * (1 - .4 * n / 32), .22 * n, .45);
    // circle() sets the offset afresh, so the climb has to come after it or it would be lost. It
    // reaches 19 px, while the radius shrinks from 24 to 14.4.
    s.oy -= down(.6 * n);
    p.cycle(n, 3);
  });
}
// args: 2 radius, 3 frames, 4 first angle, 5 speed
static void spark(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  p.live(std::max(12, p.words(3, 24)), [&](int n) {
    // The first angle counts 256 to a turn, but the speed counts .05 radians: the default 8 is .4
    // a call, about one and a half turns in 24 calls.
    circle(p, p.words(2, 20), turned(p.words(4)) + .05 * p.words(5, 8) * n, .6);
    s.alpha = n % 3 ? 1 : .4f;
  });
}
static void wisp(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  p.live(32, [&](int n) {
    circle(p, std::max(4., 28 - .7 * n), .15 * n, .6);
    s.alpha = 1 - part(n, 32);
  });
}
// It circles the attacker, flies over and circles the target. args: 2 first angle
static void fireRing(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  constexpr int HERE = 18, WAY = 25, THERE = 31;
  p.live(HERE + WAY + THERE, [&](int n) {
    // `u` is held at 0 for the first 18 calls and at 1 from call 43 on, so one formula serves all
    // three parts. The angle runs on through them, 20 of 256 a call, and the circle has no jump
    // where they meet.
    const double angle = turned(p.words(2) + 20 * (n - 1)), u = std::clamp(part(n - HERE, WAY), 0.f, 1.f);
    f.offset(int(down(28 * std::sin(angle)) + down(p.to.x * u)), int(down(28 * std::cos(angle)) + down(p.to.y * u)));
    p.cycle(n, 4);
  });
}
// args: 2 frames, 3 frames before it begins, 4 where (eighths of a turn)
static void spiral(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  s.visible = false;
  during(p.words(3), [](int) {});
  s.visible = true;
  p.live(p.words(2, 24), [&](int n) {
    // The radius grows by 208/256 px a call, to 18 px at call 24. The angle is kept below 256, as
    // it also picks the picture: one for each eighth of a turn, starting over if the sheet has
    // fewer.
    const int angle = (32 * p.words(4) + 10 * (n - 1)) % 256, radius = (n - 1) * 208 >> 8;
    p.offset(radius * std::sin(turned(angle)), .6 * radius * std::cos(turned(angle)));
    p.cell(angle / 32 % p.cells());
  });
}

// --- stars. args: 2 a tile of the sheet

static void star(FallbackParticle& p) { p.cell(p.words(2) / std::max(p.s.w / 8 * (p.s.h / 8), 1)); }
static void shiningCircle(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  // The tile number becomes a picture number by dividing by the tiles in one picture: at 16 by 16
  // px that is 4, so tile 8 is picture 2.
  star(p);
  p.live(22, [&](int n) { p.offset(24 * std::sin(turned(12 * (n - 1))), 24 * std::cos(turned(12 * (n - 1)))); });
}
static void shiningLine(AnimSprite& s, SpriteFlow& f) {
  FallbackParticle p(s, f);
  star(p);
  s.visible = false;
  during(4, [](int) {});
  s.visible = true;
  // It runs along a diagonal through its place, from {-27, 27} at the first call to {33, -33} at
  // the 13th.
  p.live(13, [&](int n) { f.offset(5 * n - 32, 32 - 5 * n); });
}

// The names stand without a leading "Anim". This list chooses just the motion; where a particle
// begins and aims comes from AIMS in fallback_particles.cpp, so a new name may need a place in
// both.
void addFallbackFlights(AnimNames& names) {
  for (const auto& [callback, all] : std::initializer_list<std::pair<SpriteCallback, std::string_view>>{
           {sprite<cutting>, "CuttingSlice AirCutterSlice"},
           {sprite<noise>, "RoarNoiseLine"},
           {sprite<thrown>, "ThrowProjectile BulletSeed WaterBubbleProjectile SludgeProjectile BoneHitProjectile CoinThrow LeechSeed"},
           {sprite<powder>, "MovePowderParticle SporeParticle"},
           {sprite<absorbed>, "AbsorptionOrb PowerAbsorptionOrb"},
           {sprite<gliding>,
            "TranslateAnimSpriteToTargetDezLocation TranslateLinearSingleSineWave PainSplitProjectile RedHeartProjectile EmberFlare "
            "BurnFlame"},
           {sprite<petal>,
            "FlyingParticle PetalDanceSmallFlower PetalDanceBigFlower SweetScentPetal RazorLeafParticle FallingFeather FlatterConfetti"},
           {sprite<fallingRock>, "FallingRock EruptionFallingRock RockFragment RockTomb FallingCoin"},
           {sprite<flame>, "LargeFlame OutrageFlame OverheatFlame DragonFireToTarget DragonRageFirePlume FireSpiralInward"},
           {sprite<duck>, "DizzyPunchDuck"},
           {sprite<vortex>,
            "ParticleInVortex MoveTwisterParticle WhirlwindLine FlyingSandCrescent OrbitFast OrbitScatter IcePunchSwirlingParticle "
            "PsychoBoost Recycle EllipticalGust RapidSpin"},
           {sprite<pointed>,
            "TranslateStinger BonemerangProjectile SonicBoomProjectile RockBlastRock LeechLifeNeedle ThrowMistBall "
            "SlideHandOrFootToTarget GustToTarget TravelDiagonally"},
           {sprite<iceBeam>, "IceBeamParticle"},
           {sprite<splash>, "SludgeBombHitParticle AcidPoisonDroplet AcidPoisonBubble InitPoisonGasCloudAnim"},
           {sprite<burst>, "ParticleBurst"},
           {sprite<note>,
            "HealBellMusicNote PerishSongMusicNote PerishSongMusicNote2 FlyingMusicNotes SlowFlyingMusicNotes JaggedMusicNote"},
           {sprite<sleep>, "SleepLetterZ LetterZ YawnCloud BlackSmoke BreathPuff"},
           {sprite<spark>, "SparkElectricityFlashing ZapCannonSpark VoltTackleOrbSlide"},
           {sprite<needle>, "NeedleArmSpike Spikes PoisonSting PinMissile"},
           {sprite<mud>, "MudSlap MudShot"},
           {sprite<smallBubble>, "SmallDriftingBubbles"},
           {sprite<bubble>, "BubbleEffect SmallBubblePair WaterPulseBubble WaterGunDroplet WaterPulseRing"},
           {sprite<plume>, "FirePlume"},
           {sprite<spiral>, "FireSpiralOutward"},
           {sprite<weatherBall>, "WeatherBallDown WeatherBallUp ZapCannonBall"},
           {sprite<ice>, "IceEffectParticle SwirlingSnowball IceBallChunk"},
           {sprite<dirt>, "DirtPlumeParticle RockScatter DirtScatter MudSportDirt SandAttackMud MudSand"},
           {sprite<wisp>, "WillOWispFire WillOWispOrb IngrainOrb"},
           {sprite<fireRing>, "FireRing"},
           {sprite<fireCross>, "FireCross"},
           {sprite<spreading>, "FireSpread"},
           {sprite<shiningCircle>, "ShinySparkleOrbit"},
           {sprite<shiningLine>, "ShinySparkle"}})
    addAll(names, callback, all);
}

}  // namespace gen3::fallback
