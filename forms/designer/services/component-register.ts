import type { DesignControl } from "#forms/definition";
import type { ValueChange } from "#forms/items";
import type { DesignerElement } from "./designer-element.ts";

/** A design-time element, or the part of one that stands for a control, such as a tab's header. */
export interface ControlElement extends HTMLElement {
  readonly config?: DesignControl;
  update?(): void;
  /** A value of the element's control has changed, also by undo or redo. */
  propertyChanged?(...change: ValueChange): unknown;
  /** A value of a child control has changed. Both parents hear of a new "runtime.parentId". */
  childChanged?(...change: ValueChange): unknown;
}

export const SELECTED_CLASS = "kzrd-selected";

/** The live design-time elements by control id, and the selection among them. */
export class ComponentRegister {
  readonly designer: DesignerElement | undefined;
  readonly #elements = new Map<string, ControlElement>();
  readonly #selection = new Map<string, ControlElement>();
  readonly #selectionListeners = new Set<() => void>();
  #isNoticePending = false;

  constructor(designer: DesignerElement | undefined) {
    this.designer = designer;
  }

  get requestQueue(): { elementId: string; target: ControlElement }[] {
    return Array.from(this.#elements, ([elementId, target]) => ({ elementId, target }));
  }

  /** From now on the element hears of its control's changes. */
  registerForIncomingRequests(element: ControlElement, controlId: string): void {
    this.#elements.set(controlId, element);
  }

  /** A control that moves has its new element registered before the old one leaves. */
  unregisterForIncomingRequests(element: ControlElement, controlId: string): void {
    if (this.#elements.get(controlId) === element) this.#elements.delete(controlId);
  }

  getComponentModelById(controlId: string): ControlElement | undefined {
    return this.#elements.get(controlId);
  }

  /** The selected elements in the order of selection. The first is the primary selection. */
  get focusTree(): ControlElement[] {
    return [...this.#selection.values()];
  }

  /** The ids of the selected controls, in the order of `focusTree`. */
  get selectedIds(): string[] {
    return [...this.#selection.keys()];
  }

  /** Selects a control. If it is selected already, `element` takes its place in the order. */
  registerFocusElement(element: ControlElement, controlId = element.dataset.elementId ?? element.id): void {
    this.#selection.get(controlId)?.classList.remove(SELECTED_CLASS);
    this.#selection.set(controlId, element);
    element.classList.add(SELECTED_CLASS);
    this.#announceSelection();
  }

  unregisterFocusElement(controlId: string): void {
    this.#selection.get(controlId)?.classList.remove(SELECTED_CLASS);
    if (this.#selection.delete(controlId)) this.#announceSelection();
  }

  unregisterAllFocusElements(): void {
    for (const controlId of this.selectedIds) this.unregisterFocusElement(controlId);
  }

  /** `listener` runs once for all changes that are made in one go. */
  onSelectionChanged(listener: () => void, signal?: AbortSignal): void {
    this.#selectionListeners.add(listener);
    signal?.addEventListener("abort", () => this.#selectionListeners.delete(listener));
  }

  #announceSelection(): void {
    if (this.#isNoticePending) return;
    this.#isNoticePending = true;
    queueMicrotask(() => {
      this.#isNoticePending = false;
      for (const listener of [...this.#selectionListeners]) listener();
    });
  }
}
