-- A thumb that fights as a sensible child would: the move that hits hardest, a tonic when it gets tight, whoever is strongest when somebody
-- has to come; and a ball for whoever is wanted.
local play = require "gen3_lib"

local TONICS, BALLS = {21, 22, 13}, {4, 3, 2}  -- best first; cheapest first
local FIGHT, BAG, PARTY = 1, 2, 3

play.wanted = {}  -- species that shall be caught: true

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

-- Who comes when somebody has fallen: the strongest, and last of all whoever can do nothing to this foe.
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

-- Nothing that he knows touches the foe, and somebody else may do better.
local function helpless(fight)
  if fight.worth[best(fight.worth)] > 0 then return false end
  useless[pair(fight.own, fight)] = true
  return select(2, next(fight))
end

-- Whatever did not hurt is tried less often. Of two who fight side by side each remembers for himself.
local minds, seen = {}, nil
local function mindOf(fight)
  local who = fight.own.personality
  minds[who] = minds[who] or {vain = {}}
  return minds[who]
end

local function hardest(fight)
  local worth, vain = {}, mindOf(fight).vain
  for slot, value in ipairs(fight.worth) do  -- where nothing hurts they still take turns: one of them may be forgotten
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

-- Entries lie two by two, and the last place may be empty: up first, down last.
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
  if party then return SIDES[math.random(#SIDES)] end  -- the order of the plates changes with who stands there
  return steps % 9 == 0 and "right" or "down"
end

-- A new move: only one that hits harder than the weakest, which makes room. Some sit too deep; then it is the next one's turn.
local learning = {}
local function learn(fight, label)
  local weakest = best({-fight.strength[1], -fight.strength[2], -fight.strength[3], -fight.strength[4]})
  if label == "YES" or label == "NO" then
    learning.refuses = fight.learns <= fight.strength[weakest] and not learning.refuses  -- no, and yes: he means it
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
  if mind.move then mind.vain[mind.move] = (mind.vain[mind.move] or 0) + 1 end  -- he has forgotten how it goes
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
  if label and fight.asks ~= "" then return "b" end  -- nobody is swapped, and all keep their names
  if label then return fight.learns and learn(fight, label) or "a" end
  if fight.opened == "menu" then return inMenu(game, fight) end
  if fight.opened == "moves" then return amongMoves(fight) end
  if fight.opened == "target" then return "a" end
  plan = nil
  return "a"
end

return play
