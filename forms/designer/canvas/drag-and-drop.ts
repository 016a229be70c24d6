/** Turns presses, pointer moves and keys into the steps of a `Drag`. */
import { FormsCommon } from "#forms/definition";
import { DragAutoScroller } from "../base/index.ts";
import {
  DesignTimeContainer,
  DesignTimeDataGrid,
  DesignTimeElement,
  DropContainer,
  MultiPaneContainer,
  ResponsiveGrid,
} from "../controls/index.ts";
import { type DesignerContext, SELECTED_CLASS } from "../services/index.ts";
import { CanvasClipboard } from "./clipboard.ts";
import {
  announceSharedProperties,
  createGhostControlsFromTemplate,
  getCopyTemplate,
  updateModelIds,
} from "./copy-template.ts";
import { Drag, type GhostControls, GhostControlType } from "./drag.ts";
import { type CurrentGesture, ignoreClickOfRelease } from "./gesture.ts";
import { announcePlace } from "./place-message.ts";
import { type CanvasSelection, getHost, isCtrlKey, isSelectable } from "./selection.ts";

/** Milliseconds before a press that stays in place picks the controls up. */
const dragDelay = 350;
/** Milliseconds on the header of a tab or accordion pane that open it. */
const paneDelay = 500;
/** Pixels of movement that pick them up at once. */
const dragThreshold = 4;

export class DragAndDrop {
  readonly scrollHelper = new DragAutoScroller();
  #dragNotAllowedElement: HTMLElement | undefined;
  /** The header of a pane that the pointer is on. */
  #paneHeader: HTMLElement | undefined;
  #paneTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly context: DesignerContext,
    private readonly selection: CanvasSelection,
    private readonly clipboard: CanvasClipboard,
    private readonly gesture: CurrentGesture,
  ) {}

  /** A press on a control may become a move of it, or of the selection that it belongs to. */
  setFocusDown(down: PointerEvent): void {
    const path = down.composedPath();
    if ((path[0] as Element).matches(".kzrd-no-click")) down.preventDefault();
    const element = path.filter(isSelectable).find((node) => node instanceof DesignTimeElement);
    if (!element || !this.selection.isMovable(element.config) || !canInitiateMove(down, element)) return;
    this.dragWithPointer(down, () => {
      const selected = this.selection.getMovableControls();
      const controls = this.selection.has(element.id) ? selected : [element.config];
      return { type: GhostControlType.EXISTINGCONTROL, models: controls.map(FormsCommon.toModel) };
    });
  }

  /** Calls `pickUp` once the press has lasted or moved. A press that never moves stays a click. */
  dragWithPointer(down: PointerEvent, pickUp: () => GhostControls | undefined): void {
    if (down.button !== 0) return;
    const signal = this.gesture.begin();
    let drag: Drag | undefined;
    let pointer = down;
    let hasMoved = false;
    const step = () => {
      drag ??= this.#start(pickUp(), signal);
      if (drag && hasMoved) this.#followPointer(drag, pointer);
      else drag?.ghosts.changePositionOfGhostContainer(pointer.clientX, pointer.clientY);
    };
    const dragTimer = setTimeout(step, dragDelay);
    this.gesture.followPointer(down, signal, {
      move: (event) => {
        pointer = event;
        hasMoved ||= Math.hypot(event.clientX - down.clientX, event.clientY - down.clientY) > dragThreshold;
        if (hasMoved) step();
      },
      release: (event) => {
        if (!drag || !hasMoved) return;
        ignoreClickOfRelease();
        this.#followPointer(drag, event);
        if (this.#paneHeader) this.#enterPane(drag, this.#paneHeader);
        const refusing = this.#dragNotAllowedElement && getHost(this.#dragNotAllowedElement);
        if (refusing instanceof DesignTimeDataGrid && drag.isControlBeingMoved)
          this.context.designer?.showNotice("onlyNewColumns");
        void this.#drop(drag, isCtrlKey(event));
      },
    });
    this.#scrollArea?.addEventListener("scroll", () => hasMoved && step(), { signal });
    signal.addEventListener("abort", () => {
      clearTimeout(dragTimer);
      this.scrollHelper.stopScrolling();
      this.#showNotAllowed(undefined);
      this.#restOn(undefined);
    });
  }

  /**
   * Starts where a paste would go. Arrows choose the place, Tab the container; Enter drops, and Escape returns the
   * focus to `origin`.
   */
  dragWithKeyboard(start: KeyboardEvent, pickUp: () => GhostControls | undefined, origin: HTMLElement): void {
    const signal = this.gesture.begin();
    const drag = this.#start(pickUp(), signal);
    const containers = drag?.containers ?? [];
    const near = this.clipboard.getResponsiveGridOfElement(this.selection.getFirstFocusElement());
    const first = containers.find((container) => container === near) ?? containers[0];
    if (!drag || !first) {
      this.gesture.end();
      return;
    }
    const step = (container: DropContainer, event: KeyboardEvent) => {
      const isGrid = container instanceof ResponsiveGrid;
      if (isGrid && container !== drag.previousHost)
        container.showDropShadow(this.clipboard.getFreePosition(container, drag.controls));
      drag.dragGhostControls(container, event);
      const target = (isGrid && container.responsiveGridShadow) || container;
      target.focus({ preventScroll: true });
      target.scrollIntoView({ block: "nearest" });
      if (isGrid) announcePlace(this.context, container.dropArea);
      const { left, right, top } = target.getBoundingClientRect();
      drag.ghosts.changePositionOfGhostContainer(target.matches(":dir(rtl)") ? right : left, top);
    };
    const keyDown = (event: KeyboardEvent) => {
      const container = drag.previousHost;
      if (!container) return;
      event.preventDefault();
      if (event.key === "Escape") {
        this.gesture.end();
        origin.focus();
      } else if (event.key === "Enter" && !event.repeat) {
        void this.#drop(drag, false);
        this.gesture.end();
      } else {
        const offset = event.key === "Tab" ? (event.shiftKey ? -1 : 1) : 0;
        step(containers.at((containers.indexOf(container) + offset) % containers.length) ?? container, event);
      }
    };
    this.context.designer?.addEventListener("keydown", keyDown, { signal });
    document.addEventListener("pointerdown", () => this.gesture.end(), { signal, capture: true });
    step(first, start);
  }

  get #scrollArea(): Element | undefined {
    return this.context.designer?.canvasElement?.shadowRoot?.querySelector(".kzrd-canvas") ?? undefined;
  }

  #start(ghostControls: GhostControls | undefined, signal: AbortSignal): Drag | undefined {
    const layer = this.context.designer?.shadowRoot?.querySelector(".kzrd-ghost-components-container");
    return layer && ghostControls?.models.length
      ? new Drag(this.context, ghostControls, layer, signal)
      : undefined;
  }

  /** Reads the page before it changes it, so that a step costs one layout at most. */
  #followPointer(drag: Drag, event: PointerEvent): void {
    const path = getElementsAt(this.context.designer?.shadowRoot, event);
    const paneHeader = getPaneHeader(path.at(-1));
    const container = paneHeader ? undefined : path.findLast((element) => element instanceof DropContainer);
    const isRefused =
      container && (!drag.isDropAllowed(container) || path.at(-1)?.closest(".kzrd-drop-not-allowed"));
    if (container && this.#scrollArea) this.scrollHelper.checkForScroll(this.#scrollArea, event.clientY);
    else this.scrollHelper.stopScrolling();
    drag.ghosts.changePositionOfGhostContainer(event.clientX, event.clientY);
    drag.dragGhostControls(isRefused ? undefined : container, event);
    this.#showNotAllowed(isRefused ? path.at(-1) : undefined);
    this.#restOn(paneHeader);
  }

  #restOn(paneHeader: HTMLElement | undefined): void {
    if (paneHeader === this.#paneHeader) return;
    clearTimeout(this.#paneTimer);
    this.#paneHeader = paneHeader;
    if (paneHeader) this.#paneTimer = setTimeout(() => openPane(paneHeader), paneDelay);
  }

  /** A drop on the header of a pane goes to the first free place in it. */
  #enterPane(drag: Drag, paneHeader: HTMLElement): void {
    const pane = this.context.componentRegister.getComponentModelById(paneHeader.dataset.paneHeader ?? "");
    const grid = pane instanceof DesignTimeContainer ? pane.dropContainer : undefined;
    if (!(grid instanceof ResponsiveGrid) || !drag.isDropAllowed(grid)) return;
    openPane(paneHeader);
    drag.aimAt(grid, this.clipboard.getFreePosition(grid, drag.controls));
  }

  #showNotAllowed(element: HTMLElement | undefined): void {
    this.#dragNotAllowedElement?.style.removeProperty("cursor");
    element?.style.setProperty("cursor", "not-allowed");
    this.#dragNotAllowedElement = element;
  }

  async #drop(drag: Drag, isCopy: boolean): Promise<void> {
    const container = drag.previousHost;
    if (!container) return;
    const copies = isCopy && drag.isControlBeingMoved ? this.#copyTemplateForDropping(drag) : undefined;
    const placed = await drag.dropGhostControlsIntoContainer(container, copies);
    this.selection.reselectGhostControls(placed, container);
    if (copies) announceSharedProperties(this.context, placed);
  }

  #copyTemplateForDropping({ controls }: Drag) {
    CanvasClipboard.copyTemplate = getCopyTemplate(this.context, controls);
    return createGhostControlsFromTemplate(updateModelIds(this.context, CanvasClipboard.copyTemplate));
  }
}

/** The free space beside the tabs belongs to the open one. Otherwise the tabs would move out of the way of a field. */
function getPaneHeader(element: HTMLElement | undefined): HTMLElement | undefined {
  const header = element?.closest<HTMLElement>("[data-pane-header]");
  if (header) return header;
  const host = element && getHost(element);
  if (!(host instanceof MultiPaneContainer) || element?.closest(".kzr-tab-content")) return undefined;
  return host.shadowRoot.querySelector<HTMLElement>('[data-pane-header][aria-selected="true"]') ?? undefined;
}

function openPane(header: HTMLElement): void {
  const host = getHost(header);
  if (host instanceof MultiPaneContainer) host.openPane(header.dataset.paneHeader ?? "");
}

/** A container's empty area moves it only once it is selected: some containers have nothing else to press. */
function canInitiateMove(down: PointerEvent, element: DesignTimeElement): boolean {
  const part = down.composedPath()[0] as HTMLElement;
  if (wasScrollBarClicked(down, part)) return false;
  const isEmptyArea = getHost(part) instanceof ResponsiveGrid;
  return isEmptyArea
    ? element.classList.contains(SELECTED_CLASS)
    : !part.matches(".kzrd-cannot-initiate-move");
}

function wasScrollBarClicked({ clientX, clientY }: PointerEvent, part: HTMLElement): boolean {
  if (part.scrollHeight <= part.clientHeight && part.scrollWidth <= part.clientWidth) return false;
  const { left, top } = part.getBoundingClientRect();
  const x = clientX - left - part.clientLeft;
  return x < 0 || x > part.clientWidth || clientY - top - part.clientTop > part.clientHeight;
}

/** The element at a point and the hosts around it, outermost first. The selection's resize handles are no place to drop. */
function getElementsAt(root: ShadowRoot | null | undefined, point: MouseEvent): HTMLElement[] {
  const element = root
    ?.elementsFromPoint(point.clientX, point.clientY)
    .find((candidate) => candidate.localName !== "kzrd-designer-resizer");
  if (!(element instanceof HTMLElement) || element.getRootNode() !== root) return [];
  return [element, ...getElementsAt(element.shadowRoot, point)];
}
