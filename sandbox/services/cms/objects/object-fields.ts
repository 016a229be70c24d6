/*
 * Turns the names used in filter and sort expressions into readers that fetch the matching values
 * from a content object. A dotted name is split and sent either to the traits or to the
 * attributes, and its definition supplies both the data type and the place to read from. A name
 * that no definition knows gives undefined. Values that stand for people come out as email and id
 * together, so either one can match.
 */
import { type Field, type Fields, snakeCase } from "#sandbox/services/filter";
import type { Definitions } from "../definitions/definitions.ts";
import { type Principal, principal } from "../principals.ts";
import { type ContentObject, primaryRendition } from "./content-object.ts";

/** What names in a filter mean for objects of some types: attributes of these, and of what they extend. */
export function objectFields(
  definitions: Definitions,
  types: Set<string>,
  inside: Fields<ContentObject>["inside"],
): Fields<ContentObject> {
  return {
    inside,
    find(name) {
      const [first = "", ...rest] = name.split(".");
      // A trait name needs a definition and an attribute after "traits"; anything shorter is
      // looked up as a plain attribute.
      if (first === "traits" && rest.length > 1) return traitField(definitions, rest);
      return attributeField(definitions, types, first === "properties" ? rest.join(".") : name);
    },
  };
}

function attributeField(
  definitions: Definitions,
  types: Set<string>,
  name: string,
): Field<ContentObject> | undefined {
  const names = new Set([name, snakeCase(name)]);
  // Types that share ancestors would repeat them, so the set keeps each definition once. The first
  // one with a matching attribute decides.
  const lineages = new Set([...types].flatMap((type) => definitions.lineage(type)));
  for (const { attributes } of lineages) {
    const found = attributes.find((attribute) => names.has(attribute.name));
    if (!found) continue;
    const { name: key, data_type: dataType, system } = found;
    // System attributes lie on the object itself, others under its properties. The key is the
    // defined name, not the spelling that was asked for.
    if (!system) return { dataType, read: ({ properties }) => comparable(properties[key], dataType) };
    return { dataType, read: systemReader(key as keyof ContentObject, dataType === "user") };
  }
  return undefined;
}

/** People are found by their address and their id. */
function comparable(value: unknown, dataType: string): unknown {
  if (dataType !== "user" || !value) return value;
  return [value as Principal | Principal[]].flat().flatMap(({ email, id }) => [email, id]);
}

function systemReader(
  key: keyof ContentObject | "content_size" | "mime_type",
  isPerson: boolean,
): Field<ContentObject>["read"] {
  if (key === "content_size" || key === "mime_type") return (object) => primaryRendition(object)?.[key];
  // As numbers, version 10 comes after version 9; as text it would come before.
  if (key === "version_no") return ({ version_no }) => version_no && Number(version_no);
  if (!isPerson) return (object) => object[key];
  return (object) => {
    const id = object[key];
    return typeof id === "string" ? [principal(id).email, id] : undefined;
  };
}

/** "<definition>.<attribute>" asks any instance, "<definition>.<instance>.<attribute>" one. */
function traitField(definitions: Definitions, path: string[]): Field<ContentObject> | undefined {
  const definition = path[0] ?? "";
  const name = path.at(-1) ?? "";
  const found = definitions.traits.get(definition)?.attributes.find((attribute) => attribute.name === name);
  if (!found) return undefined;
  // The middle parts are joined again, so an instance name may contain dots: "d.a.b.name" asks
  // instance "a.b" of "d" for "name".
  const wanted = path.length > 2 ? path.slice(1, -1).join(".") : undefined;
  return {
    dataType: found.data_type,
    read({ traits }) {
      const instances = Object.entries(traits?.[definition] ?? {});
      // The values of all wanted instances form one flat list, in which an instance without the
      // attribute leaves no entry.
      return instances
        .filter(([instance]) => wanted === undefined || instance === wanted)
        .flatMap(([, values]) => comparable(values[name], found.data_type) ?? []);
    },
  };
}
