import { identity, type Matrix } from "#base/matrix";
import { mapPoints, scaleOf } from "../model/geometry.ts";
import type { Markup } from "../model/markup.ts";
import { node, type RenderProps, type SvgNode } from "../render/svg-node.ts";
import { editing, transformMatrix } from "./gestures.ts";
import { editable, shapeTools } from "./shape-tools.ts";
import { textTools } from "./text-tools.ts";
import type { ToolDefinition } from "./tool.ts";

/** Groups don't nest: the service's queries select one level of children. */
const group: ToolDefinition = {
  ...editing(
    ({ markups = [], matrix = identity }) => mapPoints(matrix, markups.flatMap(outlineOf)),
    (markup: Markup, matrix: Matrix) => ({
      ...transformMatrix(markup, matrix),
      lineStyleScale: (markup.lineStyleScale ?? 1) * scaleOf(matrix),
    }),
  ),
  pickProperties: [],
  baseProperties: { ...editable, groupable: false },
  storage: {
    required: ["markups"],
    load: ({ scale = 1 }) => ({ lineStyleScale: scale }),
    save: ({ lineStyleScale = 1 }) => ({ scale: lineStyleScale }),
  },
  render({ markup, attributes, ...page }) {
    const inGroup = {
      ...page,
      groupMarkup: markup,
      stampMarkup: markup.type === "stamp" ? markup : undefined,
    };
    const children = markup.markups?.flatMap((child) => renderMarkup({ ...inGroup, markup: child }) ?? []);
    return node("g", { id: markup.id, ...attributes }, ...(children ?? []));
  },
};

/** The tool definitions by markup type. */
export const tools = { ...shapeTools, ...textTools, group, stamp: group };

export type ToolName = keyof typeof tools;

export const isToolName = (type: string): type is ToolName => Object.hasOwn(tools, type);

/** A type that the viewer doesn't know has no operations. */
export function toolOf(type: string): ToolDefinition {
  return isToolName(type) ? tools[type] : {};
}

export function renderMarkup(props: RenderProps): SvgNode | undefined {
  return toolOf(props.markup.type).render?.(props);
}

export function outlineOf(markup: Markup) {
  return toolOf(markup.type).outline?.(markup) ?? [];
}

export const withBoundingBox = (markup: Markup): Markup =>
  toolOf(markup.type).getBoundingBox?.(markup) ?? markup;
