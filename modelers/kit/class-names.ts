/** A class under both names by which hosts' stylesheets know it. The kit's own rules use the first. */
export const modelerClass = (name: string): string => `workflow-${name} case-${name}`;
