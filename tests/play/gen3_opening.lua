-- From the notice to the first map by buttons alone: titles, names, the ride to the isles, the trunk with all items, every row of the menu;
-- then the game is saved.
local play = require "gen3_lib"

return function(game)
  play.begin(game)
  play.shot(game, "notice")
  play.tap(game, "a")
  play.shot(game, "title")
  play.tap(game, "start", 10)
  play.shot(game, "menu")
  play.tap(game, "a", 10)
  play.shot(game, "speech")
  play.pick(game, "GIRL")
  play.await(game, "a name", function() return game.ground.choice() == "NEW NAME" end, "a", 400)
  play.shot(game, "names")
  play.tap(game, "a")
  play.await(game, "letters", function() return play.screen(game) == "naming" end)
  play.wait(30)
  for _, button in ipairs({"a", "right", "a", "right", "a"}) do play.tap(game, button) end
  play.shot(game, "letters")
  play.tap(game, "start", 2)
  play.tap(game, "a", 2)
  play.await(game, "the world", function() return game.phase == "field" end, "a", 1000)
  if game.data.maps.TN_TRUCK then  -- this family begins in a truck, between boxes
    if game.session.map ~= "TN_TRUCK" then error("nobody rides: " .. play.place(game)) end
    play.film(game, "", "60 truck-dark 66 truck-dawn 40 truck 60 truck-stands")
  end
  play.talk(game)
  play.shot(game, "bedroom")
  if game.session.name ~= "ABC" then error("she is called " .. game.session.name) end

  play.talkTo(game, "trunk")
  play.at(game, 6, 3)  -- nothing there reacts to an A too many
  for _, row in ipairs({"kivdex", "party_menu", "bag_menu", "trainer_card", "save_menu", "option_menu", "mod_manager"}) do
    if play.menu(game, row) then
      play.wait(10)
      play.shot(game, row)
      play.await(game, "the menu again", function() return play.screen(game) == "start_menu" end, "b", 200)
    end
    play.tap(game, "b", 4)
  end
  play.keep(game)
  play.tell(game)
end
