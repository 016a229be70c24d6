import { classNames } from "#base/class-names";
import { type Gap, keepBeside, layerHost } from "#base/layers";
import { createContainer } from "./menu-host.ts";
import { type CommandTable, getItems, isSelectable, isSeparator, type KeyedItem } from "./menu-items.ts";

/** Milliseconds for which the pointer must rest on an entry before its child list opens. */
const restDelay = 300;

interface Entry {
  readonly item: KeyedItem;
  readonly element: HTMLElement;
}

/** A drop-down list of commands, driven by pointer and keys. It opens once, and holds the focus while it is open. */
export class Menu {
  readonly #classes: string;
  readonly #table: CommandTable;
  readonly #parent: Menu | undefined;
  readonly #container: HTMLElement;
  readonly #entries: readonly Entry[];
  readonly #listeners = new AbortController();
  #opener: HTMLElement | undefined;
  #selected: Entry | undefined;
  #hovered: Entry | undefined;
  #child: Menu | undefined;
  #rest: ReturnType<typeof setTimeout> | undefined;

  /** `classes` name the host element on the page. */
  constructor(classes: string, table: CommandTable, parent?: Menu) {
    this.#classes = classes;
    this.#table = table;
    this.#parent = parent;
    this.#container = createContainer(classes);
    this.#entries = getItems(table).map((item) => ({ item, element: menuItemRenderer(item) }));
  }

  /** Opens beside `opener`, which gets the focus back. A menu without entries stays closed. */
  open(opener: HTMLElement): void {
    if (this.#entries.length === 0) return;
    const container = this.#container;
    const { signal } = this.#listeners;
    this.#opener = opener;
    layerHost(opener).append((container.getRootNode() as ShadowRoot).host);
    container.replaceChildren(...this.#entries.map(({ element }) => element));
    container.hidden = false;
    signal.addEventListener("abort", place(container, opener, this.#parent !== undefined));
    this.#select(undefined);
    // Not `mouseenter`: it also fires when the list opens under a pointer at rest.
    for (const entry of this.#entries)
      entry.element.addEventListener("mousemove", () => this.#hover(entry), { signal });
    container.addEventListener("keydown", (event) => this.#onBeforeKeyDown(event), { signal });
    document.addEventListener("mousedown", (event) => this.#onDocumentMouseDown(event), {
      signal,
      capture: true,
    });
  }

  close(): void {
    if (!this.#opener) return;
    this.#closeSubMenu();
    this.#listeners.abort();
    if (this.#container.matches(":focus-within")) this.#opener.focus({ preventScroll: true });
    this.#opener = undefined;
    this.#container.hidden = true;
    this.#container.replaceChildren();
  }

  selectFirstCell(): void {
    this.#select(this.#entries.find(({ item }) => isSelectable(item)));
  }

  get #root(): Menu {
    return this.#parent ? this.#parent.#root : this;
  }

  #select(entry: Entry | undefined): void {
    this.#selected?.element.classList.remove("current");
    this.#selected = entry;
    entry?.element.classList.add("current");
    (entry?.element ?? this.#container).focus({ preventScroll: true });
  }

  /** Doesn't wrap around. */
  #step(direction: 1 | -1): void {
    const selectable = this.#entries.filter(({ item }) => isSelectable(item));
    const current = this.#selected;
    const next = current
      ? selectable[selectable.indexOf(current) + direction]
      : selectable.at(Math.min(direction, 0));
    this.#select(next ?? current);
  }

  #hover(entry: Entry): void {
    if (entry === this.#hovered && entry === this.#selected) return;
    this.#hovered = entry;
    const hadChild = this.#child !== undefined;
    this.#closeSubMenu();
    this.#select(isSelectable(entry.item) ? entry : undefined);
    if (hadChild) this.#openSubMenu();
    else this.#rest = setTimeout(() => this.#openSubMenu(), restDelay);
  }

  #openSubMenu(): Menu | undefined {
    this.#closeSubMenu();
    if (!this.#selected?.item.submenu) return undefined;
    const { item, element } = this.#selected;
    const [kind] = this.#classes.split(" ");
    const classes = `${kind} ${kind}Sub_${item.name.replace(/[^A-z\d]/g, "_")}`;
    this.#child = new Menu(classes, this.#selected.item.submenu, this);
    this.#child.open(element);
    return this.#child;
  }

  #closeSubMenu(): void {
    clearTimeout(this.#rest);
    this.#child?.close();
    this.#child = undefined;
  }

  /** The menu closes first, so that the command decides where the focus ends. */
  #executeCommand(): void {
    const item = this.#selected?.item;
    if (!item?.callback || item.submenu) return;
    this.#root.close();
    item.callback();
    this.#root.#table.callback?.(item.key);
  }

  #onBeforeKeyDown(event: KeyboardEvent): void {
    const parent = this.#parent;
    const actions: Partial<Record<string, () => void>> = {
      Escape: () => (parent ? parent.#closeSubMenu() : this.close()),
      Enter: () => this.#executeCommand(),
      ArrowDown: () => this.#step(1),
      ArrowUp: () => this.#step(-1),
      ArrowRight: () => this.#openSubMenu()?.selectFirstCell(),
      ArrowLeft: parent ? () => parent.#closeSubMenu() : undefined,
    };
    // Tab goes on from the opener.
    if (event.key === "Tab") this.#root.close();
    const action = actions[event.key];
    if (!action) return;
    event.preventDefault();
    event.stopPropagation();
    action();
  }

  /** Entries run on the press. A press outside closes the menu, and still reaches its target. */
  #onDocumentMouseDown(event: MouseEvent): void {
    const path = event.composedPath();
    if (path.includes(this.#container)) {
      event.preventDefault();
      this.#executeCommand();
    } else if (!this.#parent && !this.#contains(path)) this.close();
  }

  #contains(path: readonly EventTarget[]): boolean {
    return path.includes(this.#container) || (this.#child ? this.#child.#contains(path) : false);
  }
}

function menuItemRenderer(item: KeyedItem): HTMLElement {
  const element = document.createElement("div");
  if (isSeparator(item)) return Object.assign(element, { className: "dgSeparator", role: "separator" });
  element.append(item.renderer?.() ?? item.name);
  return Object.assign(element, {
    className: classNames("dgItemWrapper", item.disabled && "dgDisabled", item.submenu && "dgSubmenu"),
    role: "menuitem",
    tabIndex: -1,
    ariaDisabled: item.disabled ? "true" : null,
    ariaHasPopup: item.submenu ? "menu" : null,
  });
}

/** Pixels between a list and its button. Upwards, it covers the button. */
const listGap: Gap = ({ placement, rects }) => ({
  mainAxis: placement.startsWith("top") ? -rects.reference.height - 3 : 3,
  crossAxis: placement.endsWith("end") ? 4 : 1,
});

/** Pixels between a child list and its entry, with the first or last entry level with that. */
const childGap: Gap = ({ placement }) => ({ mainAxis: 1, crossAxis: placement.endsWith("end") ? 3 : -1 });

function place(list: HTMLElement, anchor: HTMLElement, isChild: boolean): () => void {
  return isChild
    ? keepBeside(anchor, list, ["right-start", "left-start", "right-end", "left-end"], { gap: childGap })
    : keepBeside(anchor, list, ["bottom-start", "bottom-end", "top-start", "top-end"], { gap: listGap });
}
