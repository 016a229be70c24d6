import { inlineKey } from "#base/keys";
import { tabStops, takeEscape } from "#base/layers";
import type { HtmlEditor } from "#richtext/core";
import { createDivElement } from "./elements.ts";
import { borrowFocus } from "./focus.ts";
import { isBetween, watchHover, watchLongPress, watchSwipe } from "./menu-gestures.ts";
import { type ContextMenuItem, createMenuEntry, isDisabled } from "./menu-items.ts";

const defaults = {
  orientation: "vertical" as "vertical" | "horizontal",
  closeOnClickOutside: true,
  closeOnEscape: true,
  animation: true,
  /** Pixels; 0 means no limit. */
  maxHeight: 400,
  maxWidth: 300,
};

export type ContextMenuOptions = Partial<typeof defaults>;

/** Pixels between the window's edge and a menu that was moved back. */
const windowMargin = 10;
/** Pixels between an item and its submenu. */
const submenuGap = 5;
const fadeTime = 200;
/** Milliseconds that the pointer may rest on another item on its way to an open submenu. */
const switchDelay = 150;
const faded = { opacity: "0", transform: "translateY(-10px) scale(0.95)" };

/** A floating menu with groups and submenus, for pointer, touch and keyboard. */
export class ContextMenu {
  readonly #menu = createDivElement("context-menu");
  readonly #options: typeof defaults;
  /** By the item that opens them. Each is built when it is first shown. */
  readonly #submenus = new Map<HTMLElement, ContextMenu>();
  #parent: ContextMenu | undefined;
  #activeElement: HTMLElement | undefined;
  /** Exists while the menu is shown. */
  #showing: AbortController | undefined;
  #returnFocus: (() => void) | undefined;
  #cancelLongPress: (() => void) | undefined;
  #fadeTimer: ReturnType<typeof setTimeout> | undefined;
  #hoverTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly editor: HtmlEditor,
    items: ContextMenuItem[],
    options: ContextMenuOptions = {},
  ) {
    this.#options = { ...defaults, ...options };
    const { orientation, maxHeight, maxWidth } = this.#options;
    // In the top layer no dialog around the editor can displace or clip it.
    const menu = Object.assign(this.#menu, {
      role: "menu",
      ariaOrientation: orientation,
      tabIndex: -1,
      popover: "manual",
    });
    menu.classList.toggle("horizontal", orientation === "horizontal");
    menu.style.flexDirection = orientation === "horizontal" ? "row" : "column";
    if (maxHeight) menu.style.maxHeight = `${maxHeight}px`;
    if (maxWidth) menu.style.maxWidth = `${maxWidth}px`;
    menu.addEventListener("keydown", (event) => this.#navigate(event));
    watchHover(menu, {
      enter: () => this.#parent && clearTimeout(this.#parent.#hoverTimer),
      leave: (event) => {
        if (this.#parent) this.#parent.#leave(this, event);
      },
    });
    this.updateButtons(items);
    editor.getDOMContext().appendChild(menu);
  }

  /** Shows the menu for an element, with its top left corner at a point of the editor's window. */
  show(element: HTMLElement, x: number, y: number): void {
    this.#stopShowing();
    clearTimeout(this.#fadeTimer);
    this.#activeElement = element;
    this.#showing = new AbortController();
    this.#listen(element, this.#showing.signal);
    const { style } = this.#menu;
    Object.assign(style, { display: "flex", pointerEvents: "", left: `${x}px`, top: `${y}px` });
    if (this.#menu.isConnected) this.editor.getDOMContext().appendChild(this.#menu).showPopover();
    if (this.#options.animation) Object.assign(style, faded);
    this.#menu.scrollTop = 0;
    // Measuring also makes the faded state the start of the transition.
    this.adjustPosition();
    Object.assign(style, { opacity: "1", transform: "none" });
    if (!this.#parent) this.#takeFocus();
  }

  showContextMenu(x: number, y: number): void {
    if (this.#activeElement) this.show(this.#activeElement, x, y);
  }

  hide(): void {
    if (!this.#showing) return;
    this.#stopShowing();
    const finish = () => {
      this.#menu.hidePopover();
      this.#menu.style.display = "none";
      this.#activeElement = undefined;
    };
    if (this.#options.animation) {
      Object.assign(this.#menu.style, faded, { pointerEvents: "none" });
      this.#fadeTimer = setTimeout(finish, fadeTime);
    } else finish();
  }

  /** Moves the menu back into the window. */
  adjustPosition(): void {
    const { style, offsetWidth, offsetHeight } = this.#menu;
    const { innerWidth, innerHeight } = this.editor.getDOMContext().getWindow();
    style.left = `${keepWithin(Number.parseFloat(style.left), offsetWidth, innerWidth)}px`;
    style.top = `${keepWithin(Number.parseFloat(style.top), offsetHeight, innerHeight)}px`;
  }

  updateButtons(items: ContextMenuItem[]): void {
    this.#destroySubmenus();
    const behavior = {
      isHorizontal: this.#options.orientation === "horizontal",
      onChoose: (item: ContextMenuItem, button: HTMLElement) => this.#choose(item, button),
      onCreate: (item: ContextMenuItem, button: HTMLElement) => this.#watchPointer(item, button),
    };
    this.#menu.replaceChildren(...items.map((item) => createMenuEntry(item, behavior)));
  }

  /** Changes the first item with this action. Submenus aren't searched. */
  updateButtonState(
    action: string,
    state: Pick<ContextMenuItem, "disabled" | "checked"> & Record<string, unknown>,
  ): void {
    const button = this.#menu.querySelector<HTMLButtonElement>(`[data-action="${CSS.escape(action)}"]`);
    if (!button) return;
    Object.assign(button.dataset, state);
    if (state.checked !== undefined) button.ariaChecked = String(state.checked);
    if (state.disabled === undefined) return;
    button.disabled = isDisabled(state);
    button.dataset.disabled = String(button.disabled);
  }

  cancelLongPress(): void {
    this.#cancelLongPress?.();
  }

  getElement(): HTMLElement {
    return this.#menu;
  }

  destroy(): void {
    this.#stopShowing();
    clearTimeout(this.#fadeTimer);
    this.#destroySubmenus();
    this.#menu.remove();
  }

  #listen(element: HTMLElement, signal: AbortSignal): void {
    const { closeOnClickOutside, closeOnEscape } = this.#options;
    const onPress = (event: Event) => {
      if (closeOnClickOutside && !this.#holds(event.composedPath())) this.hide();
    };
    const onKey = (event: KeyboardEvent) => {
      const isSubmenuOpen = [...this.#submenus.values()].some((submenu) => submenu.#showing);
      if (closeOnEscape && !isSubmenuOpen && takeEscape(event)) this.hide();
    };
    // While capturing, so that the click that opens the menu has already passed.
    for (const target of new Set([document, this.#menu.ownerDocument])) {
      target.addEventListener("click", onPress, { signal, capture: true });
      target.addEventListener("contextmenu", onPress, { signal, capture: true });
      target.addEventListener("keydown", onKey, { signal, capture: true });
    }
    watchSwipe(this.#menu, () => this.hide(), signal);
    if (!this.#parent)
      this.#cancelLongPress = watchLongPress(element, (x, y) => this.showContextMenu(x, y), signal);
  }

  #holds(path: EventTarget[]): boolean {
    return path.includes(this.#menu) || [...this.#submenus.values()].some((submenu) => submenu.#holds(path));
  }

  #stopShowing(): void {
    clearTimeout(this.#hoverTimer);
    this.#hideSubmenus();
    this.#showing?.abort();
    this.#showing = undefined;
    this.#giveFocusBack();
  }

  #takeFocus(): void {
    this.#returnFocus ??= borrowFocus(this.editor, this.#menu);
  }

  #giveFocusBack(): void {
    this.#returnFocus?.();
    this.#returnFocus = undefined;
  }

  #choose(item: ContextMenuItem, button: HTMLElement): void {
    const element = this.#activeElement;
    if (item.subMenu) {
      const submenu = this.#showSubmenu(item.subMenu, button);
      submenu.#takeFocus();
      tabStops(submenu.#menu)[0]?.focus();
    }
    if (!item.onClick || !element) return;
    // The action finds the selection in the content, and a popup that it opens returns the focus there.
    if (item.closeOnClick !== false) this.hide();
    item.onClick(element);
    // It may have removed what had the focus.
    const { body } = this.#menu.ownerDocument;
    const range = this.editor.getRange();
    if (range && (this.editor.getDOMContext().getRoot().activeElement ?? body) === body)
      this.editor.select(range);
  }

  #navigate(event: KeyboardEvent): void {
    const stops = tabStops(this.#menu);
    const current = event.target as HTMLElement;
    const index = stops.indexOf(current);
    const [back, forward] =
      this.#options.orientation === "horizontal" ? ["ArrowLeft", "ArrowRight"] : ["ArrowUp", "ArrowDown"];
    const key = event.key === "Tab" ? (event.shiftKey ? back : forward) : inlineKey(event);
    if (event.key !== "Tab" && current.matches("select, input:not([type=color])")) return;
    if (key === forward) stops[(index + 1) % stops.length]?.focus();
    else if (key === back) stops.at(Math.max(index, 0) - 1)?.focus();
    else if (key === "Home" || key === "End") stops.at(key === "Home" ? 0 : -1)?.focus();
    else if (key === "ArrowRight" && current.ariaHasPopup) current.click();
    else if (key === "ArrowLeft" && this.#parent) this.hide();
    else return;
    event.preventDefault();
  }

  #watchPointer({ subMenu }: ContextMenuItem, button: HTMLElement): void {
    const enter = () => {
      clearTimeout(this.#hoverTimer);
      const open = () => (subMenu ? this.#showSubmenu(subMenu, button) : this.#hideSubmenus());
      const isAnotherOpen = [...this.#submenus].some(
        ([item, submenu]) => item !== button && submenu.#showing,
      );
      if (isAnotherOpen) this.#hoverTimer = setTimeout(open, switchDelay);
      else open();
    };
    const leave = (event: MouseEvent) => {
      clearTimeout(this.#hoverTimer);
      const submenu = this.#submenus.get(button);
      if (submenu) this.#leave(submenu, event);
    };
    watchHover(button, { enter, leave });
  }

  /** The pointer has left a submenu or its item. */
  #leave(submenu: ContextMenu, event: MouseEvent): void {
    const item = submenu.#activeElement;
    if (!item || isBetween(item, submenu.#menu, event)) return;
    this.#hoverTimer = setTimeout(() => submenu.hide(), 50);
  }

  #showSubmenu(items: ContextMenuItem[], button: HTMLElement): ContextMenu {
    const maxHeight = Math.min(300, this.#options.maxHeight || defaults.maxHeight);
    const submenu =
      this.#submenus.get(button) ?? new ContextMenu(this.editor, items, { ...this.#options, maxHeight });
    this.#submenus.set(button, submenu);
    submenu.#parent = this;
    if (submenu.#showing) return submenu;
    this.#hideSubmenus();
    const { left, right, top } = button.getBoundingClientRect();
    submenu.show(button, right + submenuGap, top);
    // Moved back from the window's edge, it would cover its own item.
    if (Number.parseFloat(submenu.#menu.style.left) < right) {
      submenu.#menu.style.left = `${left - submenuGap - submenu.#menu.offsetWidth}px`;
      submenu.adjustPosition();
    }
    return submenu;
  }

  #hideSubmenus(): void {
    for (const submenu of this.#submenus.values()) submenu.hide();
  }

  #destroySubmenus(): void {
    for (const submenu of this.#submenus.values()) submenu.destroy();
    this.#submenus.clear();
  }
}

function keepWithin(start: number, size: number, limit: number): number {
  const moved = start + size > limit ? limit - size - windowMargin : start;
  return moved < 0 ? windowMargin : moved;
}
