-- A scripted player that fights sensibly: it uses the strongest move, heals when HP are low, sends the strongest creature after a faint,
-- and throws balls at wanted species.
local play = require "gen3_lib"

local TONICS, BALLS = {21, 22, 13}, {4, 3, 2}  -- best first; cheapest first
local FIGHT, BAG, PARTY = 1, 2, 3

play.wanted = {}  -- species to catch: true

function play.has(game, item)
  for _, pocket in pairs(game.session.bag and game.session.bag.pockets or {}) do
    for _, slot in pairs(pocket) do
      if slot.id == item then return slot.qty end
    end
  end
  return 0
end

local function first(game, items)
  for _, item in ipairs(items) do
    if play.has(game, item) > 0 then return item end
  end
end

local function best(values)
  local found = 1
  for place, value in ipairs(values) do
    if value > values[found] then found = place end
  end
  return found
end

-- The slot to send after a faint: the highest level first, those that can't hurt this foe last. Also tells whether it can hurt it.
local useless = {}
local function pair(dez, fight) return dez.personality .. ":" .. fight.foe.personality end
local function next(fight)
  local levels = {}
  for slot, dez in ipairs(fight.party) do
    local may = dez.hp > 0 and not dez.isEgg and slot ~= fight.slot and slot ~= fight.beside
    levels[slot] = not may and 0 or useless[pair(dez, fight)] and 0.5 or dez.level
  end
  local slot = best(levels)
  return slot, levels[slot] >= 1
end

-- None of its moves affects the foe, and another creature may do better.
local function helpless(fight)
  if fight.worth[best(fight.worth)] > 0 then return false end
  useless[pair(fight.own, fight)] = true
  return select(2, next(fight))
end

-- How often each move did not hurt: those are tried less often. In double battles each battler remembers for itself.
local minds, seen = {}, nil
local function mindOf(fight)
  local who = fight.own.personality
  minds[who] = minds[who] or {vain = {}}
  return minds[who]
end

local function hardest(fight)
  local worth, vain = {}, mindOf(fight).vain
  for slot, value in ipairs(fight.worth) do  -- if none hurts, they still take turns: one may be without PP
    worth[slot] = (value == 0 and 0.001 or value) * 0.5 ^ (vain[slot] or 0)
  end
  return best(worth)
end

local function look(game, fight)
  local foe, mind = fight.foe, mindOf(fight)
  if mind.foe ~= foe.personality then
    mind.vain = {}
  elseif mind.move and foe.hp * 20 > mind.hp * 19 then
    mind.vain[mind.move] = (mind.vain[mind.move] or 0) + 1
  end
  mind.foe, mind.hp, mind.move = foe.personality, foe.hp, nil
  if seen ~= foe.personality and not fight.wild then play.shot(game, foe.name) end
  seen = foe.personality
end

local function decide(game, fight)
  local own, foe = fight.own, fight.foe
  local ball, tonic = first(game, BALLS), first(game, TONICS)
  if fight.wild and play.wanted[foe.species] and ball then return {row = BAG, item = ball} end
  local easy = fight.wild and foe.level + 2 < own.level
  if tonic and own.hp * 5 < own.maxHp * 2 and not easy then return {row = BAG, item = tonic, slot = fight.slot} end
  if helpless(fight) then return {row = PARTY, slot = (next(fight))} end
  return {row = FIGHT}
end

-- Menus have two columns, and the last place may be empty: UP comes first, DOWN last.
local function toward(row, wanted)
  local x, y, wantedX, wantedY = (row - 1) % 2, (row - 1) // 2, (wanted - 1) % 2, (wanted - 1) // 2
  if y > wantedY then return "up" end
  if x ~= wantedX then return x < wantedX and "right" or "left" end
  return y < wantedY and "down" or "a"
end

local SIDES = {"right", "down", "left", "up"}
local plan, steps = nil, 0

local function onPage(game, fight, party)
  local wanted = party and (plan and plan.slot or next(fight)) or not party and plan and plan.item
  if game.ground.choice() or game.ground.cursor() == wanted then return "a" end
  if not wanted or steps % 100 == 0 then return "b" end
  if party then return SIDES[math.random(#SIDES)] end  -- the layout of the slots depends on who is fighting
  return steps % 9 == 0 and "right" or "down"
end

-- Learns a new move only if it is stronger than the weakest, which it replaces. Some moves can't be forgotten: then the next one is tried.
local learning = {}
local function learn(fight, label)
  local weakest = best({-fight.strength[1], -fight.strength[2], -fight.strength[3], -fight.strength[4]})
  if label == "YES" or label == "NO" then
    learning.refuses = fight.learns <= fight.strength[weakest] and not learning.refuses  -- NO to learning it, then YES to giving it up
    return learning.refuses and "b" or "a"
  end
  if not learning.downs then
    learning.tries = (learning.tries or -1) + 1
    learning.downs = (weakest - 1 + learning.tries) % 4
  end
  if learning.tries > 3 then return "b" end
  learning.downs = learning.downs - 1
  if learning.downs >= 0 then return "down" end
  learning.downs = nil
  return "a"
end

local function inMenu(game, fight)
  if not plan or plan.whose ~= fight.slot then
    look(game, fight)
    plan, learning = decide(game, fight), {}
    plan.whose = fight.slot
  end
  local button = toward(fight.row, plan.row)
  if button == "a" and plan.row == FIGHT then plan = nil end
  return button
end

local function amongMoves(fight)
  local button = toward(fight.row, hardest(fight))
  if button ~= "a" then return button end
  local mind = mindOf(fight)
  if mind.move then mind.vain[mind.move] = (mind.vain[mind.move] or 0) + 1 end  -- refused in this turn: it has no PP, for example
  mind.move = fight.row
  return "a"
end

local calm = play.choice
function play.choice(game)
  steps = steps + 1
  local fight, screen, label = game.ground.fight(), play.screen(game), game.ground.choice()
  if not fight then
    plan = nil
    return calm(game)
  end
  if screen == "naming" then return "start" end
  if screen == "party_menu" or screen == "bag_menu" then return onPage(game, fight, screen == "party_menu") end
  if label and fight.asks ~= "" then return "b" end  -- no switch, and no nicknames
  if label then return fight.learns and learn(fight, label) or "a" end
  if fight.opened == "menu" then return inMenu(game, fight) end
  if fight.opened == "moves" then return amongMoves(fight) end
  if fight.opened == "target" then return "a" end
  plan = nil
  return "a"
end

return play
