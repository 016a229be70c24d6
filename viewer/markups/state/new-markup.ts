import type { PageRef } from "#viewer/services";
import { app, selectMarkupSource, selectPageBox, selectPublication, type ViewerState } from "#viewer/store";
import { createMarkup, type Markup, pick, type ToolProperties } from "../model/markup.ts";
import { type ToolName, toolOf } from "../tools/registry.ts";
import { selectMarkups } from "./markups.ts";

/** Fills in {user}, {date}, {time}, {page}, {pages} and {title}. Other placeholders stay. */
export function expandTemplate(state: ViewerState, { pid, index }: PageRef, text: string): string {
  const publication = selectPublication(state, pid);
  const now = new Date();
  const values = new Map<string, string | number>([
    ["user", app.select(state).userName ?? ""],
    ["date", now.toLocaleDateString()],
    ["time", now.toLocaleTimeString([], { timeStyle: "short" })],
    ["page", index + 1],
    ["pages", publication?.pageCount ?? 0],
    ["title", publication?.source.filenameHint ?? ""],
  ]);
  return text.replace(/\{(\w+)\}/g, (placeholder, name: string) => String(values.get(name) ?? placeholder));
}

/** A markup of the user on a page, with the properties that its tool picks, and no geometry yet. */
export function newMarkup(
  state: ViewerState,
  type: ToolName,
  page: PageRef,
  properties: ToolProperties = {},
): Markup {
  const { baseProperties, pickProperties, getDefaults } = toolOf(type);
  return createMarkup({
    ...baseProperties,
    ...pick({ ...getDefaults?.(), ...properties }, [...(pickProperties ?? []), "tags", "exportMetadata"]),
    ...(properties.title && { title: expandTemplate(state, page, properties.title) }),
    type,
    pid: page.pid,
    index: page.index,
    pageExtents: selectPageBox(state, page),
    source: selectMarkupSource(state, page.pid),
    author: app.select(state).userName,
  });
}

/** A takeoff definition belongs to the whole document. Its units and scale are those of the latest that has a scale. */
export function newTakeoff(state: ViewerState, pid: string, properties: ToolProperties): Markup {
  const { index, pageExtents, takeoff, ...definition } = newMarkup(
    state,
    "takeoff",
    { pid, index: 0 },
    properties,
  );
  const known = selectMarkups(state).findLast(
    (other) => other.type === "takeoff" && other.pid === pid && other.scale && other.measureType !== "count",
  );
  return { ...definition, ...(known && pick(known, ["system", "units", "precision", "scale"])) };
}

/** A comment on a markup, or a reply to a comment. */
export function newComment(state: ViewerState, parent: Markup, comment: string): Markup {
  const page = { pid: parent.pid, index: parent.index ?? 0 };
  return { ...newMarkup(state, "comment", page), comment, parent: parent.id, root: parent.root ?? parent.id };
}
