-- Who falls off the network leaves the chat soon: all are asked now and then, and have to answer until the
-- next time.

local add_filter_hook = require "util.filters".add_filter_hook;
local st = require "util.stanza";

local pause = 20; -- seconds

local function ask(session)
	if session.was_asked then
		session:close("connection-timeout");
		return;
	end
	session.was_asked = true;
	session.send(st.iq({ type = "get", id = "presence", from = module.host, to = session.full_jid })
		:tag("ping", { xmlns = "urn:xmpp:ping" }));
end

module:add_timer(pause, function ()
	for _, user in pairs(prosody.hosts[module.host].sessions) do
		for _, session in pairs(user.sessions) do
			ask(session);
		end
	end
	return pause;
end);

local function answered(event)
	event.origin.was_asked = nil;
	return true;
end
module:hook("iq-result/host/presence", answered);
module:hook("iq-error/host/presence", answered);

-- Each connection costs memory, and those of players are told all that is said. So a player has a few, and an address
-- some over which nobody has logged in yet. Where one more comes, the oldest goes.
local connections = module:shared("/*/c2s/sessions");
local of_player, of_address = 5, 200;

local function make_room(new, most)
	local oldest, count = new, 0;
	for _, session in pairs(connections) do
		if (session.username or session.ip) == (new.username or new.ip) then
			if session.conntime < oldest.conntime then oldest = session; end
			count = count + 1;
		end
	end
	if count > most then oldest:close("policy-violation"); end
end

add_filter_hook(function (session) make_room(session, of_address); end); -- it has just come
module:hook("authentication-success", function (event) make_room(event.session, of_player); end);
