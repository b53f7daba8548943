// Shared by the functions of animation objects. A function runs once a frame; `jt` is its state. In a state that it does not know it does
// nothing, and the object waits for the script.
#pragma once

#include "gen2/battle/anim_objects.hpp"

namespace gen2 {

// Two bytes as one number: whole pixels, and 1/256 of them.
inline void add16(uint8_t& high, uint8_t& low, int delta) {
  int sum = (high << 8 | low) + delta;
  high = uint8_t(sum >> 8);
  low = uint8_t(sum);
}

// A point on a circle about the object's place, `height` times halved to an ellipse.
inline void circle(AnimObject& o, int angle, uint8_t radius, int height = 0) {
  o.yOffset = halved(sine(angle, radius), height);
  o.xOffset = cosine(angle, radius);
}
inline void stepCircle(AnimObject& o, uint8_t angle, uint8_t radius) { circle(o, angle, radius, 2); }

// Sinks on a flat spiral, by a pixel each time that `var1 & mask` is 0.
inline void spiralDescent(AnimObject& o, uint8_t mask) {
  circle(o, o.var1, 0x18, 3);
  o.yOffset += o.var2;
  if (++o.var1 & mask) return;
  if (o.var2 >= 0x28) return o.deinit();
  ++o.var2;
}

// Framesets that functions ask for by name. Where a function adds to one, the related ones follow it directly in the list.
namespace framesets {
constexpr std::string_view KIV_BALL_1 = "BATTLE_ANIM_FRAMESET_KIV_BALL_1", KIV_BALL_2 = "BATTLE_ANIM_FRAMESET_KIV_BALL_2",
                           KIV_BALL_3 = "BATTLE_ANIM_FRAMESET_KIV_BALL_3", KIV_BALL_4 = "BATTLE_ANIM_FRAMESET_KIV_BALL_4",
                           KIV_BALL_5 = "BATTLE_ANIM_FRAMESET_KIV_BALL_5", FLAMETHROWER = "BATTLE_ANIM_FRAMESET_FLAMETHROWER",
                           EMBER = "BATTLE_ANIM_FRAMESET_EMBER", BURNED = "BATTLE_ANIM_FRAMESET_BURNED",
                           RAZOR_LEAF_1 = "BATTLE_ANIM_FRAMESET_RAZOR_LEAF_1", RAZOR_LEAF_2 = "BATTLE_ANIM_FRAMESET_RAZOR_LEAF_2",
                           BIG_ROCK = "BATTLE_ANIM_FRAMESET_BIG_ROCK", PULSING_BUBBLE = "BATTLE_ANIM_FRAMESET_PULSING_BUBBLE",
                           MUSIC_NOTE_1 = "BATTLE_ANIM_FRAMESET_MUSIC_NOTE_1", WATER_GUN_2 = "BATTLE_ANIM_FRAMESET_WATER_GUN_2",
                           WATER_GUN_3 = "BATTLE_ANIM_FRAMESET_WATER_GUN_3", LEECH_SEED_2 = "BATTLE_ANIM_FRAMESET_LEECH_SEED_2",
                           LEECH_SEED_3 = "BATTLE_ANIM_FRAMESET_LEECH_SEED_3", EGG_WOBBLE = "BATTLE_ANIM_FRAMESET_EGG_WOBBLE",
                           EGG_CRACKED_BOTTOM = "BATTLE_ANIM_FRAMESET_EGG_CRACKED_BOTTOM",
                           EGG_CRACKED_TOP = "BATTLE_ANIM_FRAMESET_EGG_CRACKED_TOP", CONFUSE_RAY_1 = "BATTLE_ANIM_FRAMESET_CONFUSE_RAY_1",
                           THUNDER_WAVE_EXTRA = "BATTLE_ANIM_FRAMESET_THUNDER_WAVE_EXTRA", BITE_1 = "BATTLE_ANIM_FRAMESET_BITE_1",
                           BITE_2 = "BATTLE_ANIM_FRAMESET_BITE_2", SOUND_1 = "BATTLE_ANIM_FRAMESET_SOUND_1",
                           AMNESIA_1 = "BATTLE_ANIM_FRAMESET_AMNESIA_1", STRING_SHOT_1 = "BATTLE_ANIM_FRAMESET_STRING_SHOT_1",
                           PARALYZED_FLIPPED = "BATTLE_ANIM_FRAMESET_PARALYZED_FLIPPED", SPEED_LINE_1 = "BATTLE_ANIM_FRAMESET_SPEED_LINE_1",
                           SLUDGE_BUBBLE_BURST = "BATTLE_ANIM_FRAMESET_SLUDGE_BUBBLE_BURST";
}  // namespace framesets

}  // namespace gen2
