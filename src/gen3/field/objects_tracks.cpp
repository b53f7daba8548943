// Tracks: movements that scripts have people carry out, action by action. People on a track ignore collisions.
#include "gen3/field/field.hpp"
#include "gen3/field/field_effects.hpp"
#include "gen3/field/objects_track.hpp"
#include "gen3/field/player.hpp"

namespace gen3 {

// An empty list of actions still makes a track. It ends in a later `stepTracks`, so `done` is not
// called from here in that case.
void Objects::startTrack(const Value& localId, const std::vector<MovementAction>& actions, std::function<void()> done) {
  using K = Action::Kind;
  // A word that is not in this table leaves the action at its default, `Delay`, so it merely takes
  // up its frames.
  static constexpr std::pair<std::string_view, K> KINDS[] = {{"face", K::Face},
                                                             {"walk", K::Walk},
                                                             {"jump", K::Jump},
                                                             {"emote", K::Emote},
                                                             {"hide", K::Hide},
                                                             {"show", K::Show},
                                                             {"lock_facing", K::LockFacing},
                                                             {"unlock_facing", K::UnlockFacing},
                                                             {"face_player", K::FacePlayer},
                                                             {"shatter", K::Break},
                                                             {"fall", K::Break}};
  // A person has one unfinished track at a time. The callback of the previous one runs here,
  // before the new track exists.
  endTrack(localId);
  Ref<Person> who;
  if (!(localId == AVATAR)) {
    who = Ref<Person>(dynamic_cast<Person*>(find(localId)));
    if (!who) {
      // With nobody to move, the callback is called at once, so that whoever waits for the end is
      // not left waiting.
      if (done) done();
      return;
    }
    who->scriptBusy = true;
  }
  auto track = std::make_shared<Track>(Track{.localId = localId, .who = who, .done = std::move(done)});
  for (const MovementAction& wanted : actions) {
    // At least one frame, because `stepTrack` divides by this number for `Break`.
    Action& action = track->actions.emplace_back(Action{.frames = std::max(wanted.frames, 1), .cells = wanted.cells});
    for (const auto& [name, kind] : KINDS)
      if (name == wanted.kind) action.kind = kind;
    if (const Direction* dir = directionOf(wanted.dir)) action.dir = dir->name;  // not the caller's text, which may not last
    // For an emote the `dir` field of the request carries the emote's name.
    if (action.kind == K::Emote) action.emote = wanted.dir;
  }
  tracks_.push_back(std::move(track));
}

void Objects::end(Track& track) {
  // Marked as over and stripped of its callback before that is called: the callback may start or
  // end tracks for the same person, and must not run twice.
  track.over = true;
  if (track.who) track.who->scriptBusy = false;
  if (const auto done = std::exchange(track.done, {})) done();
}

// A step that has begun is still walked to its end.
void Objects::endTrack(const Value& localId) {
  // Callbacks may add tracks and so move the vector's contents. Hence the index instead of an
  // iterator, and a pointer of its own that keeps the track alive.
  for (size_t i = 0; i < tracks_.size(); ++i)
    if (const std::shared_ptr<Track> track = tracks_[i]; !track->over && track->localId == localId) end(*track);
}

// Tracks that begin meanwhile are stepped for the first time in the next step.
void Objects::stepTracks() {
  if (tracks_.empty()) return;
  // `count` is taken before the loop to leave out new tracks. `over` is tested again after the
  // step, since the step itself may have ended the track. Finished ones are erased only after the
  // loop, so that no index shifts.
  for (size_t i = 0, count = tracks_.size(); i < count && i < tracks_.size(); ++i)
    if (const std::shared_ptr<Track> track = tracks_[i]; !track->over && stepTrack(*track) && !track->over) end(*track);
  std::erase_if(tracks_, [](const auto& track) { return track->over; });
}

bool Objects::stepTrack(Track& track) {
  if (!track.who) return stepAvatar(track);
  Person& person = *track.who;
  // Counts as finished, so the callback still runs although the person is no longer among the live
  // ones.
  if (std::ranges::find(live_.order, track.who.get(), &Ref<ObjectEvent>::get) == live_.order.end()) return true;  // left behind
  const Cell before = person.cell();
  const MapDef* def = field_.game.map.def.get();
  if (!track.elapsed && person.moving) {  // a step that the person had begun is finished first
    if (person.advance()) updateElevation(person, def, before);
    return false;
  }
  if (track.at >= track.actions.size()) return true;
  const Action& action = track.actions[track.at];
  // The first step both begins the action and counts as its step 1. An action with 1 frame
  // therefore begins and ends in the same call.
  if (!track.elapsed++) begin(person, action);
  if (action.kind == Action::Kind::Break) {
    constexpr int PICTURES = 4;
    // With 16 frames, steps 1 to 3 show picture 0, 4 to 7 picture 1, 8 to 11 picture 2 and 12 to
    // 15 picture 3. Step 16 would give 4 and is held at 3.
    person.customFrame = std::min(track.elapsed * PICTURES / action.frames, PICTURES - 1);
    if (track.elapsed >= action.frames) person.invisible = true;
  }
  // Also runs in the step that began the walk, so a walk of 16 frames gets 16 advances.
  if (person.moving && person.advance()) updateElevation(person, def, before);
  if (track.elapsed < action.frames) return false;
  track.elapsed = 0;
  // The track ends in the same step as its last action, without an idle step after it.
  return ++track.at >= track.actions.size();
}

static int heightOver(int cells) { return cells > 1 ? 12 : 8; }

void Objects::begin(Person& person, const Action& action) {
  const Cell delta = action.dir.empty() ? Cell{} : deltaOf(action.dir);
  // With 0 cells the target is the person's own cell: a walk or jump in place. From (5, 7), 2
  // cells down lead to (5, 9).
  const Cell to = person.cell() + Cell{delta.x * action.cells, delta.y * action.cells};
  switch (action.kind) {
    case Action::Kind::Face:
      return person.turn(action.dir);
    case Action::Kind::Walk:
      return person.begin(to, action.dir, action.frames);
    case Action::Kind::Jump:
      return person.begin(to, action.dir, action.frames, heightOver(action.cells));
    case Action::Kind::Emote:
      return field_.effects->startEmote(&person, action.emote, {});
    case Action::Kind::Hide:
      person.invisible = true;
      return;
    case Action::Kind::Show:
      person.invisible = false;
      return;
    case Action::Kind::LockFacing:
      person.facingLocked = true;
      return;
    case Action::Kind::UnlockFacing:
      person.facingLocked = false;
      return;
    case Action::Kind::FacePlayer:
      return facePlayer(person.localId);
    // Nothing to begin: `stepTrack` counts the frames, and sets the pictures of `Break` itself.
    case Action::Kind::Delay:
    case Action::Kind::Break:
      return;
  }
}

// --- tracks of the avatar, which `Player` moves

bool Objects::stepAvatar(Track& track) {
  // `Player` carries out the movement, so this only starts actions and waits. An action is over
  // when its frames have passed and the player is at rest, whichever comes later.
  const Player& player = *field_.player;
  if (track.elapsed) {
    // `elapsed` is 1 after the call that begins an action. With 16 frames, the sixteenth call
    // after that one finds it over and begins the next one at once, so no step is lost between two
    // actions.
    if (track.elapsed++ < track.actions[track.at].frames || !player.atRest()) return false;
    track.elapsed = 0;
    ++track.at;
  } else if (!player.atRest()) {
    // A movement that was under way before the track is finished first.
    return false;
  }
  if (track.at >= track.actions.size()) return true;
  track.elapsed = 1;
  begin(track.actions[track.at]);
  return false;
}

void Objects::begin(const Action& action) {
  Player& player = *field_.player;
  PlayerState& avatar = player.state;
  // Without a direction the avatar's own facing is used, so a jump goes straight ahead.
  const std::string_view dir = action.dir.empty() ? directionName(directionNumber(avatar.facing)) : action.dir;
  const Cell here{avatar.cellX, avatar.cellY}, delta = deltaOf(dir);
  switch (action.kind) {
    case Action::Kind::Face:
      return player.scriptFace(dir);
    case Action::Kind::Walk:
      player.scriptStep(dir, {.inPlace = action.cells == 0, .frames = action.frames});
      return;
    case Action::Kind::Jump:
      if (action.cells == 0) return player.startAction({.frames = action.frames, .jump = "normal", .turn = dir});
      if (action.cells == 1) {
        player.bikeStep(here.x + delta.x, here.y + delta.y, dir, action.frames, {.jump = "normal"});
        return;
      }
      // Longer jumps land two cells ahead: from (5, 7) to the right, on (7, 7).
      player.forcedStep(dir, action.frames, {.ledge = here + delta + delta});
      return;
    case Action::Kind::Emote:
      // A null object stands for the avatar here.
      return field_.effects->startEmote(nullptr, action.emote, {});
    case Action::Kind::Hide:
      return player.setVisible(false);
    case Action::Kind::Show:
      return player.setVisible(true);
    case Action::Kind::LockFacing:
      avatar.facingLocked = true;
      return;
    case Action::Kind::UnlockFacing:
      avatar.facingLocked = false;
      return;
    case Action::Kind::FacePlayer:
    case Action::Kind::Delay:
    case Action::Kind::Break:
      return;
  }
}

// --- crossing an edge

CarriedPeople Objects::carryOut(int dx, int dy) {
  // Only people on unfinished tracks come along. The track and the result share the same person,
  // so the track goes on if that person is in the live pool at its next step, and otherwise ends
  // there.
  CarriedPeople carried;
  for (const auto& track : tracks_) {
    if (track->over || !track->who) continue;
    Person& person = *track->who;
    // Cell, target, pixels and home shift by the same distance. If one were left out, a step under
    // way would jump or head for a wrong cell.
    person.cellX += dx;
    person.cellY += dy;
    person.targetX += dx;
    person.targetY += dy;
    person.px += dx * CELL;
    person.py += dy * CELL;
    person.home = person.home + Cell{dx, dy};
    // Set only once: a person led across two edges keeps the first map, which `adoptPool` compares
    // to tell that it is home.
    if (person.foreignMap.isNone()) person.foreignMap = live_.mapId;
    carried.objects.push_back(track->who);
  }
  return carried;
}

}  // namespace gen3
