/** Definitions may carry entries for a language beside the plain one, such as `title_en`. An empty text is none. */
export function getTranslation<Definition extends object, Name extends keyof Definition & string>(
  definition: Definition,
  name: Name,
): Definition[Name] {
  const entry = (language: string) => definition[`${name}_${language}` as Name];
  return entry("en_us") || entry("en") || definition[name];
}
