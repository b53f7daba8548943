#include "gen3/field/field_effects.hpp"

#include "gen3/field/field.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // nothing here is built yet

namespace gen3 {

class FxDunmere {};
class FldeffMisc {};

FieldEffects::FieldEffects(Field& field) : field_(field) {}
FieldEffects::~FieldEffects() = default;

void FieldEffects::step() {}
void FieldEffects::stepSurfBob() {}
void FieldEffects::resetSurfBob() {}
auto FieldEffects::surfPlayerY2() const -> int { return {}; }
void FieldEffects::collectActors(std::vector<FieldActor>& actors, float camX, float camY) {}
void FieldEffects::drawBehind(float camX, float camY) {}
void FieldEffects::drawFront(float camX, float camY) {}
void FieldEffects::drawOverlay(float camX, float camY) {}
auto FieldEffects::bgFlashAlpha() const -> float { return {}; }
void FieldEffects::invalidate() {}
void FieldEffects::reset() {}
void FieldEffects::tallGrassAt(int cx, int cy, bool seekEnd) {}
void FieldEffects::leaveTallGrass() {}
void FieldEffects::clearTallGrass() {}
void FieldEffects::startCutGrass(int cx, int cy, Done done) {}
void FieldEffects::startFlash(Done done) {}
void FieldEffects::startLandingShake(Done done) {}
auto FieldEffects::animateFlashLevel(int from, int to) -> bool { return {}; }
void FieldEffects::startFlyOut(Done flownOff) {}
void FieldEffects::startFlyIn(Done done) {}
void FieldEffects::startTeleportOut(Done risen) {}
void FieldEffects::startTeleportIn(Done done) {}
void FieldEffects::startSweetScent(Done done) {}
void FieldEffects::startBgFlash(int duration) {}
auto FieldEffects::startMovePuzzleRock(const Value& localId, int x, int y, int frames) -> bool { return {}; }
auto FieldEffects::startDestroyPuzzleRock(const Value& localId, const Value& graphicsId) -> bool { return {}; }
void FieldEffects::startEmote(ObjectEvent* over, std::string_view emote, Done done) {}
auto FieldEffects::setFieldEffectArgument(int slot, int value) -> bool { return {}; }
auto FieldEffects::fieldEffectArgument(int slot, int otherwise) const -> int { return {}; }
void FieldEffects::clearFieldEffectArguments() {}
auto FieldEffects::fldeffName(int number) const -> std::string_view { return {}; }
auto FieldEffects::doFieldEffect(int number) -> bool { return {}; }
auto FieldEffects::isFieldEffectActive(int number) const -> bool { return {}; }
void FieldEffects::waitFieldEffect(int number, Done done) {}

}  // namespace gen3
