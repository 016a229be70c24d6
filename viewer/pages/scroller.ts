import type { Point } from "#base/matrix";
import { type Rect, type Size, vLogger } from "#viewer/services";
import {
  clampScale,
  goToPage,
  selectPageList,
  setEyePoint,
  setScaleSetting,
  ui,
  type ViewerStore,
} from "#viewer/store";
import {
  currentPageOf,
  eyePointAt,
  followPoint,
  type PageLayout,
  pageGap,
  pagesBetween,
} from "./page-layout.ts";

/** The positions of the pages in the viewport, and of those that exist around it. */
export type PageRange = Record<"first" | "last" | "firstVisible" | "lastVisible", number>;

/** Keeps the scroll position of the page container and the store in step. Points are pixels of the viewport. */
export class Scroller {
  #layout: PageLayout | undefined;
  #viewport: Size = { width: 0, height: 0 };
  /** As of the last step. The element's own position is cut off as soon as a smaller layout is rendered. */
  #scroll: Point = { x: 0, y: 0 };
  /** For the next layout: the document point at `from` is to show at `to`. */
  #anchor: { from: Point; to: Point } | undefined;

  constructor(
    private readonly element: HTMLElement,
    private readonly store: ViewerStore,
    private readonly onRange: (range: PageRange) => void,
  ) {}

  /** Call it when a layout has been rendered. The place in the middle of the viewport stays there. */
  setLayout(layout: PageLayout, viewport: Size): void {
    const [previous, scroll] = [this.#layout, this.#scroll];
    const middleOf = ({ width, height }: Size) => ({ x: width / 2, y: scroll.y === 0 ? 0 : height / 2 });
    const anchor = this.#anchor;
    const { from, to } = anchor ?? { from: middleOf(this.#viewport), to: middleOf(viewport) };
    [this.#layout, this.#viewport, this.#anchor] = [layout, viewport, undefined];
    const point = previous && followPoint({ x: scroll.x + from.x, y: scroll.y + from.y }, previous, layout);
    const { scaleSetting, currentPage } = ui.select(this.store.getState());
    const isRefitted = previous?.scale !== layout.scale && scaleSetting === "page";
    if (!point || isRefitted) {
      this.reveal(currentPage);
      return;
    }
    const isCentered = !anchor && (typeof scaleSetting !== "number" || (previous?.width ?? 0) <= from.x * 2);
    this.#scrollTo(
      isCentered ? (layout.width - viewport.width) / 2 : point.x - to.x,
      !anchor && scroll.y === 0 ? 0 : point.y - to.y,
    );
  }

  /** Scrolls to the top of a page, or just so far that a place on it shows. */
  reveal(position: number, place?: Rect): void {
    const page = this.#layout?.pages[position];
    const { width, height } = this.#viewport;
    const centerIfHidden = (scroll: number, extent: number, start: number, length: number) =>
      start >= scroll + pageGap && start + length <= scroll + extent - pageGap
        ? scroll
        : start + (Math.min(length, extent) - extent) / 2;
    if (!page) this.#step();
    else if (!place) this.#scrollTo(page.left + (page.width - width) / 2, page.top - pageGap);
    else {
      this.#scrollTo(
        centerIfHidden(this.#scroll.x, width, page.left + place.left, place.width),
        centerIfHidden(this.#scroll.y, height, page.top + place.top, place.height),
      );
    }
  }

  /** Zooms so that the document point at `from` shows at `to`. */
  zoom(factor: number, from: Point, to = from): void {
    const { scale } = ui.select(this.store.getState());
    if (clampScale(scale * factor) === scale) return;
    this.#anchor = { from, to };
    this.store.dispatch(setScaleSetting({ setting: scale * factor }));
  }

  /** After the user has scrolled, the page that shows most becomes the current one. */
  onScroll(): void {
    const { scrollLeft, scrollTop, clientHeight } = this.element;
    // A hidden element forgets its position, and the viewer's own scrolling has been accounted for.
    if (
      !this.#layout ||
      clientHeight === 0 ||
      (scrollLeft === this.#scroll.x && scrollTop === this.#scroll.y)
    )
      return;
    this.#step();
    const position = currentPageOf(this.#layout, scrollTop, this.#viewport.height);
    if (position !== ui.select(this.store.getState()).currentPage)
      this.store.dispatch(goToPage({ position, scroll: false }));
  }

  /** Call it when the element has come into the page, also from another place there. */
  restore(): void {
    this.#scrollTo(this.#scroll.x, this.#scroll.y);
  }

  #scrollTo(left: number, top: number): void {
    this.element.scrollTo(Math.round(left), Math.round(top));
    this.#step();
  }

  #step(): void {
    const layout = this.#layout;
    const { scrollLeft: x, scrollTop: y, scrollWidth } = this.element;
    const { width, height } = this.#viewport;
    this.#scroll = { x, y };
    if (!layout) return;
    const [firstVisible, lastVisible] = pagesBetween(layout, y, y + height);
    const [first, last] = pagesBetween(layout, y - height / 2, y + height * 2);
    this.onRange({ first, last, firstVisible, lastVisible });
    const eye = eyePointAt(layout, { x: x + width / 2, y: y + height / 2 });
    if (!eye) return;
    const [page, point] = [selectPageList(this.store.getState())[eye.index], eye.deviceEyePointOnPage];
    if (page && !Number.isNaN(point.x + point.y)) this.store.dispatch(setEyePoint({ ...page, point }));
    else vLogger.warn("Unable to determine eye point while scrolling: ", width, height, x, y, scrollWidth);
  }
}
