// Until the build knows them.
#include "practice/sound/effects.cpp"
#include "practice/sound/practice_sound.cpp"
#include "practice/sound/score.cpp"
#include "practice/sound/songs_battles.cpp"
#include "practice/sound/songs_places.cpp"
#include "practice/sound/songs_roads.cpp"
#include "practice/sound/songs_scenes.cpp"
