/** The English texts of the stencil sets that are loaded, by translation key. Each set adds its own. */
export const texts = new Map<string, string>();

/** The English text for a key of a stencil set. Sets that hosts supply may hold plain texts, which stay as they are. */
export const textOf = (key: string): string => texts.get(key) ?? key;
