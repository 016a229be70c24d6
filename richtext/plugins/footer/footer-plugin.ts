/*
 * Counts the content once during set-up and again after a pause in its changes, and shows the
 * figures in a bar right behind the content area. The calculator reads the live container, and the
 * renderer writes the result into elements that it keeps by the name of their figure. The bar has
 * to be created before the first update, which goes through these kept elements.
 */
import type { HtmlEditor } from "#richtext/core";
import { markStyleScope } from "#richtext/styles";
import { BasePlugin, createDivElement } from "#richtext/ui";
import styles from "./footer.css?inline";
import { type EditorStatistics, StatisticsCalculator } from "./statistics.ts";

/** Milliseconds without a change before the document is counted again. */
const recountDelay = 300;

/** A bar below the content with its numbers of words, characters, sentences and paragraphs. */
export class FooterPlugin extends BasePlugin {
  readonly name = "footer";

  protected setUp(): void {
    this.addStyles(styles);
    const container = this.editor.getContainer();
    const calculator = new StatisticsCalculator();
    const renderer = new FooterRenderer(this.editor);
    const recount = () => renderer.update(calculator.calculate(container));
    // The bar is a sibling of the container, not a child. Writing the figures therefore doesn't
    // set off the observer below, which would otherwise start another count after each one.
    container.after(this.own(renderer.createElement()));
    recount();
    // A subscriber would make the editor put the whole document together on every key.
    const observer = new MutationObserver(this.debounce(recount, recountDelay));
    // Typing in an existing text changes character data, while new or removed lines change child
    // lists. Attributes aren't watched, so a changed style alone causes no count.
    observer.observe(container, { childList: true, characterData: true, subtree: true });
    this.onDestroy(() => observer.disconnect());
  }
}

class FooterRenderer {
  readonly #figures = new Map<keyof EditorStatistics, { label: string; element: HTMLElement }>();

  constructor(private readonly editor: HtmlEditor) {}

  createElement(): HTMLElement {
    const { editor } = this;
    const block = createDivElement("editor-footer-block");
    block.append(
      createRow(
        this.#createFigure("words", editor.t("Words")),
        this.#createFigure("characters", editor.t("Characters")),
        this.#createFigure("charactersNoSpaces", editor.t("Characters (without spaces)")),
      ),
      createRow(
        createDivElement("collaboration-status"),
        this.#createFigure("sentences", editor.t("Sentences")),
        this.#createFigure("paragraphs", editor.t("Paragraphs")),
        this.#createFigure("readingTime", editor.t("Reading time")),
      ),
    );
    const footer = markStyleScope(createDivElement("editor-footer"));
    footer.append(block);
    return footer;
  }

  update(statistics: EditorStatistics): void {
    for (const [key, { label, element }] of this.#figures) {
      const value = statistics[key];
      // Only the label is kept, so the whole text is written anew. Counts are grouped as the
      // locale does it, such as 1,234 in English.
      element.textContent = `${label}: ${key === "readingTime" ? `${value} ${this.editor.t("min")}` : value.toLocaleString()}`;
    }
  }

  #createFigure(key: keyof EditorStatistics, label: string): HTMLElement {
    // The 0 stands until the first update, which the set-up makes at once.
    const element = createDivElement("", `${label}: 0`);
    this.#figures.set(key, { label, element });
    return element;
  }
}

function createRow(...items: HTMLElement[]): HTMLElement {
  const row = createDivElement("flex items-center gap-4");
  row.append(...items);
  return row;
}
