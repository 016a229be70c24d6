/** The values that a step's inputs can hold besides literals. */

export const sessionNames = [
  "userInput",
  "token",
  "tenantId",
  "userName",
  "currentId",
  "currentFileName",
  "baseUrl",
  "cssUrl",
] as const;

export type SessionName = (typeof sessionNames)[number];

export const placeholder = (...pieces: (string | number)[]): string => `\${${pieces.join(".")}}`;

const userInput = placeholder("userInput");

export const isUserInput = (value: string): boolean => value.split("|")[0] === userInput;

/** What was entered for a user input, or its default: all that follows the first "|". */
export const userInputText = (value: string): string => value.slice(userInput.length + 1);

/** A value that stands for itself, or what was entered in its place. */
export const literalText = (value: string): string => (isUserInput(value) ? userInputText(value) : value);

export const withUserInput = (text: string): string => `${userInput}|${text}`;

/** The session value that a placeholder stands for. */
export const sessionNameOf = (value: string): SessionName | undefined =>
  isUserInput(value) ? "userInput" : sessionNames.find((name) => placeholder(name) === value);

/** Points at the result of a step: `${<index>.<service>.<variable>.<extra>}`. Missing parts are "". */
export interface StepReference {
  /** The step's position from 0, or -1 for the session. */
  index: number;
  service: string;
  variable: string;
  extra: string;
}

const partNames = ["index", "service", "variable", "extra"];

const stepReferencePart = (text: string, part: string): string =>
  text.replace(/\$\{|\}/g, "").split(".")[partNames.indexOf(part)] ?? "";

/** Null for any other value. */
export function readStepReference(value: string): StepReference | null {
  if (!/^\$\{-?\d+\..*\}$/.test(value)) return null;
  const part = (name: string) => stepReferencePart(value, name);
  return {
    index: Number(part("index")),
    service: part("service"),
    variable: part("variable"),
    extra: part("extra"),
  };
}

/** What a workflow's variable can be read as: the `extra` of its reference, with its meaning. */
export const variableKinds = new Map([
  ["capture", "a capture file"],
  ["css", "a stored file"],
  ["cms", "an object"],
  ["url", "a file at an address"],
  ["text", "a text file"],
  ["tiffDetails", "details of a TIFF"],
]);

/** What is passed on instead of what the value seems to say; undefined if it means what it says. */
export function misreading(value: string): string | undefined {
  const reference = readStepReference(value);
  if (reference) {
    const { index, service, variable, extra } = reference;
    const hasKind = service === "workflow" && variableKinds.has(extra);
    const whole = placeholder(index, service, variable, ...(hasKind ? [extra] : []));
    return whole === value ? undefined : `This passes on all of ${whole}, not a part of it.`;
  }
  return /\$\{[^{}]+\}/.test(value) && !sessionNameOf(value)
    ? "This is passed on as it stands. A placeholder has to be the whole value."
    : undefined;
}

/** Keeps a reference on its step when steps change places. It is cleared if `newPosition` is -1 for that step. */
export function followStep(value: string, newPosition: (position: number) => number): string {
  const reference = readStepReference(value);
  // References to the content service don't depend on a step.
  if (!reference || reference.service === "cms") return value;
  const position = newPosition(reference.index);
  return position < 0 ? "" : value.replace(/-?\d+/, String(position));
}
