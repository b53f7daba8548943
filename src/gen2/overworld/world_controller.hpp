// `WorldController`: the map on which the player walks. It moves the player and everyone else, opens doors, and starts scripts and battles;
// `MapView` draws it.
#pragma once

#include "gen2/scripts/script_machine.hpp"
#include "gen2/scripts/world.hpp"

namespace gen2 {

class MapView;

struct NeighbourMap {  // a map that joins this one at an edge
  std::unique_ptr<core::MapGrid> grid;
  core::Cell at;  // its first cell's position on this map
};

struct WorldController final : World {
  explicit WorldController(Game& game);
  ~WorldController() override;

  // --- world_controller.cpp
  bool load() override;
  void release() override;
  void tickFrameClocks() override;
  void tickMapNameSign() override;
  void pollInput(const core::Input&) override {}
  void step() override;
  bool acceptsMenuInput() const override;
  void snapshot(Table& save) const override;
  std::string landmarkName() const override;
  void restoreMapMusic() override;
  void cancelMapNameSign() override { signLeft_ = 0; }
  void draw() override;
  void dropBakes() override;

  // --- arrival.cpp
  void warpTo(std::string_view map, int x, int y, std::string_view facing, Done arrived) override;
  void takeWarp(const Value& warp, Done arrived) override;
  void warpToKivvetCenter(Done arrived) override;
  void replaceBlock(int bx, int by, int block) override;
  void objectToggled(const Actor* object, std::string_view name, bool shown) override;
  void variableSprite(int slot, std::string_view sprite) override;

  // --- walking.cpp
  void walk(const Ref<Actor>& actor, std::vector<std::string> directions, Done done) override;
  void follow(const Ref<Actor>& leader, const Ref<Actor>& follower) override;
  void moveObject(const Ref<Actor>& object, int x, int y) override;
  void emote(const Ref<Actor>& over, std::string_view kind, Done done) override;

  // --- screen effects of scripts (world_controller.cpp)
  void fade(bool out, bool white, Done done) override;
  void shake(int steps, Done done) override;
  bool faded() const override { return fade_.level > 0; }

  // --- talks.cpp
  void interact() override;
  void engage(const Ref<Actor>& trainer) override;

  // --- battles.cpp
  void startBattle(BattleRequest request, std::function<void(std::string_view outcome)> done) override;
  void whiteOut() override;

  // --- field_moves.cpp
  ItemUse useSelectItem() override;
  ItemUse useItem(std::string_view item) override;
  std::string useFieldMove(std::string_view move, const Ref<Dez>& dez) override;

  std::string_view daytime() const;  // "DARK" in a cave without light
  const std::vector<NeighbourMap>& beyond() const { return neighbours_; }

 private:
  friend class MapView;
  struct Spot {  // a cell, also on a map beyond the edges
    const core::MapGrid* grid = nullptr;
    core::Cell cell;
    bool beyond = false;
    int code() const { return grid ? grid->codeAt(cell.x, cell.y) : -1; }
  };
  struct Walk {  // a walk that a script asked for
    Ref<Actor> actor;
    std::vector<std::string> way;
    size_t next = 0;
    Done done;
  };
  struct Fade {
    double level = 0, by = 0;
    bool white = false;
    Done done;
  };
  struct Bubble {
    Ref<Actor> over;
    std::string kind;
    int left = 0;
    Done done;
  };

  bool busy() const;  // the player cannot act: a script, a walk or a change of maps is under way
  void sound(std::string_view name) const;
  Table& party() const { return game.save->child("party"); }
  Ref<Dez> memberWith(std::string_view move) const;

  // --- arrival.cpp
  bool enterMap(std::string_view id, core::Cell at, std::string_view facing, bool fromSave = false);
  void travel(std::string map, core::Cell at, std::string facing, std::string_view sound, Done arrived);
  void arrived(bool seam);
  void refreshActors();
  void blameMod(const Table& person, const std::string& what) const;  // reports to the mod that changed the map last
  bool isShown(const Table& object, int place) const;
  void readNeighbours();
  void crossSeam();
  void runCallback(std::string_view kind);
  void startSceneScript();
  void playSong(std::optional<int> fade = {});

  // --- walking.cpp
  Spot spotAt(core::Cell cell) const;
  bool taken(const Spot& spot, const Actor* except) const;
  bool blocked(const Actor& walker, std::string_view direction) const;
  void startWalk(Actor& walker, std::string_view direction, int cells = 1);
  void moveScripted();
  void wander();
  void walkByButtons();
  bool tryLedge(std::string_view direction);
  bool pushBoulder(const Ref<Actor>& boulder, std::string_view direction);
  int pace() const { return playerState == "bike" ? 8 : 16; }
  void setPlayerState(std::string_view state);  // "walk" "bike" "surf"

  // --- steps.cpp: what follows a step of the player; true: something has taken over
  void afterStep();
  bool runCellEvents();
  bool countSteps();
  bool hatchAndPoison();
  bool hurtPoisoned();
  bool coordEvent();
  bool startForcedMove();
  bool stepIntoWarp();
  bool seenByTrainer();

  // --- talks.cpp
  void talkTo(const Ref<Actor>& object);
  bool readSign(core::Cell at);
  bool findHidden(core::Cell at);
  void pickUp(const Ref<Actor>& object);
  bool offerFieldMove(core::Cell ahead);
  bool askFieldMove(std::string_view move, const char* question);
  void run(std::string_view key, const Ref<Actor>& npc = {});

  // --- battles.cpp
  bool encounter();
  void meetWild(const Ref<Dez>& wild, BattleRequest::Cause cause, std::optional<int> roaming = {});
  Ref<Dez> roamerHere(std::optional<int>& slot);

  // --- field_moves.cpp
  void cutAhead(core::Cell at, std::string_view noise);
  void surf();
  void climbWaterfall();
  void headbutt();
  void fish(std::string_view rod);
  void escape();
  void searchItems();

  std::unique_ptr<MapView> view_;
  std::vector<NeighbourMap> neighbours_;
  core::Steering steering_;
  SeededRandom wandering_{1};  // for people who wander about: they must not change the game's own draws
  std::vector<Walk> walks_;
  Ref<Actor> leader_, follower_;
  Fade fade_;
  Bubble bubble_;
  int shakeLeft_ = 0;
  Done shakeDone_;
  bool travelling_ = false, canPushBoulders_ = false, trainerApproaches_ = false;
  int hopLeft_ = 0, poisonFlashLeft_ = 0;  // `hopLeft_`: steps in the air; `poisonFlashLeft_`: steps for which poison dims the map
  std::string forcedDirection_;            // the direction in which a current carries the player
  std::string sign_;                       // the place that the sign names
  int signLeft_ = 0, minute_ = -1;         // `minute_`: of the week, at the last check
  bool phoneMayRing_ = false;
};

}  // namespace gen2
