import { escapeHtml, textNodesOf, unwrap } from "#richtext/html";
import { writeLineBreaks } from "./code-text.ts";
import { languageDefinitions } from "./languages.ts";
import { type Token, tokenize } from "./tokenizer.ts";

/** Colors a `code` element in the language that its class names. Links, comments and formats in it stay. */
export class CodeHighlighter {
  highlight(element: HTMLElement): void {
    writeLineBreaks(element);
    element.querySelectorAll(".token").forEach(unwrap);
    element.normalize();
    const definition = languageDefinitions.get(this.getLanguage(element).toLowerCase());
    if (!definition) return;
    const tokens = tokenize(element.textContent, definition).reverse();
    for (const text of textNodesOf(element)) {
      const colored = document.createElement("template");
      colored.innerHTML = this.renderTokens(takeTokens(tokens, text.length));
      text.replaceWith(colored.content);
    }
  }

  getLanguage(element: HTMLElement): string {
    return /language-(\w+)/.exec(element.className)?.[1] ?? "plaintext";
  }

  renderTokens(tokens: Token[]): string {
    return tokens
      .map(({ type, value }) =>
        type === "text" ? escapeHtml(value) : `<span class="token ${type}">${escapeHtml(value)}</span>`,
      )
      .join("");
  }
}

/** Takes tokens for so many characters off the list. One that goes on behind them is cut. */
function takeTokens(tokens: Token[], length: number): Token[] {
  const taken: Token[] = [];
  for (let rest = length; rest > 0; ) {
    const token = tokens.pop();
    if (!token) break;
    const { type, value } = token;
    if (value.length > rest) tokens.push({ type, value: value.slice(rest) });
    taken.push({ type, value: value.slice(0, rest) });
    rest -= value.length;
  }
  return taken;
}
