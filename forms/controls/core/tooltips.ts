import { stripAllTags } from "#base/sanitize";
import { getHostControl } from "./control-tree.ts";
import { anchorEdge, getRootBoundingClientRect, type RootRect } from "./geometry.ts";
import { SCROLLED_EVENT } from "./popup-placer.ts";
import { RootRoom } from "./root-room.ts";
import type { ThemedElement } from "./themed-element.ts";

type Side = "bottom" | "top" | "right" | "left";

/** Pixels between a tooltip and its element. */
const gap = 7;
/** Milliseconds that the pointer rests on an element before its tooltip shows. */
const showDelay = 500;

/** The one tooltip of a form, dialog or panel. */
export class Tooltips {
  tooltip: HTMLElement | undefined;
  /** The element whose tooltip shows or is about to. */
  tooltipElement: Element | undefined;

  readonly #room = new RootRoom();
  /** What else describes the element. */
  #describedBy = "";
  #tooltipTimer: ReturnType<typeof setTimeout> | undefined;
  #listeners: AbortController | undefined;

  constructor(private readonly root: ThemedElement) {
    root.addEventListener("mouseleave", () => this.pointerLeft());
  }

  /** The tooltip of a field that has the focus stays. */
  pointerLeft(): void {
    if (!this.tooltipElement?.matches(":focus")) this.removeTooltip();
  }

  /** Shows `text` for an element of `host` after the delay, in place of any other tooltip. */
  initTooltip(text: string, element: Element, host: HTMLElement): void {
    if (element === this.tooltipElement) return;
    this.removeTooltip();
    this.tooltipElement = element;
    this.#tooltipTimer = setTimeout(() => {
      if (!element.isConnected) return this.removeTooltip();
      this.createTooltip(text, host.id, host, element);
      this.positionTooltip(element);
    }, showDelay);
  }

  createTooltip(text: string, id: string, host: HTMLElement, element: Element, cssText = ""): HTMLElement {
    this.removeTooltip();
    const tooltip = createDiv("kzr-tooltip");
    tooltip.id = `${id}_tooltip`;
    tooltip.role = "tooltip";
    tooltip.style.cssText = cssText;
    if (host.clientWidth > 100 && host.localName !== "qz5mc-components-list") {
      tooltip.style.maxWidth = `${host.clientWidth}px`;
    }
    tooltip.append(createDiv("kzr-tooltip-triangle"), createDiv("kzr-tooltip-text", stripAllTags(text)));
    this.#describedBy = element.getAttribute("aria-describedby") ?? "";
    element.setAttribute("aria-describedby", `${this.#describedBy} ${tooltip.id}`.trim());
    this.root.shadowRoot.append(tooltip);
    this.tooltip = tooltip;
    this.tooltipElement = element;

    this.#listeners = new AbortController();
    const options = { signal: this.#listeners.signal, capture: true };
    document.addEventListener(SCROLLED_EVENT, () => this.positionTooltip(element), options);
    document.addEventListener("keydown", ({ key }) => key === "Escape" && this.removeTooltip(), options);
    // It may cover what the user wants to see next.
    document.addEventListener("input", () => this.removeTooltip(), options);
    return tooltip;
  }

  /** Takes the first side with room, unless `forcedSide` names one. */
  positionTooltip(element: Element, forcedSide?: Side): void {
    const { tooltip, root } = this;
    if (!tooltip) return;
    const anchor = getRootBoundingClientRect(element, root);
    const size = getRootBoundingClientRect(tooltip, root);
    const hasError = Boolean(getHostControl(element)?.errorMessage);
    const side = forcedSide ?? chooseSide(anchor, size, root, hasError);
    const centered = {
      left: anchor.left + (anchor.width - size.width) / 2,
      top: anchor.top + (anchor.height - size.height) / 2,
    };
    const { left, top } = {
      bottom: { ...centered, top: anchor.top + anchor.height + gap },
      top: { ...centered, top: anchor.top - size.height - gap },
      right: { ...centered, left: anchor.left + anchor.width + gap },
      left: { ...centered, left: anchor.left - size.width - gap },
    }[side];
    const leftInside = Math.max(0, Math.min(left, root.scrollWidth - size.width));
    const lowest =
      side === "right" || side === "left" ? root.scrollTop + root.clientHeight - size.height : top;
    const topInside = Math.max(0, Math.min(top, lowest));
    tooltip.className = `kzr-tooltip kzr-tooltip-${side}`;
    // Where the box is kept inside the root, the pointer stays with the element.
    const pointer = tooltip.firstElementChild as HTMLElement;
    Object.assign(pointer.style, { marginLeft: `${left - leftInside}px`, marginTop: `${top - topInside}px` });
    anchorEdge(tooltip, root, "left", leftInside);
    anchorEdge(tooltip, root, "top", topInside);
    const bottom = topInside + size.height;
    if (bottom > root.clientHeight) this.#room.make(root, bottom);
  }

  removeTooltip(): void {
    clearTimeout(this.#tooltipTimer);
    this.#listeners?.abort();
    if (this.tooltip && this.#describedBy)
      this.tooltipElement?.setAttribute("aria-describedby", this.#describedBy);
    else if (this.tooltip) this.tooltipElement?.removeAttribute("aria-describedby");
    this.tooltip?.remove();
    this.#room.giveBack();
    this.tooltip = this.tooltipElement = undefined;
  }
}

/** An error message stands below its element, where no tooltip should cover it. */
function chooseSide(
  anchor: RootRect,
  { width, height }: RootRect,
  root: HTMLElement,
  hasError: boolean,
): Side {
  if (!hasError && anchor.top + anchor.height + height + gap < root.scrollHeight) return "bottom";
  if (anchor.top - height - gap > 0) return "top";
  if (anchor.left + anchor.width + width + gap < root.scrollWidth) return "right";
  return anchor.left - width - gap > 0 ? "left" : "bottom";
}

function createDiv(className: string, textContent = ""): HTMLElement {
  return Object.assign(document.createElement("div"), { className, textContent });
}
