"""The application's own tools, which a program of it offers: see `editor_tools.ts`."""

import itertools
import json
import os
import subprocess
import threading
from concurrent.futures import Future
from concurrent.futures import TimeoutError as TookTooLong

LIMIT_SECONDS = 90


class ToolError(RuntimeError):
    """Tells the player in a sentence what a tool could not do."""


class EditorTools:
    """Starts the program at the first question, and again when it has ended."""

    def __init__(self, command):
        self.command = command
        self.process = None
        self.numbers = itertools.count(1)
        self.waiting = {}
        self.lock = threading.Lock()

    def ask(self, tool, value=None):
        answer = Future()
        number = next(self.numbers)
        question = json.dumps({"id": number, "tool": tool, "input": value}) + "\n"
        try:
            with self.lock:
                if not self.process or self.process.poll() is not None:
                    self.start()
                self.waiting[number] = (answer, self.process)
                self.process.stdin.write(question.encode())
                self.process.stdin.flush()
            return answer.result(LIMIT_SECONDS)
        except (OSError, TookTooLong):
            raise ToolError("The application's own tools do not answer. Try it once more.") from None
        finally:
            self.waiting.pop(number, None)

    def start(self):
        hidden = {"creationflags": subprocess.CREATE_NO_WINDOW} if os.name == "nt" else {}
        self.process = subprocess.Popen(
            self.command, stdin=subprocess.PIPE, stdout=subprocess.PIPE, **hidden
        )
        threading.Thread(target=self.read, args=[self.process], daemon=True).start()

    def read(self, process):
        for line in process.stdout:
            reply = json.loads(line)
            answer, _ = self.waiting.get(reply["id"], (None, None))
            if answer and "error" in reply:
                answer.set_exception(ToolError(reply["error"]))
            elif answer:
                answer.set_result(reply.get("result"))
        for answer, asked in list(self.waiting.values()):
            if asked is process and not answer.done():
                answer.set_exception(ToolError("The application's own tools have stopped. Try it once more."))

    def stop(self):
        if self.process:
            self.process.terminate()
