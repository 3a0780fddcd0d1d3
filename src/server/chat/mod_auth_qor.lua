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

local function is_ticket(name, ticket, address)
	local wait, done = async.waiter();
	local status;
	http.request(gate, {
		headers = {
			Authorization = "Basic " .. base64.encode(name .. ":" .. ticket);
			["X-Forwarded-For"] = address; -- whose tries they are
			Connection = "close";
		};
		sslctx = encryption;
		insecure = true;
	}, function (_, code)
		status = code;
		done();
	end);
	wait();
	return status == 200;
end

function provider.get_sasl_handler(session)
	return new_sasl(module.host, {
		plain_test = function (_, name, ticket)
			return is_ticket(name, ticket, session.ip), true;
		end;
	});
end

function provider.user_exists()
	return true;
end

module:provides("auth", provider);
