-- The chat room of the lobby.

local new_throttle = require "util.throttle".create;
local st = require "util.stanza";

local muc = module:depends("muc");

-- Created here, because the first player to enter would become its owner otherwise.
local address = "lobby-room@" .. module.host;
local room = muc.get_room_from_jid(address) or muc.create_room(address);
room:set_persistent(true);

-- Rate limit for each player, over all their connections: a burst of 60 messages, which refills in 30 seconds. Long
-- messages count more. Leaving costs nothing.
local burst, period = 60, 30;
local throttles = {};

-- Removes all other elements, such as invented timestamps, and nested ones.
local allowed = { body = true, show = true, status = true, x = true };
local function remove_unknown(tag)
	return allowed[tag.name] and tag:maptags(function () end) or nil;
end

local function check(event)
	local from, stanza = event.origin, event.stanza;
	if from.type ~= "c2s" then return; end -- already disconnected
	stanza:maptags(remove_unknown);
	local throttle = throttles[from.username] or new_throttle(burst, period);
	throttles[from.username] = throttle;
	local cost = stanza.attr.type == "unavailable" and 0 or 1;
	if throttle:poll(cost + math.floor(#tostring(stanza) / 1000)) then return; end
	from.send(st.error_reply(stanza, "wait", "policy-violation"));
	return true;
end
module:hook("message/bare", check, 10);
module:hook("presence/full", check, 10);

module:add_timer(period, function ()
	for player, throttle in pairs(throttles) do
		if throttle:peek(burst) then throttles[player] = nil; end
	end
	return period;
end);
