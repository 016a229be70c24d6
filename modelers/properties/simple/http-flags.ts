const base64 = "diagram-httptasksaveresponseasbase64encoded";
const json = "diagram-httptasksaveresponseasjson";
const transient = "diagram-httptasksaveresponseparameterstransient";

/** Models hold flags as booleans and as texts. */
export const isOn = (value: unknown): boolean => value === true || value === "true";

type Values = ReadonlyMap<string, unknown>;

/** Base64 contents are too large to be kept, so they are always transient. */
export const isFixed = (key: string, values: Values): boolean =>
  key === transient && isOn(values.get(base64));

/**
 * What else changes when one of the flags of an HTTP task's response is switched: it is kept as base64 or as JSON,
 * never as both.
 */
export function followingFlags(key: string, isNowOn: boolean, values: Values): [string, boolean][] {
  if (key === base64) {
    return isNowOn
      ? [
          [json, false],
          [transient, true],
        ]
      : [[transient, false]];
  }
  if (key !== json || !isNowOn) return [];
  return isOn(values.get(base64))
    ? [
        [base64, false],
        [transient, false],
      ]
    : [[base64, false]];
}
