import type { Shape } from "../model/model.ts";

/** What a rule has found wrong. Without a shape it is about the process as a whole. */
export interface Finding {
  readonly shape?: Shape;
  /** Names the kind of problem for programs. */
  readonly problem: string;
  /** What is wrong and what to do. */
  readonly text: string;
  readonly isWarning?: boolean;
}

/** The words before a shape's name tell its kind if it has none: "“Approve”", "The user task". */
export function call(shape: Shape): string {
  const name = nameOf(shape);
  return name ? `“${name}”` : `The ${kindOf(shape)}`;
}

export const callInside = (shape: Shape): string => call(shape).replace(/^The /, "the ");

export const nameOf = ({ properties: { name, text } }: Shape): string =>
  [name, text]
    .find((value) => typeof value === "string")
    ?.replace(/\s+/g, " ")
    .trim() ?? "";

/** "user task", "start event". */
export const kindOf = ({ kind }: Shape): string =>
  kind
    .replace(/None(?=Event)/, "")
    .replace(/([a-z])([A-Z])/g, "$1 $2")
    .replace(/^Tessel |\bCMS/, "")
    .replace(/^Http/, "HTTP")
    .replace(/\b[A-Z](?=[a-z])/g, (letter) => letter.toLowerCase());
