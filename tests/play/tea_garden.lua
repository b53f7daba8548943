-- The mod `tea_garden` in a game of any generation: its gardener gives once, and its move has the new power.
return function(real)
  local generation = real.data.gen3Moves and 3 or (real.world or real.data.gen2Scripts) and 2 or 1
  local play = require(({"lib", "gen2_lib", "gen3_lib"})[generation])
  local game = generation == 2 and play.open(real) or real
  game.driverSpeed = 20
  if generation < 3 then
    play.await(game, "the bedroom", function() return play.free(game) end, "a", 4000)
    play.into(game, generation == 2 and "HOUSE" or "HOME_HOUSE_1F")
    play.into(game, generation == 2 and "YARD" or "HOME_TOWN")
    for _ = 1, 2 do play.talkTo(game, "GARDENER") end
    play.say(("gift %d, tackle %d"):format(game.save.inventory.POTION or 0, game.data.moves.TACKLE.power))
    return
  end

  play.begin(game)
  for _, button in ipairs({"a", "start", "a"}) do play.tap(game, button, 10) end
  play.talk(game)
  local function through(warp, id)  -- stairs and mats need one more step, in the right direction
    for _, side in ipairs({"down", "right", "left", "up"}) do
      if game.session.map == id then return end
      play.to(game, id, function(x, y) return x == warp.x and y == warp.y end)
      play.step(game, side)
      play.wait(30)
      play.rest(game)
    end
  end
  local prefix, bedroom = game.session.map:match("^(%a+_)(.*)2F$")
  for _, id in ipairs({prefix .. bedroom .. "1F", prefix .. "HOME_TOWN"}) do
    for _, warp in ipairs(game.data.maps[game.session.map].warps) do
      if game.ground.warp(warp.x, warp.y) == id then through(warp, id) end
    end
  end
  play.talk(game)
  for _ = 1, 2 do
    play.touch(game, 10, 10)
    play.wait(20)
    play.shot(game, "gardener")
    play.talk(game)
  end
  local gift = 0
  for _, slot in ipairs(game.session.bag.pockets.ITEMS) do
    if slot.id == "MINT_TEA" then gift = gift + slot.qty end
  end
  play.say(("gift %d, tackle %d"):format(gift, game.data.gen3Moves[33].power))
end
