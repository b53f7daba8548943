-- With all eight cogs through the cave to the clock and the credits, and on from there.
local play = require "gen2_lib"

local function cell(game) return game.overworld.player.cellX, game.overworld.player.cellY end

-- Stands at a cell, and presses A toward `side`; questions are answered with yes.
local function use(game, x, y, side)
  play.at(game, x, y)
  play.use(game, side)
end

return function(real)
  local game, told = play.open(real), play.settings()
  game.driverSpeed = told.speed
  play.continue(game)
  play.into(game, "LANE")
  use(game, 31, 9, "up")  -- the sapling
  play.talkTo(game, "LANE_GRUNT")
  play.into(game, "DEN")
  use(game, 10, 11, "up")
  play.onward(game, "up", function() return select(2, cell(game)) <= 9 end)
  play.touch(game, 5, 8)
  play.say("lever")
  use(game, 14, 6, "up")
  if game.world.playerState ~= "surf" then error("nobody swims") end
  play.onward(game, "left", function() return cell(game) == 10 end)
  play.keep(game)  -- saved on the water
  play.use(game, "left")  -- the whirlpool
  play.onward(game, "left", function() return cell(game) == 4 end)
  play.onward(game, "up", function() return select(2, cell(game)) == 4 end)
  play.use(game, "up")  -- the fall
  if game.world.playerState ~= "walk" then error("still on the water at " .. play.place(game)) end
  play.into(game, "TOP")
  play.talkTo(game, "TOP_CHAMPION")
  play.say("champion")
  play.at(game, 4, 2)
  play.tap(game, "up", 12)
  play.await(game, "the hall of fame", function() return play.screen(game) == "Gen2HallOfFame" end, "a")
  play.await(game, "the credits", function() return play.screen(game) == "Gen2Credits" end)
  play.say("credits")
  play.continue(game)
  if play.place(game) ~= "TOP 4,2" or #game.save.hallOfFame ~= 1 then error("it goes on at " .. play.place(game)) end
  play.at(game, 8, 10)
  play.tap(game, "right", 12)
  play.await(game, "the floors", function() return play.screen(game) == "Menu" end, "a")
  play.tap(game, "down", 4)
  play.tap(game, "a", 8)
  play.await(game, "the hall", function() return play.free(game) and game.world.map.id == "HALL" end)
  play.keep(game)
  play.tell(game)
end
