/** What a host hands to `setData` and `setPages`. */

export const MeasurementUnit = { Pixel: "Pixel", TenthOfMm: "TenthOfMm" } as const;
/** The unit of all rectangles that host and widget exchange. A `Pixel` is 1/96 inch. */
export type MeasurementUnit = keyof typeof MeasurementUnit;

export interface Rectangle {
  left: number;
  top: number;
  width: number;
  height: number;
}

export interface WidgetDocumentInput {
  /** When absent, the unit of an earlier document stays. */
  measurementUnit?: MeasurementUnit;
  uimData: UimDataInput;
  docType: DocTypeInput;
  pages: PageInput[];
}

/** The JSON of a `CaptureDocument`. */
export interface UimDataInput {
  nodeList?: { name: string; isArray?: boolean; data: FieldValueInput[] }[];
  [key: string]: unknown;
}

export interface FieldValueInput {
  arrayIndex?: number;
  value: unknown;
  /** The page's position in the document, from 0; -1 for none. */
  pageId?: number;
  locationRect?: Rectangle | null;
  mustConfirm?: boolean;
}

/** The JSON of a `DocType`. */
export interface DocTypeInput {
  name: string;
  locale?: string;
  fields: DocTypeFieldInput[];
}

/** The JSON of a `DocTypeField`. A field is required and read-only unless it says otherwise. */
export interface DocTypeFieldInput {
  name: string;
  indexFieldType?: string;
  indexFieldSubtype?: string;
  /** A column of the table `sectionName`. */
  isArray?: boolean;
  sectionName?: string;
  isReadOnly?: boolean;
  isRequired?: boolean;
  uiControlInfo?: { controlType?: string; labelText?: string; multiLine?: boolean; [key: string]: unknown };
  [key: string]: unknown;
}

export interface PageInput {
  /** Without it the widget asks for the image with `getPages` when it needs it. */
  imageUrl?: string;
  thumbnailUrl?: string;
  /** The recognition engine's XML, or the JSON of an `OcrPageData`. */
  ocrData?: string | OcrPageInput | null;
}

/** Rectangles are in the pixels of the page image. */
export interface OcrPageInput {
  /** Dots per inch. */
  resolution?: { horizontal: number; vertical: number };
  rectangle?: Rectangle;
  /** In reading order, with blanks between words and line feeds between lines. A text is the compact form. */
  characters?: string | OcrCharacterInput[];
}

export interface OcrCharacterInput {
  value: string;
  rectangle?: Rectangle;
  isWordSeparator?: boolean;
  isLineSeparator?: boolean;
}

/** The answer to `getPages`: consecutive pages of the active document, from `pageIndex` on. */
export interface PageSet {
  pageIndex: number | string;
  pages?: PageInput[];
}
