-- A ferry to the islands of generation 3. It leaves when `go` is set in its save, and returns some seconds later, one cell further to the
-- right.
return function(mod)
  local port, steps

  mod.events.on("map.entered", function(event)
    mod.log.info("comes to %s", event.mapId)
    steps = 0
  end)

  mod.hooks.wrap("input.step", function(next, game)
    next(game)
    if not steps then return end
    steps = steps + 1
    local islands = mod.service("game3")
    if not game.session and mod.save.go then
      mod.save.go = nil
      local world = game.overworld or game.world
      port = {map = world.map.id, x = world.player.cellX + 1, y = world.player.cellY}
      local session, wrong = islands.Bridge.enterFromHost(mod, game, {map = "BK_HOME_TOWN", x = 9, y = 9})
      if not session then error(wrong) end
      mod.log.info("ashore as %s with %d and party %d, active %s", session.name, session.money, #session.party, islands.isActive())
      session.money = session.money + 111
      local second = session.party[2]
      if second then mod.log.info("knows %s again: %s", second.nickname, second.personality) end
      if not mod.save.met then  -- one creature that the older generations know, too, and comes along, and one that must stay
        mod.save.met = true
        session.party[#session.party + 1] = {species = 7, level = 12, nickname = "ANA", personality = 77, otId = 9, otSecretId = 3, otName = "MAX", ivs = {hp = 3, atk = 5}, moves = {33}}
        session.party[#session.party + 1] = {species = 329, level = 9, personality = 5, otId = 9, otSecretId = 3, otName = "MAX", ivs = {hp = 3, atk = 5}, moves = {33}}
      end
    elseif game.session and steps == 240 then
      mod.log.info("leaves %s", game.session.map)
      islands.Bridge.returnToHost(mod, game, port)
      mod.log.info("active %s", islands.isActive())
      mod.save.home = true
    end
  end)
end
