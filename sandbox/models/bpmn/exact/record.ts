/*
 * Keeps records exact across a BPMN file. storeRecord writes down just the fields whose values
 * differ from `said`, which is what BPMN itself tells, and restoreRecord lays them over what was
 * parsed from the file. The order of the keys is kept apart, under a name that the element carries
 * as an attribute.
 */
import { isRecord, isSame } from "../model/json-value.ts";
import type { XmlElement } from "../xml/index.ts";
import type { KeyOrder, KeyOrders } from "./key-orders.ts";
import { restoreValue, storeValue } from "./stored-value.ts";

type Fields = Record<string, unknown>;

const propertyTag = "lumetry:property";
const fieldTag = "lumetry:field";
const formName = "lumetry:form";

/** Stores on an element the fields of a record that standard BPMN doesn't hold. Children are stored separately. */
export function storeRecord(
  element: XmlElement,
  kind: string,
  record: Fields,
  said: Fields,
  keyOrders: KeyOrders,
): void {
  const properties = propertiesOf(record);
  const keyOrder = { keys: Object.keys(record), properties: Object.keys(properties) };
  element.set(formName, keyOrders.nameOf(kind, keyOrder));
  const stored = [
    ...differences(propertyTag, properties, propertiesOf(said)),
    ...differences(fieldTag, withoutParts(record), withoutParts(said)),
  ];
  if (stored.length > 0) element.need("extensionElements").children.push(...stored);
}

/** Restores a record, keeping changes that other tools have made since. */
export function restoreRecord<Json extends Fields>(
  element: XmlElement,
  said: Json,
  keyOrders: ReadonlyMap<string, KeyOrder>,
): Json {
  const keyOrder = keyOrders.get(element.get(formName) ?? "");
  // An element without a known key order, such as one that another tool has added, is taken as
  // BPMN tells it.
  if (!keyOrder) return said;
  const stored = element.child("extensionElements");
  const names = keyOrder.keys.filter((key) => key !== "properties" && key !== "childShapes");
  const fields = restoreFields(stored?.all(fieldTag), withoutParts(said), names);
  const properties = restoreFields(stored?.all(propertyTag), propertiesOf(said), keyOrder.properties);
  // `said` comes first so that its childShapes survive: the restored fields leave them out.
  const parts: Fields = { ...said, ...fields, properties };
  // Keys without a value are listed too. That holds the place of childShapes, which assemble fills
  // later.
  const known = keyOrder.keys.map((key) => [key, parts[key]]);
  // What the key order doesn't know was added to the file since and goes to the end. Empty values
  // are dropped, so a record stored without properties doesn't gain an empty set of them.
  const added = Object.entries({ ...fields, properties }).filter(
    ([key, value]) => !keyOrder.keys.includes(key) && !isEmpty(value),
  );
  return Object.fromEntries([...known, ...added]) as Json;
}

function differences(tag: string, record: Fields, said: Fields): XmlElement[] {
  // An empty text that BPMN doesn't mention gets no element. restoreFields brings it back from the
  // key order alone.
  const changed = Object.entries(record).filter(
    ([name, value]) => !isSame(value, own(said, name)) && !(value === "" && own(said, name) === undefined),
  );
  // BPMN tells something here that the record doesn't have. Storing undefined for it keeps it from
  // appearing in the restored record.
  const missing = Object.entries(said).filter(
    ([name, value]) => !Object.hasOwn(record, name) && !isEmpty(value),
  );
  return [
    ...changed.map(([name, value]) => storeValue(tag, name, value, own(said, name))),
    ...missing.map(([name, value]) => storeValue(tag, name, undefined, value)),
  ];
}

function restoreFields(stored: XmlElement[] = [], said: Fields, names: readonly string[]): Fields {
  const exact = new Map(stored.map((element) => [element.get("name") ?? "", element]));
  // The names of the key order come first, which gives the restored properties their old order;
  // newer ones follow.
  const all = new Set([...names, ...Object.keys(said), ...exact.keys()]);
  // A known name with neither a value nor an element becomes an empty text. If there is an element
  // and it yields undefined, the name is left out.
  const values = [...all].flatMap((name) => {
    const element = exact.get(name);
    const value = element ? restoreValue(element, own(said, name)) : own(said, name);
    // Empty texts aren't worth an element each.
    if (value === undefined) return !element && names.includes(name) ? [[name, ""]] : [];
    return [[name, value]];
  });
  return Object.fromEntries(values);
}

/** Own properties only: a key may be named like a member of `Object.prototype`. */
const own = (fields: Fields, name: string): unknown =>
  Object.hasOwn(fields, name) ? fields[name] : undefined;

const propertiesOf = ({ properties }: Fields): Fields => (isRecord(properties) ? properties : {});

const withoutParts = ({ properties, childShapes, ...fields }: Fields): Fields => fields;

/**
 * Means empty lists and records; an empty text, null or undefined doesn't count.
 */
const isEmpty = (value: unknown): boolean =>
  (Array.isArray(value) && value.length === 0) || (isRecord(value) && Object.keys(value).length === 0);
