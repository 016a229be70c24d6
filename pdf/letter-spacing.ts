import type { Characters } from "./characters.ts";

/**
 * Of text whose letters stand apart, in heights of a character: the widest gap, and how much gaps differ. Fewer gaps
 * are no sign.
 */
const [widestSpacing, unevenSpacing, minSpacedGaps] = [0.6, 0.1, 3];
/** The same for letters in the cells of a form, from center to center, in font sizes. */
const [widestCell, unevenCells] = [1.72, 0.05];

/** In heights of a character. Nearer letters belong to one word, unless a blank is written between them. */
const narrowestBlank = 0.1;

/** Between a character at a position and the next one. */
interface Gap {
  /** In heights of a character. */
  size: number;
  /** From center to center, in font sizes. */
  step: number;
  position: number;
  next: number;
}

/** How far a letter may lie beside the line of another, in font sizes. */
const onOneLine = 0.13;

const [newLine, blank] = [10, 32];

/**
 * Whether a blank, or the end of a line, stands between letters of one word. Where letters stand apart, PDFium makes up a blank
 * after each, but then several in a row are alike, also in the cells of a form. Where they are drawn one by one and the words of
 * a page lie below each other, it takes them for vertical writing, and ends a line after each.
 */
export function isInWord(characters: Characters, position: number): boolean {
  if (!characters.isMadeUp(position)) return false;
  // Only letters that are drawn one by one are taken for lines.
  if (characters.codeAt(position) === newLine) {
    const next = characters.writtenFrom(position, 1);
    if (next >= characters.count) return false;
    const object = characters.objectAt(next);
    let other = next + 1;
    while (object && characters.isSameGlyph(next, other)) other++;
    if (object && object === characters.objectAt(other)) return false;
  }
  const start = characters.writtenFrom(position, -1);
  const gap = gapAfter(characters, start);
  if (gap.size < narrowestBlank) return true;
  const neighbors = [({ next }: Gap) => next, ({ position }: Gap) => characters.writtenFrom(position, -1)];
  const isInRow = (isAlike: (other: Gap) => boolean) => {
    if (!isAlike(gap)) return false;
    let count = 1;
    for (const neighborOf of neighbors) {
      let other = gapAfter(characters, neighborOf(gap));
      for (; count < minSpacedGaps && isAlike(other); count++)
        other = gapAfter(characters, neighborOf(other));
    }
    return count >= minSpacedGaps;
  };
  return (
    (gap.size < widestSpacing && isInRow(({ size }) => Math.abs(size - gap.size) < unevenSpacing)) ||
    (gap.step < widestCell &&
      isInRow(
        ({ size, step, position: from, next }) =>
          size >= narrowestBlank &&
          Math.abs(step - gap.step) < unevenCells &&
          isAlone(characters, from) &&
          isAlone(characters, next),
      ))
  );
}

/** Forms draw the letters in their cells one by one. */
function isAlone(characters: Characters, position: number): boolean {
  const isOther = (step: 1 | -1) =>
    characters.objectAt(characters.writtenFrom(position, step)) !== characters.objectAt(position);
  return isOther(1) && isOther(-1);
}

/** Endless at the end of a line and at a blank of the text. */
function gapAfter(characters: Characters, position: number): Gap {
  const next = characters.writtenFrom(position, 1);
  const endsLine = next - position > 2 && !isOnLine(characters, position, next);
  if (
    position < 0 ||
    next >= characters.count ||
    endsLine ||
    characters.codeAt(position) <= blank ||
    characters.codeAt(next) <= blank
  )
    return { size: Number.POSITIVE_INFINITY, step: Number.POSITIVE_INFINITY, position, next };
  const [one, other] = [characters.boxAt(position), characters.boxAt(next)];
  const across = Math.max(other.left - one.right, one.left - other.right);
  const along = Math.max(other.bottom - one.top, one.bottom - other.top);
  const height = across > along ? one.top - one.bottom : one.right - one.left;
  const step = Math.max(
    Math.abs(other.left + other.right - one.left - one.right),
    Math.abs(other.bottom + other.top - one.bottom - one.top),
  );
  return {
    size: Math.max(across, along) / height,
    step: step / 2 / characters.fontSizeAt(next),
    position,
    next,
  };
}

/** Whether two characters have one baseline. */
function isOnLine(characters: Characters, one: number, other: number): boolean {
  return characters.distanceToLine(one, other) < onOneLine * characters.fontSizeAt(one);
}
