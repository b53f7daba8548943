-- A team from a save of one's own, a room in the launcher, a fight, and the way back. The script starts anew whenever the window changes hands.
local settings = require "settings"

local function prepare(real, host)
  local second = real.world ~= nil or real.data.gen2Scripts ~= nil
  local play = require(second and "gen2_lib" or "lib")
  local game = second and play.open(real) or real
  game.driverSpeed = 20
  play.await(game, "the bedroom", function() return play.free(game) end, "a", 4000)
  for _, species in ipairs(settings.party) do
    local rows = {{"give_kivvet", species, settings.level}}
    if second then
      game.data.gen2Scripts.test = rows
      game.world.vm:start("test")
    else
      game.overworld.runner:run(rows)
    end
    play.wait(10)
    play.talk(game)
  end
  real.save.player.name = settings.name
  play.keep(game)
  host.returnToLauncher({tab = "online"})
  play.wait(100)
end

local function fight(game)
  local play = require "lib"
  local turn = 0
  while true do  -- the other one may take his time: only the clock ends this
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
  local function press(prefix)
    for _ = 1, 6000 do
      local id = control(prefix)
      if id and game:press(id) then return coroutine.yield() end
      coroutine.yield()
    end
    error(("%s: no %s, but: %s"):format(settings.name, prefix, game.notice))
  end
  if game.notice ~= "" then return print("play: " .. game.notice) end
  print("play: page " .. game.screen)
  press(settings.opens and "open" or "room:")
  while true do coroutine.yield() end
end
