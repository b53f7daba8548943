-- Fights with the first row of every menu, and sends random creatures. The players wait until the spectator watches.
local play, settings = require "lib", require "settings"

local WANDER = {"a", "a", "down", "right", "b"}

return function(game)
  if game.isLauncher then return end
  while settings.seat == "3" and not game.ground.fight() do play.wait(1) end
  play.say("sees it")
  while not pcall(require, "seen") do play.wait(10) end
  while not game.isLauncher do  -- the other player may take long: only the test's timeout ends this
    play.tap(game, play.screen(game) == "party_menu" and WANDER[math.random(#WANDER)] or "a", 2)
  end
end
