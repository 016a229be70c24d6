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

/** Keeps a reference on its step when steps change places. It is cleared if `newPosition` is -1 for that step. */
export function followStep(value: string, newPosition: (position: number) => number): string {
  const reference = readStepReference(value);
  // References to the content service don't depend on a step.
  if (!reference || reference.service === "cms") return value;
  const position = newPosition(reference.index);
  return position < 0 ? "" : value.replace(/-?\d+/, String(position));
}
