/*
 * Plays the opening of a battle as a script on a fiber. `begin` first puts everything outside the
 * picture, then `play` slides the landscape in, shows the wild creature or the trainers, and sends
 * out the player's own. Most steps go through `sendOut_`: what `begin` starts there runs beside
 * the script until `waitFor` is called on its handle, so movements can overlap. The methods share
 * `st_`, which is set before the flow starts and cleared by `reset`.
 */
#include "gen3/battle_view/intro.hpp"

#include "gen3/battle/battle_lines.hpp"
#include "gen3/video/fade.hpp"

namespace gen3 {

static constexpr float FAR = 240, SHADE = 10 / 16.f;
static constexpr int BOX_FRAMES = 23;

void IntroShow::reset() {
  // The flow goes first, since its script uses the trays, `sendOut_` and `st_`.
  flow_.drop();
  trays_.reset();
  sendOut_.reset();
  st_ = nullptr;
}

bool IntroShow::begin(Gen3BattleState& st) {
  reset();
  if (host_.vm.headless) return false;
  st_ = &st;
  // Done outside the flow, so that the stage is set before the script's first step.
  placeOutside();
  flow_.begin([this] { play(); });
  return true;
}

void IntroShow::play() {
  if (game_.fade) game_.fade->clear();
  slideIn();
  if (st_->wild)
    showWild();
  else
    showTrainers();
  // In the safari no creature is sent out, and only the box slides in. The old man's battle gets
  // neither.
  if (st_->safari)
    sendOut_.slideBoxes({0}, BOX_FRAMES);
  else if (!st_->oldManTutorial)
    sendOwn();
  sendOut_.pause(3);
}

// --- before the curtain opens

void IntroShow::placeOutside() {
  constexpr int OLD_MAN = 5;
  BattleStage& s = stage();
  s.slide = 0;
  s.slideDone = false;
  s.enemyBgOx = -FAR;
  s.playerBgOx = FAR;
  if (opening::hasCurtain(*st_)) s.win0 = opening::win0Rows(0);
  const std::string_view country = landscapeName_();
  // Kept in a member because `slideIn` follows its path frame by frame.
  entry_ = opening::entryOf(*st_, country);
  if (entry_) s.entry = BattleStage::Entry{.key = std::string(country), .alpha = entry_->kind == 3 ? .5f : 1.f};

  // `gender` selects the back picture here: the old man's comes first, then an override, then that
  // of the player's gender.
  s.player = {.visible = true, .ox = FAR, .gender = st_->oldManTutorial ? OLD_MAN : st_->backPicOverride.value_or(st_->playerGender)};
  if (!st_->wild) return placeTrainersOutside();
  BattlerPresent& foe = host_.vm.present[1];
  foe.visible = true;
  foe.ox = -FAR;
  foe.darken = SHADE;
}

int IntroShow::trainerPic(int gender) const {
  const std::string_view name = gender == 1 ? "TRAINER_PIC_PLAYER_FEMALE" : "TRAINER_PIC_PLAYER_MALE";
  return int(game_.constantSet().id("trainer_classes", name).value_or(gender == 1 ? 136 : 135));
}

void IntroShow::placeTrainersOutside() {
  constexpr float FOE = 200, SECOND_FOE = 152, LEFT = 32, RIGHT = 90;
  BattleStage::Trainer &foe = stage().enemy, &own = stage().player;
  foe = {.visible = true, .ox = -FAR, .picId = st_->trainerPicId.value_or(0)};
  if (st_->trainerB) {
    foe.x = FOE;
    foe.pic2 = st_->trainerB->pic;
    foe.x2 = SECOND_FOE;
  }
  if (st_->multi) {
    // Seats 0 and 2 are one side, and the partner is two seats on, modulo 4. From seat 2 the
    // partner is seat 0, with the player at 90 and the partner at 32; from seat 0 the places are
    // swapped.
    const int seat = st_->linkOwn.value_or(0);
    const auto& genders = st_->linkGenders;
    foe.x = FOE;
    foe.x2 = SECOND_FOE;
    if (!st_->towerLinkMulti) {
      foe.picId = trainerPic(genders[1]);
      foe.pic2 = trainerPic(genders[3]);
    }
    own.gender = genders[size_t(seat)];
    own.x = seat == 2 ? RIGHT : LEFT;
    own.gender2 = genders[size_t(seat + 2) % 4];
    own.x2 = seat == 2 ? LEFT : RIGHT;
  } else if (const Ref<BattleTrainer>& partner = st_->partner; partner && partner->backPic) {
    own.x = LEFT;
    own.gender2 = partner->backPic;
    own.x2 = RIGHT;
  } else if (partner && partner->pic) {
    // A partner with only a front picture: both are then shown from the front.
    own.fronts = {{*partner->pic, LEFT}, {partner->playerPic.value_or(trainerPic(st_->playerGender)), RIGHT}};
  }
}

// --- the curtain

void IntroShow::slideIn() {
  constexpr int UNLOCKS = 35, SLIDES = 120;
  // Runs beside the rest of this method: the trainers or the foe begin to slide after 35 frames,
  // while the landscape still moves, and the end waits for it.
  const auto country = sendOut_.begin(opening::FRAMES, [this](double u, int frame) {
    BattleStage& s = stage();
    s.slide = float(u);
    if (s.win0) s.win0 = opening::win0Rows(frame);
    if (s.win0 && s.win0->first <= 0) s.win0.reset();
    if (!s.entry) return;
    // `entry_` may be read here because `s.entry` is set only when it has a value. Once the path
    // has ended, the entry is removed.
    if (const auto place = opening::entryAt(*entry_, frame)) {
      s.entry->x = place->x;
      s.entry->y = place->y;
      s.entry->alpha = place->alpha;
    } else {
      s.entry.reset();
    }
  });
  sendOut_.pause(UNLOCKS);
  stage().slideDone = true;
  sendOut_.animate(SLIDES, [this](double u, int) {
    // Runs from 240 to 0. Halfway the player is 120 px to the right of its place and the foe 120
    // px to the left.
    const float left = FAR * float(1 - u);
    BattleStage& s = stage();
    s.player.ox = s.playerBgOx = left;
    s.enemyBgOx = -left;
    (st_->wild ? host_.vm.present[1].ox : s.enemy.ox) = -left;
  });
  sendOut_.waitFor(country);
}

// --- a wild creature

void IntroShow::showWild() {
  constexpr int BRIGHTENS = 10;
  const auto brighten = [this] {
    sendOut_.animate(BRIGHTENS, [this](double u, int) { host_.vm.present[1].darken = SHADE * float(1 - u); });
  };
  sendOut_.sparkle({1});
  // With motions the creature brightens first, and its cry comes with the motion. Without them the
  // cry is heard to its end before it brightens.
  if (sendOut_.motions.enabled()) {  // its motion includes the cry
    brighten();
    sendOut_.motions.start(*st_, 1, true);
  } else {
    sendOut_.cry(1, 0);
    sendOut_.waitForCry();
    brighten();
  }
  sendOut_.slideBoxes({1}, BOX_FRAMES);
  sendOut_.say(introText(*st_));
  if (st_->ghostBattle && st_->ghostUnveiled) unveil();
}

void IntroShow::unveil() {
  constexpr int STARES = 32;
  sendOut_.pause(STARES);
  sendOut_.sayAlong(lineOf(*st_, "STRINGID_SCOPEUNVEILED"));
  // Shared, because both the callback of the animation and the waiting script hold it.
  auto over = std::make_shared<bool>(false);
  AnimLaunch how = launcher_.makeLaunch(*st_, 1, 1);
  how.onEnd = [over] { *over = true; };
  launcher_.launchNamed("general", "SCOPE_REVEAL", std::move(how));
  sendOut_.waitFor(over);
  // From here on the box gives the creature's own name, level with what the animation has
  // revealed.
  host_.vm.present[1].ghostUnveiled = true;
  unveilGhost(*st_);
  sendOut_.pause(STARES);
  sendOut_.say(lineOf(*st_, "STRINGID_GHOSTIDENTIFIED"));
}

// --- trainers

static SendOut::Positions standing(const Gen3BattleState& st, Side side) {
  SendOut::Positions found;
  // Positions of one side are two apart: in doubles the foes are 1 and 3. Empty places are
  // skipped, so the result may be shorter than the side.
  for (int position = int(side); position < (st.isDouble ? 4 : 2); position += 2)
    if (st.isPresent(position)) found.push_back(position);
  return found;
}

void IntroShow::showTrainers() {
  constexpr int LATER = 2;
  trays_.show(Side::Player, PartyTrays::looksOf(*st_, Side::Player));
  trays_.show(Side::Enemy, PartyTrays::looksOf(*st_, Side::Enemy), LATER);
  const Challenge challenge = challengeOf(game_, *st_);
  sendOut_.say(challenge.wants);
  sendOut_.say(challenge.sentOut);
  sendFoes();
}

void IntroShow::sendFoes() {
  constexpr int LEAVES = 35, OPENS = 16;
  constexpr float AWAY = 104;
  const Positions foes = standing(*st_, Side::Enemy);
  sendOut_.layBalls(foes);
  trays_.hide(Side::Enemy);
  // The trainer takes 35 frames to leave, but the balls open after 16, so both are seen together.
  const auto gone = sendOut_.begin(LEAVES, [this](double u, int) {
    stage().enemy.ox = float(AWAY * u);
    stage().enemy.visible = u < 1;
  });
  sendOut_.pause(OPENS);
  sendOut_.openBalls(foes);
  if (st_->isDouble) sendOut_.lowerMusic();
  sendOut_.emerge(foes);
  sendOut_.waitFor(gone);

  for (int position : foes) sendOut_.motions.start(*st_, position);
  sendOut_.sparkle(foes);
  // In doubles the cries follow one another; in singles there is one, and the box waits for it.
  if (st_->isDouble) {
    sendOut_.cryInTurn(foes);
  } else {
    sendOut_.cry(1, SendOut::releaseCryMode(*st_->at(1)));
    sendOut_.waitForCry();
  }
  sendOut_.slideBoxes(foes, BOX_FRAMES);
  sendOut_.awaitMotions(foes);
}

// The player's arm swings up, the ball leaves it, and the player slides out of the picture.
void IntroShow::sendOwn() {
  constexpr int THROWS = 57, LETS_GO = 32;
  static constexpr int STEPS_ASIDE = 50;
  constexpr float AWAY = 120;
  const Positions own = standing(*st_, Side::Player);
  sendOut_.sayAlong(sendOutText(*st_, Side::Player));
  trays_.hide(Side::Player);
  const auto gone = sendOut_.begin(THROWS, [this](double, int frame) {
    BattleStage::Trainer& player = stage().player;
    // The last picture of the throw begins after frame 32, just when the pause below ends and the
    // ball leaves the hand.
    player.frame = frame <= 16 ? 1 : frame <= 24 ? 2 : frame <= LETS_GO ? 3 : 4;
    // At frame 25 the player is 60 px to the left, at 50 the full 120, and from 51 hidden, though
    // the count goes on to 57.
    player.ox = -AWAY * float(std::min(frame, STEPS_ASIDE)) / STEPS_ASIDE;
    player.visible = frame <= STEPS_ASIDE;
  });
  sendOut_.pause(LETS_GO);
  sendOut_.throwBalls(own);
  sendOut_.waitFor(gone);
  sendOut_.openBalls(own);
  // A single creature cries as its ball opens. In doubles the cries wait until both have emerged.
  if (st_->isDouble)
    sendOut_.lowerMusic();
  else
    sendOut_.cry(0, SendOut::releaseCryMode(*st_->at(0)));
  sendOut_.emerge(own);
  if (st_->isDouble) sendOut_.cryInTurn(own);

  for (int position : own) sendOut_.motions.start(*st_, position);
  sendOut_.sparkle(own);
  sendOut_.slideBoxes(own, BOX_FRAMES);
  sendOut_.awaitMotions(own);
}

}  // namespace gen3
