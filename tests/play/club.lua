-- One of two players at the club's desk: one makes a group, the other joins it. They trade in one room, fight in another, and do both again
-- in the union room, where they also chat.
local play, club = require "gen3_lib", require "club_lib"

return function(game)
  play.begin(game)
  local settings = play.settings()
  local seat = settings.seat
  club.begin(game, settings.name, seat)

  club.call(game, {"TRADE"}, "TRADE_CENTER", seat, 1)
  club.sit(game, seat)
  if settings.dies then  -- the program ends during the trade, without saving
    return club.await(game, "a trade", function() return play.screen(game) == "trade_scene" end, "a")
  end
  club.trade(game)
  if settings.short then return end
  club.leave(game, seat)
  club.call(game, {"FIGHT", "ONE EACH"}, "COLOSSEUM", seat, 1)
  club.sit(game, seat)
  club.fight(game)
  club.leave(game, seat)

  local function on(screen) return function() return play.screen(game) == screen end end
  local function write()
    club.await(game, "a page", on("union_chat"))
    local left, heard = 4, false  -- writes until the other player has answered, and a few times more
    while left > 0 and play.screen(game) == "union_chat" do
      play.tap(game, "a", 4)
      play.tap(game, "start", 4)
      for _ = 1, seat == 0 and 100 or 70 do  -- different pauses, or both would always write at once
        heard = heard or (game.ground.cursor() or ""):find(seat == 0 and "^BEN: " or "^ANA: ") ~= nil
        play.wait(1)
      end
      if heard then left = left - 1 end
    end
    if not heard then error("nobody answered") end
    play.say("wrote")
    while not play.free(game) do  -- B asks whether to leave, and YES is the upper row; the group's leader is asked twice
      for _, button in ipairs {"b", "up", "a", "up", "a"} do play.tap(game, button, 8) end
    end
  end
  local function look()
    play.pick(game, "TRAINER CARD")
    club.await(game, "the card", on("trainer_card"))
    club.await(game, "the end of it", function() return play.screen(game) ~= "trainer_card" end, "b")
  end
  club.call(game, {"WALK ABOUT"}, "UNION_ROOM", seat, 1)
  club.stand(game, seat)
  club.agree(game, seat, "TRADE", on("trade_table"))
  club.trade(game)
  club.agree(game, seat, "BATTLE", game.ground.fight)
  club.fight(game)
  club.agree(game, seat, "CHAT", on("union_chat"), look)
  write()
end
