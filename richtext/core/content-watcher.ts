import { normalizeLines, topLevelNode } from "#richtext/editing";
import { HtmlOutputFormatter, isBlank, isText, standsAlone } from "#richtext/html";

const everyChange = { childList: true, subtree: true, characterData: true, attributes: true };

/** Knows the content as text. A line is formatted again only after it has changed, which keeps typing fast. */
export class ContentWatcher {
  readonly #formatter = new HtmlOutputFormatter();
  readonly #textByLine = new WeakMap<Node, string>();
  /** Separate from the observer that reports, because reading the text takes this one's records. */
  readonly #invalidator = new MutationObserver((records) => this.#invalidate(records));
  readonly #reporter: MutationObserver;
  /** The whole text, until the next change. */
  #html: string | undefined;
  /** What the browser has changed by itself: nothing yet, something, and in the latest batch. */
  #hasInput = false;
  #isInput = false;
  #hasOwnChanges = false;

  /** @param onChange Called once for each batch of changes, after the code that made them. */
  constructor(
    private readonly container: HTMLElement,
    onChange: () => void,
  ) {
    this.#reporter = new MutationObserver((records) => {
      const isOwnChange = !this.#isInput && records.some(({ type }) => type !== "attributes");
      this.#hasOwnChanges ||= this.#hasInput && isOwnChange;
      this.#isInput = false;
      onChange();
    });
    container.addEventListener("input", ({ isTrusted }) => {
      if (isTrusted) this.#hasInput = this.#isInput = true;
    });
    this.#invalidator.observe(container, everyChange);
    this.#reporter.observe(container, everyChange);
  }

  getHtml(): string {
    this.#invalidate(this.#invalidator.takeRecords());
    if (this.#html !== undefined) return this.#html;
    const texts: string[] = [];
    let loose: Node[] = [];
    const flushLoose = () => {
      if (loose.length === 0) return;
      texts.push(this.#formatter.formatNodes(asLines(loose)));
      loose = [];
    };
    for (let node = this.container.firstChild; node; node = node.nextSibling) {
      const text = this.#textByLine.get(node) ?? this.#formatLine(node);
      if (text === undefined) loose.push(node);
      else {
        flushLoose();
        texts.push(text);
      }
    }
    flushLoose();
    this.#html = texts.filter(Boolean).join("\n");
    return this.#html;
  }

  /** Whether code has changed the content after input by the browser, which can't take such changes back. */
  get hasOwnChanges(): boolean {
    return this.#hasOwnChanges;
  }

  /** Settles when nothing has changed for `quietTime` milliseconds. */
  waitForQuiet(quietTime: number): Promise<void> {
    return new Promise((resolve) => {
      const finish = () => {
        observer.disconnect();
        resolve();
      };
      let timer = setTimeout(finish, quietTime);
      const observer = new MutationObserver(() => {
        clearTimeout(timer);
        timer = setTimeout(finish, quietTime);
      });
      observer.observe(this.container, everyChange);
    });
  }

  destroy(): void {
    this.#invalidator.disconnect();
    this.#reporter.disconnect();
  }

  #formatLine(node: Node): string | undefined {
    if (!standsAlone(node)) return undefined;
    const text = this.#formatter.formatNodes([node]);
    this.#textByLine.set(node, text);
    return text;
  }

  #invalidate(records: MutationRecord[]): void {
    for (const { target, addedNodes } of records) {
      this.#html = undefined;
      // A line that comes back may have changed while it was away.
      if (target === this.container) for (const node of addedNodes) this.#textByLine.delete(node);
      else this.#textByLine.delete(topLevelNode(this.container, target) ?? target);
    }
  }
}

/** The browser can leave text outside any line. It is stored in the line that loading would give it. */
function asLines(loose: Node[]): Iterable<Node> {
  if (!loose.some((node) => isText(node) && !isBlank(node.data))) return loose;
  const holder = document.createElement("div");
  holder.append(...loose.map((node) => node.cloneNode(true)));
  normalizeLines(holder);
  return holder.childNodes;
}
