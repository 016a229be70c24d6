import { foreignPart, isTrue, XmlElement } from "../xml/index.ts";
import type { BpmnFile } from "./bpmn-file.ts";

/** Maps a property to its place in BPMN. Values that don't fit there go into extension elements (see `exact/`). */
export interface Slot {
  readonly property: string;
  /** Nothing if the file says nothing. */
  read(element: XmlElement, file: BpmnFile): unknown;
  write(element: XmlElement, value: unknown, file: BpmnFile): void;
}

/** A place for a text. */
interface Place {
  get(element: XmlElement): string | undefined;
  set(element: XmlElement, text: string): void;
}

export const attribute = (name: string): Place => ({
  get: (element) => element.get(name),
  set: (element, text) => element.set(name, text),
});

export const content = (name: string): Place => ({
  get: (element) => element.child(name)?.text,
  set: (element, text) => {
    element.need(name).text = new XmlElement(name, {}, text).text;
  },
});

/** BPMN requires the type `tFormalExpression` on executable expressions. */
export const expression = (name: string): Place => {
  const { get, set } = content(name);
  return {
    get: (element) => get(element)?.trim(),
    set: (element, text) => {
      set(element, text);
      element.need(name).set("xsi:type", "tFormalExpression");
    },
  };
};

/** A place within a child, if that is there. */
export const inside = (name: string, { get, set }: Place): Place => ({
  get: (element) => {
    const child = element.child(name);
    return child && get(child);
  },
  set: (element, text) => {
    const child = element.child(name);
    if (child) set(child, text);
  },
});

/** An attribute that several vendors define under the same name. Read only. */
export const vendors = (...names: string[]): Place => ({
  get: (element) => vendorAttribute(element, ...names),
  set: () => {},
});

export function vendorAttribute(element: XmlElement, ...names: string[]): string | undefined {
  for (const key of element.attributes.keys())
    if (names.includes(foreignPart(key) ?? "")) return element.get(key);
  return undefined;
}

/** A text, from the first place that has one. */
export const text = (property: string, first: Place, ...others: Place[]): Slot => ({
  property,
  read: (element) => [first, ...others].map((place) => place.get(element)).find(Boolean),
  write: (element, value) => {
    if (value && (typeof value === "string" || typeof value === "number")) first.set(element, `${value}`);
  },
});

/** One of a fixed set of values. */
export const choice = (property: string, place: Place, ...words: string[]): Slot => ({
  property,
  read: (element) => place.get(element) || undefined,
  write: (element, value) => {
    if (typeof value === "string" && words.includes(value)) place.set(element, value);
  },
});

/** A boolean that is written only when true. */
export const flag = (property: string, place: Place): Slot => ({
  property,
  read: (element) => (isTrue(place.get(element)) ? true : undefined),
  write: (element, value) => {
    if (`${value}` === "true") place.set(element, "true");
  },
});

/** A choice that models hold as text. */
export const yesOrNo = (property: string, place: Place): Slot => ({
  property,
  read: (element) => {
    const said = place.get(element);
    return said === undefined ? undefined : `${isTrue(said)}`;
  },
  write: (element, value) => {
    if (["true", "false"].includes(`${value}`)) place.set(element, `${value}`);
  },
});
