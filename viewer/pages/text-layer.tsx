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

/**
 * Invisible words stretched over those of the drawing, at one pixel per world unit, so that the text can be
 * selected, copied and read aloud.
 */
export const TextLayer = memo(function TextLayer({ text, shownText, world }: TextLayerProps) {
  return (
    <div style={{ font: `${fontSize}px / 1 ${fontFamily}` }}>
      {regexMatches(/(\S+)(\s*)/g, shownText).map(({ index, 1: word = "", 2: space = "" }) => {
        const [quad] = quadsOfRange(text, index, index + word.length);
        if (!quad)
          return (
            <span key={index} hidden>
              {word}
            </span>
          );
        const { ul, ur, ll } = quad;
        const width = widthOf(word);
        const transform = toTransform({
          a: (ur.x - ul.x) / width,
          b: (ul.y - ur.y) / width,
          c: (ll.x - ul.x) / fontSize,
          d: (ul.y - ll.y) / fontSize,
          e: ul.x - world.llx,
          f: world.ury - ul.y,
        });
        const endsLine = space.includes("\n");
        return (
          <Fragment key={index}>
            <span style={{ transform }}>{endsLine || !space ? word : `${word} `}</span>
            {endsLine && <br />}
          </Fragment>
        );
      })}
    </div>
  );
});
