-- Thumbs that fight: the first row of everything, and further down where that is refused.
local play = require "lib"

return function(game)
  local turn = 0
  while not game.isLauncher do  -- the other one may take his time: only the clock ends this
    turn = turn + 1
    local aside = turn % 6 == 0 and "right" or turn % 6 == 3 and "down" or "a"
    play.tap(game, play.screen(game) == "party_menu" and aside or "a", 2)
  end
end
