-- A wild battle, a trainer, and the save, in the editions that share the maps of another.
local play = require "gen3_lib"
local WORLDS = {
  kestmar = {grass = "ROUTE 1", x = 4, y = 7, centre = "SECOND TOWN KIVVET CENTER 1F"},
  dunmere = {grass = "MEADOW", x = 16, y = 4, centre = "CRATER CITY KIVVET CENTER 1F"},
}

return function(game)
  play.begin(game)
  local world = WORLDS[play.settings().world]
  play.trip(game, world.grass)
  play.at(game, world.x, world.y)
  for _ = 1, 400 do
    if not play.free(game) then break end
    play.step(game, game.player.cellX > world.x and "left" or "right")
  end
  play.await(game, "somebody in the grass", game.ground.chooses, "a", 1000)
  play.shot(game, "wild")
  play.talk(game)
  if game.session.battleOutcome == 0 then error("nobody has fought") end

  play.trip(game, world.centre)
  play.speak(game, "sparring")
  play.pick(game, "FIRE")
  play.await(game, "his tricks", function() return game.ground.choice() end, nil, 100)
  play.wait(20)
  play.tap(game, "a")
  play.await(game, "the trainer", game.ground.chooses, "a", 1000)
  play.shot(game, "trainer")
  play.await(game, "another trick", function() return game.ground.choice() and not game.ground.fight() end, play.choice, 4000)
  play.await(game, "the map", function() return play.free(game) end, "b", 400)
  play.keep(game)
  play.tell(game)
end
