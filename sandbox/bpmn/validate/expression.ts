import { compileFunction } from "node:vm";

/** What is wrong with the expressions in a text; nothing if all can be read. */
export function faultInExpressions(text: string): string | undefined {
  for (let at = nextStart(text, 0); at >= 0; at = nextStart(text, at)) {
    const end = endOf(text, at + 2);
    if (end < 0) return `“${shorten(text.slice(at))}” has no closing }`;
    const fault = faultIn(text.slice(at + 2, end));
    if (fault) return `“${shorten(text.slice(at, end + 1))}” ${fault}`;
    at = end + 1;
  }
  return undefined;
}

/** A condition is one expression and nothing else. */
export const isExpression = (text: string): boolean =>
  /^[$#]\{/.test(text) && endOf(text, 2) === text.length - 1;

/** What keeps a script from being read. It isn't run. */
export function faultInScript(script: string): string | undefined {
  try {
    compileFunction(script);
    return undefined;
  } catch (error) {
    return (error as Error).message;
  }
}

const nextStart = (text: string, from: number): number => {
  const found = text.slice(from).search(/[$#]\{/);
  return found < 0 ? -1 : from + found;
};

/** Where the bracket closes that was opened before. Brackets in quotes don't count. */
function endOf(text: string, from: number): number {
  let open = 1;
  let quote = "";
  for (let at = from; at < text.length; at++) {
    const character = text.charAt(at);
    if (quote) {
      if (character === "\\") at++;
      else if (character === quote) quote = "";
    } else if (character === "'" || character === '"') quote = character;
    else if (character === "{") open++;
    else if (character === "}" && --open === 0) return at;
  }
  return -1;
}

const words: Record<string, string> = {
  and: "&&",
  or: "||",
  not: "!",
  empty: "!",
  eq: "==",
  ne: "!=",
  lt: "<",
  gt: ">",
  le: "<=",
  ge: ">=",
  div: "/",
  mod: "%",
};

function faultIn(expression: string): string | undefined {
  if (!expression.trim()) return "is empty";
  // Expressions may use words for operators. Texts in quotes stay as they are.
  const plain = expression.replace(
    /("(?:\\.|[^"\\])*"|'(?:\\.|[^'\\])*')|(?<![\w.$])(and|or|not|empty|eq|ne|lt|gt|le|ge|div|mod)(?![\w$:(]|\s*[:.])/g,
    (_, quoted: string | undefined, word: string) => quoted ?? words[word] ?? word,
  );
  if (/[^=!<>]=[^=>]/.test(plain.replace(/"(?:\\.|[^"\\])*"|'(?:\\.|[^'\\])*'/g, '""'))) {
    return "sets a value. Write == to compare";
  }
  return faultInScript(`return (${plain}\n)`) && "can't be read. Check its brackets, quotes and operators";
}

const shorten = (text: string): string => (text.length > 40 ? `${text.slice(0, 39)}…` : text);
