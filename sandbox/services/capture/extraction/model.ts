import type { Box } from "#sandbox/documents";

export type ValueType = "String" | "Number" | "DateTime";

/** What a value looks like. A reference is a word with digits. */
export type ValueShape = ValueType | "Reference";

/** A plain field or a table column of a document type. */
export interface FieldDefinition {
  name: string;
  label: string;
  valueType: ValueType;
  isColumn: boolean;
  isRequired: boolean;
}

/** A word with its extent along the row, measured on the upright page. `box` is its place on the page as shown. */
export interface RowWord {
  text: string;
  box: Box;
  left: number;
  right: number;
}

/** The words at one height of a page, as phrases: runs of words with no wide gap between them. */
export interface Row {
  page: number;
  phrases: RowWord[][];
}

/** A value, and where it stands. */
export interface Found {
  text: string;
  page: number;
  box: Box;
}

/** How a field's value was found: beside or below a label, by the phrase that stands for it, or else by the usual rules. */
export interface Lesson {
  field: string;
  label?: { text: string; side: "left" | "above"; shape: ValueShape };
  /** Such as a name in a letterhead, which may be misread or have a slogan behind it. */
  phrase?: Found & { value: string };
}

/** What a document has taught. */
export interface Example {
  /** Those of the first page. */
  words: string[];
  /** Earlier versions haven't stored it. */
  title?: string;
  /** The phrase with the sender's name. */
  sender: Found;
  lessons: Lesson[];
}

/** What is known about a document type, the latest first. */
export interface Learned {
  examples: Example[];
}
