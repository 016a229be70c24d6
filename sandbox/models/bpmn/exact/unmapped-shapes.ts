import { isRecord } from "../model/json-value.ts";
import type { ShapeJson } from "../model/model-json.ts";
import { XmlElement } from "../xml/index.ts";
import { asJson, parseJson } from "./stored-value.ts";

/** A shape that BPMN can't hold, such as a flow that leads nowhere. Files keep it whole. */
export interface UnmappedShape {
  readonly record: ShapeJson;
  readonly parent: string | undefined;
  /** Its place among all shapes. */
  readonly order: number;
}

const tag = "lumetry:shape";

export const storeUnmapped = ({ record, parent, order }: UnmappedShape): XmlElement =>
  new XmlElement(
    tag,
    { order: `${order}`, parent },
    asJson({ ...record, ...(record.childShapes && { childShapes: [] }) }),
  );

export const readUnmapped = (extension: XmlElement | undefined): UnmappedShape[] =>
  (extension?.all(tag) ?? []).flatMap((element) => {
    const record = parseJson(element.text);
    if (!isRecord(record) || typeof record.resourceId !== "string" || !isRecord(record.stencil)) return [];
    const order = Number(element.get("order"));
    return [{ record: record as unknown as ShapeJson, parent: element.get("parent"), order }];
  });
