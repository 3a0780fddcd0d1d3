-- Who falls off the network leaves the chat soon: all are asked now and then, and have to answer until the
-- next time.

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

-- Each connection of a player hears all that is said. So he has a few, and the oldest goes.
local most = 5;

local function make_room(event)
	local oldest, count = event.session, 0;
	for _, session in pairs(prosody.hosts[module.host].sessions[event.session.username].sessions) do
		if session.conntime < oldest.conntime then oldest = session; end
		count = count + 1;
	end
	if count > most then oldest:close("policy-violation"); end
end
module:hook("resource-bind", make_room);
