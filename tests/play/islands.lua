-- A player of generation 1 or 2 takes the ferry to the islands of generation 3, walks about there, and returns with everything that was
-- brought along.
return function(real, host)
  local second = real.world ~= nil or real.data.gen2Scripts ~= nil
  local play = require(second and "gen2_lib" or "lib")
  local game = second and play.open(real) or real
  game.driverSpeed = 20
  play.await(game, "the bedroom", function() return play.free(game) end, "a", 4000)
  if #game.save.party == 0 then
    if second then
      game.data.gen2Scripts.test = {{"give_kivvet", "DEZ_018", 30}}
      game.world.vm:start("test")
    else
      game.overworld.runner:run({{"give_kivvet", "DEZ_018", 30}})
    end
    play.wait(30)
    play.talk(game)
  end
  local function money() return second and game.save.player.money or game.save.money end
  local before, player = money(), game.overworld.player
  local place = ("%s %d,%d"):format(game.overworld.map.id, player.cellX + 1, player.cellY)  -- where the ferry lands

  local function shoulders() return host.placeOf("l") ~= nil end  -- the on-screen pad has shoulder buttons only where the running game does
  if shoulders() then error("a shoulder button at home") end
  game.save.modData.ferry.go = true
  play.wait(3)
  if not shoulders() then error("no shoulder button on the islands") end
  for _ = 1, 2 do  -- the same buttons move the player on the islands
    for _, way in ipairs({"down", "left", "up", "right"}) do play.tap(game, way, 20) end
  end
  play.await(game, "home", function() return game.save.modData.ferry.home and play.free(game) end, nil, 4000)
  if shoulders() then error("a shoulder button came home") end
  play.say(("earned %d, %s, party %d of %s"):format(money() - before, place == play.place(game) and "at the landing" or place .. " became " .. play.place(game),
    #game.save.party, game.save.party[1].species))
  local friend = game.save.party[2]
  play.say(("came along: %s, %s, level %d"):format(friend.nickname, friend.species, friend.level))
  game.save.modData.ferry.home = nil
  game.save.modData.ferry.go = true
  play.await(game, "home again", function() return game.save.modData.ferry.home and play.free(game) end, nil, 4000)
  play.say(("party %d, waiting %d"):format(#game.save.party, #game.save.modData.brakken_game3.companions))
  play.into(game, second and "HOUSE" or "HOME_HOUSE_1F")  -- the home game goes on
  play.say("goes on")
end
