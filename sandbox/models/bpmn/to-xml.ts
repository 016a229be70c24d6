import { Forms } from "./exact/forms.ts";
import { storeLeftover } from "./exact/leftovers.ts";
import { storeRecord } from "./exact/record.ts";
import { storeValue } from "./exact/stored-value.ts";
import { rootStencil } from "./language/stencils.ts";
import { readModel } from "./model/model.ts";
import { readTold } from "./read/document.ts";
import { writeDocument } from "./write/document.ts";
import { putInOrder } from "./write/order.ts";
import { printXml } from "./xml/index.ts";

/**
 * Writes a model as BPMN 2.0 XML. It is read back at once, to find what BPMN has no words for: that is added in
 * elements of our own, so that nothing is lost.
 */
export function toXml(json: unknown): string {
  const model = readModel(json);
  const { file, process, elements } = writeDocument(model);
  const told = readTold(file);
  const toldBy = new Map(told.shapes.map((shape) => [shape.element, shape]));
  const forms = new Forms();
  const extension = process.need("extensionElements");

  storeRecord(process, rootStencil, model.record, told.canvas, forms);
  for (const [order, shape] of model.shapes.entries()) {
    const element = elements.get(shape);
    const said = element && toldBy.get(element);
    const parent = shape.parent?.id;
    if (!said) {
      extension.add(storeLeftover({ record: shape.record, parent, order }));
      continue;
    }
    storeRecord(said.element, shape.kind, shape.record, said.record, forms);
    if (parent !== said.parent) {
      said.element.need("extensionElements").add(storeValue("lumetry:parent", "", parent ?? "", said.parent));
    }
  }
  extension.children.push(...forms.elements);
  putInOrder(file.definitions);
  return printXml(file.definitions);
}
