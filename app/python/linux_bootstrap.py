"""What the set-up on Linux asks for that a program of its own has to do: see `main`."""

import argparse
import importlib
import json
import os
import shutil
import subprocess
import sys

PROTONTRICKS = "/usr/bin/protontricks"

INSTALL = {
    "apt-get": ["install", "--yes"],
    "dnf": ["install", "--assumeyes"],
    "zypper": ["--non-interactive", "install"],
    "pacman": ["--sync", "--needed", "--noconfirm"],
}


def missing_parts(app_dir):
    """The files and Python modules without which the application would not work."""
    program = os.path.join(app_dir, "Plovrin")
    if not os.access(program, os.X_OK):
        yield program
    for part in ("dist/main.js", "app/resources", "app/python"):
        path = os.path.join(app_dir, "resources", part)
        if not os.path.exists(path):
            yield path
    with open(os.path.join(app_dir, "LINUX-PYTHON-PROVENANCE.json"), encoding="utf-8") as file:
        shipped = json.load(file)
    for name in ("ctypes", "ssl", "yaml"):
        try:
            module = importlib.import_module(name)
        except ImportError:
            yield f"Python's {name}"
            continue
        # One of the system's own would have come in its place.
        if name in shipped and module.__version__ != shipped[name]:
            yield f"Python's {name} {shipped[name]}"


def probe(app_dir):
    try:
        missing = list(missing_parts(app_dir))
        error = f"The download is not complete: {', '.join(missing)} is missing." if missing else ""
    except (OSError, ValueError) as failure:
        missing, error = [], str(failure)
    return {"ok": not error, "missing": missing, "error": error}


def ensure_protontricks():
    """Asks for an administrator's password where the system has to install it."""
    if os.access(PROTONTRICKS, os.X_OK):
        return
    manager = next(filter(shutil.which, INSTALL), None)
    ask = shutil.which("pkexec")
    if manager and ask:
        command = [ask, shutil.which(manager), *INSTALL[manager], "protontricks"]
        subprocess.run(command, stdin=subprocess.DEVNULL, stdout=subprocess.DEVNULL, check=False)
    if not os.access(PROTONTRICKS, os.X_OK):
        sys.exit("Install protontricks with your system's software manager, then run Setup again.")


def main():
    parser = argparse.ArgumentParser()
    parser.add_argument("--app-dir", required=True, help="holds the application")
    task = parser.add_mutually_exclusive_group(required=True)
    task.add_argument("--probe-only", action="store_true", help="print what is missing, and change nothing")
    task.add_argument("--ensure-protontricks", action="store_true", help="install it unless it is there")
    chosen = parser.parse_args()
    if chosen.probe_only:
        print(json.dumps(probe(chosen.app_dir)))
    else:
        ensure_protontricks()


if __name__ == "__main__":
    main()
