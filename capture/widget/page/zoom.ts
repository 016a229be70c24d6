/** Zoom and scrolling of the page view. At 100 percent a pixel of the image is a pixel on screen. */

import type { PageCommand } from "#capture/library";
import type { Rectangle } from "../api/input.ts";
import type { Size } from "./coordinates.ts";

export const zoomMin = 5;
export const zoomMax = 200;

/** A percentage, or a fit that follows the size of the view. */
export type Zoom = number | "fitpage" | "width";

const steps = [zoomMin, 10, 15, 20, 25, 33, 40, 50, 67, 80, 100, 125, 150, zoomMax];

/** The zoom that a command asks for, from the `current` percentage. Nothing for any other command. */
export function zoomOf(name: PageCommand, value: unknown, current: number): Zoom | undefined {
  const zooms: Partial<Record<PageCommand, Zoom>> = {
    zoomIn: steps.find((step) => step > current) ?? zoomMax,
    zoomOut: steps.findLast((step) => step < current) ?? zoomMin,
    zoomIn1: 100,
    zoomIn2: 200,
    zoom: limit(Number(value ?? current)),
    fitpage: "fitpage",
    width: "width",
  };
  return zooms[name];
}

export function zoomPercent(zoom: Zoom, image: Size, view: Size): number {
  if (typeof zoom === "number") return zoom;
  const byWidth = view.width / image.width;
  return limit(100 * (zoom === "width" ? byWidth : Math.min(byWidth, view.height / image.height)));
}

export interface ScrollView {
  scrollLeft: number;
  scrollTop: number;
  clientWidth: number;
  clientHeight: number;
}

/** The scroll position that shows a rectangle of the content. An edge of -1 or less leaves its axis alone. */
export function scrollToShow({ left, top, width, height }: Rectangle, view: ScrollView) {
  const along = (start: number, length: number, scrolled: number, visible: number, place: number) => {
    const [isBefore, isAfter] = [start < scrolled, start + length > scrolled + visible];
    if (start <= -1 || !(isBefore || isAfter)) return scrolled;
    return isBefore && isAfter ? start : Math.max(0, start + length / 2 - visible * place);
  };
  return {
    left: along(left, width, view.scrollLeft, view.clientWidth, 1 / 2),
    top: along(top, height, view.scrollTop, view.clientHeight, 1 / 3),
  };
}

const limit = (percent: number) => Math.max(zoomMin, Math.min(percent, zoomMax));
