-- Fills the party of a save, meets the other player in the launcher, fights, and returns there. The script starts anew whenever the window
-- passes between the launcher and a game.
local settings = require "settings"

local function prepare(real, host)
  local second = real.world ~= nil or real.data.gen2Scripts ~= nil
  local play = require(second and "gen2_lib" or "lib")
  local game = second and play.open(real) or real
  game.driverSpeed = 20
  play.await(game, "the bedroom", function() return play.free(game) end, "a", 4000)
  for _, species in ipairs(settings.party) do
    local rows = {{"set_flag", "EVENT_GOT_KIVDEX"}, {"set_flag", "EVENT_GOT_KIVGEAR"}, {"give_kivvet", species, settings.level}}
    if second then
      game.data.gen2Scripts.test = rows
      game.world.vm:start("test")
    else
      game.overworld.runner:run(rows)
    end
    play.wait(10)
    play.talk(game)
  end
  for i = 1, #real.save.party do  -- the fight is played with A alone
    local move = real.save.party[i].moves[1]
    move.id, move.pp = "TACKLE", 30
  end
  real.save.player.name = settings.name
  play.keep(game)
  host.returnToLauncher({tab = "online"})
  play.wait(100)
end

local function fight(game)
  local play = require "lib"
  local turn = 0
  while true do
    turn = turn + 1
    local chooses = play.screen(game):find("PartyMenu")
    play.tap(game, chooses and turn % 3 == 0 and "down" or "a", 2)
  end
end

return function(game, host)
  if not game.isLauncher then
    local arena = game.stack and game.stack:top()
    return arena and arena.screenId == "ArenaState" and fight(game) or prepare(game, host)
  end
  local function control(prefix)
    for _, one in ipairs(game.controls) do
      if one.id:sub(1, #prefix) == prefix then return one.id end
    end
  end
  local function press(prefix)  -- the other player may take long: only the test's timeout ends this
    while true do
      local id = control(prefix)
      coroutine.yield()
      if id and game:press(id) then return end
    end
  end
  if game.notice ~= "" then return print("play: " .. game.notice) end
  print("play: page " .. game.screen)
  press(settings.opens and "open" or "room:")
  while true do coroutine.yield() end
end
