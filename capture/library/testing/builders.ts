import {
  type CaptureBatch,
  CaptureDocument,
  ClassifyResults,
  DocType,
  DocumentNode,
  OcrPageData,
  PageNode,
} from "../index.ts";

const visible = { rectangle: { width: 1, height: 1 } };

/** The JSON of a visible, optional field. */
export const field = (name: string, settings: object = {}) => ({
  name,
  isRequired: false,
  uiControlInfo: visible,
  ...settings,
});

export const column = (name: string, settings: object = {}) =>
  field(name, { isArray: true, sectionName: "Items", ...settings });

/** `values` holds each field's rows: bare values, or the JSON of rows. */
export function buildDocument(
  fields: object[],
  values: Record<string, unknown[]> = {},
  locale = "en-US",
): CaptureDocument {
  const type = new DocType({ name: "Invoice", locale, fields });
  const nodeList = type.fields.map(({ name, isArray, indexFieldType }) => ({
    name,
    isArray,
    indexFieldType,
    data: values[name]?.map((value) => (typeof value === "object" ? value : { value })),
  }));
  return Object.assign(new CaptureDocument({ docType: "Invoice", nodeList }), { docType: type });
}

export const valuesOf = (document: CaptureDocument, name: string): unknown[] =>
  [...(document.getField(name)?.data ?? [])].map(({ value }) => value);

/** The box of a text in image pixels. Characters are 20 wide and 30 high, lines 60 apart. */
export const boxAt = (line: number, position: number, length: number) => ({
  left: position * 20,
  top: line * 60,
  width: length * 20,
  height: 30,
});

/** A page of monospaced lines at 192 dots per inch. */
export function ocrPage(...lines: string[]): OcrPageData {
  const characters = lines.flatMap((text, line) => [
    ...[...text].map((value, position) => ({
      value,
      rectangle: boxAt(line, position, 1),
      isWordSeparator: value === " ",
    })),
    { value: "\n", isLineSeparator: true },
  ]);
  return new OcrPageData({ characters, resolution: { horizontal: 192, vertical: 192 } });
}

/** Adds a document as the widget does: its pages have the ids 0, 1 and so on. */
export function addDocument(
  batch: CaptureBatch,
  document: CaptureDocument,
  pages: OcrPageData[] = [],
): DocumentNode {
  const folder = batch.addStartingNonDocChildren();
  const node = Object.assign(new DocumentNode(folder), { document });
  for (const [id, fullPageOcrData] of pages.entries()) {
    const classifyResults = Object.assign(new ClassifyResults(), { fullPageOcrData });
    node.children.add(Object.assign(new PageNode(node), { id, classifyResults }));
  }
  folder.children.add(node);
  return node;
}
