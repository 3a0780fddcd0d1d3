-- The room in which all players of the lobby talk.

local jid = require "util.jid";
local new_throttle = require "util.throttle".create;
local st = require "util.stanza";

local muc = module:depends("muc");

-- Made here, since whoever makes a room owns it.
local address = "lobby-room@" .. module.host;
local room = muc.get_room_from_jid(address) or muc.create_room(address);
room:set_persistent(true);

-- Nobody speaks under another's name.
local function check_name(event)
	local occupant = event.occupant or event.dest_occupant;
	local name = jid.node(event.stanza.attr.from);
	if jid.resource(occupant.nick):lower() ~= name then
		event.origin.send(st.error_reply(event.stanza, "cancel", "conflict"));
		return true;
	end
end
module:hook("muc-occupant-pre-join", check_name, 10);
module:hook("muc-occupant-pre-change", check_name, 10);

-- All hear what one says or shows, so each player has 60 lines for half a minute, or fewer long ones, however
-- often he is there. What goes beyond it reaches nobody.
local function check_pace(event)
	local from = event.origin;
	if from.type ~= "c2s" or event.stanza.attr.type == "unavailable" then return; end -- nobody, or he leaves
	local player = prosody.hosts[from.host].sessions[from.username];
	player.pace = player.pace or new_throttle(60, 30);
	return not player.pace:poll(1 + #tostring(event.stanza) / 1000) or nil;
end
module:hook("message/bare", check_pace, 10);
module:hook("presence/full", check_pace, 10);
