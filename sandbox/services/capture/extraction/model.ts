import type { Box } from "#sandbox/documents";

export type ValueType = "String" | "Number" | "DateTime";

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

/** Where a field's value stands. */
export interface LearnedLabel {
  field: string;
  text: string;
  side: "left" | "above";
  valueType: ValueType;
}

/** A text that is a field's value where it stands at the same place again, such as the name in a letterhead. */
export interface LearnedPlace extends Found {
  field: string;
  /** Differs from the text where that is misread. */
  value: string;
  /** No other words stand beside it, unlike in a longer name that begins with it. */
  isAlone?: boolean;
}

/** What the corrections of one kind of documents have taught. */
export interface Example {
  sender: string;
  /** Those of the first page. */
  words: string[];
  labels: LearnedLabel[];
  places?: LearnedPlace[];
}

/** What is known about a document type, the latest first. */
export interface Learned {
  examples: Example[];
}

/** What was learned from documents of the same kind, and from others. */
export interface Lessons {
  own: LearnedLabel[];
  others: LearnedLabel[];
  /** From documents that look alike, whoever seems to have sent them. */
  places: LearnedPlace[];
}
