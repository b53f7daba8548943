/*
 * Renders a song buffer by buffer ahead of playback, with effects in between. run() repeats step()
 * while there is work and otherwise sleeps on the command channel; a step first empties that
 * channel, then renders one buffer or one effect. Both use the same synthesiser, so its settings
 * are the song's except while an effect renders. A song's end goes out as a last piece without
 * data, behind the buffers already queued.
 */
#include "sound/chip_worker.hpp"

#include <chrono>

namespace sound {

void ChipWorker::run() {
  constexpr double IDLE = 0.05;  // seconds; a full look-ahead lasts far longer
  while (!quit_) {
    if (step() || quit_) continue;
    // The command that ends the sleep is taken off the channel here, so it must be handled here;
    // step() sees those after it.
    if (auto command = channels_.commands.wait(IDLE)) std::visit([&](auto& told) { handle(told); }, *command);
  }
}

bool ChipWorker::step() {
  while (auto command = channels_.commands.pop()) std::visit([&](auto& told) { handle(told); }, *command);
  if (quit_) return false;
  bool songWaits = engine_ && channels_.song.count() < LOOKAHEAD;
  if (!effects_.empty() && !(songWaits && produced_ < PREROLL * 2)) {  // a new song gets a lead first, after that effects go before it
    renderEffect();
  } else if (songWaits) {
    renderSong();
  } else {
    return false;
  }
  return true;
}

void ChipWorker::apply(const SynthSettings& settings) {
  synth_.setSampleRate(settings.sampleRate);
  synth_.setStereo(settings.stereo);
  synth_.setChannelVolumes(settings.volumes);
  synth_.setChannelPitches(settings.pitches);
}

void ChipWorker::handle(PlaySong& song) {
  channels_.song.clear();
  take_ = song.take;
  produced_ = 0;
  end_.reset();
  apply(settings_ = song.settings);
  PlayOptions options;
  options.allowLoops = song.allowLoops;
  auto engine = synth_.newEngine(song.banks, song.header, options);
  engine_ = engine ? *engine : nullptr;
  if (!engine) endSong(engine.error());
}

void ChipWorker::handle(StopSong&) {
  channels_.song.clear();
  take_.reset();
  end_.reset();
  engine_ = nullptr;
}

void ChipWorker::handle(ChangeMix& mix) {
  apply(settings_ = mix.settings);
  if (engine_) ChipSynth::applyStereo(*engine_);
  if (!mix.take || !take_) return;
  channels_.song.clear();
  take_ = mix.take;
  if (end_) endSong(end_->error);  // `end_` may have been among the messages that were cleared
}

void ChipWorker::handle(ForgetSounds&) {
  synth_.invalidateBanks();
  effects_.clear();
}

void ChipWorker::handle(RenderEffect& effect) { effects_.push_back(std::move(effect)); }

void ChipWorker::handle(Quit&) { quit_ = true; }

void ChipWorker::renderSong() {
  auto begin = std::chrono::steady_clock::now();
  auto data = synth_.soundData(*engine_, ChipSynth::MUSIC_BUFFER_SAMPLES);
  if (!data) return endSong(data.error());
  std::chrono::duration<double> took = std::chrono::steady_clock::now() - begin;
  // Rendering 0.1 seconds of sound in 0.02 seconds is a load of 0.2; from 1 on the worker can't
  // keep up.
  double load = took.count() / data->duration();
  ++produced_;
  channels_.song.push({*take_, std::move(*data), {}, load});
  if (ChipSynth::finished(*engine_)) endSong();
}

void ChipWorker::endSong(std::string error) {
  engine_ = nullptr;
  // `take_` must be set: PlaySong sets it before its engine is made. The copy in `end_` lets
  // ChangeMix send the end again under a new take.
  end_ = SongPiece{*take_, {}, std::move(error)};
  channels_.song.push(*end_);
}

void ChipWorker::renderEffect() {
  RenderEffect effect = std::move(effects_.front());
  effects_.pop_front();
  apply(effect.settings);
  auto data = synth_.renderEffectData(effect.banks, effect.header, effect.options);
  // The song's engine goes on with this synthesiser, so its settings must be back before the next
  // buffer.
  apply(settings_);
  RenderedEffect answer{effect.ticket, nullptr, data ? "" : data.error()};
  if (data && *data) answer.data = std::make_shared<const host::SoundData>(std::move(**data));
  channels_.effects.push(std::move(answer));
}

}  // namespace sound
