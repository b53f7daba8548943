// `Diorama`: the diorama of one running game, with the state that its parts keep between frames. Each part has a record here, and functions
// that take the whole diorama.
#pragma once

#include "base/format.hpp"
#include "base/guard.hpp"
#include "gen3/session/game.hpp"
#include "mods/handle.hpp"
#include "render/renderer.hpp"
#include "voxel/air.hpp"
#include "voxel/decision.hpp"
#include "voxel/frame.hpp"
#include "voxel/frame_hooks.hpp"
#include "voxel/land.hpp"
#include "voxel/memories.hpp"
#include "voxel/quality.hpp"
#include "voxel/whole_maps.hpp"

namespace voxel {

struct Diorama {
  Diorama(gen3::Game& running, mods::ModHandle& handle)
      : game(running), mod(handle), renderer(*running.renderer), g(*running.renderer->graphics), clock(running.services.clock) {}

  gen3::Game& game;
  mods::ModHandle& mod;
  render::Renderer& renderer;
  host::Graphics& g;
  host::Clock& clock;

  Settings settings;
  LiveSettings live;
  bool installed = false;
  Outdoors outdoors;
  MapMemory maps{game};
  TileVerdicts verdicts;
  std::map<int, ArtCheck> art;  // by pair of tilesets
  Memories memories{*this};

  Health health;
  FrameState frameState{clock};
  Capture view;
  Framing framing;
  Scene scene{g};
  Land land;
  std::unique_ptr<Job> job;  // builds the next landscape
  std::string_view phase;    // what the current build is doing
  WholeMaps wholes;
  Quality quality;
  Air air;

  const Preset& preset() const { return settings.preset(quality.tier); }
  double now() const { return clock.now(); }
  std::optional<int> darkness() const;  // radius in px that is lit around the player in a dark cave; none: everything is lit
};

}  // namespace voxel
