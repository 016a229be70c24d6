import type { BpmnFile } from "../language/bpmn-file.ts";
import type { Shape } from "../model/model.ts";
import { XmlElement } from "../xml/index.ts";

/** A document while it is written. */
export interface Draft {
  readonly file: BpmnFile;
  /** The process that the canvas stands for. */
  readonly process: XmlElement;
  /** What each shape has become. Those that BPMN can't hold are missing. */
  readonly elements: Map<Shape, XmlElement>;
  /** The element that contains the flow nodes of a pool or sub-process. */
  readonly scopes: Map<Shape, XmlElement>;
  /** Shapes whose resource id isn't their XML id: they have an override id, or theirs is invalid in XML. */
  readonly ids: Map<Shape, string>;
}

/** Creates the element for a shape and registers it under that shape. */
export function makeElement(
  { file, ids, elements }: Draft,
  shape: Shape,
  name: string,
  attributes: Record<string, string | undefined> = {},
): XmlElement {
  const id = ids.get(shape) ?? "";
  const resourceId = id === shape.id ? undefined : shape.id;
  const element = new XmlElement(name, { id, "lumetry:resourceId": resourceId, ...attributes });
  elements.set(shape, element);
  return file.register(element);
}

/** The process or sub-process that the steps at this place belong to. */
export function scopeOf({ scopes, process }: Draft, { parent }: Shape): XmlElement {
  for (let holder = parent; holder; holder = holder.parent) {
    const scope = scopes.get(holder);
    if (scope) return scope;
  }
  return process;
}

export const collaborationOf = ({ file }: Draft): XmlElement =>
  file.roots("collaboration")[0] ?? file.addRoot("collaboration", { id: file.claimId("collaboration") });
