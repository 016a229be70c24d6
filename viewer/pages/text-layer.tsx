import { Fragment, memo } from "react";
import { toTransform } from "#base/matrix";
import { type PageText, quadsOfRange, regexMatches, type WorldBox } from "#viewer/services";

/** The font of the layer's elements, whose line is as high as its size. */
const [fontSize, fontFamily] = [20, "sans-serif"];

let ruler: CanvasRenderingContext2D | null | undefined;

function widthOf(word: string): number {
  if (ruler === undefined) {
    ruler = document.createElement("canvas").getContext("2d");
    if (ruler) ruler.font = `${fontSize}px ${fontFamily}`;
  }
  return ruler?.measureText(word).width || fontSize;
}

interface TextLayerProps {
  text: PageText;
  /** What stands for `text.text`. It has the same length. */
  shownText: string;
  world: WorldBox;
}

/** As its letters lie: a line from right to left may begin with a number or a Latin name. */
function directionOfLine({ quads }: PageText, start: number, end: number): "ltr" | "rtl" {
  const letters = quads.slice(start, end).filter((quad) => quad !== null);
  const [first, last] = [letters[0], letters.at(-1)];
  if (!first || !last) return "ltr";
  const [{ ul, ur }, to] = [first, last.ul];
  return (ur.x - ul.x) * (to.x - ul.x) + (ur.y - ul.y) * (to.y - ul.y) < 0 ? "rtl" : "ltr";
}

/**
 * Invisible words stretched over those of the drawing, at one pixel per world unit, so that the text can be
 * selected, copied and read aloud.
 */
export const TextLayer = memo(function TextLayer({ text, shownText, world }: TextLayerProps) {
  const lines = `${shownText}\n`;
  let direction: "ltr" | "rtl" | undefined;
  return (
    <div style={{ font: `${fontSize}px / 1 ${fontFamily}` }}>
      {regexMatches(/(\S+)(\s*)/g, shownText).map(({ index, 1: word = "", 2: space = "" }) => {
        direction ??= directionOfLine(text, index, lines.indexOf("\n", index));
        const dir = direction;
        const endsLine = space.includes("\n");
        if (endsLine) direction = undefined;
        const [quad] = quadsOfRange(text, index, index + word.length);
        if (!quad)
          return (
            <span key={index} hidden>
              {word}
            </span>
          );
        const { ul, ur, ll } = quad;
        const start = dir === "rtl" ? ur : ul;
        const width = widthOf(word);
        const transform = toTransform({
          a: (ur.x - ul.x) / width,
          b: (ul.y - ur.y) / width,
          c: (ll.x - ul.x) / fontSize,
          d: (ul.y - ll.y) / fontSize,
          e: start.x - world.llx,
          f: world.ury - start.y,
        });
        return (
          <Fragment key={index}>
            <span dir={dir} style={{ transform }}>
              {endsLine || !space ? word : `${word} `}
            </span>
            {endsLine && <br />}
          </Fragment>
        );
      })}
    </div>
  );
});
