"""Lays out the interpreter that runs this, with what the application's tools may need of its library."""

import compileall
import json
import platform
import shutil
import subprocess
import sys
import sysconfig
from pathlib import Path

# Windows, games and databases of Python's own, what installs packages, and what tests Python.
LEFT_OUT = shutil.ignore_patterns(
    *["__pycache__", "*-packages", "config-*", "test", "tests", "idlelib", "tkinter", "turtle*"],
    *["ensurepip", "venv", "lib2to3", "distutils", "pydoc_data", "curses", "dbm", "sqlite3"],
    *["_test*", "xx*", "_xx*", "_tkinter*", "_curses*", "readline*", "_dbm*", "_gdbm*", "_sqlite3*"],
    *["nis.*", "ossaudiodev*", "audioop*", "_crypt.*"],
)

target, yaml_folder = map(Path, sys.argv[1:])
library = target / "lib" / f"python{sys.version_info.major}.{sys.version_info.minor}"
shutil.copytree(sysconfig.get_path("stdlib"), library, ignore=LEFT_OUT)
shutil.copytree(yaml_folder, library / "yaml", ignore=shutil.ignore_patterns("__pycache__", "*.so"))

# Compiled files start faster, and need no folder that can be written.
compileall.compile_dir(library, quiet=1, legacy=True, workers=1)
for source in library.rglob("*.py"):
    if source.with_suffix(".pyc").exists():
        source.unlink()

program = target / "bin" / "python3"
program.parent.mkdir()
shutil.copy(Path(sys.executable).resolve(), program)

ASK = "import ctypes, json, ssl, sys, yaml; print(json.dumps([sys.prefix, yaml.__version__]))"
prefix, yaml_version = json.loads(subprocess.check_output([program, "-I", "-c", ASK]))
if Path(prefix) != target.resolve():
    sys.exit(f"The copied interpreter takes its library from {prefix}.")
print(json.dumps({"python": platform.python_version(), "yaml": yaml_version}))
