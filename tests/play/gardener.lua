-- The mod beside this file, as a player meets it: its gardener gives once, and the shop's price is the mod's.
return function(real)
  local second = real.world ~= nil or real.data.gen2Scripts ~= nil
  local play = require(second and "gen2_lib" or "lib")
  local game = second and play.open(real) or real
  game.driverSpeed = 20
  play.await(game, "the bedroom", function() return play.free(game) end, "a", 4000)
  play.into(game, second and "HOUSE" or "HOME_HOUSE_1F")
  play.into(game, second and "YARD" or "HOME_TOWN")
  for _ = 1, 2 do play.talkTo(game, "GARDENER") end
  play.say(("herbs %d at %d"):format(game.save.inventory.POTION or 0, game.data.items.POTION.price))
end
