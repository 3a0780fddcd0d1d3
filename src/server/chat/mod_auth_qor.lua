-- Players log in to the chat with the ticket of the game's server, which checks it for us.

local async = require "util.async";
local base64 = require "util.encodings".base64;
local http = require "net.http";
local new_context = require "core.certmanager".create_context;
local new_sasl = require "util.sasl".new;

local ticket_url = module:get_option_string("qor_ticket_url");
-- The server runs on this machine and may have a self-signed certificate.
local encryption = new_context("qor_server", "client", { verify = "none" });
local provider = {};

-- Returns the player's name in its original spelling, or nil if the ticket isn't theirs.
local function player_of(name, ticket)
	local wait, done = async.waiter();
	local player;
	http.request(ticket_url, {
		headers = {
			Authorization = "Basic " .. base64.encode(name .. ":" .. ticket);
			Connection = "close";
		};
		sslctx = encryption;
		insecure = true;
	}, function (answer, status)
		player = status == 200 and answer or nil;
		done();
	end);
	wait();
	return player;
end

function provider.get_sasl_handler(session)
	return new_sasl(module.host, {
		plain_test = function (_, name, ticket)
			session.player = player_of(name, ticket);
			return session.player ~= nil, true;
		end;
	});
end

function provider.user_exists()
	return true;
end

module:provides("auth", provider);
