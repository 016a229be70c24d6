import { parseExpression } from "feelin";
import type { JsonRecord } from "#base/json";

export type SyntaxNode = ReturnType<typeof parseExpression>["topNode"];

/** `change` gets the parts of the expression, inner ones first, and gives each its new text. */
export function rewriteExpression(
  expression: string,
  context: JsonRecord,
  change: (node: SyntaxNode, text: string) => string,
): string {
  const rewrite = (node: SyntaxNode): string => {
    let text = "";
    let position = node.from;
    for (let child = node.firstChild; child; child = child.nextSibling) {
      text += expression.slice(position, child.from) + rewrite(child);
      position = child.to;
    }
    return change(node, text + expression.slice(position, node.to));
  };
  return rewrite(parseExpression(expression, context, undefined).topNode);
}
