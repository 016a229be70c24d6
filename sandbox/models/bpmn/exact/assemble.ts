import type { DiagramJson, ShapeJson } from "../model/model-json.ts";
import type { Told } from "../read/document.ts";
import type { XmlElement } from "../xml/index.ts";
import { readForms } from "./forms.ts";
import { readLeftovers } from "./leftovers.ts";
import { recallRecord } from "./record.ts";
import { recallValue } from "./stored-value.ts";

/** Puts the shapes of a file into each other, with what it adds to its BPMN. */
export function assemble({ canvas, process, shapes }: Told): DiagramJson {
  const extension = process?.child("extensionElements");
  const forms = readForms(extension);
  const placed = shapes.map(({ element, record, parent }) => ({
    record: recallRecord(element, record, forms),
    parent: recallParent(element, parent),
  }));
  for (const leftover of readLeftovers(extension)) placed.splice(leftover.order, 0, leftover);

  const root = process ? recallRecord(process, canvas, forms) : canvas;
  const holders = new Map<string | undefined, { childShapes?: ShapeJson[] }>([[undefined, root]]);
  for (const { record } of placed) {
    if (!holders.has(record.resourceId)) holders.set(record.resourceId, record);
  }
  for (const { record, parent } of placed) {
    const holder = holders.get(parent) ?? root;
    holder.childShapes ??= [];
    holder.childShapes.push(record);
  }
  return root;
}

function recallParent(element: XmlElement, told: string | undefined): string | undefined {
  const stored = element.child("extensionElements")?.child("lumetry:parent");
  const parent = stored ? recallValue(stored, told) : told;
  return typeof parent === "string" && parent ? parent : undefined;
}
