-- The room in which all players of the lobby talk.

local new_throttle = require "util.throttle".create;
local st = require "util.stanza";

local muc = module:depends("muc");

-- Made here, since whoever makes a room owns it.
local address = "lobby-room@" .. module.host;
local room = muc.get_room_from_jid(address) or muc.create_room(address);
room:set_persistent(true);

-- All hear what one says or shows, so each player has 60 lines for half a minute, or fewer long ones, however often
-- he is there or comes again. What goes beyond it reaches nobody. To leave is free, but for what is said with it.
local lines, period = 60, 30;
local paces = {};

-- What others hear of all that a program may write: no time that it invents, and nothing nested without end.
local known = { body = true, show = true, status = true, x = true };
local function only_known(tag)
	return known[tag.name] and tag:maptags(function () end) or nil;
end

local function check(event)
	local from, stanza = event.origin, event.stanza;
	if from.type ~= "c2s" then return; end -- he is gone
	stanza:maptags(only_known);
	local pace = paces[from.username] or new_throttle(lines, period);
	paces[from.username] = pace;
	local line = stanza.attr.type == "unavailable" and 0 or 1;
	if pace:poll(line + math.floor(#tostring(stanza) / 1000)) then return; end
	from.send(st.error_reply(stanza, "wait", "policy-violation"));
	return true;
end
module:hook("message/bare", check, 10);
module:hook("presence/full", check, 10);

module:add_timer(period, function ()
	for player, pace in pairs(paces) do
		if pace:peek(lines) then paces[player] = nil; end
	end
	return period;
end);
