export interface JsonError {
  /** The range of the error. */
  start: number;
  end: number;
  /** How to fix it. */
  message: string;
}

type Expected = "value" | "value or end" | "name" | "name or end" | "colon" | "comma" | "nothing";

const characters = /[ !#-[\]-\uffff]*/.source;
const string = `"${characters}(?:\\\\(?:["\\\\/bfnrt]|u[\\da-fA-F]{4})${characters})*"`;
const literal = /(?:true|false|null|-?(?:0|[1-9]\d*)(?:\.\d+)?(?:[eE][+-]?\d+)?)(?![\w.+-])/.source;
const faulty = /[^\s{}[\],:"]+|"[^"\\\n]*(?:\\.[^"\\\n]*)*"?|[^ \t\r\n]/.source;
const token = new RegExp(`[ \\t\\r\\n]*(?:([{}[\\],:])|(${string})|(${literal})|(${faulty}))`, "y");

/** The first JSON syntax error in a text, or null. */
export function findJsonError(text: string): JsonError | null {
  const open: ("{" | "[")[] = [];
  let expected: Expected = "value";
  let end = 0;
  const afterValue = (): Expected => (open.length > 0 ? "comma" : "nothing");

  for (;;) {
    token.lastIndex = end;
    const found = token.exec(text);
    if (!found) break;
    const [, mark, quoted, plain, other = ""] = found;
    const last = end;
    end = token.lastIndex;
    const start = end - (mark ?? quoted ?? plain ?? other).length;
    const wrong = (message: string) => ({ start, end, message });
    const before = (message: string) => ({ start: Math.max(last - 1, 0), end: Math.max(last, 1), message });

    if (other.startsWith('"'))
      return wrong(
        /[^\\]"$/.test(other)
          ? "The string has a character that must be escaped"
          : "The closing quote is missing",
      );
    if (expected === "nothing") return wrong("Only one value is allowed here");
    if (mark === "}" || mark === "]") {
      const opening = mark === "}" ? "{" : "[";
      if (expected === "colon") return wrong("A colon and a value are missing");
      if (open.at(-1) !== opening)
        return wrong(open.length > 0 ? `Close the "${open.at(-1)}" first` : "This bracket has no match");
      if (expected === "value" || expected === "name")
        return before(text[last - 1] === "," ? `Remove the comma before "${mark}"` : "A value is missing");
      open.pop();
      expected = afterValue();
    } else if (expected === "comma") {
      if (mark !== ",") return before("A comma is missing");
      expected = open.at(-1) === "{" ? "name" : "value";
    } else if (expected === "colon") {
      if (mark !== ":") return before("A colon is missing");
      expected = "value";
    } else if (expected === "name" || expected === "name or end") {
      if (!quoted) return wrong(mark ? "A name is missing" : "Names need double quotes");
      expected = "colon";
    } else if (mark === "{" || mark === "[") {
      open.push(mark);
      expected = mark === "{" ? "name or end" : "value or end";
    } else if (quoted || plain) expected = afterValue();
    else return wrong(mark ? "A value is missing" : "Strings need double quotes");
  }
  if (expected === "nothing") return null;
  const at = text.trimEnd().length;
  const missing = open.at(-1) === "{" ? '"}"' : '"]"';
  return {
    start: Math.max(at - 1, 0),
    end: at,
    message: open.length > 0 ? `${missing} is missing` : "A value is missing",
  };
}
