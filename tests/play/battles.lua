-- Battles by buttons alone, on a save made after the first errand: balls are bought and thrown in the grass, the starter gains a level, and
-- a trainer is beaten. With `pictures` in the settings each moment is captured once.
local play = require "lib"

return function(game)
  local told, shots = play.settings(), {}
  game.driverSpeed = told.speed

  -- Captures each moment once, `steps` steps after it began.
  local function shot(name, steps)
    if shots[name] then return end
    shots[name] = true
    play.wait(steps or 1)
    game.driverSpeed = 1  -- a faster frame would show a later step
    if told.pictures then play.shot(game, name .. ".png") else play.wait(2) end
    game.driverSpeed = told.speed
  end

  local function battle()
    for _, state in ipairs(game.stack.states) do
      if state.isBattle then return state end
    end
  end

  -- Waits for the battle's menu; false: the battle is over. B advances texts and chooses nothing, and only this menu reacts to RIGHT.
  local function menu(kind)
    for _ = 1, 2000 do
      local now = battle()
      if not now then return false end
      if now.enemy and now.enemy.dez.hp <= 0 and now.enemy.shownHP <= 0 then shot(kind .. "-faint", 60) end
      if now.result == "caught" then shot("caught", 60) end
      if play.screen(game) == "StatBox" then shot("level", 10) end
      if play.screen(game) == "PartyMenu" then  -- one has fainted: send the next
        play.tap(game, "down", 2)
        play.tap(game, "a", 3)
      end
      play.tap(game, "b", 3)
      if game.stack:top() == now then
        play.tap(game, "right", 1)
        if now.menuIndex % 2 == 0 then
          play.tap(game, "left", 2)
          play.tap(game, "up", 2)
          return true
        end
      end
    end
    error("the battle has no end: " .. play.screen(game), 2)
  end

  local function fight()
    local kind = battle().kind  -- "wild", "trainer"
    shot(kind .. "-intro", 60)
    shot(kind .. "-words", 150)
    while menu(kind) do
      shot(kind .. "-menu")
      play.tap(game, "a", 6)
      shot(kind .. "-moves")
      play.tap(game, "a", 2)
      shot(kind .. "-move", 95)
    end
  end

  local function throwBall()
    shot("catch-intro", 60)
    while menu("catch") do
      if not game.save.inventory.KIV_BALL then return fight() end
      play.tap(game, "down", 2)
      play.tap(game, "a", 10)
      shot("catch-bag")
      play.tap(game, "a", 40)
      shot("catch-throw")
    end
  end

  local function meet()  -- fights and talks until the player may walk again
    for _ = 1, 4000 do
      if battle() then fight()
      elseif play.free(game) then return play.rest(game)
      else play.tap(game, "a", 4) end
    end
    error("no end of talking", 2)
  end

  local function heal()
    play.into(game, "TOWN2_CITY", meet)
    play.into(game, "TOWN2_KIVCENTER")
    play.to(game, "the nurse", function(x, y) return x == 4 and y == 3 end)
    play.tap(game, "up", 12)
    play.tap(game, "a", 12)
    play.talk(game)
    play.into(game, "TOWN2_CITY")
  end

  -- Heals, then walks up and down in the grass until a battle begins, which `deal` fights.
  local function seek(deal)
    if game.overworld.map.id ~= "ROUTE_2" or game.save.party[1].hp < 18 then heal() end  -- after a defeat the player is elsewhere
    play.into(game, "ROUTE_2", meet)
    play.to(game, "the grass", function(x, y) return x == 6 and y == 10 end, meet)
    for _ = 1, 400 do
      if battle() then
        deal()
        return play.rest(game)
      end
      play.step(game, game.overworld.player.cellY > 10 and "up" or "down")  -- below is a ledge
    end
    error("the grass is empty")
  end

  play.await(game, "the title", function() return play.screen(game) == "TitleState" end, "start")
  play.tap(game, "start", 30)
  play.tap(game, "a", 30)  -- CONTINUE
  play.talk(game)
  play.into(game, "ROUTE_1")
  play.into(game, "TOWN2_CITY")
  play.into(game, "TOWN2_MART")
  play.to(game, "the counter", function(x, y) return x == 2 and y == 5 end)
  play.tap(game, "left", 12)
  play.await(game, "the shop's menu", function() return play.screen(game) == "Menu" end, "a")
  play.tap(game, "a", 10)  -- BUY, the first in the list
  play.tap(game, "a", 4)
  for _ = 1, 11 do play.tap(game, "up", 2) end
  play.await(game, "a dozen balls", function() return game.save.inventory.KIV_BALL == 12 end, "a")
  play.await(game, "the way out", function() return play.free(game) end, "b")

  play.into(game, "TOWN2_CITY")
  while #game.save.party < 5 do seek(throwBall) end  -- enough to beat a trainer
  while not shots.level do seek(fight) end
  local beaten = function() return game.save.flags.EVENT_BEAT_ROUTE_2_TRAINER_0 end
  for _ = 1, 5 do  -- the trainer may win at first
    if not beaten() then
      heal()
      play.into(game, "ROUTE_2", meet)
      play.to(game, "the trainer", function(x, y) return beaten() or x > 8 and y == 9 end, meet)
      play.await(game, "his battle", function() return battle() or beaten() end, "a")
      meet()
    end
  end
  if not beaten() then error("the trainer wins every time") end
  play.tell(game)
end
