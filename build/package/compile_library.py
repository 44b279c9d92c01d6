"""Compiles the library of our own Python, which otherwise does so at each start. It runs in that Python itself."""

import sys
import zipfile
from importlib._bootstrap_external import _code_to_timestamp_pyc as compiled

sources = next(path for path in sys.path if path.endswith(".zip"))
with zipfile.ZipFile(sources) as old, zipfile.ZipFile("python_stdlib.zip", "w", zipfile.ZIP_DEFLATED) as new:
    for entry in old.infolist():
        content = old.read(entry)
        if entry.filename.endswith(".py"):
            content = compiled(compile(content, f"{sources}/{entry.filename}", "exec"))
            entry.filename += "c"
        new.writestr(entry, content)
