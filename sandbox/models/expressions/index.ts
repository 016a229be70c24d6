import { evaluate, isTrue, type Names } from "./evaluate.ts";
import { parseExpression } from "./grammar.ts";
import { Problem } from "./problem.ts";

export { Helper, type Names } from "./evaluate.ts";
export { parseExpression, variablesIn } from "./grammar.ts";

/** Braces in quotes don't end an expression. */
const embedded = /\$\{((?:[^}'"]|'(?:[^'\\]|\\.)*'|"(?:[^"\\]|\\.)*")*)\}/g;
const whole = new RegExp(`^\\s*${embedded.source}\\s*$`);

/** The value of a text: that of its expression if it is nothing else, or a text with all expressions filled in. */
export function resolve(text: string, names: Names): unknown {
  const only = whole.exec(text)?.[1];
  if (only !== undefined) return valueIn(only, names);
  // It would go out as it stands, such as in a mail.
  const [unclosed] = /\$\{.{0,30}/s.exec(text.replace(embedded, " ")) ?? [];
  if (unclosed) throw new Problem(`A brace or a quotation mark isn't closed: ${unclosed}`);
  return text.replace(embedded, (_, inner: string) => {
    const value = valueIn(inner, names);
    return typeof value === "object" ? (value === null ? "" : JSON.stringify(value)) : String(value);
  });
}

/** Whether a condition holds. */
export function holds(condition: string, names: Names): boolean {
  const value = resolve(condition, names);
  try {
    // An engine refuses a condition that is nothing but a missing value.
    return isTrue(value ?? "");
  } catch {
    const hint = condition.includes("${") ? "" : `. Write it as \${${condition}}`;
    throw new Problem(`The condition ${condition} is neither true nor false${hint}`);
  }
}

function valueIn(text: string, names: Names): unknown {
  try {
    return evaluate(parseExpression(text), names);
  } catch (error) {
    if (!(error instanceof Problem)) throw error;
    throw new Problem(`\${${text}}: ${error.message}`);
  }
}

export { Problem } from "./problem.ts";
