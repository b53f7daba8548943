/*
 * Checks decoding and playback against a scripted card that keeps the samples it was given and a
 * clock moved by hand. A Speaker tick plays 735 frames, which is 44100 / 60, so one second of
 * sound must last exactly 60 ticks and most expectations are plain sums of ticks. Several tests
 * run the same sums with and without a card, because position and end of a source must not depend
 * on one. The last test opens the audio without useTicks, and there the clock alone moves the
 * sources.
 */
#include "host/audio.hpp"

#include <gmock/gmock.h>

#include <fstream>

#include "host/audio_fixture.hpp"

namespace host {

using testing::ElementsAre;
using tests::Speaker;
using tests::wave;

static std::shared_ptr<const SoundData> shared(SoundData data) { return std::make_shared<const SoundData>(std::move(data)); }

static std::string oggTone() {  // half a second of 400 Hz, one channel at 8000 Hz
  // The path is relative, so the tests have to be started in the folder that contains tests. A
  // missing file gives an empty string here.
  std::ifstream file("tests/host/sound_tone.ogg", std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

// The limit of 1000 ends the loop for a source that never stops, such as a looping one.
static int ticksUntilSilent(Speaker& speaker, Source& source) {
  int ticks = 0;
  for (; source.isPlaying() && ticks < 1000; ++ticks) speaker.tick();
  return ticks;
}

TEST(SoundData, ReadsWavAndOgg) {
  SoundData stereo{22050, 2, {1, -2, 300, -32768}};
  std::string wav = stereo.encodeWav();
  auto again = SoundData::decode(wav);
  ASSERT_TRUE(again);
  EXPECT_EQ(again->samples, stereo.samples);
  EXPECT_EQ(again->rate, 22050);

  // One channel of 8 bits, behind an unknown chunk of odd size.
  using namespace std::string_literals;
  // Chunks are padded to an even length, so the one byte x is followed by a 0 that its size does
  // not count; a reader that forgets this misses "fmt ". The s suffix keeps the zero bytes, at
  // which a plain literal would end.
  std::string bytes =
      "RIFF\0\0\0\0WAVE"s + "note\1\0\0\0x\0"s + "fmt \x10\0\0\0\1\0\1\0\x40\x1F\0\0\x40\x1F\0\0\1\0\x08\0"s + "data\3\0\0\0\0\x80\xFF"s;
  auto narrow = SoundData::decode(bytes);
  ASSERT_TRUE(narrow);
  // Samples of 8 bits are unsigned with 128 as silence: (0 - 128) * 256 = -32768, 128 gives 0, and
  // (255 - 128) * 256 = 32512.
  EXPECT_THAT(narrow->samples, ElementsAre(-32768, 0, 32512));
  EXPECT_EQ(narrow->rate, 8000);

  // Two frames of 4 bytes less 3 bytes leave 5, which is one whole frame.
  EXPECT_EQ(SoundData::decode(wav.substr(0, wav.size() - 3))->frames(), 1u);  // cut off: what is there
  std::string compressed = wav, crowded = wav, endless;
  // Byte 20 is the format tag, where 1 means plain samples, and byte 22 the channel count. Both
  // offsets hold only while encodeWav puts the "fmt " chunk first.
  compressed[20] = 2;
  crowded[22] = 6;
  for (int i = 0; i <= 100; ++i) endless += oggTone();  // each joined one is read from within the one before
  for (const std::string& broken :
       {std::string(), std::string("RIFF"), wav.substr(0, 30), compressed, crowded, endless, oggTone().substr(0, 2000)})
    EXPECT_EQ(SoundData::decode(broken).error(), "unsupported format");

  auto tone = SoundData::decode(oggTone());
  ASSERT_TRUE(tone);
  EXPECT_EQ(tone->frames(), 4000u);
  // Half a second of 400 Hz crosses zero upwards 200 times; the compression is lossy, hence the
  // tolerance.
  int risings = 0;
  for (size_t i = 1; i < tone->samples.size(); ++i) risings += tone->samples[i - 1] < 0 && tone->samples[i] >= 0;
  EXPECT_NEAR(risings, 200, 2);
}

TEST(Audio, AStaticSourceLastsAsLongWithAndWithoutACard) {
  for (bool plugged : {true, false}) {
    Speaker speaker(plugged);
    EXPECT_EQ(speaker.audio->hasDevice(), plugged);
    auto source = speaker.audio->newSource(shared(wave(44100)));
    EXPECT_EQ(source->duration(), 1);
    EXPECT_TRUE(source->play());
    EXPECT_EQ(ticksUntilSilent(speaker, *source), 60);
    EXPECT_EQ(source->tell(), 0);

    source->setPitch(2);
    source->play();
    EXPECT_EQ(ticksUntilSilent(speaker, *source), 30);

    source->setPitch(1);
    source->play();
    speaker.tick(20);
    source->pause();
    speaker.tick(20);
    EXPECT_EQ(source->tellFrames(), 20u * 735);
    source->play();
    EXPECT_EQ(ticksUntilSilent(speaker, *source), 40);

    source->setLooping(true);
    // Half a second is 30 ticks in. 100 more make 130, and after two full rounds of 60 the source
    // stands at tick 10.
    source->seek(0.5);
    source->play();
    speaker.tick(100);
    EXPECT_TRUE(source->isPlaying());
    EXPECT_EQ(source->tellFrames(), 10u * 735);
    source->stop();
    EXPECT_FALSE(source->isPlaying());
    EXPECT_EQ(source->tell(), 0);
  }
}

TEST(Audio, LoudnessOfSourceAndProgram) {
  Speaker speaker;
  auto source = speaker.audio->newSource(shared(wave(44100)));
  source->setVolume(0.5);
  source->setLooping(true);
  source->play();
  speaker.tick(3);
  EXPECT_NEAR(speaker.loudness(), 5000, 50);
  source->setVolume(-1);
  speaker.tick(3);
  EXPECT_EQ(speaker.loudness(), 0);
  // Volumes below 0 count as 0, but those above 1 do amplify: 2 * 10000 = 20000, and the 0.1 of
  // the whole program then makes it 2000.
  source->setVolume(2);
  speaker.tick(3);
  EXPECT_NEAR(speaker.loudness(), 20000, 100);
  speaker.audio->setVolume(0.1);
  speaker.tick(3);
  EXPECT_NEAR(speaker.loudness(), 2000, 50);
  speaker.audio->setVolume(1);
  source->setVolume(1);
  auto sharpness = [&] {  // of the steps between two samples
    speaker.card.heard.clear();
    speaker.tick(2);
    float steepest = 0;
    // Skips the first tick, 735 frames of two samples, so that a filter just changed has settled.
    // The step of 2 compares samples of the same channel.
    for (size_t i = 735 * 2 + 2; i < speaker.card.heard.size(); i += 2)
      steepest = std::max(steepest, std::abs(speaker.card.heard[i] - speaker.card.heard[i - 2]));
    return steepest;
  };
  float sharp = sharpness();
  EXPECT_TRUE(source->setLowpass(0.064));
  EXPECT_LT(sharpness(), sharp / 2);
  EXPECT_TRUE(source->setLowpass(1));
  EXPECT_NEAR(sharpness(), sharp, sharp / 100);
  speaker.audio->stopAll();
  EXPECT_FALSE(source->isPlaying());

  // The variable is needed only while the second Speaker is opened. Setting the volume to 1
  // afterwards must not bring the sound back.
  setenv("VASTREL_BACKGROUND", "1", 1);  // no sound for the rest of the run
  Speaker muted;
  unsetenv("VASTREL_BACKGROUND");
  muted.audio->setVolume(1);
  muted.audio->newSource(shared(wave(44100)))->play();
  EXPECT_EQ(muted.loudness(), 0);
}

TEST(Audio, AQueueFillsUpPlaysAndRunsDry) {
  for (bool plugged : {true, false}) {
    Speaker speaker(plugged);
    auto queue = speaker.audio->newQueue(44100, 2, 3);
    EXPECT_FALSE(queue->play());
    EXPECT_FALSE(queue->queue(wave(735, 1, 1)));  // one channel
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(queue->queue(wave(735 * 4)));
    EXPECT_FALSE(queue->queue(wave(735 * 4)));
    EXPECT_EQ(queue->freeBufferCount(), 0);
    EXPECT_TRUE(queue->play());
    speaker.tick(5);
    // Each piece lasts 4 ticks, so after 5 the first is free again and tellFrames counts one tick
    // into the second. With one more piece queued, 3 * 4 - 1 = 11 ticks remain.
    EXPECT_EQ(queue->freeBufferCount(), 1);
    EXPECT_EQ(queue->tellFrames(), 735u);
    EXPECT_TRUE(queue->queue(wave(735 * 4)));
    EXPECT_EQ(ticksUntilSilent(speaker, *queue), 11);
    EXPECT_EQ(queue->freeBufferCount(), 3);

    EXPECT_TRUE(queue->queue(wave(735)));  // stays silent until it is played
    speaker.tick(3);
    EXPECT_EQ(queue->freeBufferCount(), 2);
    EXPECT_TRUE(queue->play());
    queue->stop();
    EXPECT_EQ(queue->freeBufferCount(), 3);
    EXPECT_FALSE(queue->clone());
  }
}

TEST(Audio, AStreamLoopsSeeksAndEnds) {
  Speaker speaker;
  EXPECT_FALSE(speaker.audio->newStream("no sound at all"));
  auto stream = speaker.audio->newStream(oggTone());
  ASSERT_TRUE(stream);
  EXPECT_EQ(stream->duration(), 0.5);
  stream->play();
  EXPECT_NEAR(ticksUntilSilent(speaker, *stream), 30, 1);
  stream->setLooping(true);
  stream->play();
  // Five full passes and a half leave the stream in the middle, at 0.25 seconds. loudness then
  // uses up one of the 15 ticks left, which is why 14 follow.
  speaker.tick(30 * 5 + 15);
  EXPECT_NEAR(stream->tell(), 0.25, 0.01);
  EXPECT_GT(speaker.loudness(), 5000);
  stream->setLooping(false);  // ends with this pass, whatever was decoded ahead
  EXPECT_NEAR(ticksUntilSilent(speaker, *stream), 14, 1);
  stream->seek(0.4);
  // The clone starts at the beginning and not at 0.4: it has 30 ticks to play, 6 of which pass
  // while the first stream ends.
  auto second = stream->clone();
  EXPECT_TRUE(second->play() && stream->play());
  EXPECT_NEAR(ticksUntilSilent(speaker, *stream), 6, 1);
  EXPECT_NEAR(ticksUntilSilent(speaker, *second), 24, 1);
}

TEST(Audio, EverythingPlaysOnWhenTheCardGoesAndComes) {
  Speaker speaker;
  auto sound = speaker.audio->newSource(shared(wave(44100)));
  auto queue = speaker.audio->newQueue(44100, 2, 8);
  auto paused = sound->clone();
  for (int i = 0; i < 8; ++i) queue->queue(wave(735 * 10));
  for (auto& source : {sound, queue, paused}) source->play();
  speaker.tick(5);
  paused->pause();
  speaker.tick(10);
  speaker.card.plugged = false;
  speaker.tick(10);
  EXPECT_FALSE(speaker.audio->hasDevice());
  EXPECT_THAT(speaker.posted(), ElementsAre("audiosuspend", "audioreset"));
  EXPECT_EQ(sound->tellFrames(), 25u * 735);
  EXPECT_EQ(queue->freeBufferCount(), 2);
  speaker.card.plugged = true;
  // Five seconds on the clock do not move the sources, which go by ticks: sound has played 25,
  // loudness adds one, and 60 - 26 = 34 remain. The queue of 80 ticks is then at 60, with 20 to
  // go.
  speaker.clock.time += 5;
  EXPECT_GT(speaker.loudness(), 5000);
  EXPECT_TRUE(speaker.audio->hasDevice());
  EXPECT_THAT(speaker.posted(), ElementsAre("audiosuspend", "audioreset"));
  EXPECT_EQ(ticksUntilSilent(speaker, *sound), 34);
  EXPECT_EQ(ticksUntilSilent(speaker, *queue), 20);
  EXPECT_EQ(paused->tellFrames(), 5u * 735);
  paused->play();
  EXPECT_EQ(ticksUntilSilent(speaker, *paused), 55);
}

TEST(Audio, ManySourcesShareFewVoices) {
  Speaker speaker;
  std::vector<Ref<Source>> sources{speaker.audio->newSource(shared(wave(7350, 100)))};
  while (sources.size() < 600) sources.push_back(sources[0]->clone());
  size_t playing = 0;
  while (playing < sources.size() && sources[playing]->play()) ++playing;
  // play returns false once the voices are used up. The sounds last 10 ticks, after which the last
  // source finds a voice.
  EXPECT_GE(playing, 64u);
  EXPECT_LT(playing, sources.size());
  speaker.tick(10);
  EXPECT_FALSE(sources[0]->isPlaying());
  EXPECT_TRUE(sources.back()->play());
  sources.back()->release();
  EXPECT_FALSE(sources.back()->play());
  speaker.audio = nullptr;
  EXPECT_FALSE(sources[0]->play());  // a source may outlive the sound system
}

TEST(Audio, WithoutACardTheClockPlays) {
  ScriptedEvents events;
  ScriptedClock clock;
  ScriptedCard none{false, {}};
  auto audio = openAudio(events, clock, &none);
  auto sound = audio->newSource(shared(wave(44100)));
  auto stream = audio->newStream(oggTone());
  stream->setLooping(true);
  sound->play();
  stream->play();
  clock.time = 0.999;
  audio->update();
  EXPECT_TRUE(sound->isPlaying());
  clock.time = 1.001;
  audio->update();
  EXPECT_FALSE(sound->isPlaying());
  clock.time = 100'000;  // the machine slept
  audio->update();
  EXPECT_TRUE(stream->isPlaying());
  // There was no card to lose, so no event tells of one.
  EXPECT_FALSE(events.poll());
}

}  // namespace host
