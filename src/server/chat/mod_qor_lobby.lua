-- The room in which all players of the lobby talk.

local jid = require "util.jid";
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
