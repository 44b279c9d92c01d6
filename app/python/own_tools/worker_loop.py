"""Runs the host's snippets one after another, so that the modules they import are loaded only once."""

import io
import json
import os
import sys
import traceback

MAX_OUTPUT_BYTES = 8 * 1024 * 1024


class LimitedWriter(io.TextIOBase):
    """Keeps what is printed, up to the limit."""

    def __init__(self):
        self.kept = bytearray()

    def write(self, text):
        room = MAX_OUTPUT_BYTES - len(self.kept)
        # Half a surrogate pair has no bytes; in printed JSON, its escape is the same character.
        self.kept += text.encode(errors="backslashreplace")[:room]
        return len(text)

    def text(self):
        # The limit may have cut the last character.
        return self.kept.decode(errors="ignore")


def run(code, text):
    streams = sys.stdin, sys.stdout
    printed = LimitedWriter()
    sys.stdin, sys.stdout = io.StringIO(text), printed
    try:
        exec(code, {"__name__": "__zorv_worker__"})
    finally:
        sys.stdin, sys.stdout = streams
    return printed.text()


def answer(line):
    request_id = None
    try:
        request = json.loads(line)
        request_id = request["id"]
        return {"id": request_id, "ok": True, "stdout": run(request["code"], request["input"])}
    except Exception:
        return {"id": request_id, "ok": False, "error": traceback.format_exc(limit=12)}


def serve():
    """Answers until the host has gone."""
    # A snippet, or a program that it starts, may use the process's own streams: they no longer lead to the host.
    requests = os.fdopen(os.dup(0), "rb")
    replies = os.fdopen(os.dup(1), "wb")
    os.dup2(os.open(os.devnull, os.O_RDONLY), 0)
    os.dup2(2, 1)

    def reply(message):
        replies.write(json.dumps(message, ensure_ascii=False).encode(errors="backslashreplace") + b"\n")
        replies.flush()

    reply({"ready": True})
    for line in requests:
        reply(answer(line))
    # A thread that a snippet left running would keep the process.
    os._exit(0)
