/** The OCR characters of a page as lines of text that know where each character stands. */

/** In the pixels of the page image. */
export interface Rectangle {
  left: number;
  top: number;
  width: number;
  height: number;
}

export interface OcrCharacter {
  value: string;
  rectangle: Rectangle;
  isWordSeparator?: boolean;
  isLineSeparator?: boolean;
}

/** The characters in reading order, with separators between words and lines. */
export interface OcrPage {
  characters: readonly OcrCharacter[];
}

export interface LocateLine {
  lineIndex: number;
  text: string;
  /** One for each UTF-16 unit of `text`; nothing for a blank between words. */
  boxes: (Rectangle | undefined)[];
}

/** Words are parted by one blank, and by two across a wide gap, so that two columns don't make one number. */
export function buildGeoLines({ characters }: OcrPage): LocateLine[] {
  const lines: LocateLine[] = [];
  let line: LocateLine | undefined;
  let startsWord = false;
  for (const { value, rectangle, isLineSeparator, isWordSeparator } of characters) {
    if (isLineSeparator || /^[\r\n]+$/.test(value)) {
      line = undefined;
    } else if (isWordSeparator || value.trim() === "") {
      startsWord = true;
    } else {
      if (!line) {
        line = { lineIndex: lines.length, text: "", boxes: [] };
        lines.push(line);
      }
      const last = line.boxes.at(-1);
      if (last && startsWord)
        append(line, last.left + 3 * last.width < rectangle.left ? "  " : " ", undefined);
      append(line, value, rectangle);
      startsWord = false;
    }
  }
  return lines;
}

/** The rectangle around the characters from `start` up to `end`. */
export function getBounds({ boxes }: LocateLine, start: number, end: number): Rectangle {
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const box of boxes.slice(start, end)) {
    if (!box) continue;
    [left, top] = [Math.min(left, box.left), Math.min(top, box.top)];
    [right, bottom] = [Math.max(right, box.left + box.width), Math.max(bottom, box.top + box.height)];
  }
  return { left, top, width: right - left, height: bottom - top };
}

function append(line: LocateLine, text: string, box: Rectangle | undefined): void {
  line.text += text;
  for (let unit = 0; unit < text.length; unit++) line.boxes.push(box);
}
