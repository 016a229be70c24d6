/*
 * Parses an expression into a tree by recursive descent. A `Reader` moves one shared position
 * forward through the tokens: `choice` asks for pairs, pairs for prefixed operands, those for
 * member chains, and a bracket leads back to `choice`. Limits on tokens and on depth bound the
 * work, and a token out of place raises a `Problem`. After `choice`, `expectEnd` has to be called.
 */
import { Problem } from "./problem.ts";
import { readTokens, type Token } from "./tokens.ts";

/**
 * `a.b` and `a['b']` give the same `member` node, as the name after a dot is stored as a constant
 * key.
 */
export type Expression =
  | { kind: "value"; value: unknown }
  | { kind: "variable"; name: string }
  | { kind: "member"; of: Expression; key: Expression }
  | { kind: "call"; of: Expression; method: string; given: Expression[] }
  | { kind: "not" | "minus" | "empty"; of: Expression }
  | { kind: "choice"; test: Expression; yes: Expression; no: Expression }
  | { kind: "pair"; sign: string; left: Expression; right: Expression };

/** Binary operators, lowest precedence first. */
const levels = [["||"], ["&&"], ["==", "!="], ["<", "<=", ">", ">="], ["+", "-"], ["*", "/", "%"]];
const constants: Record<string, unknown> = { true: true, false: false, null: null };
/**
 * Bounds the recursion through `choice`. Long chains such as 1 + 1 + 1 are read in a loop but
 * still give a tree as deep as they are long, which `maxTokens` bounds.
 */
const maxDepth = 100;
const maxTokens = 2000;

/** Reads what stands between "${" and "}". */
export function parseExpression(text: string): Expression {
  const tokens = readTokens(text);
  if (tokens.length > maxTokens) throw new Problem("It is too long");
  const reader = new Reader(tokens);
  const expression = reader.choice();
  // Without this, `1 2` would be read as 1 and the rest ignored.
  reader.expectEnd();
  return expression;
}

/** The variables that an expression reads. */
export function variablesIn(text: string): string[] {
  const names = new Set<string>();
  // The replacer serves as a tree walk, and the JSON text is thrown away. It has to return `part`,
  // or the walk wouldn't go deeper.
  JSON.stringify(parseExpression(text), (_, part: unknown) => {
    const { kind, name } = (part ?? {}) as Partial<Extract<Expression, { kind: "variable" }>>;
    if (kind === "variable" && name) names.add(name);
    return part;
  });
  return [...names];
}

class Reader {
  #at = 0;
  #depth = 0;

  constructor(readonly tokens: readonly Token[]) {}

  choice(): Expression {
    // The outermost choice counts as well, so 99 nested brackets pass and 100 are refused.
    if (++this.#depth > maxDepth) throw new Problem("The brackets are nested too deeply");
    const test = this.#pairs(0);
    let result = test;
    if (this.#take("?")) {
      const yes = this.choice();
      this.#expect(":");
      // The last branch is a choice itself, so `a ? b : c ? d : e` means `a ? b : (c ? d : e)`.
      result = { kind: "choice", test, yes, no: this.choice() };
    }
    this.#depth--;
    return result;
  }

  expectEnd(): void {
    const { kind } = this.#next;
    if (kind !== "end") throw new Problem(`${show(this.#next)} is not expected there`);
  }

  /**
   * Operands come from the next level, which binds tighter: in 1 + 2 * 3 the product becomes the
   * right side of the sum. The loop groups from the left, so 7 - 2 - 1 is (7 - 2) - 1 = 4.
   */
  #pairs(level: number): Expression {
    const signs = levels[level];
    if (!signs) return this.#single();
    let left = this.#pairs(level + 1);
    for (let sign = this.#take(...signs); sign; sign = this.#take(...signs)) {
      left = { kind: "pair", sign, left, right: this.#pairs(level + 1) };
    }
    return left;
  }

  #single(): Expression {
    const before: ("not" | "minus" | "empty")[] = [];
    for (let sign = this.#take("!", "-", "empty"); sign; sign = this.#take("!", "-", "empty")) {
      before.push(sign === "!" ? "not" : sign === "-" ? "minus" : "empty");
    }
    // Wraps from the innermost sign outwards: `!empty x` becomes `not` around `empty`. Members are
    // read first, so `-a.b` negates `a.b`.
    return before.reduceRight<Expression>((of, kind) => ({ kind, of }), this.#members());
  }

  #members(): Expression {
    let of = this.#start();
    for (let sign = this.#take(".", "["); sign; sign = this.#take(".", "[")) {
      if (sign === "[") {
        of = { kind: "member", of, key: this.choice() };
        this.#expect("]");
      } else {
        const name = this.#name();
        // A call needs a dot and a name before its bracket. In `f(1)` the `f` is read as a
        // variable, and the bracket is then refused.
        const isCall = this.#take("(");
        of = isCall
          ? { kind: "call", of, method: name, given: this.#list() }
          : { kind: "member", of, key: { kind: "value", value: name } };
      }
    }
    return of;
  }

  #start(): Expression {
    if (this.#take("(")) {
      const inner = this.choice();
      this.#expect(")");
      return inner;
    }
    const token = this.#next;
    if (token.kind === "value") {
      this.#at++;
      return { kind: "value", value: token.value };
    }
    const name = this.#name();
    // The own-property check leaves names such as `toString` to be variables.
    return Object.hasOwn(constants, name)
      ? { kind: "value", value: constants[name] }
      : { kind: "variable", name };
  }

  /**
   * The opening bracket is already consumed. A comma must be followed by another argument, so
   * `(1,)` is refused.
   */
  #list(): Expression[] {
    const list: Expression[] = [];
    if (this.#take(")")) return list;
    do list.push(this.choice());
    while (this.#take(","));
    this.#expect(")");
    return list;
  }

  get #next(): Token {
    // Past the last token this gives an end token, so callers need no bounds check.
    return this.tokens[this.#at] ?? { kind: "end", text: "" };
  }

  #name(): string {
    const token = this.#next;
    if (token.kind !== "name") throw new Problem(`${show(token)} stands where a name belongs`);
    this.#at++;
    return token.text;
  }

  /** Consumes the next token if it is one of the given operators. */
  #take(...signs: string[]): string | undefined {
    const token = this.#next;
    if (token.kind !== "sign" || !signs.includes(token.text)) return undefined;
    this.#at++;
    return token.text;
  }

  #expect(sign: string): void {
    if (!this.#take(sign)) throw new Problem(`${show(this.#next)} stands where "${sign}" belongs`);
  }
}

const show = (token: Token): string =>
  token.kind === "end" ? "The end" : `"${token.kind === "value" ? token.value : token.text}"`;
