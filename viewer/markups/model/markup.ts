import { newId } from "#base/id";
import type { Matrix, Point } from "#base/matrix";
import type { Size, WorldBox } from "#viewer/services";

/** Four corners in page world units. For text: lower left, lower right, upper right, upper left. */
export type Rectangle = Point[];

export type MeasureType = "length" | "area" | "count";

/** What a drawing tool gives to the markups that it makes. Colors read "#rrggbb" or "#rrggbbaa". */
export interface ToolProperties {
  title?: string;
  tags?: unknown[];
  exportMetadata?: unknown;
  strokeColor?: string;
  /** Percent of the page's height. */
  strokeWidth?: number;
  /** "solid", "dash" or "dot". */
  strokeStyle?: string;
  fill?: string;
  highlightFill?: string;

  font?: string;
  /** The font size, in tenths of the page's height. */
  size?: number;
  foregroundColor?: string;
  backgroundColor?: string;
  italic?: boolean;
  bold?: boolean;
  underline?: boolean;

  redactionColor?: string;
  reasons?: string[];

  takeoffColor?: string;
  measureType?: MeasureType;
  category?: string;
  system?: string;
  units?: string;
  /** Decimals of a measurement. */
  precision?: number;
  /** Of a measurement mark: the id of its takeoff definition. */
  takeoff?: string;

  rasterUri?: string;
  imageWidth?: number;
  imageHeight?: number;
}

/** The fields that the state form and the service form share. */
interface CommonFields extends ToolProperties {
  id: string;
  type: string;
  version?: string;
  source?: string;
  author?: string;
  hyperlink?: string;
  /** Milliseconds in the state form, whole seconds in the service form. */
  createdTimeStamp?: number;
  modifiedTimeStamp?: number;
  isDirty?: boolean;
  deleted?: boolean;
  groupId?: string;

  pageExtents?: WorldBox;
  points?: Point[];
  /** Of a takeoff definition: the drawing's scale is 1 to this. */
  scale?: number;
  add?: unknown;
  inline?: boolean;
  text?: string;
  rectangles?: Rectangle[];
  /** Areas that a redaction covers beside its text. */
  adds?: Rectangle[];
  /** Areas in which the viewer shows what a redaction covers. Exports ignore them. */
  peeks?: Rectangle[];

  comment?: string;
  /** Of a comment: the markup that it is about, and the markup or comment that it answers. */
  root?: string;
  parent?: string;

  stampName?: string;
  stampCategoryName?: string;
  /** The box, the height in inches and the inches per world unit of the page that a stamp was made on. */
  stampExtents?: WorldBox;
  stampHeightInches?: number;
  stampToInches?: number;
  name?: string;
  mimeType?: string;
}

/** A markup in the state form. */
export interface Markup extends CommonFields {
  pid: string;
  /** The page index. Takeoff definitions and stamp templates have none. */
  index?: number;
  /** Set while the markup is a part of a stamp in the making. */
  draftStampId?: string;
  /** Of a stamp in the making: the size in pixels of the page it is made on, and that page's place in the page list. */
  stampDimensionsNatural?: Size;
  stampEditingCurrentPageIndex?: number;
  matrix?: Matrix;
  boundingBoxPoints?: Rectangle;

  draggable?: boolean;
  resizeable?: boolean;
  pointsEditable?: boolean;
  rotatable?: boolean;
  groupable?: boolean;
  /** The fill has an opacity of its own. */
  fillOpacity?: boolean;
  /** A draft that only marks an area, and goes when its gesture ends. */
  delete?: boolean;

  /** The profile of one bump of a cloud, in fractions of its length: x along the edge, y outward. */
  currentSegmentRatios?: Point[];
  angle?: number;
  pointsEditableWidth?: Point[];
  pointsVisualExtent?: Rectangle;
  boundingBoxPointsVisualExtent?: Rectangle;
  markups?: Markup[];
  /** Of a group or a stamp: multiplies the stroke widths of its children. */
  lineStyleScale?: number;
  /** The markup as the service has it. */
  original?: ServiceMarkup | null;
  /** What the service may have instead, since it hasn't answered a save. */
  unconfirmed?: ServiceMarkup;
}

/** A markup in the service form. */
export interface ServiceMarkup extends CommonFields {
  pid?: string;
  page?: number;
  stroke?: { color: string; width?: number; style?: string };
  /** [a, c, e, b, d, f] */
  matrix?: number[];
  color?: string;
  markups?: ServiceMarkup[];
  urn?: string;
  dataImage?: string;
  bitDepth?: number;
  byteSize?: number;
  encoding?: string;
}

/** An image that markups show. The service keeps it as a markup of type "rasterData". */
export interface Raster {
  uri: string;
  /** Base64. */
  dataImage: string;
  name?: string;
  mimeType?: string;
  bitDepth?: number;
  byteSize?: number;
  encoding?: string;
  /** The markup sources under which the service has the image. */
  usedByFlag?: Record<string, boolean>;
}

export type MarkupsById = Record<string, Markup>;

export const markupVersion = "1-0-0";

/** A new, unsaved markup. */
export function createMarkup(fields: Omit<Markup, "id"> & { id?: string }): Markup {
  const now = Date.now();
  return {
    ...fields,
    id: fields.id ?? newId(),
    createdTimeStamp: now,
    modifiedTimeStamp: now,
    isDirty: true,
    deleted: false,
  };
}

/** Those of the named fields that the record has. */
export function pick<Source extends object, Key extends keyof Source>(
  source: Source,
  keys: readonly Key[] = [],
): Partial<Pick<Source, Key>> {
  const picked: Partial<Pick<Source, Key>> = {};
  for (const key of keys) if (source[key] !== undefined) picked[key] = source[key];
  return picked;
}

export const heightOf = ({ lly, ury }: WorldBox): number => ury - lly;

/** A raster's data URL. Only plain image formats are shown, whatever the record claims. */
export function rasterUrl({ mimeType = "", dataImage }: Raster): string {
  return `data:${/^image\/(jpeg|gif|webp)$/.test(mimeType) ? mimeType : "image/png"};base64,${dataImage}`;
}
