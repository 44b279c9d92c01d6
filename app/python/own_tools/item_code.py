"""An item as code, such as "@Ugr$ZCm/&tH!t{KgK/Shxu>k". Bits are texts here, in the order of reading."""

import base64
import json
import re

from .item_text import LEVELS, NUMBER, Item, ItemError, quoted, read_text

PREFIX = "@U"
FIRST_BITS = "0010000"
# Previews and card pictures take no longer codes either.
LONGEST_CODE = 8192
FOREIGN_CHARACTER = re.compile(r"[^0-9A-Za-z!#$%&()*+\-;<=>?@^_`{/}~]")


def read_item(source):
    """The item of a code or of a text."""
    source = source.strip()
    return CodeReader(source).item if source.startswith(PREFIX) else read_text(source)


def write_code(item):
    return code_of_bits(FIRST_BITS + "".join(map(bits_of_token, item.tokens)))


def change_level(code, level):
    """Leaves all other bits as they are, even where they could have been written differently."""
    if level not in LEVELS:
        raise ItemError(f"An item's level lies between {LEVELS[0]} and {LEVELS[-1]}.")
    reader = CodeReader(code)
    start, end = reader.starts[6:8]
    return code_of_bits(reader.bits[:start] + bits_of_number(level) + reader.bits[end : reader.at])


class CodeReader:
    def __init__(self, code):
        self.bits = bits_of_code(code)
        self.at = 0
        self.item = Item()
        self.starts = []
        if self.take(len(FIRST_BITS)) != FIRST_BITS:
            raise ItemError("This is no item code, though it begins like one.")
        # Only zeros follow the last one: the closing "|", and what fills the last byte.
        last_one = self.bits.rfind("1")
        while self.at <= last_one:
            self.add_token()
        self.add_token()

    def add_token(self):
        self.starts.append(self.at)
        if not self.item.add(self.token()):
            raise self.nonsense()

    def nonsense(self):
        # Five characters hold 32 bits together, so the place is right to a few characters.
        place = len(PREFIX) + self.starts[-1] * 5 // 32 + 1
        return ItemError(f"This item code makes no sense from about character {place} on.")

    def take(self, count):
        bits = self.bits[self.at : self.at + count]
        if len(bits) < count:
            raise cut_off()
        self.at += count
        return bits

    def token(self):
        kind = self.take(2)
        if kind == "00":
            return "|"
        if kind == "01":
            return ","
        kind += self.take(1)
        if kind == "101":
            return self.part()
        if kind == "111":
            return quoted("".join(chr(number_of(self.take(7))) for _ in range(self.grouped())))
        return str(self.whole_number(kind))

    def whole_number(self, kind):
        if kind == "100":
            return self.grouped()
        if kind == "110":
            return number_of(self.take(number_of(self.take(5))))
        raise self.nonsense()

    def grouped(self):
        bits = ""
        while len(bits) < 64:
            group = self.take(5)
            bits += group[:4]
            if group[4] == "0":
                return number_of(bits)
        raise self.nonsense()

    def part(self):
        first = self.grouped()
        if self.take(1) == "1":
            second = self.grouped()
            if self.take(3) == "000":
                return f"{{{first}:{second}}}"
            raise self.nonsense()
        tail = self.take(2)
        if tail == "10":
            return f"{{{first}}}"
        if tail == "01":
            return f"{{{first}:[{' '.join(self.part_list())}]}}"
        raise self.nonsense()

    def part_list(self):
        while True:
            kind = self.take(2)
            if kind == "00":
                return
            yield str(self.whole_number(kind + self.take(1)))


def cut_off():
    return ItemError("This item code ends too early: its end is missing, or one of its characters is wrong.")


def number_of(bits):
    return int(bits[::-1] or "0", 2)


def bits_of(number, width):
    return format(number, f"0{width}b")[::-1]


def bits_in_groups(number):
    bits = ""
    while number > 15:
        bits += bits_of(number & 15, 4) + "1"
        number >>= 4
    return bits + bits_of(number, 4) + "0"


def bits_of_number(number):
    grouped = "100" + bits_in_groups(number)
    width = number.bit_length()
    if width > 31:
        return grouped
    return min(grouped, "110" + bits_of(width, 5) + bits_of(number, width), key=len)


def bits_of_token(token):
    if token == "|":
        return "00"
    if token == ",":
        return "01"
    if token[0] == '"':
        text = json.loads(token)
        return "111" + bits_in_groups(len(text)) + "".join(bits_of(ord(character), 7) for character in text)
    first, *others = map(int, NUMBER.findall(token))
    if token[0] != "{":
        return bits_of_number(first)
    if "[" in token:
        tail = "001" + "".join(map(bits_of_number, others)) + "00"
    elif others:
        tail = "1" + bits_in_groups(others[0]) + "000"
    else:
        tail = "010"
    return "101" + bits_in_groups(first) + tail


def code_of_bits(bits):
    data = int(bits[::-1], 2).to_bytes((len(bits) + 7) // 8, "little")
    # The game's digits are the usual ones for base 85, but for the "|" that its texts need.
    code = PREFIX + base64.b85encode(data).decode().replace("|", "/")
    if len(code) > LONGEST_CODE:
        raise ItemError(f"This item is too large: its code would have {len(code):,} characters.")
    return code


def bits_of_code(code):
    if not code.startswith(PREFIX):
        raise ItemError(f'An item code begins with "{PREFIX}".')
    if len(code) > LONGEST_CODE:
        raise ItemError(f"This is too long for an item code: it has {len(code):,} characters.")
    foreign = FOREIGN_CHARACTER.search(code)
    if foreign:
        name = "a blank or a line break" if foreign[0].isspace() else repr(foreign[0])
        raise ItemError(f"Character {foreign.start() + 1} of this item code is {name}, which no code holds.")
    digits = code[len(PREFIX) :].replace("/", "|")
    if len(digits) % 5 == 1:
        raise cut_off()
    try:
        data = base64.b85decode(digits)
    except ValueError:
        raise ItemError("This is no item code: some of its characters can't stand side by side.") from None
    return bits_of(int.from_bytes(data, "little"), len(data) * 8)
