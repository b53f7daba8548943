#include "gen3/field/player.hpp"

#include "gen3/field/field.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // nothing here is built yet

namespace gen3 {

Player::Player(Field& field) : state(*field.game.player), field_(field) {}

void Player::reset(int x, int y, std::string_view facing) {
  const PlayerState before = state;
  state = PlayerState();
  state.surfing = before.surfing, state.underwater = before.underwater, state.biking = before.biking, state.bikeType = before.bikeType;
  state.elevation = state.currentElevation = before.elevation;
  state.cellX = state.targetX = state.prevCellX = x, state.cellY = state.targetY = state.prevCellY = y;
  state.px = x * CELL, state.py = y * CELL;
  state.facing = state.moveDir = facing;
}

void Player::syncFromSession(const Gen3Session& session) {
  reset(session.x, session.y, session.facing);
  state.elevation = state.currentElevation = session.elevation;
  state.surfing = session.surfing, state.underwater = session.underwater, state.biking = session.biking, state.bikeType = session.bikeType;
}

void Player::syncSavePosition() {
  Gen3Session& session = field_.session();
  if (!field_.game.map.current.empty()) session.map = field_.game.map.current;
  session.x = state.cellX, session.y = state.cellY, session.facing = state.facing, session.elevation = state.elevation;
  session.surfing = state.surfing, session.underwater = state.underwater, session.biking = state.biking, session.bikeType = state.bikeType;
}

void Player::update(const core::Input* input) {}
auto Player::forcedStep(std::string_view dir, int frames, const StepOptions& options) -> bool { return {}; }
auto Player::forceStep(std::string_view dir, std::function<void()> done) -> bool { return {}; }
auto Player::scriptStep(std::string_view dir, const ScriptStep& step) -> bool { return {}; }
void Player::scriptFace(std::string_view dir) {}
void Player::startAction(Action action) {}
auto Player::bikeStep(int tx, int ty, std::string_view dir, int frames, const BikeStep& options) -> bool { return {}; }
auto Player::fieldTriggers(std::string_view dir) -> std::string_view { return {}; }
auto Player::ordinaryStepFrames(bool run) const -> StepTime { return {}; }
void Player::startStepAnim() {}
void Player::startFieldMove(int frames) {}
void Player::startSurfing(std::function<void()> done) {}
void Player::cancelStep() {}
void Player::syncFromHost() {}
void Player::syncToHost() {}
auto Player::isOnCyclingRoad() const -> bool { return {}; }
auto Player::walkPhase() const -> int { return {}; }
auto Player::drawFlip() const -> bool { return {}; }
auto Player::runPose() const -> bool { return {}; }
auto Player::surfJumpFrame() const -> std::optional<int> { return {}; }
auto Player::acroFrame() const -> std::optional<int> { return {}; }
auto Player::jumpSpriteY() const -> int { return {}; }

}  // namespace gen3
