-- For generations 1 and 2: a gardener who gives herbs away once, and a lower price for them. The two generations keep people's scripts in
-- different places.
local PLACES = {
  {map = "HOME_TOWN", x = 9, y = 8},
  {map = "YARD", x = 12, y = 9},
}

return function(mod)
  local second = mod.data.gen2Scripts ~= nil
  local at = PLACES[second and 2 or 1]
  mod.registries.items.patch("POTION", {price = 120})

  local people = {}
  for i, person in ipairs(mod.registries.maps.get(at.map).objects) do people[i] = person end
  people[#people + 1] = {
    name = "GARDENER", sprite = "GIRL", x = at.x, y = at.y, facing = "down", move = "stay",
    text = not second and "TEXT_GARDENER" or nil, script = second and "gardener" or nil,
  }
  mod.registries.maps.patch(at.map, {objects = people})

  if second then
    mod.events.on("game.ready", function()
      mod.data.gen2Scripts["gardener"] = {
        {"face_player"},
        {"check_flag", "GOT_HERBS"},
        {"jump_if_true", "gardener.known"},
        {"show_text", "These herbs are\nfor you!"},
        {"give_item", "POTION", 2},
        {"set_flag", "GOT_HERBS"},
      }
      mod.data.gen2Scripts["gardener.known"] = {{"show_text", "Do they help?"}}
    end)
    return
  end
  mod.registries.map_scripts.register(at.map, {
    talk = {
      TEXT_GARDENER = {
        {"check_flag", "GOT_HERBS"},
        {"jump_if_true", "known"},
        {"show_text", "These herbs are\nfor you!"},
        {"give_item", "POTION", 2},
        {"set_flag", "GOT_HERBS"},
        {"jump", "end"},
        {"label", "known"},
        {"show_text", "Do they help?"},
        {"label", "end"},
      },
    },
  })
end
