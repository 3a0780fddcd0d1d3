"""A client of the lobby's chat that is based on another XMPP library.

    other_client.py NAME TICKET PORT CERTIFICATE

Sends each line of its standard input to the room, and prints the messages of the room."""

import asyncio
import sys

import slixmpp

ROOM = "lobby-room@conference.localhost"
output, sys.stdout = sys.stdout, sys.stderr  # keep texts that the library prints out of the output


class Client(slixmpp.ClientXMPP):
    def __init__(self, name, ticket):
        super().__init__(name + "@localhost", ticket)
        self.name = name
        self.register_plugin("xep_0045")
        self.register_plugin("xep_0199")
        self.add_event_handler("session_start", self.enter)
        self.add_event_handler("groupchat_message", self.print_message)

    def get_ssl_context(self):
        context = super().get_ssl_context()
        context.check_hostname = False  # a self-signed certificate has no host name
        return context

    async def enter(self, _):
        self["xep_0045"].join_muc(ROOM, self.name, pshow="")
        while line := await self.loop.run_in_executor(None, sys.stdin.readline):
            self.send_message(mto=ROOM, mbody=line.strip(), mtype="groupchat")
        await asyncio.sleep(1)
        self.disconnect()

    def print_message(self, message):
        print(message["mucnick"] + ": " + message["body"], file=output, flush=True)


name, ticket, port, certificate = sys.argv[1:]
client = Client(name, ticket)
client.ca_certs = certificate
address = "127.0.0.1", int(port)
client.connect(*address if slixmpp.__version_info__ >= (1, 9) else [address])
client.loop.run_until_complete(client.disconnected)
