import { asciiLetters } from "#base/names";

/** A key that fits a name: "Claim intake (motor)" gives "claim-intake-motor". */
export const keyFor = (name: string): string =>
  asciiLetters(name)
    .replace(/[^a-z0-9]+/g, "-")
    .replace(/^[-0-9]+|-+$/g, "");

/** Why a key isn't valid in a BPMN or CMMN document, or undefined. */
export const checkKey = (key: string): string | undefined =>
  /^[A-Za-z_][\w.-]*$/.test(key)
    ? undefined
    : "Start with a letter from A to Z. Only these, digits, dots, hyphens and underscores can follow.";
