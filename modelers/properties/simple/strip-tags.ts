/** Removes markup tags, except inside expressions such as `${a<b && c>d}`. "< 100 or > 500" holds none. */
export function stripTags(text: string): string {
  let kept = "";
  let rest = text;
  for (let part = nextPart(rest); part; part = nextPart(rest)) {
    const isTag = part[0].startsWith("<");
    const end = isTag ? part.index + part[0].length : endOfExpression(rest, part.index + 2);
    kept += rest.slice(0, isTag ? part.index : end);
    rest = rest.slice(end);
  }
  return kept + rest;
}

const nextPart = (text: string) => /[$#]\{|<[a-z/!?][^>]*>/i.exec(text);

/** Braces may nest, and those in quoted texts don't count. Without a closing brace, `start` is the end. */
function endOfExpression(text: string, start: number): number {
  const marks = /'(?:\\.|[^'\\])*'|"(?:\\.|[^"\\])*"|[{}]/gs;
  marks.lastIndex = start;
  let depth = 1;
  for (let mark = marks.exec(text); mark; mark = marks.exec(text)) {
    if (mark[0] === "{") depth++;
    else if (mark[0] === "}" && --depth === 0) return marks.lastIndex;
  }
  return start;
}
