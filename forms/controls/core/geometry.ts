/** Measuring and placing inside a root that may be scrolled, scaled or zoomed. Lengths are in the root's pixels. */

export interface RootRect {
  /** From the start of the root's scrolled content. */
  top: number;
  left: number;
  width: number;
  height: number;
}

type Edge = "top" | "bottom" | "left" | "right";

/** Screen pixels for each of the element's own. */
export function getZoomInfo(element: HTMLElement): { factor: number } {
  const factor = element.getBoundingClientRect().width / element.offsetWidth;
  // `offsetWidth` is rounded.
  return { factor: factor > 0 && Math.abs(factor - 1) * element.offsetWidth > 1 ? factor : 1 };
}

export function getRootBoundingClientRect(element: Element, root: HTMLElement): RootRect {
  const { factor } = getZoomInfo(root);
  const [rect, rootRect] = [element.getBoundingClientRect(), root.getBoundingClientRect()];
  return {
    top: (rect.top - rootRect.top) / factor + root.scrollTop - root.clientTop,
    left: (rect.left - rootRect.left) / factor + root.scrollLeft - root.clientLeft,
    width: rect.width / factor,
    height: rect.height / factor,
  };
}

/**
 * Anchors one edge of a positioned element at a root coordinate. It moves by the measured distance, so it
 * doesn't matter which ancestor is its containing block.
 */
export function anchorEdge(element: HTMLElement, root: HTMLElement, edge: Edge, position: number): void {
  const { top, left, width, height } = getRootBoundingClientRect(element, root);
  const distance = {
    top: position - top,
    left: position - left,
    bottom: top + height - position,
    right: left + width - position,
  };
  const opposite = { top: "bottom", bottom: "top", left: "right", right: "left" } as const;
  element.style[edge] = `${Number.parseFloat(getComputedStyle(element)[edge]) + distance[edge]}px`;
  element.style[opposite[edge]] = "auto";
}
