export interface JsonError {
  /** The range of the error. */
  start: number;
  end: number;
  /** How to fix it. */
  message: string;
}

type Bracket = "{" | "[";

type Expected = "value" | "value or end" | "name" | "name or end" | "colon" | "comma" | "nothing";

interface Token {
  /** A fault is a text that can't stand anywhere in JSON. */
  kind: "mark" | "string" | "literal" | "fault";
  text: string;
  start: number;
  end: number;
}

const characters = /[ !#-[\]-\uffff]*/.source;
const string = `"${characters}(?:\\\\(?:["\\\\/bfnrt]|u[\\da-fA-F]{4})${characters})*"`;
const literal = /(?:true|false|null|-?(?:0|[1-9]\d*)(?:\.\d+)?(?:[eE][+-]?\d+)?)(?![\w.+-])/.source;
const fault = /[^\s{}[\],:"]+|"[^"\\\n]*(?:\\.[^"\\\n]*)*"?|[^ \t\r\n]/.source;
const pattern = new RegExp(`[ \\t\\r\\n]*(?:([{}[\\],:])|(${string})|(${literal})|(${fault}))`, "y");

/** The token that follows a place in the text, or null at its end. */
function readToken(text: string, from: number): Token | null {
  pattern.lastIndex = from;
  const match = pattern.exec(text);
  if (!match) return null;
  const [, mark, quoted, plain, other = ""] = match;
  const kind = mark ? "mark" : quoted ? "string" : plain ? "literal" : "fault";
  const found = mark ?? quoted ?? plain ?? other;
  const end = pattern.lastIndex;
  return { kind, text: found, start: end - found.length, end };
}

/** The first JSON syntax error in a text, or null. */
export function findJsonError(text: string): JsonError | null {
  const open: Bracket[] = [];
  let expected: Expected = "value";
  let last = 0;
  for (let token = readToken(text, 0); token; token = readToken(text, last)) {
    const wrong = findWrongToken(token, expected, open.at(-1));
    if (wrong) return { start: token.start, end: token.end, message: wrong };
    const missing = findMissingToken(token, expected, text[last - 1]);
    if (missing) return { start: Math.max(last - 1, 0), end: Math.max(last, 1), message: missing };
    expected = follow(token, expected, open);
    last = token.end;
  }
  return expected === "nothing" ? null : { ...endOf(text), message: findMissingEnd(open) };
}

const isClosing = ({ kind, text }: Token): boolean => kind === "mark" && (text === "}" || text === "]");

const isOpening = ({ kind, text }: Token): boolean => kind === "mark" && (text === "{" || text === "[");

/** Why the token itself is wrong. */
function findWrongToken(
  token: Token,
  expected: Expected,
  innermost: Bracket | undefined,
): string | undefined {
  const isMark = token.kind === "mark";
  if (token.kind === "fault" && token.text.startsWith('"'))
    return /[^\\]"$/.test(token.text)
      ? "The string has a character that must be escaped"
      : "The closing quote is missing";
  if (expected === "nothing") return "Only one value is allowed here";
  if (isClosing(token)) {
    if (expected === "colon") return "A colon and a value are missing";
    if (innermost === (token.text === "}" ? "{" : "[")) return undefined;
    return innermost ? `Close the "${innermost}" first` : "This bracket has no match";
  }
  switch (expected) {
    case "comma":
    case "colon":
      return undefined;
    case "name":
    case "name or end":
      if (token.kind === "string") return undefined;
      return isMark ? "A name is missing" : "Names need double quotes";
    default:
      if (isMark) return isOpening(token) ? undefined : "A value is missing";
      return token.kind === "fault" ? "Strings need double quotes" : undefined;
  }
}

/** What is missing before the token. */
function findMissingToken(token: Token, expected: Expected, before: string | undefined): string | undefined {
  if (isClosing(token)) {
    if (expected !== "value" && expected !== "name") return undefined;
    return before === "," ? `Remove the comma before "${token.text}"` : "A value is missing";
  }
  if (expected === "comma" && token.text !== ",") return "A comma is missing";
  if (expected === "colon" && token.text !== ":") return "A colon is missing";
  return undefined;
}

/** What can stand after a valid token. Keeps the list of the open brackets. */
function follow(token: Token, expected: Expected, open: Bracket[]): Expected {
  if (isOpening(token)) {
    open.push(token.text as Bracket);
    return token.text === "{" ? "name or end" : "value or end";
  }
  if (token.text === "," && expected === "comma") return open.at(-1) === "{" ? "name" : "value";
  if (expected === "colon") return "value";
  if (isClosing(token)) open.pop();
  else if (expected === "name" || expected === "name or end") return "colon";
  return open.length > 0 ? "comma" : "nothing";
}

function endOf(text: string): Pick<JsonError, "start" | "end"> {
  const end = text.trimEnd().length;
  return { start: Math.max(end - 1, 0), end };
}

function findMissingEnd(open: readonly Bracket[]): string {
  if (open.length === 0) return "A value is missing";
  return open.at(-1) === "{" ? '"}" is missing' : '"]" is missing';
}
