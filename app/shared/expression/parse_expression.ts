/**
 * The game's data holds expressions: sums over an item's numbers, conditions for what a card shows. A grammar says
 * what each of their operators does, so that nothing in the data is ever run as program text.
 *
 * What `Value` is, the grammar decides: the outcome itself, or a function that works it out later.
 */
export interface Grammar<Value> {
  /** Matches every token, also what no rule accepts; only blanks may stand between two. */
  tokens: RegExp;
  /** From the loosest binding to the tightest. They group from the left. */
  binary: readonly Operators<(left: Value, right: Value) => Value>[];
  prefix: Operators<(value: Value) => Value>;
  /** They stand behind an operand, and bind tighter than all others. */
  suffix?: Operators<(value: Value) => Value>;
  /** They bind tighter than a prefix and group from the right: 2**-1 is one, and -2**2 is refused as unclear. */
  power?: Operators<(left: Value, right: Value) => Value>;
  /** What a token that is no operator stands for. It throws for one that stands for nothing. */
  operand: (token: string) => Value;
}

type Operators<Apply> = ReadonlyMap<string, Apply>;

/** Throws when the text is none of the grammar's expressions. */
export function parseExpression<Value>(text: string, grammar: Grammar<Value>): Value {
  const tokens = text.match(grammar.tokens) ?? [];
  let at = 0;

  const take = () => tokens[at++] ?? "";

  const takeOneOf = <Apply>(operators: Operators<Apply> | undefined): Apply | undefined => {
    const apply = operators?.get(tokens[at] ?? "");
    if (apply) at += 1;
    return apply;
  };

  const readBinary = (level: number): Value => {
    const operators = grammar.binary[level];
    if (!operators) return readPrefixed();
    let left = readBinary(level + 1);
    for (let apply = takeOneOf(operators); apply; apply = takeOneOf(operators)) {
      left = apply(left, readBinary(level + 1));
    }
    return left;
  };

  const readPrefixed = (): Value => {
    const prefix = takeOneOf(grammar.prefix);
    if (prefix) return prefix(readPrefixedOperand());
    const left = readOperand();
    const power = takeOneOf(grammar.power);
    return power ? power(left, readPrefixed()) : left;
  };

  const readPrefixedOperand = (): Value => {
    const prefix = takeOneOf(grammar.prefix);
    return prefix ? prefix(readPrefixedOperand()) : readOperand();
  };

  const readOperand = (): Value => {
    let value = readPlainOperand();
    for (let apply = takeOneOf(grammar.suffix); apply; apply = takeOneOf(grammar.suffix))
      value = apply(value);
    return value;
  };

  const readPlainOperand = (): Value => {
    const token = take();
    if (token !== "(") return grammar.operand(token);
    const value = readBinary(0);
    if (take() !== ")") throw new SyntaxError("A parenthesis is not closed.");
    return value;
  };

  const value = readBinary(0);
  if (at < tokens.length) throw new SyntaxError(`"${tokens[at]}" is not expected here.`);
  return value;
}
