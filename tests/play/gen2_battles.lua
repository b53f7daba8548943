-- A dozen battles by buttons alone, each started by a script command as in the edition.
local play = require "gen2_lib"

return function(real)
  local game = play.open(real)
  local save, told = game.save, play.settings()
  game.driverSpeed = told.speed

  local function run(rows)
    rows[#rows + 1] = {"end"}
    game.data.gen2Scripts.test_battles = rows
    if not game.world.vm:start("test_battles") then error("a script is still running") end
  end
  local function battle()
    local first = game.stack.states[1]
    return first and first.isBattle and first.battle and first
  end
  local function give(rows)  -- runs a script of gifts; B declines nicknames
    run(rows)
    play.await(game, "the end of giving", function() return play.free(game) end, "b")
  end
  local function party(...)
    for i = #save.party, 1, -1 do save.party[i] = nil end
    local rows = {}
    for i, who in ipairs({...}) do rows[i] = {"give_kivvet", who[1], who[2]} end
    give(rows)
    for i = 1, #save.party do
      local move = save.party[i].moves[1]
      move.id, move.pp = "QUICK_ATTACK", 30
    end
  end
  local function item(id, count) give({{"give_item", id, count}}) end

  local function flick(button)  -- pressed and released within a frame: at this speed a longer press would repeat
    game.input:sourcePress(button, "driver")
    game.input:sourceRelease(button, "driver")
    play.wait(1)
  end
  local function choose(row)  -- 1 FIGHT, 2 the party, 3 PACK, 4 RUN
    local now = battle()
    play.await(game, "row " .. row, function()
      if now.menuIndex == row then return true end
      local right, below = row % 2 == 0, row > 2
      flick((now.menuIndex % 2 == 0) ~= right and (right and "right" or "left") or below and "down" or "up")
    end)
    flick("a")
  end
  local function fight(now)
    choose(1)
    if now.phase == "moves" then flick("a") end
  end
  local function throw()
    choose(3)
    play.await(game, "the pack", function() return play.screen(game) == "Gen2PackMenu" end)
    if save.contest == nil then flick("right") end
    flick("a")
  end

  local outcome
  -- Fights a battle to its end: `turn` acts at each battle menu, everything else is advanced. `tune` may change both battlers at the first
  -- menu. Returns the screens that were shown.
  local function fought(name, row, turn, tune)
    local seen, started = {}, nil
    table.insert(row, 1, "start_battle")
    run({row})
    for _ = 1, 6000 do
      local now, screen = battle(), play.screen(game)
      seen[screen] = true
      if now and now.phase == "menu" and screen == "Gen2BattleState" then
        if not started and tune then tune(now.battle.player, now.battle.enemy) end
        started = now.battle
        turn(now)
      elseif screen == "Gen2PartyMenu" then  -- one has fainted: send the next
        flick("down")
        flick("a")
      elseif screen == "Gen2NamingScreen" then
        play.tap(game, "start", 2)
        play.tap(game, "a", 2)
      elseif started and play.free(game) then
        outcome = started.outcome
        print(("battle: %s: %s in %d turns"):format(name, outcome, started.turn))
        return seen
      else
        play.tap(game, "a", 2)
      end
    end
    play.shot(game, "stuck.png")
    error("no end: " .. name .. " (" .. play.screen(game) .. ")")
  end
  local function expect(what, so) if not so then error("not so: " .. what, 2) end end

  play.await(game, "the map", function() return play.free(game) end, "b")
  item("KIV_BALL", 5)
  item("POTION", 5)

  party({"DEZ_005", 30}, {"DEZ_004", 20})
  fought("a wild one", {"wild", "DEZ_010", 5}, fight)
  expect("it was beaten, and is known now", outcome == "win" and save.kivdex.seen.DEZ_010)
  fought("away", {"wild", "DEZ_020", 3}, function() choose(4) end)
  expect("nobody won", outcome == "run")

  local money = save.player.money
  fought("a trainer", {"trainer", "YOUNGSTER", 1}, fight)
  expect("he paid", outcome == "win" and save.player.money > money)
  fought("a ball for a trainer's", {"trainer", "YOUNGSTER", 1}, function(now)
    if save.inventory.KIV_BALL == 5 then throw() else fight(now) end
  end)
  expect("it was blocked, and gone", save.inventory.KIV_BALL == 4 and #save.party == 2)

  save.inventory.KIV_BALL = nil
  item("MASTER_BALL", 5)
  local seen = fought("a catch", {"wild", "DEZ_012", 9}, throw)
  expect("it came along", outcome == "caught" and #save.party == 3 and save.inventory.MASTER_BALL == 4)
  expect("its page was shown", seen.Gen2DexEntry and save.kivdex.caught.DEZ_012)
  party({"DEZ_005", 30}, {"DEZ_004", 20}, {"DEZ_004", 20}, {"DEZ_004", 20}, {"DEZ_004", 20}, {"DEZ_004", 20})
  local stored = #save.boxes[1]
  fought("a catch for the box", {"wild", "DEZ_015", 9}, throw)
  expect("it lies in the box", #save.party == 6 and #save.boxes[1] == stored + 1)

  party({"DEZ_009", 16}, {"DEZ_004", 40})
  seen = fought("one that grows up", {"wild", "DEZ_008", 60}, fight, function(own, enemy)
    enemy.hp = 1
    enemy.stats.speed = 1
    own.stats.speed = 999
  end)
  expect("it has changed", seen.Gen2EvolutionAnim and save.party[1].species == "DEZ_010")

  party({"DEZ_004", 5}, {"DEZ_006", 60})
  seen = fought("one falls, the other wins", {"wild", "DEZ_008", 30}, fight, function(own) own.hp = 1 end)
  expect("the second one won", outcome == "win" and seen.Gen2PartyMenu and save.party[1].hp == 0)

  party({"DEZ_005", 30})
  fought("a drink first", {"wild", "DEZ_010", 5}, function(now)
    if save.inventory.POTION < 5 then return fight(now) end
    choose(3)
    for _, screen in ipairs({"Gen2PackMenu", "Gen2PartyMenu"}) do
      play.await(game, screen, function() return play.screen(game) == screen end)
      flick("a")
    end
  end, function(own) own.hp = 9 end)
  expect("it was drunk", save.inventory.POTION == 4)

  fought("a lesson", {"wild", "DEZ_020", 5, "tutorial"}, function() play.wait(1) end)
  expect("nothing came of it", #save.party == 1 and save.inventory.POTION == 4 and not save.kivdex.caught.DEZ_020)
  save.contest = {balls = 20, steps = 9000, map = game.world.map.id}
  fought("a contest", {"wild", "DEZ_011", 3, "contest"}, throw)
  expect("it is kept apart", #save.party == 1 and (save.contest.dez or save.contest.balls < 20))
  save.contest = nil

  party({"DEZ_004", 5})
  fought("a loss that is forgiven", {"trainer", "CHAMPION", 1, "canlose"}, fight)
  expect("the story goes on", outcome == "lose" and game.world.vm.result == 2)
  give({{"heal_party"}})
  local room = play.place(game)
  fought("a loss", {"wild", "DEZ_008", 90}, fight)
  expect("they woke up elsewhere, in good health", play.place(game) ~= room and save.party[1].hp > 0)
  print("end: all fought")
end
