import { applyToPoint, type Point, rotation } from "#base/matrix";
import { actualSizeScale, type Rect, type Size } from "#viewer/services";
import { clampScale, type ScaleSetting } from "#viewer/store";
import { indexAtOffset } from "#viewer/ui";

/** Pixels between two pages, and around them. */
export const pageGap = 16;

/** "auto" fits the width up to this scale. */
const readableScale = 1.25 * actualSizeScale;

/** A row of the layout before it is scaled: its size in world units after its rotation. */
export interface PageSlot extends Size {
  rotation: number;
}

/** The pages one below the other, each centered. */
export interface PageLayout extends Size {
  scale: number;
  pages: (Rect & { rotation: number })[];
  tops: number[];
}

export interface EyePoint {
  /** As fractions of the layout. */
  position: Point;
  /** Pixels from the top left corner of the page without its rotation. */
  deviceEyePointOnPage: Point;
  /** The page's position in the layout. */
  index: number;
}

/** @param fitted the position of the page that a fitting rule applies to */
export function layoutPages(
  viewport: Size,
  slots: PageSlot[],
  setting: ScaleSetting,
  fitted: number,
): PageLayout {
  const scale = scaleOf(setting, viewport, slots[fitted] ?? slots[0] ?? viewport);
  const widest = slots.reduce((most, slot) => Math.max(most, slot.width), 0);
  const width = Math.max(viewport.width, Math.floor(widest * scale) + 2 * pageGap);
  let top = pageGap;
  const pages = slots.map((slot) => {
    const size = { width: slot.width * scale, height: slot.height * scale };
    const page = { ...size, left: Math.round((width - size.width) / 2), top, rotation: slot.rotation };
    top += Math.round(size.height) + pageGap;
    return page;
  });
  return { scale, width, height: top, pages, tops: pages.map((page) => page.top) };
}

function scaleOf(setting: ScaleSetting, viewport: Size, page: Size): number {
  if (typeof setting === "number") return setting;
  const byWidth = (viewport.width - 2 * pageGap) / page.width;
  const byHeight = (viewport.height - 2 * pageGap) / page.height;
  return clampScale(Math.min(byWidth, { width: byWidth, page: byHeight, auto: readableScale }[setting]));
}

/** The document point at a point of the layout. Undefined without pages. */
export function eyePointAt(layout: PageLayout, { x, y }: Point): EyePoint | undefined {
  const index = indexAtOffset(layout.tops, y);
  const page = layout.pages[index];
  if (!page) return undefined;
  const fromCenter = {
    x: x - page.left - page.width / 2,
    y: Math.min(y - page.top, page.height) - page.height / 2,
  };
  const upright = applyToPoint(rotation(-page.rotation), fromCenter);
  const { width, height } = uprightSize(page);
  return {
    position: { x: layout.width === 0 ? 0.5 : x / layout.width, y: y / layout.height },
    deviceEyePointOnPage: { x: upright.x + width / 2, y: upright.y + height / 2 },
    index,
  };
}

/** Where the document point at `point` of one layout lies in the next, whatever their scales and rotations. */
export function followPoint(point: Point, from: PageLayout, to: PageLayout): Point | undefined {
  const eye = eyePointAt(from, point);
  const [before, after] = [from.pages[eye?.index ?? -1], to.pages[eye?.index ?? -1]];
  if (!eye || !before || !after) return undefined;
  const [size, next] = [uprightSize(before), uprightSize(after)];
  const fromCenter = applyToPoint(rotation(after.rotation), {
    x: (eye.deviceEyePointOnPage.x / size.width - 0.5) * next.width,
    y: (eye.deviceEyePointOnPage.y / size.height - 0.5) * next.height,
  });
  const belowPage = Math.max(0, point.y - before.top - before.height);
  return {
    x: after.left + after.width / 2 + fromCenter.x,
    y: after.top + after.height / 2 + fromCenter.y + Math.min(belowPage, pageGap),
  };
}

const uprightSize = ({ width, height, rotation }: PageSlot): Size =>
  rotation % 180 === 0 ? { width, height } : { width: height, height: width };

/** The positions of the first and the last page between two heights of the layout. */
export const pagesBetween = (
  { tops }: PageLayout,
  top: number,
  bottom: number,
): [first: number, last: number] => [indexAtOffset(tops, top + pageGap), indexAtOffset(tops, bottom)];

/** The first of the pages that show most of themselves. At the ends of the layout, the page at that end. */
export function currentPageOf(layout: PageLayout, scrollTop: number, viewportHeight: number): number {
  const bottom = scrollTop + viewportHeight;
  if (scrollTop <= 0) return 0;
  if (bottom >= layout.height - 1) return layout.pages.length - 1;
  const [first, last] = pagesBetween(layout, scrollTop, bottom);
  const shares = layout.pages
    .slice(first, last + 1)
    .map(({ top, height }) => Math.min(bottom, top + height) - Math.max(scrollTop, top))
    .map((shown, offset) =>
      Math.round((100 * shown) / Math.min(viewportHeight, layout.pages[first + offset]?.height ?? 1)),
    );
  return first + shares.indexOf(Math.max(...shares));
}
