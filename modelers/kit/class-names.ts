/** Joins class names, skipping those whose condition is false. */
export const classNames = (...names: readonly (string | false | undefined)[]): string =>
  names.filter(Boolean).join(" ");

/** A class under both names by which hosts' stylesheets know it. The kit's own rules use the first. */
export const modelerClass = (name: string): string => `workflow-${name} case-${name}`;
