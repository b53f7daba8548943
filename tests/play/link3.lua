-- Thumbs that fight: the first row of everything. Among the creatures they wander until one is taken.
local play = require "lib"

local WANDER = {"a", "a", "down", "right", "b"}

return function(game)
  while not game.isLauncher do  -- the other one may take his time: only the clock ends this
    play.tap(game, play.screen(game) == "party_menu" and WANDER[math.random(#WANDER)] or "a", 2)
  end
end
