/** Removes markup tags, except inside expressions such as `${a<b && c>d}`. */
export const stripTags = (text: string): string =>
  text.replace(/[$#]\{[^}]*\}|<[^>]+>/g, (part) => (part.startsWith("<") ? "" : part));
