-- Players log in with the ticket that the game's server gave them. It alone knows whose it is.

local async = require "util.async";
local base64 = require "util.encodings".base64;
local http = require "net.http";
local new_context = require "core.certmanager".create_context;
local new_sasl = require "util.sasl".new;

local gate = module:get_option_string("qor_gate");
-- It runs on this machine, maybe with a certificate of its own.
local encryption = new_context("qor_server", "client", { verify = "none" });
local provider = {};

-- The player as he spells himself, if it is his ticket.
local function player_of(name, ticket)
	local wait, done = async.waiter();
	local player;
	http.request(gate, {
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
