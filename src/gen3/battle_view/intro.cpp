#include "gen3/battle_view/intro.hpp"

#include "gen3/battle/battle_lines.hpp"
#include "gen3/video/fade.hpp"

namespace gen3 {

static constexpr float FAR = 240, SHADE = 10 / 16.f;
static constexpr int BOX_FRAMES = 23;

void IntroShow::reset() {
  flow_.drop();
  trays_.reset();
  out_.reset();
  st_ = nullptr;
}

bool IntroShow::begin(Gen3BattleState& st) {
  reset();
  if (host_.vm.headless) return false;
  st_ = &st;
  park();
  flow_.begin([this] { play(); });
  return true;
}

void IntroShow::play() {
  if (game_.fade) game_.fade->clear();
  slideIn();
  st_->wild ? showWild() : showTrainers();
  if (st_->safari)
    out_.slideBoxes({0}, BOX_FRAMES);
  else if (!st_->oldManTutorial)
    sendOwn();
  out_.pause(3);
}

// --- before the curtain opens

void IntroShow::park() {
  constexpr int OLD_MAN = 5;
  BattleStage& s = stage();
  s.slide = 0, s.slideDone = false;
  s.enemyBgOx = -FAR, s.playerBgOx = FAR;
  if (opening::hasCurtain(*st_)) s.win0 = opening::win0Rows(0);
  const std::string_view country = country_();
  entry_ = opening::entryOf(*st_, country);
  if (entry_) s.entry = BattleStage::Entry{.key = std::string(country), .alpha = entry_->kind == 3 ? .5f : 1.f};

  s.player = {.visible = true, .ox = FAR, .gender = st_->oldManTutorial ? OLD_MAN : st_->backPicOverride.value_or(st_->playerGender)};
  if (!st_->wild) return parkTrainers();
  BattlerPresent& foe = host_.vm.present[1];
  foe.visible = true, foe.ox = -FAR, foe.darken = SHADE;
}

int IntroShow::trainerPic(int gender) const {
  const std::string_view name = gender == 1 ? "TRAINER_PIC_PLAYER_FEMALE" : "TRAINER_PIC_PLAYER_MALE";
  return int(game_.constantSet().id("trainer_classes", name).value_or(gender == 1 ? 136 : 135));
}

void IntroShow::parkTrainers() {
  constexpr float FOE = 200, SECOND_FOE = 152, LEFT = 32, RIGHT = 90;
  BattleStage::Trainer &foe = stage().enemy, &own = stage().player;
  foe = {.visible = true, .ox = -FAR, .picId = st_->trainerPicId.value_or(0)};
  if (st_->trainerB) foe.x = FOE, foe.pic2 = st_->trainerB->pic, foe.x2 = SECOND_FOE;
  if (st_->multi) {
    const int seat = st_->linkOwn.value_or(0);
    const auto& genders = st_->linkGenders;
    foe.x = FOE, foe.x2 = SECOND_FOE;
    if (!st_->towerLinkMulti) foe.picId = trainerPic(genders[1]), foe.pic2 = trainerPic(genders[3]);
    own.gender = genders[size_t(seat)], own.x = seat == 2 ? RIGHT : LEFT;
    own.gender2 = genders[size_t(seat + 2) % 4], own.x2 = seat == 2 ? LEFT : RIGHT;
  } else if (const Ref<BattleTrainer>& partner = st_->partner; partner && partner->backPic) {
    own.x = LEFT, own.gender2 = partner->backPic, own.x2 = RIGHT;
  } else if (partner && partner->pic) {
    own.fronts = {{*partner->pic, LEFT}, {partner->playerPic.value_or(trainerPic(st_->playerGender)), RIGHT}};
  }
}

// --- the curtain

void IntroShow::slideIn() {
  constexpr int UNLOCKS = 35, SLIDES = 120;
  const auto country = out_.begin(opening::FRAMES, [this](double u, int frame) {
    BattleStage& s = stage();
    s.slide = float(u);
    if (s.win0) s.win0 = opening::win0Rows(frame);
    if (s.win0 && s.win0->first <= 0) s.win0.reset();
    if (!s.entry) return;
    if (const auto place = opening::entryAt(*entry_, frame))
      s.entry->x = place->x, s.entry->y = place->y, s.entry->alpha = place->alpha;
    else
      s.entry.reset();
  });
  out_.pause(UNLOCKS);
  stage().slideDone = true;
  out_.during(SLIDES, [this](double u, int) {
    const float left = FAR * float(1 - u);
    BattleStage& s = stage();
    s.player.ox = s.playerBgOx = left;
    s.enemyBgOx = -left;
    (st_->wild ? host_.vm.present[1].ox : s.enemy.ox) = -left;
  });
  out_.end(country);
}

// --- a wild creature

void IntroShow::showWild() {
  constexpr int BRIGHTENS = 10;
  const auto brighten = [this] { out_.during(BRIGHTENS, [this](double u, int) { host_.vm.present[1].darken = SHADE * float(1 - u); }); };
  out_.sparkle({1});
  if (out_.motions.enabled()) {  // its motion includes the cry
    brighten();
    out_.motions.start(*st_, 1, true);
  } else {
    out_.cry(1, 0), out_.untilSilent();
    brighten();
  }
  out_.slideBoxes({1}, BOX_FRAMES);
  out_.say(introText(*st_));
  if (st_->ghostBattle && st_->ghostUnveiled) unveil();
}

void IntroShow::unveil() {
  constexpr int STARES = 32;
  out_.pause(STARES);
  out_.sayAlong(lineOf(*st_, "STRINGID_SCOPEUNVEILED"));
  auto over = std::make_shared<bool>(false);
  AnimLaunch how = launcher_.between(*st_, 1, 1);
  how.onEnd = [over] { *over = true; };
  launcher_.named("general", "SCOPE_REVEAL", std::move(how));
  out_.end(over);
  host_.vm.present[1].ghostUnveiled = true;
  unveilGhost(*st_);
  out_.pause(STARES);
  out_.say(lineOf(*st_, "STRINGID_GHOSTIDENTIFIED"));
}

// --- trainers

static SendOut::Positions standing(const Gen3BattleState& st, Side side) {
  SendOut::Positions found;
  for (int position = int(side); position < (st.isDouble ? 4 : 2); position += 2)
    if (st.isPresent(position)) found.push_back(position);
  return found;
}

void IntroShow::showTrainers() {
  constexpr int LATER = 2;
  trays_.show(Side::Player, PartyTrays::looksOf(*st_, Side::Player));
  trays_.show(Side::Enemy, PartyTrays::looksOf(*st_, Side::Enemy), LATER);
  const Challenge challenge = challengeOf(game_, *st_);
  out_.say(challenge.wants);
  out_.say(challenge.sentOut);
  sendFoes();
}

void IntroShow::sendFoes() {
  constexpr int LEAVES = 35, OPENS = 16;
  constexpr float AWAY = 104;
  const Positions foes = standing(*st_, Side::Enemy);
  out_.layBalls(foes);
  trays_.hide(Side::Enemy);
  const auto gone = out_.begin(LEAVES, [this](double u, int) {
    stage().enemy.ox = float(AWAY * u);
    stage().enemy.visible = u < 1;
  });
  out_.pause(OPENS);
  out_.openBalls(foes);
  if (st_->isDouble) out_.lowerMusic();
  out_.emerge(foes);
  out_.end(gone);

  for (int position : foes) out_.motions.start(*st_, position);
  out_.sparkle(foes);
  if (st_->isDouble)
    out_.cryInTurn(foes);
  else
    out_.cry(1, SendOut::releaseCry(*st_->at(1))), out_.untilSilent();
  out_.slideBoxes(foes, BOX_FRAMES);
  out_.awaitMotions(foes);
}

// The player's arm swings up, the ball leaves it, and the player slides out of the picture.
void IntroShow::sendOwn() {
  constexpr int THROWS = 57, LETS_GO = 32;
  static constexpr int STEPS_ASIDE = 50;
  constexpr float AWAY = 120;
  const Positions own = standing(*st_, Side::Player);
  out_.sayAlong(sendOutText(*st_, Side::Player));
  trays_.hide(Side::Player);
  const auto gone = out_.begin(THROWS, [this](double, int frame) {
    BattleStage::Trainer& player = stage().player;
    player.frame = frame <= 16 ? 1 : frame <= 24 ? 2 : frame <= LETS_GO ? 3 : 4;
    player.ox = -AWAY * float(std::min(frame, STEPS_ASIDE)) / STEPS_ASIDE;
    player.visible = frame <= STEPS_ASIDE;
  });
  out_.pause(LETS_GO);
  out_.throwBalls(own);
  out_.end(gone);
  out_.openBalls(own);
  if (st_->isDouble)
    out_.lowerMusic();
  else
    out_.cry(0, SendOut::releaseCry(*st_->at(0)));
  out_.emerge(own);
  if (st_->isDouble) out_.cryInTurn(own);

  for (int position : own) out_.motions.start(*st_, position);
  out_.sparkle(own);
  out_.slideBoxes(own, BOX_FRAMES);
  out_.awaitMotions(own);
}

}  // namespace gen3
