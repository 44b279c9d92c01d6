"""Checks what items show by themselves: only the game's data could tell whether the parts belong together."""

from collections import Counter

from own_tools.item_code import read_item
from own_tools.item_text import LEVELS, ItemError
from own_tools.pasted_text import pasted_items

# A verdict is short.
MOST_ITEMS = 20_000
MOST_CHARACTERS = 4_000_000

SCOPE = "This checks form, level and repeated parts, not whether the parts belong together."


def validate_basic_input(text):
    return validate(text, shown=("LEGIT", "FAIL", "ERROR"))


def validate_bulk_input(text):
    return validate(text, shown=("FAIL", "ERROR"))


def validate(text, shown):
    """The report names the items whose verdict is among the shown ones."""
    try:
        items = pasted_items(text, MOST_ITEMS, MOST_CHARACTERS)
    except ItemError as error:
        return reply([], "ERROR", str(error))
    if not items:
        return reply([], "ERROR", "There is nothing to check.")

    results = [examine(item) for item in items.values()]
    if len(results) == 1:
        return reply(results, results[0]["status"], results[0]["message"])
    counts = Counter(result["status"] for result in results)
    worst = next(status for status in ("ERROR", "FAIL", "LEGIT") if counts[status])
    summary = (
        f"{len(results):,} items: {counts['LEGIT']:,} passed, {counts['FAIL']:,} failed, "
        f"{counts['ERROR']:,} could not be read."
    )
    report = [
        f"{place}, {result['status']}: {result['message']}"
        for place, result in zip(items, results)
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
        "form_only": True,
    }


def examine(source):
    try:
        item = read_item(source)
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
