/** Which controls of the canvas are selected. The component register holds them, and tells the panels. */
import type { DesignControl } from "#forms/definition";
import { DesignTimeDataGrid, DesignTimeElement, getPlacement, ResponsiveGrid } from "../controls/index.ts";
import { getBounds, willItFitSpace } from "../layout/index.ts";
import type { ContextWith, ControlElement } from "../services/index.ts";

/** Pixels around a control within which a click on its grid still means the control. */
const borderWidth = 3;

export const isCtrlKey = ({ ctrlKey, metaKey }: KeyboardEvent | MouseEvent): boolean => ctrlKey || metaKey;

export const isSelectable = (node: EventTarget): node is ControlElement =>
  node instanceof HTMLElement && node.dataset.isSelectable === "true";

/** The element whose template holds `element`. */
export const getHost = (element: Element): Element | undefined => (element.getRootNode() as ShadowRoot).host;

/** The grid on which the element stands directly. */
export function getParentGrid(element: Element | undefined): ResponsiveGrid | undefined {
  const host = element && getHost(element);
  return host instanceof ResponsiveGrid ? host : undefined;
}

export class CanvasSelection {
  constructor(
    private readonly context: ContextWith<"designer" | "componentRegister" | "itemManagerHelper">,
  ) {}

  /** The primary selection. */
  getFirstFocusElement(): ControlElement | undefined {
    return this.#register.focusTree[0];
  }

  has(controlId: string): boolean {
    return this.#register.selectedIds.includes(controlId);
  }

  /** The selected controls but the canvas and those that lie in another selected one. */
  getTopControls(): DesignControl[] {
    const ids = this.#register.selectedIds.filter((id) => id !== this.#canvas?.id);
    const selected = new Set(ids);
    return ids
      .flatMap((id) => this.context.itemManagerHelper.getConfig(id) ?? [])
      .filter(({ id }) => !this.#getAncestorIds(id).some((ancestor) => selected.has(ancestor)));
  }

  /** The same without panes and columns, which exist only in their container. */
  getMovableControls(): DesignControl[] {
    return this.getTopControls().filter((control) => this.isMovable(control));
  }

  isMovable(control: DesignControl): boolean {
    const parent = this.context.itemManagerHelper.getParentConfig(control);
    return (
      parent !== undefined && parent.runtime.type !== "table" && control.runtime.type !== "form-container"
    );
  }

  /** Selects by a click, a Ctrl-click or a Shift-click. */
  setFocusOnElement(event: MouseEvent): void {
    const originator = this.getElementIfBorderClicked(event) ?? event.composedPath().find(isSelectable);
    if (!originator) return;
    const canvas = this.#canvas;
    if (originator === canvas) this.selectOnly(originator);
    else if (event.shiftKey) this.selectAllElementsInRange(this.getFirstFocusElement(), originator);
    else if (!isCtrlKey(event) || this.getFirstFocusElement() === canvas) this.selectOnly(originator);
    else if (this.has(idOf(originator))) this.removeFocusOnElement(idOf(originator));
    else this.focusOnElement(originator);
  }

  /** Tab selects what it has focused. */
  keyUpCanvas(event: KeyboardEvent): void {
    const originator = event.key === "Tab" && event.composedPath().find(isSelectable);
    if (originator) this.selectOnly(originator);
  }

  focusOnElement(element: ControlElement): void {
    this.#register.registerFocusElement(element);
  }

  removeFocusOnElement(controlId: string): void {
    this.#register.unregisterFocusElement(controlId);
  }

  selectOnly(...elements: ControlElement[]): void {
    const before = this.#register.focusTree;
    // The properties window would start anew.
    if (before.length === elements.length && before.every((element, at) => element === elements[at])) return;
    this.#register.unregisterAllFocusElements();
    for (const element of elements) this.focusOnElement(element);
  }

  /** From the anchor's first cell to the whole of the clicked control. One on another grid only joins the anchor. */
  selectAllElementsInRange(anchor: ControlElement | undefined, clicked: ControlElement): void {
    const grid = getParentGrid(anchor);
    if (!grid || !anchor?.config || !clicked.config) return;
    const range = getBounds([
      { ...getPlacement(anchor.config), gridRowEnd: 1, gridColumnEnd: 1 },
      getPlacement(clicked.config),
    ]);
    const isInRange = ({ config }: DesignTimeElement) =>
      willItFitSpace({ ...getPlacement(config), gridRowEnd: 1 }, range);
    const others = getParentGrid(clicked) === grid ? getChildElements(grid).filter(isInRange) : [clicked];
    this.selectOnly(...new Set([anchor, ...others]));
  }

  /** The child at whose edge a grid's background was clicked. */
  getElementIfBorderClicked(event: MouseEvent): DesignTimeElement | undefined {
    const grid = event.composedPath().find((node) => node instanceof DesignTimeElement);
    if (!(grid instanceof ResponsiveGrid)) return undefined;
    const { clientX: x, clientY: y } = event;
    return getChildElements(grid).find((child) => {
      const { left, right, top, bottom } = child.getBoundingClientRect();
      return Math.max(left - x, x - right, top - y, y - bottom) < borderWidth;
    });
  }

  /** Selects controls that were just placed, and focuses the first. */
  reselectGhostControls(controls: readonly DesignControl[], container: Element): void {
    const headers = container instanceof DesignTimeDataGrid ? container.columnHeaders : [];
    const elements = controls.flatMap(
      ({ id }) => this.#register.getComponentModelById(id) ?? headers.filter((header) => idOf(header) === id),
    );
    this.selectOnly(...elements);
    elements[0]?.focus({ preventScroll: true });
    elements[0]?.scrollIntoView({ block: "nearest" });
  }

  /** Forgets the controls that have left the design, as by undo, and headers that are no longer shown. */
  prune(): void {
    const canvasId = this.#canvas?.id ?? "";
    for (const element of this.#register.focusTree) {
      const id = idOf(element);
      const isThere = id === canvasId || this.#getAncestorIds(id).includes(canvasId);
      if (!isThere || (!element.config && !element.isConnected)) this.removeFocusOnElement(id);
    }
  }

  get #register() {
    return this.context.componentRegister;
  }

  get #canvas(): HTMLElement | undefined {
    return this.context.designer?.canvasElement;
  }

  #getAncestorIds(controlId: string): string[] {
    const ids: string[] = [];
    const parentOf = (id: string) => this.context.itemManagerHelper.getConfig(id)?.runtime.parentId;
    for (let id = parentOf(controlId); id && !ids.includes(id); id = parentOf(id)) ids.push(id);
    return ids;
  }
}

/** A header stands for the control in its "data-element-id". */
const idOf = (element: HTMLElement): string => element.dataset.elementId ?? element.id;

function getChildElements(grid: ResponsiveGrid): DesignTimeElement[] {
  return [...grid.shadowRoot.querySelectorAll<DesignTimeElement>(".kzrd-form-control")];
}
