import type { Properties } from "#sandbox/models/bpmn";

/** A compact notation for workflow models, with the steps placed on a grid. */
export interface Sketch {
  key: string;
  name: string;
  /** Further settings of the process. */
  properties?: Properties;
  /** From the top, each with a number of rows. */
  lanes?: { name: string; rows: number }[];
  steps: Step[];
  flows: Flow[];
}

/** Grid column and row; fractions are allowed. */
export type Cell = readonly [number, number];

export interface Step {
  kind: string;
  id: string;
  name: string;
  properties: Properties;
  /** By default, the column after the previous step. */
  at?: Cell;
  /** The activity on whose border it sits. */
  on?: string;
  /** The sub-process that holds it, with a grid of its own. */
  inside?: string;
  /** Columns and rows that a sub-process takes. */
  size?: Cell;
}

export interface Flow {
  kind: string;
  from: string;
  to: string;
  name: string;
  properties: Properties;
  /** Explicit bends, in place of the automatic route. */
  via?: Cell[];
}

export const step = (
  kind: string,
  id: string,
  name = "",
  properties: Properties = {},
  place: Pick<Step, "at" | "on" | "inside" | "size"> = {},
): Step => ({ kind, id, name, properties, ...place });

/** A setting that an expression gives. */
export const fill = (expression: string): string => `\${${expression}}`;

export const flow = (from: string, to: string, name = "", condition = ""): Flow => ({
  kind: "SequenceFlow",
  from,
  to,
  name,
  properties: condition
    ? {
        conditionexpression: { expression: { type: "static", staticValue: fill(condition) } },
        conditiontype: "Expression",
      }
    : {},
});

/** Taken when no condition holds. */
export const otherwise = (from: string, to: string, name = ""): Flow => ({
  ...flow(from, to, name),
  properties: { defaultflow: true },
});

/** The same flow with explicit bends. */
export const through = (each: Flow, ...via: Cell[]): Flow => ({ ...each, via });
