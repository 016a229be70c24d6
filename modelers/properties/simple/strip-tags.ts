/** Takes markup out of a text, but leaves expressions such as `${a<b && c>d}` alone. */
export const stripTags = (text: string): string =>
  text.replace(/[$#]\{[^}]*\}|<[^>]+>/g, (part) => (part.startsWith("<") ? "" : part));
