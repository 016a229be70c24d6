import { isRecord } from "../model/json-value.ts";
import { foreignPart, parseXml, printXml, XmlElement, XmlProblem } from "../xml/index.ts";
import type { Slot } from "./slot.ts";

const property = "othertools";

/** Parts of an element that other tools add attributes to. */
const loop = "multiInstanceLoopCharacteristics";
const drawing = /^bpmndi:/;

/**
 * What other tools have added to an element and its drawing, such as colors, as XML. It means nothing here.
 * The modeler keeps it unseen, and an export gives it back.
 */
export const otherTools: Slot = {
  property,
  read: (element, file) => {
    const parts = [element.child(loop), file.drawingOf(element)].flatMap((part) => part ?? []);
    const found = new XmlElement(
      "extensionElements",
      Object.fromEntries(foreignAttributes(element)),
      ...(element.child("extensionElements")?.children.filter(isExtension) ?? []),
      ...parts.flatMap((part) => {
        const attributes = foreignAttributes(part);
        return attributes.length > 0 ? new XmlElement(part.name, Object.fromEntries(attributes)) : [];
      }),
    );
    return found.attributes.size + found.children.length > 0 ? printXml(found) : undefined;
  },
  write: (element, value) => {
    const found = parse(value);
    if (!found) return;
    copyAttributes(found, element);
    for (const part of found.children) {
      if (part.name === loop) copyAttributes(part, element.child(loop));
      else if (isExtension(part)) element.need("extensionElements").add(part);
    }
  },
};

/** The properties that are the model's own. */
export const withoutOtherTools = ({ [property]: _, ...properties }: Record<string, unknown>) => properties;

/** Gives the drawing of an element what other tools had added to it. */
export function restoreDrawing(drawn: XmlElement, properties: unknown): XmlElement {
  const found = isRecord(properties) ? parse(properties[property]) : undefined;
  for (const part of found?.children ?? []) if (drawing.test(part.name)) copyAttributes(part, drawn);
  return drawn;
}

const isExtension = ({ name }: XmlElement): boolean => foreignPart(name) !== undefined;

const foreignAttributes = ({ attributes }: XmlElement): [string, string][] =>
  [...attributes].filter(([name]) => foreignPart(name) !== undefined);

function copyAttributes(from: XmlElement, to: XmlElement | undefined): void {
  for (const [name, value] of foreignAttributes(from)) to?.set(name, value);
}

function parse(value: unknown): XmlElement | undefined {
  if (typeof value !== "string" || !value) return undefined;
  try {
    return parseXml(value);
  } catch (error) {
    if (error instanceof XmlProblem) return undefined;
    throw error;
  }
}
