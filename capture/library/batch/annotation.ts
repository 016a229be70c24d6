/*
 * Holds one mark on a page image and converts it between the form used on the screen and that of
 * the imaging service, which the target `GlimraWeb` selects. The two differ in border width, in
 * colors that carry their opacity, and in the length of arrow tips. `toJson` and `fromJson` apply
 * these differences in opposite directions and share one table of the places where colors occur.
 * With another target the fields are copied without this conversion.
 */
import { type JsonRecord, readRecord } from "#base/json";
import { serviceInjector } from "../base/config.ts";
import { assignFromJson, copyToJson, enumOf, JsonTarget, toJsonValue, withoutNulls } from "../base/json.ts";
import { LanguageService } from "../base/language-service.ts";
import { LogService } from "../base/log-service.ts";
import { PageRectangle } from "../model/page-rectangle.ts";

export const AnnotationType = enumOf("Redact", "Text", "Comment", "Arrow", "Highlight", "Stamp");
export const DashStyle = enumOf("Solid", "Dash", "Dot", "DashDot");
export const ArrowDirection = enumOf("RightDown", "RightUp", "LeftDown", "LeftUp");

/** Colors are written "#rrggbb". The imaging service's have their opacity in front: "#aarrggbb". */
export interface Stroke {
  color: string;
  width: number;
  dashstyle: keyof typeof DashStyle;
  visible: boolean;
}

export interface ArrowTip {
  framecolor: string;
  /** "none" for no fill. */
  fillcolor: string;
  framewidth: number;
  angle: number;
  closed: boolean;
  visible: boolean;
}

export interface AnnotationText {
  [displayKey: string]: unknown;
  text: string;
  color: string;
}

/** The imaging service's border widths, as a multiple of those on the screen. */
const borderWidthFactor = 2.5;
const defaultCaptionColor = "#ffffcc";

/** What the imaging service takes as it is. */
const imagingKeys = ["type", "text", "visible", "image", "points", "metadata", "border"];

/** One mark on a page image. */
export class Annotation {
  type: keyof typeof AnnotationType = AnnotationType.Redact;
  x = 0;
  y = 0;
  width = 0;
  height = 0;
  /** On the screen. */
  domRect = new PageRectangle();
  rotationalPosition = new PageRectangle();
  text: AnnotationText | undefined;
  visible = true;
  /** -1 for no stamp. */
  stampIndex = -1;
  image: unknown;
  line: Stroke | undefined;
  headtip: ArrowTip | undefined;
  tailtip: ArrowTip | undefined;
  points: unknown[] | undefined;
  /**
   * A screen width: 2 here is sent to the imaging service as 5.
   */
  border: Stroke = { color: "#000000", dashstyle: DashStyle.Solid, width: 2, visible: false };
  metadata = { user: "", date: "" };
  arrowDirection: keyof typeof ArrowDirection = ArrowDirection.RightDown;
  /** In line widths. */
  arrowTipLength = 4;
  /**
   * From 0 to 1. It applies to `backColor` only; other colors are sent fully opaque.
   */
  backOpacity = 1;
  backColor = "";
  caption: { text: AnnotationText; backcolor: string } | undefined;
  displayLineWidth = 2;
  displayFontSize = 12;
  borderDisplayWidth = 1;
  lineSvgPath = "";
  readonly #placeholderText = serviceInjector.get(LanguageService).get("zrlib:annotate.default.text");

  constructor(json?: unknown, target?: JsonTarget) {
    if (json) this.fromJson(json, target);
  }

  /** What an empty text annotation shows. */
  get placeholderText(): string {
    return this.#placeholderText;
  }

  /** The background as "#aarrggbb"; empty without one. */
  get backOpacityAndColor(): string {
    // "#00ff00" with an opacity of 0.2 gives "#3300ff00", since 0.2 * 255 is 51, or 33 in
    // hexadecimal.
    return this.backColor && addOpacity(this.backColor, "background color", this.backOpacity);
  }

  set backOpacityAndColor(color: string) {
    this.backColor = removeOpacity(color);
    // The two differ only if an opacity was cut off. A plain "#rrggbb" therefore leaves the
    // present opacity as it is.
    if (this.backColor !== color) this.backOpacity = Number.parseInt(color.slice(1, 3), 16) / 255;
  }

  /** Colors the line and both tips. */
  set lineColor(color: string) {
    // Checked before anything is changed, so an invalid color leaves the line and both tips as
    // they were. Names such as "blue" and colors with an opacity are refused too.
    if (!isColor(color)) {
      serviceInjector.get(LogService).error("Invalid line color provided", "Annotation:lineColor");
      return;
    }
    if (this.line) this.line.color = color;
    for (const tip of [this.headtip, this.tailtip])
      if (tip)
        Object.assign(tip, { framecolor: color, fillcolor: tip.fillcolor === "none" ? "none" : color });
  }

  /** Nothing for a text without words in the form of the imaging service. */
  toJson(target?: JsonTarget): JsonRecord | undefined {
    if (target !== JsonTarget.GlimraWeb) return copyToJson(this, {}, target);
    // Callers must be ready to drop this `undefined` from a list of annotations.
    if (this.type === AnnotationType.Text && !this.text?.text) return undefined;
    const json = copyToJson(this, {}, target, imagingKeys);
    for (const key of ["x", "y", "width", "height"] as const) json[key] = Math.round(this[key]);
    // A new object, so that the scaling doesn't reach the annotation's own border.
    json.border = { ...this.border, width: this.border.width * borderWidthFactor };
    // Already has its opacity. `colorPlaces` leaves this key out, otherwise `convertColors` would
    // treat it a second time.
    if (this.backColor) json.backcolor = this.backOpacityAndColor;
    if (this.type === AnnotationType.Arrow) {
      // A tip with a frame width of 2 and the default of 4 line widths gets the length 2 * 4 * 1.5
      // = 12.
      const withLength = (tip?: ArrowTip) =>
        tip && { ...tip, length: tip.framewidth * this.arrowTipLength * 1.5 };
      copyToJson(
        { line: this.line, headtip: withLength(this.headtip), tailtip: withLength(this.tailtip) },
        json,
      );
    }
    // Has to follow the arrow parts, or the colors of the line and the tips would go out without
    // an opacity.
    convertColors(json, addOpacity);
    return json;
  }

  fromJson(json: unknown, target?: JsonTarget): this {
    // A copy, since the records in it are kept and changed.
    const source = readRecord(toJsonValue(json));
    // Done before the assignment, so the annotation's records hold plain "#rrggbb" colors from the
    // start.
    if (target === JsonTarget.GlimraWeb) convertColors(source, removeOpacity);
    // Without this, JSON that has no text would leave the previous one in place.
    this.text = undefined;
    assignFromJson(source, this, target, undefined, ["backOpacityAndColor", "border"]);
    // Merged over the present border, so a partial record, such as one with just a color, keeps
    // the other settings.
    this.border = { ...this.border, ...withoutNulls(source.border) };
    // The service spells this key in lower case, unlike `backColor`. The setter splits it into
    // color and opacity.
    if (typeof source.backcolor === "string") this.backOpacityAndColor = source.backcolor;
    if (target === JsonTarget.GlimraWeb) this.#completeImagingForm(source);
    return this;
  }

  #completeImagingForm({ border }: JsonRecord): void {
    // Only a width that came with the JSON is in the service's scale. The default of 2 is a screen
    // width already and would shrink to 0.8.
    if (readRecord(border).width) this.border.width /= borderWidthFactor;
    // The caption gets its own copy of the text record, so setting a property on one doesn't
    // change the other.
    if (this.type === AnnotationType.Comment && this.text)
      this.caption = { text: { ...this.text }, backcolor: defaultCaptionColor };
  }
}

const colorPlaces = [
  ["border", "color"],
  ["line", "color"],
  ["text", "color"],
  ["headtip", "framecolor"],
  ["headtip", "fillcolor"],
  ["tailtip", "framecolor"],
  ["tailtip", "fillcolor"],
  ["caption", "backcolor"],
] as const;

/**
 * Changes the records inside `json` in place, so callers pass data that they own. "none" is
 * skipped because it isn't a color and `addOpacity` would log it as invalid.
 */
function convertColors(json: JsonRecord, convert: (color: string, label: string) => string): void {
  for (const [part, key] of colorPlaces) {
    const record = readRecord(json[part]);
    const color = record[key];
    if (typeof color === "string" && color !== "none") record[key] = convert(color, `${part} ${key}`);
  }
}

const isColor = (color: string) => /^#[\da-f]{6}$/i.test(color);

/** An invalid color is logged and stays as it is. */
function addOpacity(color: string, label: string, opacity = 1): string {
  // Padded below, since small values have one digit: an opacity of 0.02 gives 5, which must become
  // "05".
  const alpha = Math.round(opacity * 255).toString(16);
  if (isColor(color)) return `#${alpha.padStart(2, "0")}${color.slice(1)}`;
  serviceInjector.get(LogService).error(`Invalid ${label} provided`, "Annotation:toJson");
  return color;
}

/**
 * The lookahead demands six more digits after the first two, so "#ff112233" becomes "#112233"
 * while "#112233" itself stays whole.
 */
const removeOpacity = (color: string) => color.replace(/^#[\da-f]{2}(?=[\da-f]{6}$)/i, "#");
