-- How people and cats get about on the quay: past what stands there, by their CharacterController.
local Walk = {}

local TURN = 300 -- degrees a second

-- Turns somebody for so many seconds, until he faces that way.
function Walk.turn(body, way, seconds)
    local heading = body.Angles.y
    local turn = (math.deg(math.atan(way.x, way.z)) - heading + 180) % 360 - 180
    body.Angles = Engine.Vector3(0, heading + math.max(-TURN * seconds, math.min(TURN * seconds, turn)), 0)
end

-- Takes him nearer to a place, so many units a second. True at the end: he is there, or can't get past something.
function Walk.go(body, goal, pace, seconds)
    local start = body.Position
    local way = Engine.Vector3(goal.x - start.x, 0, goal.z - start.z)
    local distance, step = way:Length(), pace * seconds
    if distance < 0.05 then return true end
    Walk.turn(body, way, seconds)
    body.Owner:Get(Engine.CharacterController):Move(way * (math.min(step, distance) / distance))
    return body.Position:Distance(start) < step / 4
end

return Walk
