"""
Serves the editor's page, and answers what it asks. Only that page gets anything done here, and no request can name a
file.
"""

import json
import os
import re
import sys
import threading
import traceback
from contextlib import suppress
from http.server import BaseHTTPRequestHandler, ThreadingHTTPServer
from pathlib import Path
from urllib.parse import parse_qsl, urlsplit

from editor_service import REFUSALS, AccountError, EditorService
from editor_tools import EditorTools

HOST = "127.0.0.1"
# None of those where the game and the phone are looked for.
PORT = 49776
# The application shows the page under this address, and passes its requests on.
PAGE_ORIGIN = "https://editor.zorv.localhost"
APP_ORIGIN = "https://app.zorv.localhost"
# A large save in Base64, and what is asked of it.
LONGEST_BODY = 80 * 1024 * 1024
SIZE = re.compile("[0-9]{1,9}")
# So much is taken in, and so long waited for, of what is refused.
SHORT_BODY = 64 * 1024
PATIENCE_SECONDS = 1

PAGES = {
    "/": ("editor/index.html", "text/html; charset=utf-8"),
    "/language_catalog.json": ("page/language_catalog.json", "application/json"),
}
QUESTIONS = {
    "/zorv/status": EditorService.delivery_status,
    "/LegitItems/nexus_data_proxy.php": EditorService.item_data,
}
ORDERS = {
    "/api.php": EditorService.api,
    "/blcrypt/api.php": EditorService.codec,
    "/zorv/target": EditorService.choose_target,
    "/zorv/deliver": EditorService.deliver,
}

running = []


def start_editor_host(tools=None):
    """Gives the address. `tools` is the command that starts the application's own tools."""
    built = Path(os.environ.get("ZORV_DESKTOP_RESOURCES", ""), "dist")
    command = tools or [os.environ.get("ZORV_DESKTOP_EXE", ""), str(built / "editor_tools.js")]
    server = listen()
    server.address = f"http://{HOST}:{server.server_port}"
    server.pages = built
    server.service = EditorService(EditorTools(command))
    running.append(server)
    threading.Thread(target=server.serve_forever, daemon=True).start()
    return f"{server.address}/"


def stop_editor_host():
    while running:
        server = running.pop()
        server.shutdown()
        server.server_close()
        server.service.tools.stop()


def listen():
    try:
        return EditorServer((HOST, PORT), EditorRequest)
    except OSError:
        return EditorServer((HOST, 0), EditorRequest)


class EditorServer(ThreadingHTTPServer):
    daemon_threads = True
    # On Windows, it would let two programs listen on one port.
    allow_reuse_address = os.name != "nt"


class EditorRequest(BaseHTTPRequestHandler):
    # Nobody waits for the rest of a request for ever.
    timeout = 60

    def do_GET(self):
        url = urlsplit(self.path)
        if not self.is_ours():
            self.refuse(403, "This address is for the editor's own page.")
        elif url.path in PAGES:
            name, kind = PAGES[url.path]
            self.send(200, kind, (self.server.pages / name).read_bytes())
        elif url.path in QUESTIONS:
            self.answer(QUESTIONS[url.path], dict(parse_qsl(url.query)))
        else:
            self.refuse(404, "There is nothing here.")

    def do_POST(self):
        order = ORDERS.get(urlsplit(self.path).path)
        length = self.headers.get("Content-Length", "")
        size = int(length) if SIZE.fullmatch(length) else LONGEST_BODY + 1
        if not self.is_ours():
            self.refuse(403, "This address is for the editor's own page.")
        elif not order:
            self.refuse(404, "There is nothing here.")
        elif size > LONGEST_BODY:
            self.refuse(413, "This is too large for the editor.")
        else:
            self.answer(order, self.rfile.read(size))
            return
        self.let_finish()

    def let_finish(self):
        """Whoever is cut off while he still sends does not hear why he was refused."""
        self.connection.settimeout(PATIENCE_SECONDS)
        with suppress(OSError):
            self.rfile.read(SHORT_BODY)

    def is_ours(self):
        """Browsers tell which page has asked; other web sites can make them ask, under whatever name of this machine."""
        host = self.headers.get("Host")
        origin = self.headers.get("Origin", PAGE_ORIGIN)
        return f"http://{host}" == self.server.address and origin in (PAGE_ORIGIN, self.server.address)

    def answer(self, action, request):
        try:
            if isinstance(request, bytes):
                request = json.loads(request)
            reply = {"success": True, **action(self.server.service, request)}
        except REFUSALS as error:
            reply = {"success": False, "error": str(error), "needs_account": isinstance(error, AccountError)}
        except (KeyError, TypeError, ValueError):
            traceback.print_exc(file=sys.stderr)
            self.refuse(400, "The editor does not understand this request.")
            return
        self.send(200, "application/json", json.dumps(reply).encode())

    def refuse(self, status, reason):
        self.send(status, "application/json", json.dumps({"success": False, "error": reason}).encode())

    def send(self, status, kind, body):
        self.send_response(status)
        self.send_header("Content-Type", kind)
        self.send_header("Content-Length", str(len(body)))
        self.send_header("Cache-Control", "no-store")
        self.send_header("X-Content-Type-Options", "nosniff")
        self.send_header("Content-Security-Policy", f"frame-ancestors {APP_ORIGIN}")
        self.end_headers()
        self.wfile.write(body)

    def log_message(self, *_args):
        """The application reads what stands here as trouble."""
