-- Continues the saved game, and prints its state.
local play = require "lib"

return function(game)
  game.driverSpeed = 10
  play.await(game, "the title", function() return play.screen(game) == "TitleState" end, "start")
  play.tap(game, "start", 30)
  play.tap(game, "a", 30)  -- CONTINUE
  play.talk(game)

  -- At a higher speed from the options menu a straight walk also ends at the wall.
  local map, player = game.overworld.map, game.overworld.player
  local x, y, wall = player.cellX, player.cellY, player.cellX
  while map:isWalkableCell(wall - 1, y) do wall = wall - 1 end
  game.driverSpeed, game.speedOverride, game.options.speedOverworld = nil, nil, 200
  game.input:sourcePress("left", "driver")
  play.wait(10)
  game.input:sourceRelease("left", "driver")
  play.rest(game)
  if wall == x or player.cellX ~= wall then error(("stopped at %d, the wall is at %d"):format(player.cellX, wall)) end
  game.options.speedOverworld = 1
  game.driverSpeed = 10
  play.to(game, "where it began", function(atX, atY) return atX == x and atY == y end)
  play.tell(game)
end
