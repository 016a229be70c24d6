import { newId } from "#base/id";
import { compose, identity, scaling } from "#base/matrix";
import { rotatedSize, type WorldBox } from "#viewer/services";
import { boxAround } from "../model/geometry.ts";
import { createMarkup, heightOf, type Markup, markupVersion } from "../model/markup.ts";
import { isWrapped, textBlockSize } from "../model/text-layout.ts";
import { pageToInches } from "./measurement.ts";
import { toolOf, tools, withBoundingBox } from "./registry.ts";
import { withTextWidth } from "./text-tools.ts";

/** Where a stamp goes, and who places it. */
export interface StampTarget extends Pick<Markup, "pid" | "index" | "author"> {
  pageExtents: WorldBox;
  pageToInches: number;
  defaultTags?: unknown[];
  /** Fills in the placeholders of a text. Absent while a stamp is edited, so that they stay. */
  expand?(text: string): string;
}

/** Makes copies of the markups the children of a new group. */
export function groupFromMarkups(group: Markup, markups: Markup[]): Markup {
  const draftStampId = markups[0]?.draftStampId;
  const asChild = { groupId: group.id, author: group.author, original: null, draftStampId };
  const children = markups.map((markup) => ({ ...markup, id: newId(), ...asChild }));
  return withBoundingBox({ ...group, matrix: identity, lineStyleScale: 1, draftStampId, markups: children });
}

/** The children of a group or a stamp as new markups that look as they did in it. */
export function ungroup({ markups = [], matrix = identity, lineStyleScale = 1, ...group }: Markup): Markup[] {
  return markups.map(({ id, groupId, original, ...fields }) => {
    const child = createMarkup({
      ...fields,
      pid: group.pid,
      index: group.index,
      draftStampId: group.draftStampId,
    });
    if (child.strokeWidth !== undefined) child.strokeWidth *= lineStyleScale;
    return withBoundingBox(toolOf(child.type).transform?.(child, matrix) ?? child);
  });
}

/** A markup that was saved when its page had another size, in the same place of the page. */
export function fitToPage(markup: Markup, page: WorldBox): Markup {
  const ratio = markup.pageExtents ? heightOf(page) / heightOf(markup.pageExtents) : 1;
  const fitted = toolOf(markup.type).transform?.(markup, scaling(ratio));
  // The service may round numbers.
  if (!fitted || !(Math.abs(ratio - 1) > 1e-6)) return markup;
  // Strokes and letters are shares of the page's height, and the letters of a text grow with its matrix, too.
  const { size, lineStyleScale } = markup;
  return withBoundingBox({
    ...fitted,
    ...(size !== undefined && { size: size / ratio }),
    ...(lineStyleScale !== undefined && { lineStyleScale }),
    pageExtents: page,
  });
}

/** The markups, with the children of each group and stamp in its place. */
export const flatten = (markups: Markup[]): Markup[] =>
  markups.flatMap((markup) => (markup.markups ? ungroup(markup) : markup));

/** An empty stamp template that remembers the page it is made on. */
export function newStampTemplate(stampExtents: WorldBox, position: number, author?: string): Markup {
  return createMarkup({
    ...tools.stamp.baseProperties,
    type: "stamp",
    version: markupVersion,
    pid: "",
    author,
    matrix: identity,
    stampName: "",
    stampCategoryName: "",
    stampToInches: pageToInches,
    stampHeightInches: heightOf(stampExtents) * pageToInches,
    stampExtents,
    stampDimensionsNatural: rotatedSize(stampExtents, 0),
    stampEditingCurrentPageIndex: position,
  });
}

/**
 * A copy of a template for a page, at the size that it prints at on the page it was made on.
 * Font sizes and stroke widths are shares of the page's height, so they are adjusted to the new page.
 */
export function placeStamp({ original, ...template }: Markup, target: StampTarget): Markup {
  const { pid, index, author, pageExtents, expand } = target;
  const { markups = [], matrix = identity, stampHeightInches = 11, stampToInches = 0.001 } = template;
  const tags = [template.tags, markups[0]?.tags].find((list) => list?.length) ?? target.defaultTags;
  const stamp = createMarkup({ ...template, id: newId(), pid, index, author, tags, pageExtents });
  const ratio = stampHeightInches / (stampToInches * heightOf(pageExtents));
  const unitRatio = stampToInches / target.pageToInches;
  const adjustments = { fontScaleAdjustment: round(ratio), lineWidthAdjustment: round(ratio * unitRatio) };
  const children = markups.map(({ original, ...child }) => {
    const own = { id: newId(), groupId: stamp.id, pid, author, index, tags, pageExtents };
    const scaled = scaleStampChild({ ...child, ...own }, adjustments);
    return expand ? expanded(scaled, pageExtents, expand) : scaled;
  });
  return withBoundingBox({ ...stamp, matrix: compose(scaling(unitRatio), matrix), markups: children });
}

const round = (value: number) => Math.round(1000 * value) / 1000;

function scaleStampChild(
  child: Markup,
  adjustments: { fontScaleAdjustment: number; lineWidthAdjustment: number },
): Markup {
  const { size, strokeWidth } = child;
  return {
    ...child,
    ...(size !== undefined && { size: size * adjustments.fontScaleAdjustment }),
    ...(strokeWidth !== undefined && { strokeWidth: strokeWidth * adjustments.lineWidthAdjustment }),
  };
}

/** A text that has changed gets a box that is wide enough for it, unless it was drawn to wrap, as in a frame. */
function expanded(child: Markup, world: WorldBox, expand: (text: string) => string): Markup {
  const titled = child.title ? { ...child, title: expand(child.title) } : child;
  const text = child.type === "text" && expand(child.text ?? "");
  if (!text || text === child.text) return titled;
  const { ll, ur } = boxAround(child.points ?? []);
  const { width, rightMargin } = textBlockSize(world, text, child.size ?? 0, child.font);
  const right = isWrapped(child) ? ur.x : Math.max(ur.x, ll.x + width + rightMargin);
  return withTextWidth({ ...titled, text }, ll.x, right, ur.y);
}
