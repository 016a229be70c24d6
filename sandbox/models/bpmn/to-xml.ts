import { KeyOrders } from "./exact/key-orders.ts";
import { storeRecord } from "./exact/record.ts";
import { storeValue } from "./exact/stored-value.ts";
import { storeUnmapped } from "./exact/unmapped-shapes.ts";
import { readModel } from "./model/model.ts";
import { rootStencil } from "./model/stencils.ts";
import { parseDiagram } from "./read/document.ts";
import { writeDocument } from "./write/document.ts";
import { putInOrder } from "./write/order.ts";
import { printXml } from "./xml/index.ts";

/**
 * Writes a model as BPMN 2.0 XML. The result is parsed again to find what BPMN can't express, which is then
 * added as extension elements so that a round trip loses nothing.
 */
export function toXml(json: unknown): string {
  const model = readModel(json);
  const { file, process, elements } = writeDocument(model);
  const parsed = parseDiagram(file);
  const toldBy = new Map(parsed.shapes.map((shape) => [shape.element, shape]));
  const keyOrders = new KeyOrders();
  const extension = process.need("extensionElements");

  storeRecord(process, rootStencil, model.record, parsed.canvas, keyOrders);
  for (const [order, shape] of model.shapes.entries()) {
    const element = elements.get(shape);
    const said = element && toldBy.get(element);
    const parent = shape.parent?.id;
    if (!said) {
      extension.add(storeUnmapped({ record: shape.record, parent, order }));
      continue;
    }
    storeRecord(said.element, shape.kind, shape.record, said.record, keyOrders);
    if (parent !== said.parent) {
      said.element.need("extensionElements").add(storeValue("lumetry:parent", "", parent ?? "", said.parent));
    }
  }
  extension.children.push(...keyOrders.elements);
  putInOrder(file.definitions);
  return printXml(file.definitions);
}
