import { isTrue } from "#modelers/values";

const base64 = "diagram-httptasksaveresponseasbase64encoded";
const json = "diagram-httptasksaveresponseasjson";
const transient = "diagram-httptasksaveresponseparameterstransient";

type Values = ReadonlyMap<string, unknown>;

/** A base64 response is always transient. */
export const isLocked = (key: string, values: Values): boolean =>
  key === transient && isTrue(values.get(base64));

/** The other response flags that change with this one. Base64 and JSON exclude each other. */
export function dependentFlags(key: string, isChecked: boolean, values: Values): [string, boolean][] {
  if (key === base64) {
    return isChecked
      ? [
          [json, false],
          [transient, true],
        ]
      : [[transient, false]];
  }
  if (key !== json || !isChecked) return [];
  return isTrue(values.get(base64))
    ? [
        [base64, false],
        [transient, false],
      ]
    : [[base64, false]];
}
