-- Players can only enter the lobby's room, under their own names, and write there. Private messages are refused,
-- because a player who had to answer too many would time out. Contact lists are refused, because they could grow
-- without limit.

local jid = require "util.jid";
local st = require "util.stanza";

local room = "lobby-room@conference." .. module.host;

local function refuse(event)
	local stanza = event.stanza;
	if stanza.attr.type ~= "error" and stanza.attr.type ~= "result" then
		event.origin.send(st.error_reply(stanza, "cancel", "not-allowed"));
	end
	return true;
end

local function check_presence(event)
	local to, kind = event.stanza.attr.to, event.stanza.attr.type;
	if jid.bare(to) ~= room then return true; end -- for example, to other connections of the player
	local is_fit = not kind or kind == "unavailable";
	if not is_fit or jid.resource(to) ~= event.origin.player then return refuse(event); end
end
module:hook("pre-presence/full", check_presence, 10);

local function check_message(event)
	local stanza = event.stanza;
	if stanza.attr.to ~= room or stanza.attr.type ~= "groupchat" then return refuse(event); end
end
module:hook("pre-message/bare", check_message, 10);

local function check_own(event)
	if event.stanza.attr.to then return refuse(event); end
end
module:hook("pre-presence/bare", check_own, 10);

for _, target in ipairs { "presence/host", "message/full", "message/host", "iq/full" } do
	module:hook("pre-" .. target, refuse, 10);
end
