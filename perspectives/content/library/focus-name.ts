/** The name is the first of a new object's fields, and for a folder all that most people enter. */
export const focusName = (fields: HTMLElement | null): void => fields?.querySelector("input")?.focus();
