"""Checks what items show by themselves: only the game's data could tell whether the parts belong together."""

from collections import Counter

from item_code import read_item
from item_text import LEVELS, ItemError

# So that a check ends within the host's time limit, and its reply is short enough for the host.
MOST_LINES = 10_000
MOST_CHARACTERS = 2_000_000

SCOPE = "This checks form, level and repeated parts, not whether the parts belong together."


def validate_basic_input(text):
    return validate(text, shown=("LEGIT", "FAIL", "ERROR"))


def validate_bulk_input(text):
    return validate(text, shown=("FAIL", "ERROR"))


def validate(text, shown):
    """Takes one item a line; the report names the lines whose verdict is among the shown ones."""
    lines = {number: line for number, line in enumerate(text.splitlines(), 1) if line.strip()}
    if not lines:
        return reply([], "ERROR", "There is nothing to check.")
    if len(lines) > MOST_LINES or len(text) > MOST_CHARACTERS:
        limits = f"{MOST_LINES:,} lines and {MOST_CHARACTERS:,} characters"
        return reply([], "ERROR", f"This is too much to check at once: the limit is {limits}.")

    results = [examine(line) for line in lines.values()]
    if len(results) == 1:
        return reply(results, results[0]["status"], results[0]["message"])
    counts = Counter(result["status"] for result in results)
    worst = next(status for status in ("ERROR", "FAIL", "LEGIT") if counts[status])
    summary = (
        f"{len(results):,} items: {counts['LEGIT']:,} passed, {counts['FAIL']:,} failed, "
        f"{counts['ERROR']:,} could not be read."
    )
    report = [
        f"Line {number}, {result['status']}: {result['message']}"
        for number, result in zip(lines, results)
        if result["status"] in shown
    ]
    return reply(results, worst, summary, report)


def reply(results, status, summary, report=()):
    return {
        "ok": bool(results),
        "total": len(results),
        "results": results,
        "status": status,
        "summary": summary,
        "output": "\n".join([summary, *report, *(["", SCOPE] if results else [])]),
        "message": summary,
    }


def examine(line):
    try:
        item = read_item(line)
    except ItemError as error:
        return {"status": "ERROR", "message": str(error)}
    if item.level not in LEVELS:
        message = f"Level {item.level} is not between {LEVELS[0]} and {LEVELS[-1]}."
        return {"status": "FAIL", "message": message}
    if not item.parts:
        return {"status": "FAIL", "message": "This item has no parts."}
    message = f"Form and level are right: type {item.type_id}, level {item.level}, parts: {len(item.parts)}."
    repeated = [part for part, count in Counter(item.parts).items() if count > 1]
    if repeated:
        message += f" Repeated parts, which some real items have: {' '.join(repeated)}."
    return {"status": "LEGIT", "message": message}
