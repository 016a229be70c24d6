import { I18N } from "./i18n.ts";

/** Definitions may carry entries for a language beside the plain one, such as `title_en`. An empty text is none. */
export function getTranslation<Definition extends object, Name extends keyof Definition & string>(
  definition: Definition,
  name: Name,
): Definition[Name] {
  const entry = (language: string) => definition[`${name}_${language}` as Name];
  return entry(I18N.Language) || entry(I18N.Language.slice(0, 2)) || definition[name];
}
