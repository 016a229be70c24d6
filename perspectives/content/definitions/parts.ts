/*
 * Describes the attributes, required traits and indexes of a definition in one common shape, so
 * that the same list and dialog can serve all three. Rows come out of a definition with `rowsOf`
 * or out of an answer with `read`, and go back to the service in the form that `body` gives them.
 * Before a row is stored, `problemOf` checks it with the rules of its part.
 */
import type { ComponentType } from "react";
import type { JsonRecord } from "#base/json";
import { readAttribute, storedText } from "#content/attributes";
import type { HeadCell } from "#shell/widgets";
import {
  type AttributeRow,
  attributeDefinition,
  attributeProblem,
  newAttributeRow,
  readAttributeRow,
} from "./attribute-row.ts";
import {
  type Definition,
  type IndexDefinition,
  indexBody,
  type RequiredTrait,
  readIndex,
  readRequiredTrait,
  requiredTraitBody,
} from "./definition.ts";
import { AttributeFields, IndexFields, type PartFieldsProps, RequiredTraitFields } from "./part-fields.tsx";

/** One of the lists inside a definition: its attributes, required traits or indexes. */
export interface Part<Row> {
  /** Path below the definition. */
  path: string;
  title: string;
  names: { one: string; many: string };
  /**
   * The row an add dialog starts with. It needs an empty id, as that is how the dialog and the
   * saving code tell a new row from a stored one.
   */
  newRow: Row;
  Fields: ComponentType<PartFieldsProps<Row>>;
  headCells: HeadCell<Row>[];
  rowsOf(definition: Definition): readonly Row[];
  /**
   * Takes unchecked JSON, such as the edited body with the service's answer laid over it.
   */
  read(row: unknown): Row;
  /**
   * Serves both as the data to send and as the form in which two states of a row are compared.
   */
  body(row: Row): JsonRecord;
  /** Unique among the rows. */
  nameOf(row: Row): string;
  /** What the row still lacks, such as "a name". */
  missing(row: Row): string | undefined;
  /** What else is wrong with the row. */
  problem?(row: Row): string | undefined;
  /** What a deletion means for existing objects. */
  consequence: string;
}

/** As the field of an object shows it. */
function defaultText(row: AttributeRow): string {
  // `readAttribute` expects the stored form of a definition, so the row is converted first. The
  // cell stays empty if no attribute can be read from it.
  const attribute = readAttribute(attributeDefinition(row));
  return attribute ? storedText(attribute, row.defaultValue) : "";
}

export const attributePart: Part<AttributeRow> = {
  path: "attributes",
  title: "Attributes",
  names: { one: "attribute", many: "attributes" },
  newRow: newAttributeRow,
  Fields: AttributeFields,
  headCells: [
    { id: "name", label: "Name" },
    { id: "displayName", label: "Display name", secondary: true },
    { id: "type", label: "Data type", code: true },
    {
      id: "defaultValue",
      label: "Default value",
      secondary: true,
      renderItem: defaultText,
    },
    { id: "repeating", label: "Repeating", boolean: true },
    { id: "required", label: "Required", boolean: true },
  ],
  rowsOf: ({ attributes }) => attributes,
  read: readAttributeRow,
  body: attributeDefinition,
  nameOf: ({ name }) => name,
  missing: ({ name }) => (name === "" ? "a name" : undefined),
  problem: attributeProblem,
  consequence: "Its values are deleted from all objects.",
};

export const requiredTraitPart: Part<RequiredTrait> = {
  path: "required-traits",
  title: "Required traits",
  names: { one: "required trait", many: "required traits" },
  newRow: readRequiredTrait({}),
  Fields: RequiredTraitFields,
  headCells: [
    { id: "instance_name", label: "Instance name" },
    { id: "display_name", label: "Display name" },
    { id: "trait_name", label: "Trait", code: true },
  ],
  rowsOf: ({ required_traits }) => required_traits,
  read: readRequiredTrait,
  body: requiredTraitBody,
  // Only the pair has to be unique: "address / home" and "address / work" can stand side by side.
  nameOf: ({ trait_name, instance_name }) => `${trait_name} / ${instance_name}`,
  missing({ trait_name, instance_name }) {
    // If both are empty, the instance name is asked for first and the trait only once that is
    // filled in.
    if (instance_name === "") return "an instance name";
    return trait_name === "" ? "a trait" : undefined;
  },
  consequence: "Objects keep the trait, but no longer need it.",
};

export const indexPart: Part<IndexDefinition> = {
  path: "index-definitions",
  title: "Indexes",
  names: { one: "index", many: "indexes" },
  newRow: readIndex({}),
  Fields: IndexFields,
  headCells: [
    { id: "name", label: "Name" },
    { id: "unique", label: "Unique", boolean: true },
    { id: "columns", label: "Columns", code: true },
  ],
  rowsOf: ({ indexes }) => indexes,
  read: readIndex,
  body: indexBody,
  nameOf: ({ name }) => name,
  missing({ name, columns }) {
    if (name === "") return "a name";
    // A name alone isn't enough: an index called "by_date" without columns gives "Every index
    // needs a column."
    return columns.length === 0 ? "a column" : undefined;
  },
  consequence: "Objects stay as they are.",
};

/** Why a row can't be stored beside the others; undefined if it can. */
export function problemOf<Row>(part: Part<Row>, row: Row, others: readonly Row[]): string | undefined {
  // Missing values come first. Two rows without a name would otherwise be reported as using the
  // empty name twice.
  const missing = part.missing(row);
  if (missing) return `Every ${part.names.one} needs ${missing}.`;
  const name = part.nameOf(row);
  // Names are compared exactly, so "Title" and "title" count as different. The part's own check
  // runs only when the name is free, and a part without one accepts the row here.
  return others.some((other) => part.nameOf(other) === name)
    ? `The name ${name} is used twice.`
    : part.problem?.(row);
}
