import { escapeHtml } from "#richtext/html";
import { languageDefinitions } from "./languages.ts";
import { type Token, tokenize } from "./tokenizer.ts";

/** Colors a `code` element in the language that its class names. */
export class CodeHighlighter {
  highlight(element: HTMLElement): void {
    const text = codeOf(element);
    const definition = languageDefinitions.get(this.getLanguage(element).toLowerCase());
    element.innerHTML = definition ? this.renderTokens(tokenize(text, definition)) : escapeHtml(text);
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

/** The element's text, including the line breaks that the browser has typed as `br`. */
export function codeOf(element: Element | null): string {
  const copy = element?.cloneNode(true) as Element | undefined;
  for (const lineBreak of copy?.querySelectorAll("br") ?? []) lineBreak.replaceWith("\n");
  return copy?.textContent ?? "";
}
