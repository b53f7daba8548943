-- Gives the player money in the console, takes a step, and presses F5 until the edited mod is in the game. Each reload starts this script
-- again from its beginning.
return function(real, host)
  local generation = real.data.gen3Moves and 3 or (real.world or real.data.gen2Scripts) and 2 or 1
  local play = require(({"lib", "gen2_lib", "gen3_lib"})[generation])
  local game = generation == 2 and play.open(real) or real
  local purse = ({"game.save", "game.save.player", "game.session"})[generation]
  local function money()
    return (generation == 3 and game.session or generation == 2 and game.save.player or game.save or {}).money
  end
  game.driverSpeed = 20
  if money() ~= 4321 then
    play.await(game, "the bedroom", function() return play.free(game) end, generation == 3 and play.choice or "a", 4000)
    host.key("`")
    host.type(purse .. ".money = 4321")
    host.key("return")
    host.key("escape")
    local bed = play.place(game)
    play.await(game, "a step", function() return play.free(game) and play.place(game) ~= bed end, "right", 100)
    play.say("edit the mod")
  end
  local moves = generation == 3 and game.data.gen3Moves or game.data.moves
  local power = moves[generation == 3 and 33 or "TACKLE"].power
  play.wait(20)
  play.say(("stands at %s with %d"):format(play.place(game), money()))
  if power == 77 then return play.say("77 at last") end
  for _ = 1, 100 do  -- refused while the player cannot walk
    host.key("f5")
    play.wait(10)
  end
  error "nothing came of F5"
end
