// Commands for music, sounds and cries. Without audio their waits end at once.
#include "gen3/audio/audio.hpp"
#include "gen3/scripts/commands.hpp"

namespace gen3 {

// Text goes on to the audio unchanged, as a name; any other operand is read as a number.
static Value song(const Call& c) { return c.raw(1).isText() ? c.raw(1) : Value(c.number(1)); }

// `BODY` is a lambda without captures, passed as a template argument, so each use becomes a plain
// function that a constexpr row can hold. Without audio the command does nothing.
template <auto BODY>
static void sound(const Call& c) {
  if (c.game.audio) BODY(c, *c.game.audio);
}

template <auto OVER>
static void waitFor(const Call& c) {
  // Looks the audio up afresh at each poll, so the wait also ends if the audio goes away after it
  // began.
  if (c.game.audio) c.wait([&game = c.game] { return !game.audio || OVER(*game.audio); });
}

std::span<const Command> Commands::sounds() {
  // Static because the returned span points into it. The rows whose handler can start a wait carry
  // `true`.
  static constexpr Command ROWS[] = {
      {"play_sound", sound<[](const Call& c, Audio& audio) { audio.playSe(song(c)); }>},
      {"wait_sound", waitFor<[](const Audio& audio) { return !audio.isSePlaying(); }>, true},
      {"play_fanfare", sound<[](const Call& c, Audio& audio) { audio.playFanfare(song(c)); }>},
      {"wait_fanfare", waitFor<[](const Audio& audio) { return audio.isFanfareFinished(); }>, true},
      {"play_music", sound<[](const Call& c, Audio& audio) { audio.playSong(song(c)); }>},
      {"save_music", sound<[](const Call& c, Audio& audio) { audio.setSavedSong(song(c)); }>},
      {"play_default_music", sound<[](const Call&, Audio& audio) { audio.changeMusicToDefault(); }>},
      {"fade_music", sound<[](const Call& c, Audio& audio) {
         // A missing operand and 0 both only fade the music out; any other operand names the song
         // to play after the fade.
         if (c.raw(1).isNone() || c.raw(1) == 0)
           audio.fadeOutBgm();
         else
           audio.fadeOutAndPlay(song(c));
       }>},
      {"play_cry", sound<[](const Call& c, Audio& audio) { audio.playCry(song(c), c.number(2)); }>},
      {"wait_cry", waitFor<[](const Audio& audio) { return audio.isCryFinished(); }>, true},
  };
  return ROWS;
}

}  // namespace gen3
