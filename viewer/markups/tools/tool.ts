import type { Matrix, Point } from "#base/matrix";
import type { PageText, Size, WorldBox } from "#viewer/services";
import type { Handle } from "../model/geometry.ts";
import type { Markup, MeasureType, ServiceMarkup, ToolProperties } from "../model/markup.ts";
import type { Renderer } from "../render/svg-node.ts";

/** The page that a gesture draws on. */
export interface DrawingPage {
  world: WorldBox;
  /** Clockwise degrees. New text, images and notes stand upright on the screen. */
  rotation: number;
  /** Page units below which two points count as one. */
  tolerance: number;
  text?: PageText;
  markSize(): Size;
}

/** How a kind's own fields are stored. */
export interface Storage {
  /** The fields without which the service form is invalid. */
  required?: (keyof ServiceMarkup)[];
  load?(stored: ServiceMarkup): Partial<Markup>;
  save?(markup: Markup): Partial<ServiceMarkup>;
}

/** All that the drawing, selection and rendering modules know of a markup type. */
export interface ToolDefinition {
  /** The tool properties that a new markup takes, and that can be edited later. */
  pickProperties?: (keyof ToolProperties)[];
  /** Fields that every markup of the type has. */
  baseProperties?: Partial<Markup>;
  getDefaults?(): ToolProperties;
  /** Absent for the types that the service never stores. */
  storage?: Storage;

  /** Each release adds a point, up to this many. Without it, the first release ends the gesture. */
  maximumPoints?: number;
  /** The tool stays active after a markup is drawn. */
  repeats?: boolean;
  start?(draft: Markup, point: Point, page: DrawingPage): Markup;
  next?(draft: Markup, point: Point, page: DrawingPage): Markup;
  /** Gives nothing for a draft that is too small to keep. */
  complete?(draft: Markup, page: DrawingPage): Markup | undefined;

  /** Points on the page whose hull is the markup's. */
  outline?(markup: Markup): Point[];
  getBoundingBox?(markup: Markup): Markup;
  transform?(markup: Markup, matrix: Matrix): Markup;
  translate?(markup: Markup, delta: Point): Markup;
  translatePoint?(markup: Markup, position: number, delta: Point): Markup;
  resize?(markup: Markup, handle: Handle, delta: Point, pageRotation: number): Markup;
  /** Counterclockwise, about the markup's center. */
  rotate?(markup: Markup, degrees: number): Markup;

  render?: Renderer;
  /** It is drawn as thin lines, so the page gives the pointer a wider target. */
  isLine?: boolean;
  /** It is drawn anew at each zoom, since its size on the screen is fixed. */
  isScreenSized?: boolean;
  /** Of a measurement mark. */
  measureType?: MeasureType;
}
