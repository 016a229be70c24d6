import type { Run } from "../execution/run.ts";

/** A change to an instance from outside; `advance` carries it out. */
export type Command = (run: Run) => void;
