/** Decides how a filter literal is written. A `HeadCell` fits. */
export interface LiteralKind {
  numeric?: boolean;
  boolean?: boolean;
  date?: boolean;
  repeating?: boolean;
}

/** Numbers and booleans are unquoted; anything else must be quoted so that it can't change the expression. */
const isBare = (value: string): boolean => /^[\w.+-]*$/.test(value);

/**
 * One comparison of a filter expression, percent-encoded for a query: `name like '%25ab%25'`.
 * A quote in a value is doubled, so that it doesn't end the literal.
 */
export function cmsCondition(
  attribute: string,
  operator: string,
  value: string,
  kind: LiteralKind = {},
): string {
  // Names are stored composed, but a pasted one may not be.
  const text = value.normalize();
  const isPattern = operator === "like" || operator === "not like";
  const pattern = isPattern && !text.includes("%") ? `%${text}%` : text;
  const bare = (kind.numeric || kind.boolean) && isBare(pattern);
  const encoded = encodeURIComponent(bare ? pattern : pattern.replaceAll("'", "''"));
  const literal = bare ? encoded : `'${encoded}'`;
  const dated = kind.date ? `date(${literal})` : literal;
  if (operator !== "contains") return `${attribute} ${operator} ${dated}`;
  return kind.repeating ? `${attribute} contains(${dated})` : `${attribute} contains${dated}`;
}
