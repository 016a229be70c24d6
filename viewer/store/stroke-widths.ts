/** The selector, the width as received, the rule as it now stands in the style text, and the current width. */
type StrokeWidth = [selector: string, received: number, rule: string, current: number];

/** A page's SVG text with what is needed to restyle its strokes. */
export interface StyledSvg {
  svg: string;
  worldSpaceStrokeWidths?: StrokeWidth[];
  deviceSpaceStrokeWidths?: StrokeWidth[];
  originalDefaultStyleTextContent?: string;
}

/** The first style element inside `defs`: its start up to the text, and the text. */
const defaultStyle = /(<defs\b[^>]*>\s*<style\b[^>]*>)(.*?)(?=<\/style>)/s;
const strokeRule = /([^{}\s>[][^{}>[]*?)\s?\{\s?stroke-width: ([\d.e+-]+);?\s?\}/g;

const ruleOf = (selector: string, width: number) => `${selector}{stroke-width: ${width};}`;

function readStrokeWidths(styleText: string) {
  const worldSpaceStrokeWidths: StrokeWidth[] = [];
  const deviceSpaceStrokeWidths: StrokeWidth[] = [];
  for (const [rule, selector = "", width] of styleText.matchAll(strokeRule)) {
    const entry: StrokeWidth = [selector, Number(width), rule, Number(width)];
    const kind = /\.sw([wdo])\S*-default$/.exec(selector)?.[1];
    if (kind === "d" || (kind && selector.startsWith(".spw"))) deviceSpaceStrokeWidths.push(entry);
    else if (kind === "w") worldSpaceStrokeWidths.push(entry);
  }
  return { worldSpaceStrokeWidths, deviceSpaceStrokeWidths };
}

export function attachPageStyles<Data extends StyledSvg>(data: Data): Data {
  const styleText = defaultStyle.exec(data.svg)?.[2];
  if (styleText === undefined) return data;
  return { ...data, ...readStrokeWidths(styleText), originalDefaultStyleTextContent: styleText };
}

/** The text of the page's default stylesheet as it now stands. */
export const defaultStyleText = (svg: string): string | undefined => defaultStyle.exec(svg)?.[2];

/** No line gets thinner on screen than `minimum` pixels, and device-space lines keep their width at every zoom. */
export function scalePageStrokes<Data extends StyledSvg>(data: Data, scale: number, minimum: number): Data {
  const { worldSpaceStrokeWidths: world = [], deviceSpaceStrokeWidths: device = [] } = data;
  if (world.length + device.length === 0) return data;
  let styleText = defaultStyleText(data.svg) ?? "";
  const restyle = ([selector, received, rule]: StrokeWidth, width: number): StrokeWidth => {
    styleText = styleText.replace(rule, () => ruleOf(selector, width));
    return [selector, received, ruleOf(selector, width), width];
  };
  const worldWidth = (width: number) =>
    width * scale < minimum ? minimum / scale : width === 1 ? 1 / scale : width;
  return {
    ...data,
    worldSpaceStrokeWidths: world.map((entry) => restyle(entry, worldWidth(entry[1]))),
    deviceSpaceStrokeWidths: device.map((entry) => restyle(entry, Math.max(entry[1], minimum) / scale)),
    svg: data.svg.replace(defaultStyle, (_, start: string) => start + styleText),
  };
}
