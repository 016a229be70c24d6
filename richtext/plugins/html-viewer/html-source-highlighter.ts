const comment = /<!--[\s\S]*?-->/;
/** Ends at the first ">" outside quotes. */
const tag = /(<\/?[a-z\d-]+)(\s(?:"[^"]*"|'[^']*'|[^"'<>])*?)?(\/?>)/gi;
const commentOrTag = new RegExp(`${comment.source}|${tag.source}`, "gi");
const attribute = /(?<![a-z-])([a-z-]+)=("[^"]*"|'[^']*')/gi;

type Content = (Node | string)[];

/** Colors the tags, attributes and comments of HTML source. */
export class HtmlSourceHighlighter {
  readonly colors = { tag: "#22863a", attr: "#6f42c1", string: "#032f62", comment: "#6a737d" };

  highlight(element: HTMLElement): void {
    const content = this.highlightHTML(element.textContent);
    element.replaceChildren();
    // A long document has more parts than a call can take arguments.
    for (const part of content) element.append(part);
  }

  /** Nodes that show the source. As markup, their styles would report violations of a strict policy. */
  highlightHTML(source: string): Content {
    return replaceMatches(source, commentOrTag, (match) =>
      match[0].startsWith("<!--")
        ? [this.#color("comment", ...replaceMatches(match[0], tag, (inner) => this.#highlightTag(inner)))]
        : this.#highlightTag(match),
    );
  }

  #highlightTag([whole, start = "", attributes, end = ""]: RegExpExecArray): Content {
    if (!attributes) return [this.#color("tag", whole)];
    const middle = replaceMatches(attributes, attribute, ([, name = "", value = ""]) => [
      this.#color("attr", name),
      "=",
      this.#color("string", value),
    ]);
    return [this.#color("tag", start), ...middle, this.#color("tag", end)];
  }

  #color(part: keyof typeof this.colors, ...content: Content): HTMLElement {
    const span = document.createElement("span");
    span.style.color = this.colors[part];
    span.append(...content);
    return span;
  }
}

/** The text with its matches rendered. */
function replaceMatches(text: string, pattern: RegExp, render: (match: RegExpExecArray) => Content): Content {
  const content: Content = [];
  let position = 0;
  for (const match of text.matchAll(pattern)) {
    content.push(text.slice(position, match.index), ...render(match));
    position = match.index + match[0].length;
  }
  return [...content, text.slice(position)];
}
