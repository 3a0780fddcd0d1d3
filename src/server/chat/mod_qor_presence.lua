-- Pings all clients every 20 seconds, and disconnects those that haven't answered the last ping.

local add_filter_hook = require "util.filters".add_filter_hook;
local st = require "util.stanza";

local period = 20;

local function ping(session)
	if session.awaits_answer then
		session:close("connection-timeout");
		return;
	end
	session.awaits_answer = true;
	session.send(st.iq({ type = "get", id = "presence", from = module.host, to = session.full_jid })
		:tag("ping", { xmlns = "urn:xmpp:ping" }));
end

module:add_timer(period, function ()
	for _, user in pairs(prosody.hosts[module.host].sessions) do
		for _, session in pairs(user.sessions) do
			ping(session);
		end
	end
	return period;
end);

local function answered(event)
	event.origin.awaits_answer = nil;
	return true;
end
module:hook("iq-result/host/presence", answered);
module:hook("iq-error/host/presence", answered);

-- Connections cost memory, so each player has a limited number, and each address too before login. Beyond that the
-- oldest connection is closed.
local connections = module:shared("/*/c2s/sessions");
local max_per_player, max_per_address = 5, 200;

local function close_oldest(new, maximum)
	local oldest, count = new, 0;
	for _, session in pairs(connections) do
		if (session.username or session.ip) == (new.username or new.ip) then
			if session.conntime < oldest.conntime then oldest = session; end
			count = count + 1;
		end
	end
	if count > maximum then oldest:close("policy-violation"); end
end

add_filter_hook(function (session) close_oldest(session, max_per_address); end); -- new connection
module:hook("authentication-success", function (event) close_oldest(event.session, max_per_player); end);
