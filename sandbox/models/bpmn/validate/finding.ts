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

/** "“Approve”", or "The user task" if it has no name. */
export const call = (shape: Shape): string => nameInSentence(shape).replace(/^t/, "T");

/** The same within a sentence. */
export function nameInSentence(shape: Shape): string {
  const name = nameOf(shape);
  return name ? `“${name}”` : `the ${kindOf(shape)}`;
}

export const nameOf = ({ properties: { name, text } }: Shape): string =>
  [name, text]
    .find((value) => typeof value === "string")
    ?.replace(/\s+/g, " ")
    .trim() ?? "";

const eventPlaces: Record<string, string> = {
  Start: "start event",
  Catch: "catching event",
  Boundary: "boundary event",
  Throw: "throwing event",
  End: "end event",
};

const ownNames = new Map([
  ["HttpTask", "HTTP task"],
  ["CMSContentTask", "content task"],
  ["TesselCaptureTask", "capture task"],
  ["SubProcess", "sub-process"],
  ["EventSubProcess", "event sub-process"],
  ["AdhocSubProcess", "ad-hoc sub-process"],
  ["EventBasedGateway", "event-based gateway"],
  ["ThrowNoneEvent", "intermediate event"],
]);

/** As the palette calls it: "user task", "timer start event". */
export function kindOf({ kind }: Shape): string {
  const [, place = "", trigger = ""] = /^(Start|Catch|Boundary|Throw|End)(\w+?)Event$/.exec(kind) ?? [];
  const words = (text: string) => text.replace(/(?<=[a-z])(?=[A-Z])/g, " ").toLowerCase();
  if (ownNames.has(kind)) return ownNames.get(kind) ?? kind;
  if (!place) return words(kind);
  return trigger === "None" ? `${eventPlaces[place]}` : `${words(trigger)} ${eventPlaces[place]}`;
}
