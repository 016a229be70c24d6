import { textMatcher } from "#base/names";

/** The option that a typed text stands for: one with that text, else the first that starts with it, else contains it. */
export function findTypedOption<Option>(
  options: readonly Option[],
  typed: string,
  textOf: (option: Option) => string,
): Option | undefined {
  const text = typed.toLowerCase();
  const isFound = textMatcher(typed);
  const fits: ((option: Option) => boolean)[] = [
    (option) => textOf(option) === typed,
    (option) => textOf(option).toLowerCase() === text,
    (option) => textOf(option).toLowerCase().startsWith(text),
    (option) => isFound(textOf(option)),
  ];
  for (const isMatch of fits) {
    const found = options.find(isMatch);
    if (found !== undefined) return found;
  }
  return undefined;
}
