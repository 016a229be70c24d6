/*
 * Parses a filter expression by recursive descent into a tree of conditions. The whole text is
 * split into tokens first; the parser then walks them with a single position that moves forward
 * only, deciding by the next token. Whatever doesn't fit raises a FilterError with its place.
 * Attribute names and the types of values aren't checked here, since the grammar doesn't know the
 * fields.
 */
import { FilterError } from "./error.ts";
import { type Token, tokenize } from "./tokens.ts";

export interface Literal {
  type: "text" | "number" | "boolean" | "date";
  text: string;
  at: number;
}

export type Operator = "eq" | "ne" | "lt" | "le" | "gt" | "ge" | "like" | "not like" | "contains";

export interface Comparison {
  kind: "comparison";
  name: string;
  at: number;
  /** "lower" compares the attribute in lower case, "all" ignores the case of both sides. */
  letters?: "lower" | "all";
  operator: Operator;
  /** More than one for a list, of which any may match. */
  values: Literal[];
}

/**
 * "and" and "or" have at least two parts, since a single part is returned without a wrapper.
 */
export type Condition =
  | Comparison
  | { kind: "and" | "or"; parts: Condition[] }
  | { kind: "tree" | "folder"; id: string; at: number };

/**
 * "contains" is missing because it takes a list in parentheses, while these take a single value.
 */
const COMPARISONS = ["eq", "ne", "lt", "le", "gt", "ge", "like"];

/** Reads a filter expression. `and` binds tighter than `or`. */
export function parse(expression: string): Condition {
  return new Parser(tokenize(expression)).read();
}

class Parser {
  readonly #tokens: Token[];
  #position = 0;

  constructor(tokens: Token[]) {
    this.#tokens = tokens;
  }

  /**
   * Without the check for the end, a rest such as "size gt 1" after a complete comparison would be
   * dropped silently.
   */
  read(): Condition {
    const condition = this.#alternatives();
    if (this.#next.kind !== "end") throw this.#expected('"and", "or" or the end');
    return condition;
  }

  /**
   * The cast holds because the last token is of kind "end" and no method steps past it: those that
   * advance ask for another kind.
   */
  get #next(): Token {
    return this.#tokens[this.#position] as Token;
  }

  /**
   * The "or" level reads "and" groups as its parts, which makes "and" bind tighter: a or b and c
   * becomes or(a, and(b, c)).
   */
  #alternatives(): Condition {
    return this.#joined("or", () => this.#joined("and", () => this.#term()));
  }

  #joined(kind: "and" | "or", read: () => Condition): Condition {
    const first = read();
    const parts = [first];
    // Keywords are matched exactly, so "AND" is no connective and ends in the error of read().
    while (this.#takeIf("name", kind)) parts.push(read());
    return parts.length > 1 ? { kind, parts } : first;
  }

  #term(): Condition {
    if (this.#takeIf("sign", "(")) {
      const inner = this.#alternatives();
      this.#take("sign", ")");
      return inner;
    }
    const { value: name, at } = this.#takeKind("name", "an attribute");
    // A name alone is an attribute; a name before "(" is a function, either a folder test or a
    // treatment of letters.
    if (!this.#takeIf("sign", "(")) return this.#comparison({ name, at });
    if (name === "IN_TREE" || name === "IN_FOLDER") {
      const { value: id } = this.#takeKind("text", "the folder's id in quotes");
      this.#take("sign", ")");
      return { kind: name === "IN_TREE" ? "tree" : "folder", id, at };
    }
    if (name !== "lower" && name !== "all") {
      throw new FilterError(`The function ${name} is unknown; known are lower, all, IN_TREE, IN_FOLDER`, at);
    }
    const attribute = this.#takeKind("name", "an attribute");
    this.#take("sign", ")");
    // The position is the attribute's, not the function's, so that an unknown attribute is
    // reported where it stands.
    return this.#comparison({ name: attribute.value, at: attribute.at, letters: name });
  }

  #comparison(left: Pick<Comparison, "name" | "at" | "letters">): Comparison {
    // "=" needs a list even for one value: name=('cab') is read, name='cab' is refused.
    if (this.#takeIf("sign", "="))
      return { kind: "comparison", ...left, operator: "eq", values: this.#list() };
    // Kept for the error's place. When #operator returns undefined it has consumed nothing, so
    // this is the word that was no operator.
    const word = this.#next;
    const operator = this.#operator();
    if (operator === "contains") return { kind: "comparison", ...left, operator, values: this.#list() };
    if (!operator) {
      throw new FilterError(
        `An operator must follow ${left.name}: ${COMPARISONS.join(", ")}, not like, contains, =`,
        word.at,
      );
    }
    return { kind: "comparison", ...left, operator, values: [this.#literal()] };
  }

  /**
   * Returns undefined if no operator follows, but throws after a "not" without "like", because
   * "not" is already consumed by then.
   */
  #operator(): Operator | undefined {
    if (this.#takeIf("name", "not")) {
      this.#take("name", "like");
      return "not like";
    }
    const { kind, value } = this.#next;
    if (kind !== "name" || !(COMPARISONS.includes(value) || value === "contains")) return undefined;
    this.#position++;
    return value as Operator;
  }

  #list(): Literal[] {
    this.#take("sign", "(");
    // The first value is read unconditionally, so an empty list is refused.
    const values = [this.#literal()];
    while (this.#takeIf("sign", ",")) values.push(this.#literal());
    this.#take("sign", ")");
    return values;
  }

  /**
   * Values stay text, numbers included, so that a long number loses no digits before its data type
   * is known.
   */
  #literal(): Literal {
    const { kind, value, at } = this.#next;
    if (kind === "text" || kind === "number") {
      this.#position++;
      return { type: kind, text: value, at };
    }
    if (kind === "name" && (value === "true" || value === "false")) {
      this.#position++;
      return { type: "boolean", text: value, at };
    }
    if (!this.#takeIf("name", "date"))
      throw this.#expected("a value: 'text', a number, true, false or date('…')");
    this.#take("sign", "(");
    const { value: text } = this.#takeKind("text", "a date in quotes");
    this.#take("sign", ")");
    return { type: "date", text, at };
  }

  /**
   * Consumes the token only if kind and value both fit. The quoted text 'and' is therefore not
   * taken for the keyword.
   */
  #takeIf(kind: Token["kind"], value: string): boolean {
    const found = this.#next.kind === kind && this.#next.value === value;
    if (found) this.#position++;
    return found;
  }

  #take(kind: Token["kind"], value: string): void {
    if (!this.#takeIf(kind, value)) throw this.#expected(`"${value}"`);
  }

  #takeKind(kind: Token["kind"], meaning: string): Token {
    const token = this.#next;
    if (token.kind !== kind) throw this.#expected(meaning);
    this.#position++;
    return token;
  }

  #expected(what: string): FilterError {
    const { kind, value, at } = this.#next;
    return new FilterError(`Expected ${what}, found ${kind === "end" ? "the end" : `"${value}"`}`, at);
  }
}
