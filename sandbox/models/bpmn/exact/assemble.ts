/*
 * Joins the shapes read from BPMN with those that BPMN can't hold, then hangs each under its
 * parent. Records get their exact fields back first, because the tree is built from the restored
 * ids and parents.
 */
import type { DiagramJson, ShapeJson } from "../model/model-json.ts";
import type { ParsedDiagram } from "../read/document.ts";
import type { XmlElement } from "../xml/index.ts";
import { readKeyOrders } from "./key-orders.ts";
import { restoreRecord } from "./record.ts";
import { restoreValue } from "./stored-value.ts";
import { readUnmapped } from "./unmapped-shapes.ts";

/** Builds the shape tree and applies the file's extension elements. */
export function assemble({ canvas, process, shapes }: ParsedDiagram): DiagramJson {
  const extension = process?.child("extensionElements");
  const keyOrders = readKeyOrders(extension);
  const placed = shapes.map(({ element, record, parent }) => ({
    record: restoreRecord(element, record, keyOrders),
    parent: restoreParent(element, parent),
  }));
  // The order counts among all shapes, so the leftovers must come in ascending order: with A and C
  // placed, a B of order 1 lands between them.
  for (const leftover of readUnmapped(extension)) placed.splice(leftover.order, 0, leftover);

  const root = process ? restoreRecord(process, canvas, keyOrders) : canvas;
  const holders = new Map<string | undefined, { childShapes?: ShapeJson[] }>([[undefined, root]]);
  for (const { record } of placed) {
    // If two shapes share an id, the first one gets the children.
    if (!holders.has(record.resourceId)) holders.set(record.resourceId, record);
  }
  // A second pass, since a child may stand before its parent. A shape whose parent is unknown goes
  // to the root.
  for (const { record, parent } of placed) {
    const holder = holders.get(parent) ?? root;
    holder.childShapes ??= [];
    holder.childShapes.push(record);
  }
  return root;
}

function restoreParent(element: XmlElement, parsed: string | undefined): string | undefined {
  const stored = element.child("extensionElements")?.child("lumetry:parent");
  const parent = stored ? restoreValue(stored, parsed) : parsed;
  return typeof parent === "string" && parent ? parent : undefined;
}
