-- One mod for all three generations: a stronger move, maps that it remembers, and a gardener who gives something away once. Only in
-- generation 3 can mods add items with effects: there it is her tea.
local function talk(gift)
  return {
    {"check_flag", "GOT_TEA"},
    {"jump_if_true", "known"},
    {"show_text", "This is\nfor you!"},
    {"give_item", gift, 2},
    {"set_flag", "GOT_TEA"},
    {"jump", "end"},
    {"label", "known"},
    {"show_text", "Did it help?"},
    {"label", "end"},
  }
end

local function addTo(mod, map, person)  -- a patch replaces the whole list, so begin with the people who live there
  local people = {}
  for i, other in ipairs(mod.registries.maps.get(map).objects) do people[i] = other end
  people[#people + 1] = person
  mod.registries.maps.patch(map, {objects = people})
end

local places = {}

places[1] = function(mod)
  addTo(mod, "HOME_TOWN", {name = "GARDENER", sprite = "GIRL", x = 9, y = 8, facing = "down", move = "stay", text = "TEXT_GARDENER"})
  mod.registries.map_scripts.register("HOME_TOWN", {talk = {TEXT_GARDENER = talk "POTION"}})
end

places[2] = function(mod)
  addTo(mod, "YARD", {name = "GARDENER", sprite = "GIRL", x = 12, y = 9, facing = "down", move = "stay", script = "gardener"})
  mod.events.on("game.ready", function()
    local scripts = mod.data.gen2Scripts
    scripts["gardener"] = {
      {"face_player"}, {"check_flag", "GOT_TEA"}, {"jump_if_true", "gardener.known"}, {"show_text", "This is\nfor you!"},
      {"give_item", "POTION", 2}, {"set_flag", "GOT_TEA"},
    }
    scripts["gardener.known"] = {{"show_text", "Did it help?"}}
  end)
end

places[3] = function(mod)
  mod.registries.items.register("MINT_TEA", {
    name = "MINT TEA", pocket = "ITEMS", price = 150, description = "Wakes the\nspirits.", modEffect = "mint_tea",
  })
  mod.registries.item_effects.register("mint_tea", {
    needsTarget = true,
    use = function(context)
      local dez = context.target
      if dez.hp == 0 or dez.hp == dez.maxHp then return "none" end
      dez.hp = math.min(dez.hp + 15, dez.maxHp)
      return "consumed", {dez.name .. "\nfeels better."}
    end,
  })
  mod.registries.map_scripts.register("HOME_TOWN", {talk = {TEXT_GARDENER = talk "MINT_TEA"}})
  mod.events.on("map.entered", function(event)
    if not event.mapId:find("HOME_TOWN$") then return end
    mod.world.addCharacter {name = "GARDENER", sprite = "GIRL", x = 10, y = 10, facing = "down", text = "TEXT_GARDENER"}
  end)
  mod.hooks.wrap("encounter.species", function(next, wild, context)
    wild.level = wild.level + 3
    return next(wild, context)
  end)
end

return function(mod)
  mod.registries.moves.patch("TACKLE", {power = 50})
  mod.events.on("map.entered", function(event)
    mod.save.maps = mod.save.maps or {}
    mod.save.maps[event.mapId] = true
  end)
  places[mod.generation](mod)
end
