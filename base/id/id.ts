/** A random version-4 UUID. */
export const newId = (): string => crypto.randomUUID();
