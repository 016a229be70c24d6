import { isRecord, isSame } from "../model/json-value.ts";
import type { XmlElement } from "../xml/index.ts";
import type { Form, Forms } from "./forms.ts";
import { recallValue, storeValue } from "./stored-value.ts";

type Fields = Record<string, unknown>;

const propertyTag = "lumetry:property";
const fieldTag = "lumetry:field";
const formName = "lumetry:form";

/** Adds to an element whatever its BPMN doesn't say of a record. Children are none of its business. */
export function storeRecord(
  element: XmlElement,
  kind: string,
  record: Fields,
  said: Fields,
  forms: Forms,
): void {
  const properties = propertiesOf(record);
  const form = { keys: Object.keys(record), properties: Object.keys(properties) };
  element.set(formName, forms.nameOf(kind, form));
  const stored = [
    ...differences(propertyTag, properties, propertiesOf(said)),
    ...differences(fieldTag, withoutParts(record), withoutParts(said)),
  ];
  if (stored.length > 0) element.need("extensionElements").children.push(...stored);
}

/** The record as it was, with what other programs have changed since. */
export function recallRecord<Json extends Fields>(
  element: XmlElement,
  said: Json,
  forms: ReadonlyMap<string, Form>,
): Json {
  const form = forms.get(element.get(formName) ?? "");
  if (!form) return said;
  const stored = element.child("extensionElements");
  const names = form.keys.filter((key) => key !== "properties" && key !== "childShapes");
  const fields = recallFields(stored?.all(fieldTag), withoutParts(said), names);
  const properties = recallFields(stored?.all(propertyTag), propertiesOf(said), form.properties);
  const parts: Fields = { ...said, ...fields, properties };
  const known = form.keys.map((key) => [key, parts[key]]);
  const added = Object.entries({ ...fields, properties }).filter(
    ([key, value]) => !form.keys.includes(key) && !isEmpty(value),
  );
  return Object.fromEntries([...known, ...added]) as Json;
}

function differences(tag: string, record: Fields, said: Fields): XmlElement[] {
  const changed = Object.entries(record).filter(
    ([name, value]) => !isSame(value, own(said, name)) && !(value === "" && own(said, name) === undefined),
  );
  const missing = Object.entries(said).filter(
    ([name, value]) => !Object.hasOwn(record, name) && !isEmpty(value),
  );
  return [
    ...changed.map(([name, value]) => storeValue(tag, name, value, own(said, name))),
    ...missing.map(([name, value]) => storeValue(tag, name, undefined, value)),
  ];
}

function recallFields(stored: XmlElement[] = [], said: Fields, names: readonly string[]): Fields {
  const exact = new Map(stored.map((element) => [element.get("name") ?? "", element]));
  const all = new Set([...names, ...Object.keys(said), ...exact.keys()]);
  const values = [...all].flatMap((name) => {
    const element = exact.get(name);
    const value = element ? recallValue(element, own(said, name)) : own(said, name);
    // Empty texts aren't worth an element each.
    if (value === undefined) return !element && names.includes(name) ? [[name, ""]] : [];
    return [[name, value]];
  });
  return Object.fromEntries(values);
}

/** A property may be called like something that every object has. */
const own = (fields: Fields, name: string): unknown =>
  Object.hasOwn(fields, name) ? fields[name] : undefined;

const propertiesOf = ({ properties }: Fields): Fields => (isRecord(properties) ? properties : {});

const withoutParts = ({ properties, childShapes, ...fields }: Fields): Fields => fields;

const isEmpty = (value: unknown): boolean =>
  (Array.isArray(value) && value.length === 0) || (isRecord(value) && Object.keys(value).length === 0);
