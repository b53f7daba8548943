// Field effects started by scripts: by the cartridge's number, with arguments in sixteen slots.
#include "gen3/field/effects_dunmere.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_effects_running.hpp"
#include "gen3/field/fixture_animations.hpp"
#include "gen3/field/fldeff_misc.hpp"
#include "gen3/field/objects.hpp"

namespace gen3 {

static constexpr std::string_view HEALING = "FLDEFF_KIVCENTER_HEAL";

// --- arguments

bool FieldEffects::setFieldEffectArgument(int slot, int value) {
  if (slot < 0 || size_t(slot) >= arguments_.size()) return false;
  arguments_[size_t(slot)] = value;
  return true;
}

int FieldEffects::fieldEffectArgument(int slot, int otherwise) const {
  return slot >= 0 && size_t(slot) < arguments_.size() ? arguments_[size_t(slot)].value_or(otherwise) : otherwise;
}

// --- names

std::string_view FieldEffects::fldeffName(int number) const { return field_.game.constantSet().name("field_effects", number, "FLDEFF_"); }

bool FieldEffects::doFieldEffect(int number) {
  const std::string_view name = fldeffName(number);
  if (const auto own = HANDLERS.find(name); own != HANDLERS.end()) return own->second();
  return dunmere() && misc_->start(name).value_or(false);
}

void FieldEffects::installHandlers() {
  auto argument = [this](int slot, int otherwise) { return fieldEffectArgument(slot, otherwise); };
  HANDLERS = {{"FLDEFF_MOVE_PUZZLE_ROCK",
               [=, this] { return startMovePuzzleRock(argument(0, 1), argument(3, 15), argument(4, 12), argument(5, 5)); }},
              {"FLDEFF_DESTROY_PUZZLE_ROCK", [=, this] { return startDestroyPuzzleRock(argument(0, 1)); }},
              {std::string(HEALING), [this] { return field_.fixtures->startHealing(); }}};
  for (const auto& [name, emote] : {std::pair("FLDEFF_EXCLAMATION_MARK_ICON", "exclamation"),
                                    {"FLDEFF_QUESTION_MARK_ICON", "question"},
                                    {"FLDEFF_HEART_ICON", "heart"}})
    HANDLERS[name] = [this, emote = std::string_view(emote)] { return emoteByScript(emote); };
}

// In the second family only; scripts of the first one show emotes in another way.
bool FieldEffects::emoteByScript(std::string_view emote) {
  if (field_.game.profile().field.emotes.empty()) return false;
  const int localId = fieldEffectArgument(0);
  ObjectEvent* over = localId == Objects::AVATAR ? nullptr : field_.objects->find(localId);
  startEmote(over, emote, {});
  std::get<effect::Emote>(running_.back()->what).nobody = !over && localId != Objects::AVATAR;
  return true;
}

// --- scripts that wait for an effect

bool FieldEffects::isFieldEffectActive(int number) const {
  const std::string_view name = fldeffName(number);
  if (name.empty()) return false;
  if (name == HEALING) return field_.fixtures->healing();
  for (const auto& running : running_)
    if (running && running->effectName == name) return true;
  const FxDunmere* own = dunmere();
  return own && (own->isActive(name) || misc_->isActive(name));
}

void FieldEffects::waitFieldEffect(int number, Done done) {
  const std::string_view name = fldeffName(number);
  if (name == HEALING) return field_.fixtures->waitHealing(std::move(done));
  // The rings on the water end only with the script itself, so it must not wait for them.
  if (name != "FLDEFF_WATER_SURFACING" && isFieldEffectActive(number)) {
    waiters_.push_back({number, std::move(done)});
    return;
  }
  if (done) done();
}

// Callbacks that are added meanwhile are checked in the next step.
void FieldEffects::resolveWaiters() {
  if (waiters_.empty()) return;
  std::vector<Waiter> waiting = std::exchange(waiters_, {});
  for (Waiter& waiter : waiting) {
    if (isFieldEffectActive(waiter.number))
      waiters_.push_back(std::move(waiter));
    else if (waiter.done)
      waiter.done();
  }
}

}  // namespace gen3
