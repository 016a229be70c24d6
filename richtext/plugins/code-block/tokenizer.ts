/** The kind of a token, which is also its class. */
export type TokenType =
  | "text"
  | "keyword"
  | "string"
  | "number"
  | "key"
  | "comment"
  | "operator"
  | "function"
  | "atom"
  | "variable"
  | "type"
  | "interface"
  | "punctuation"
  | "tag"
  | "attribute"
  | "selector"
  | "property"
  | "value"
  | "unit"
  | "color"
  | "decorator"
  | "symbol"
  | "command"
  | "parameter"
  | "lifetime"
  | "heading"
  | "bold"
  | "italic"
  | "link"
  | "code"
  | "list"
  | "blockquote"
  | "hr"
  | "boolean"
  | "null";

export interface Token {
  type: TokenType;
  value: string;
}

export interface LanguageDefinition {
  name: string;
  /** Of equally long matches, that of the earlier pattern wins. */
  patterns: Partial<Record<TokenType, RegExp>>;
  keywords: readonly string[];
}

const whiteSpace = /\s+/y;
const word = /\w+/y;

/** At each position: white space, else a keyword, else the longest match of a pattern, else text. */
export function tokenize(text: string, { patterns, keywords }: LanguageDefinition): Token[] {
  const rules = Object.entries(patterns).map(([type, pattern]) => ({
    type: type as TokenType,
    pattern: new RegExp(pattern, `${pattern.flags}y`),
  }));
  let position = 0;
  const match = (pattern: RegExp) => {
    pattern.lastIndex = position;
    return pattern.exec(text)?.[0] ?? "";
  };
  const readToken = (): Token => {
    const space = match(whiteSpace);
    if (space) return { type: "text", value: space };
    const name = match(word);
    if (keywords.includes(name)) return { type: "keyword", value: name };
    let longest: Token | undefined;
    for (const { type, pattern } of rules) {
      const value = match(pattern);
      if (value.length > (longest?.value.length ?? 0)) longest = { type, value };
    }
    // An unknown word goes as a whole, or the end of "motif" would be the keyword "if".
    return longest ?? { type: "text", value: name || text.charAt(position) };
  };
  const tokens: Token[] = [];
  while (position < text.length) {
    const token = readToken();
    tokens.push(token);
    position += token.value.length;
  }
  return tokens;
}
