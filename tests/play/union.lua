-- Two meet in the union room: one talks to the other, they trade, fight, and stand there again.
local play = require "lib"
local settings = play.settings()

return function(game)
  game.driverSpeed = 10
  play.await(game, "the bedroom", function() return play.free(game) end, "a", 4000)
  for _, species in ipairs(settings.party) do
    game.overworld.runner:run({{"give_kivvet", species, settings.level}})
    play.wait(10)
    play.talk(game)
  end
  game.save.player.name = settings.name
  game.overworld:startWarpTo("UNION_ROOM", 9, 13, "up")
  play.await(game, "the room", function() return play.free(game) and game.overworld.map.id == "UNION_ROOM" end, nil, 2000)
  game.driverSpeed = 1

  local function other()
    for _, somebody in ipairs(game.overworld.npcs) do
      if somebody.def.thin then return somebody.def.name end
    end
  end
  play.await(game, "somebody else", other, nil, 60000)
  if settings.talks then play.at(game, 5, 8) end

  local function ask(row)  -- whoever does not talk says yes
    if not settings.talks then return play.await(game, "a question", function() return not play.free(game) end, nil, 60000) end
    play.wait(60)
    play.talkTo(game, other(), function() end)
    play.await(game, "a choice", function() return play.screen(game) == "Menu" or play.screen(game) == "box" end, "a", 200)
    for _ = 2, row do play.tap(game, "down", 4) end
    play.tap(game, "a", 4)
  end
  local mine = game.save.party[1].species
  ask(1)
  play.await(game, "the trade", function() return game.save.party[1].species ~= mine end, "a", 20000)
  play.await(game, "the room", function() return play.free(game) end, "b", 4000)
  play.say("traded " .. mine .. " for " .. game.save.party[1].species)
  play.await(game, "the other one back", other, nil, 60000)
  ask(2)
  play.await(game, "a battle", function() return play.screen(game):find("Battle") end, "a", 20000)
  play.await(game, "its end", function() return play.free(game) end, "a", 60000)
  play.say(("party %d %d"):format(#game.save.party, game.save.party[1].hp))
end
