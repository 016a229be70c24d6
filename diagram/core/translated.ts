/** Definitions may carry texts for a language beside the plain one, such as `title_en`. */
export function translated<Key extends string>(
  record: { [name in Key]?: string | undefined },
  name: Key,
): string {
  const texts: Record<string, unknown> = record;
  for (const key of [`${name}_en_us`, `${name}_en`, name]) {
    const text = texts[key];
    if (typeof text === "string" && text !== "") return text;
  }
  return "";
}
