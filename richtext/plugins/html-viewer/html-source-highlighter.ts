import { applyStyleAttributes } from "#base/styles";
import { escapeHtml } from "#richtext/html";

const comment = /<!--[\s\S]*?-->/;
/** Ends at the first ">" outside quotes. */
const tag = /(<\/?[a-z\d-]+)(\s(?:"[^"]*"|'[^']*'|[^"'<>])*?)?(\/?>)/gi;
const commentOrTag = new RegExp(`${comment.source}|${tag.source}`, "gi");
const attribute = /(?<![a-z-])([a-z-]+)=("[^"]*"|'[^']*')/gi;

/** Colors the tags, attributes and comments of HTML source. */
export class HtmlSourceHighlighter {
  readonly colors = { tag: "#22863a", attr: "#6f42c1", string: "#032f62", comment: "#6a737d" };

  highlight(element: HTMLElement): void {
    element.innerHTML = this.highlightHTML(element.textContent);
    applyStyleAttributes(element.querySelectorAll("span"));
  }

  /** Markup that shows the source, all of which is escaped. */
  highlightHTML(source: string): string {
    return escapeAround(source, commentOrTag, (match) =>
      match[0].startsWith("<!--")
        ? this.#wrap(
            "comment",
            escapeAround(match[0], tag, (inner) => this.#highlightTag(inner)),
          )
        : this.#highlightTag(match),
    );
  }

  #highlightTag([whole, start = "", attributes, end = ""]: RegExpExecArray): string {
    const color = (part: keyof typeof this.colors, text: string) => this.#wrap(part, escapeHtml(text));
    if (!attributes) return color("tag", whole);
    const middle = escapeAround(
      attributes,
      attribute,
      ([, name = "", value = ""]) => `${color("attr", name)}=${color("string", value)}`,
    );
    return color("tag", start) + middle + color("tag", end);
  }

  #wrap(part: keyof typeof this.colors, markup: string): string {
    return `<span style="color: ${this.colors[part]}">${markup}</span>`;
  }
}

/** Renders the matches and escapes the text between them. */
function escapeAround(text: string, pattern: RegExp, render: (match: RegExpExecArray) => string): string {
  let markup = "";
  let position = 0;
  for (const match of text.matchAll(pattern)) {
    markup += escapeHtml(text.slice(position, match.index)) + render(match);
    position = match.index + match[0].length;
  }
  return markup + escapeHtml(text.slice(position));
}
