/*
 * Shows a stored team creature by creature and, after a win, the player and then the rolling
 * credits. next() goes from page to page by raising member_ until the team has no such member, and
 * then picks what follows. credits_ doubles as the state: once startCredits() has filled it,
 * update() and paint() handle credits instead of pages. step_ counts the updates since the last
 * page began and drives the slides as well as the roll.
 */
#include "gen1/screens/hall_of_fame.hpp"

#include "gen1/creatures/sprites.hpp"
#include "gen1/screens/start_menu.hpp"
#include "sound/sound.hpp"

namespace gen1 {

static constexpr int MEMBER_STEPS = 240, LINE = 16, LAST_STEPS = 600;

HallOfFame::HallOfFame(Game& game, Value done, Show show)
    : Screen(game, "HallOfFame", std::move(done)), show_(show), teams_(game.save->get("hallOfFame")) {
  // Lists count from 1, so the length is also the index of the newest team; 0 means there is none.
  team_ = teams_.isTable() ? int(teams_.table()->length()) : 0;
}

void HallOfFame::enter(Args) {
  if (show_ == Show::Win) playSceneMusic(game, "hallOfFame");
  next();
}

// With a team of three, a win shows members 1 to 3, then the player at 4, and starts the credits
// at 5, because member 4 is no table either. The records go on to the team before, and close below
// team 1.
void HallOfFame::next() {
  step_ = 0;
  ++member_;
  if (show_ == Show::Records && !teams_[team_][member_].isTable()) {
    --team_;
    member_ = 1;
  }
  Value member = teams_[team_][member_];
  if (member.isTable()) {
    if (game.sound) game.sound->playCry(game.data, member["species"].text());
    return;
  }
  if (show_ == Show::Records) return close();
  if (teams_[team_][member_ - 1].isTable()) return;  // after the last creature comes the player
  startCredits();
}

void HallOfFame::startCredits() {
  playSceneMusic(game, "credits");
  auto word = [&](std::string_view source) { return std::string(game.strings.lookup(source)); };
  credits_ = {word("THE JOURNEY OF"), std::string(game.save->get("player")["name"].text()), "", word("WITH")};
  for (int i = 1; teams_[team_][i].isTable(); ++i) {
    Value member = teams_[team_][i];
    std::string_view species = member["species"].text();
    credits_.emplace_back(member["nickname"].text(game.dataset["kivvet"][species]["name"].text(species)));
  }
  credits_.insert(credits_.end(), {"", word("MET ON THE WAY")});
  if (Value people = game.dataset["trainers"]; people.isTable())
    for (const auto& [id, row] : *people.table()) {
      Value known = id.text().starts_with("OPP_RIVAL") ? game.save->get("player")["rival"] : row["name"];
      // The search covers the whole list, so several rival rows give one line, and a name equal to
      // the player's or to a nickname is left out too.
      if (std::string name(known.text()); !name.empty() && std::find(credits_.begin(), credits_.end(), name) == credits_.end())
        credits_.push_back(std::move(name));
    }
  credits_.insert(credits_.end(), {"", word("THANK YOU"), word("FOR COMING ALONG"), "", "", "", "", word("THE END")});
}

// Two steps roll one pixel. With 20 lines this gives 2 * (320 + 64) = 768 steps, in which the last
// line moves from y = 448 to 64.
int HallOfFame::creditsEnd() const { return 2 * (int(credits_.size()) * LINE + 64); }

void HallOfFame::update(double) {
  ++step_;
  bool button = pressed("a") || pressed("b") || pressed("start");
  if (show_ == Show::Records) {
    if (pressed("b")) {
      theme->press();
      return close();
    }
    if (button) {
      theme->press();
      next();
    }
    return;
  }
  bool again = team_ > 1;  // the first time nothing can be skipped
  if (credits_.empty()) {
    if (step_ >= MEMBER_STEPS || (again && button)) next();
    return;
  }
  if (step_ < creditsEnd()) {
    // This only jumps to the end; closing takes a later press or LAST_STEPS more.
    if (again && button) step_ = creditsEnd();
    return;
  }
  if (!button && step_ < creditsEnd() + LAST_STEPS) return;
  if (game.music) game.music->restoreMap(game.data);
  close();
}

void HallOfFame::paint() {
  if (!credits_.empty()) return paintCredits();
  Value member = teams_[team_][member_];
  if (member.isTable())
    paintMember(member);
  else
    paintPlayer();
}

void HallOfFame::paintMember(const Value& member) {
  std::string species(member["species"].text());
  Value row = game.dataset["kivvet"][species];
  text(game.strings.lookup("HALL OF FAME"), 4, 1);
  if (show_ == Show::Records) textRight(game.strings("TEAM %d", team_), 19, 3);
  // The offset shrinks by 6 pixels a step, from 144 to 0 at step 24.
  creature(species, 80 + std::max(0.f, float(24 - step_)) * 6, 88);  // it slides in from the right
  box(0, 12, 20, 6);
  text(member["nickname"].text(row["name"].text(species)), 2, 13.5f);
  textRight(game.strings("L%d", member["level"].whole()), 18, 13.5f);
  if (member["nickname"].isText()) text(row["name"].text(species), 2, 15.5f);
}

void HallOfFame::paintPlayer() {
  const Table& save = *game.save;
  text(game.strings.lookup("HALL OF FAME"), 4, 1);
  player(80 - std::max(0.f, float(24 - step_)) * 6, 88);
  box(0, 12, 20, 6);
  text(save.get("player")["name"].text(), 2, 13.5f);
  textRight(playTime(save), 18, 13.5f);
  text(game.strings.lookup("MONEY"), 2, 15.5f);
  textRight("¥" + std::to_string(save.get("money").whole()), 18, 15.5f);
}

void HallOfFame::paintCredits() {
  float rolled = float(std::min(step_, creditsEnd())) / 2;
  for (size_t i = 0; i < credits_.size(); ++i) {
    float y = 144 + float(i) * LINE - std::floor(rolled);
    if (y > -8 && y < 144) text(credits_[i], (20 - float(theme->font.encode(credits_[i]).size())) / 2, y / 8);
  }
}

}  // namespace gen1
