-- Two mods in a game of generation 1 or 2: the gardener gives her herbs once, and lowers their price; the example mod doubles experience,
-- makes a move stronger, and remembers the maps.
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

  local function run(rows)
    if second then
      game.data.gen2Scripts.test = rows
      game.world.vm:start("test")
    else
      game.overworld.runner:run(rows)
    end
    play.wait(30)
    play.talk(game)
  end
  local species = "DEZ_018"
  local party = game.save.party
  if #party == 0 then run({{"give_kivvet", species, 30}}) end
  party[1].moves[1].id, party[1].moves[1].pp = "TACKLE", 30
  local function earns(factor)
    game.options.modOptions = {quick_study = {experience = factor}}
    local before = party[1].experience or party[1].exp
    run({{"heal_party"}, second and {"start_battle", "wild", species, 5} or {"static_battle", species, 5}})
    return (party[1].experience or party[1].exp) - before
  end
  local once, twice = earns(1), earns(2)
  local home = second and "YARD" or "HOME_TOWN"
  play.say(("study %s %d %s"):format(once > 0 and twice == 2 * once, game.data.moves.TACKLE.power, game.save.modData.quick_study.maps[home]))
end
