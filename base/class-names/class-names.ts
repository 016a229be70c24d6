/** The given names as the value of a `class` attribute, without those that don't apply. */
export const classNames = (...names: readonly (string | false | undefined)[]): string =>
  names.filter(Boolean).join(" ");
