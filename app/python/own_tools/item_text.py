"""An item as text, such as "24, 0, 1, 50| 2, 3379|| {76} {2}|": its header, then its parts."""

import json
import re

LEVELS = range(1, 71)

LONGEST_TEXT = 65536
LARGEST_NUMBER = 2**64 - 1

TOKEN = re.compile(
    r"""(
        [,|]
        | [0-9]+
        | \{ \s* [0-9]+ \s* (?: : \s* (?: [0-9]+ | \[ [0-9\s]* \] ) \s* )? \}
        | "(?: [^"\\] | \\. )*"
    )\s*""",
    re.VERBOSE,
)
NUMBER = re.compile("[0-9]+")
BLANKS_BESIDE_SIGN = re.compile(r" ?([{}:\[\]]) ?")

# The kind of a token is its first character, and "0" for every number.
HEADER = "0,0,0,0|"
MAY_FOLLOW = {"|": '|0"{', ",": '0"', "0": ",|", '"': ",|", "{": "{|"}


class ItemError(ValueError):
    """Tells the player in a sentence why something is no item."""


class Item:
    """An item as the tokens of its text: numbers, quoted texts, parts in braces, and "," and "|" between."""

    def __init__(self):
        self.tokens = []

    def add(self, token):
        """Adds the token if it can stand after the others; tells whether it can."""
        count = len(self.tokens)
        allowed = HEADER[count] if count < len(HEADER) else MAY_FOLLOW[kind(self.tokens[-1])]
        fits = kind(token) in allowed
        if fits:
            self.tokens.append(token)
        return fits

    @property
    def type_id(self):
        return self.tokens[0]

    @property
    def level(self):
        return int(self.tokens[6])

    @property
    def parts(self):
        return [token for token in self.tokens if kind(token) == "{"]

    @property
    def text(self):
        return "".join(token if token in ",|" else " " + token for token in self.tokens).lstrip()


def kind(token):
    return "0" if token.isdigit() else token[0]


def read_text(text):
    text = text.strip()
    if not text[:1].isdigit():
        raise ItemError('This is no item: a code begins with "@U", a decoded item with a number.')
    if len(text) > LONGEST_TEXT:
        raise ItemError(f"This text is too long for an item: it has {len(text):,} characters.")
    item = Item()
    at = 0
    while at < len(text):
        found = TOKEN.match(text, at)
        token = found and tidy(found[1])
        # Players may leave out the comma between two numbers.
        if token and item.tokens and kind(token) == kind(item.tokens[-1]) == "0":
            item.add(",")
        if not token or not item.add(token):
            raise ItemError(f"This text makes no sense from character {at + 1} on: {text[at : at + 20]}")
        at = found.end()
    if item.tokens[-1] != "|":
        raise ItemError('This text ends too early: the last character of an item is "|".')
    # Codes are filled up with "|", so further ones at the end say nothing.
    while item.tokens[-2] == "|":
        item.tokens.pop()
    return item


def tidy(token):
    if token[0] == '"':
        try:
            return quoted(json.loads(token))
        except json.JSONDecodeError:
            return None
    return NUMBER.sub(tidy_number, BLANKS_BESIDE_SIGN.sub(r"\1", " ".join(token.split())))


def tidy_number(found):
    digits = found[0].lstrip("0") or "0"
    if len(digits) > 20 or int(digits) > LARGEST_NUMBER:
        raise ItemError(f"A number is too large for an item: {digits[:20]}…")
    return digits


def quoted(text):
    for character in text:
        if ord(character) > 127:
            raise ItemError(f"An item's texts can't hold the character {character!r}.")
    # Other tools look for parts anywhere in the line, so no text may show a brace.
    return json.dumps(text).replace("{", "\\u007b").replace("}", "\\u007d")
