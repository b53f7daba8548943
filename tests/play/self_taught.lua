-- Starts a wild battle and presses nothing: the mod `self_taught` fights.
return function(real)
  local generation = real.data.gen3Moves and 3 or (real.world or real.data.gen2Scripts) and 2 or 1
  local play = require(({"lib", "gen2_lib", "gen3_lib"})[generation])
  local game = generation == 2 and play.open(real) or real
  game.driverSpeed = 20
  local fighting
  if generation < 3 then
    play.await(game, "the bedroom", function() return play.free(game) end, "a", 4000)
    local rows = {{"give_kivvet", "DEZ_018", 30}, {generation == 2 and "start_battle" or "static_battle", "DEZ_018", 5}}
    if generation == 2 then
      table.insert(rows[2], 2, "wild")
      game.data.gen2Scripts.test = rows
      game.world.vm:start("test")
    else
      game.overworld.runner:run(rows)
    end
    fighting = function()
      for _, state in ipairs(game.stack.states) do
        if state.isBattle then return true end
      end
    end
    play.await(game, "somebody wild", fighting, "b", 4000)
  else
    play.begin(game)
    play.continue(game)
    local places = {brakken = {"BK_PLAYERS_HOUSE_1F", "BK_HOME_TOWN", "BK_ROUTE_1", x = 4, y = 7},
                    torvane = {"TN_HOME_HOUSE_1F", "TN_HOME_TOWN", "TN_MEADOW", x = 16, y = 4}}
    local way = places[game.session.version]
    for _, map in ipairs(way) do play.into(game, map) end
    play.at(game, way.x, way.y)
    for _ = 1, 400 do
      if not play.free(game) then break end
      play.step(game, game.player.cellX > way.x and "left" or "right")
    end
    fighting = function() return not play.free(game) end
  end
  play.await(game, "the end of the fight", function() return not fighting() end, nil, 60000)
  play.say("it is over")
end
