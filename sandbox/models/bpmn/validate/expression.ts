import { Script } from "node:vm";
import { parseExpression } from "#sandbox/models/expressions";

/** What is wrong with the expressions in a text; nothing if all can be read. */
export function faultInExpressions(text: string): string | undefined {
  for (let at = text.indexOf("${"); at >= 0; at = text.indexOf("${", at)) {
    const end = endOf(text, at + 2);
    if (end < 0) return `“${shorten(text.slice(at))}” has no closing }`;
    const fault = faultIn(text.slice(at + 2, end));
    if (fault) return `“${shorten(text.slice(at, end + 1))}” can't be read. ${fault}`;
    at = end + 1;
  }
  return undefined;
}

/** A condition is one expression and nothing else. */
export const isExpression = (text: string): boolean =>
  text.startsWith("${") && endOf(text, 2) === text.length - 1;

/** A script's syntax error. The script isn't run. */
export function faultInScript(script: string): string | undefined {
  try {
    new Script(script);
    return undefined;
  } catch (error) {
    return (error as Error).message;
  }
}

/** Index of the matching closing bracket. Brackets in quotes don't count. */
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

function faultIn(expression: string): string | undefined {
  try {
    parseExpression(expression);
    return undefined;
  } catch (error) {
    return (error as Error).message;
  }
}

const shorten = (text: string): string => (text.length > 40 ? `${text.slice(0, 39)}…` : text);
