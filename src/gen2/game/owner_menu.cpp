// START: the menu, the pages behind it, and a call on the telephone.
#include "gen2/game/owner.hpp"
#include "gen2/scripts/script_machine.hpp"
#include "gen2/session/nests.hpp"
#include "render/screen.hpp"

namespace gen2 {
namespace {

// Opens the START menu and carries a chosen item id to its page. Ids that fade first push a fade
// to white, whose callback then pushes the page; the others push it at once. Pages report back
// through callbacks placed in their argument tables, and the one for closing carries the same id,
// so that the way back can fade in again. A call made from the telephone page is handed to the
// map's script machine.
constexpr int FADE_STEPS = 8;

// Pages that open out of a white screen and close into one.
bool fadesWhite(std::string_view id, size_t partySize) {
  // The party page counts only with somebody in the party: with size 0 "kivvet" opens without a
  // fade, with size 1 or more it fades like the others.
  return id == "kivdex" || id == "pack" || id == "kivgear" || id == "status" || (id == "kivvet" && partySize > 0);
}

// Wraps a plain function for a screen's table. Arguments from the screen are dropped and nothing
// is returned, so it suits only callbacks that need neither.
Value menuCallback(std::function<void()> body) {
  return function([body = std::move(body)](Args) {
    body();
    return Results();
  });
}

}  // namespace

void Owner::openStartMenu() {
  overworld()->cancelMapNameSign();
  screens.push(
      *this, "Gen2StartMenu",
      table({{"save", save}, {"onClose", menuCallback([this] { stack->pop(); })}, {"onChoose", function([this](Args a) {
                                                                                     openStartMenuItem(std::string(argument(a, 0).text()));
                                                                                     return Results();
                                                                                   })}}));
}

// A save without a party table counts as a party of size 0.
void Owner::openStartMenuItem(const std::string& id) {
  const Table* party = save->get("party").table();
  if (!fadesWhite(id, party ? party->length() : 0)) return pushStartMenuItem(id);
  // The callback holds its own copy of id, since it may run after this function has returned.
  screens.push(
      *this, "Gen2MenuFade",
      table(
          {{"kind", "out"}, {"white", table({{"frames", FADE_STEPS}})}, {"onDone", menuCallback([this, id] { pushStartMenuItem(id); })}}));
}

// The page is popped first, so the fade in is pushed over whatever lay beneath it. The size 1
// passes the party test without a look at the save.
void Owner::closeStartMenuItem(const std::string& id) {
  stack->pop();
  if (fadesWhite(id, 1)) screens.push(*this, "Gen2MenuFade", table({{"kind", "in"}, {"white", table({{"frames", FADE_STEPS}})}}));
}

// Pushes the page for an id; an id that no branch knows pushes nothing. Pages given "back" close
// through closeStartMenuItem, which pops the stack's top, so they must be on top when they call
// it.
void Owner::pushStartMenuItem(const std::string& id) {
  const Value back = menuCallback([this, id] { closeStartMenuItem(id); });
  auto open = [&](const char* screen, const Ref<Table>& given) { screens.push(*this, screen, given); };
  if (id == "kivdex") return open("Gen2KivdexMenu", table({{"onClose", back}}));
  if (id == "kivvet") return open("Gen2PartyMenu", table({{"prompt", "choose"}, {"submenu", true}, {"onCancel", back}}));
  if (id == "status") return open("Gen2TrainerCard", table({{"onClose", back}}));
  if (id == "mods") return open("ManagerState", table());
  if (id == "option") return showOptions([this, id] { closeStartMenuItem(id); });
  if (id == "pack")
    return open("Gen2PackMenu", table({{"onClose", back}, {"onChoose", function([this](Args a) {
                                                             useFieldItem(std::string(argument(a, 0).text()));
                                                             return Results();
                                                           })}}));
  if (id == "kivgear")
    return open("Gen2Kivgear", table({{"onClose", back},
                                      {"currentLandmark", currentLandmark()},
                                      {"onCall", function([this](Args a) { return Results(runKivgearCall(argument(a, 0))); })}}));
  // The page gets the live save, brought up to date first. Its writer answers true, or false with
  // the error text.
  if (id == "save")
    return open("Gen2SaveMenu", table({{"save", snapshotSave()},
                                       {"writer", function([this](Args) {
                                          auto written = writeSave();
                                          return written ? Results(true) : Results(false, written.error());
                                        })},
                                       {"onDone", menuCallback([this] {
                                          // Two screens go: the save page, then the START menu
                                          // under it, which leaves the player on the map.
                                          stack->pop();
                                          stack->pop();
                                        })}}));
}

// Only a connected call has a script. It runs on the map's script machine while the telephone stays on the screen.
bool Owner::runKivgearCall(const Value& call) {
  if (call["kind"] != "call" || call["wrongNumber"].truthy() || !isMapLoaded()) return false;
  ScriptMachine* vm = overworld()->vm.get();
  const Value script = call["scriptKey"];
  // A machine that is already running a script refuses the call, as does a key with no script
  // table behind it.
  if (!vm || !script.isText() || vm->running() || !data->get("gen2Scripts")[script.text()].isTable()) return false;
  // Set before the start, so that the caller is already known when the script begins.
  vm->curPhoneCaller = call["contact"].text();
  const bool started = vm->start(script.text());
  if (started && call.isTable()) call.table()->set("ranScript", true);
  return started;
}

Value Owner::currentLandmark() const {
  const Value byte = isMapLoaded() ? overworld()->map->def->get("landmark") : Value();
  return Nests::landmarkId(data, byte);
}

}  // namespace gen2
