import { XmlElement } from "../xml/index.ts";
import { digest } from "./digest.ts";

/** Stores a model value that differs from what standard BPMN holds. */
export function storeValue(tag: string, name: string, value: unknown, said: unknown): XmlElement {
  const element = new XmlElement(tag, { name, replaces: digest(said) });
  if (value === undefined) {
    element.set("type", "none");
    return element;
  }
  if (typeof value === "string") element.text = new XmlElement(tag, {}, value).text;
  if (value === "" || element.text !== value) {
    element.set("type", "json");
    element.text = asJson(value);
  }
  return element;
}

/** The stored value, unless another tool has changed the BPMN value since; then that change wins. */
export function restoreValue(element: XmlElement, said: unknown): unknown {
  if (element.get("replaces") !== digest(said)) return said;
  switch (element.get("type")) {
    case "none":
      return undefined;
    case "json":
      return parseJson(element.text);
    default:
      return element.text;
  }
}

/** JSON has a way to write every character that XML can't hold. */
export const asJson = (value: unknown): string =>
  JSON.stringify(value).replace(
    /[\ufffe\uffff]/g,
    (character) => `\\u${character.charCodeAt(0).toString(16)}`,
  );

export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
