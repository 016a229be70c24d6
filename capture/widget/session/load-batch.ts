/** Builds the client library's batch from a host's input. */
import { isRecord, readList, readRecord, readText } from "#base/json";
import {
  CaptureBatch,
  CaptureDocument,
  ClassifyResults,
  DocType,
  type DocumentField,
  DocumentNode,
  ImageFile,
  MimeFileType,
  mimeTypeOfExtension,
  type OcrPageData,
  PageNode,
  PageRectangle,
} from "#capture/library";
import type { DocTypeInput, MeasurementUnit, PageInput, WidgetDocumentInput } from "../api/input.ts";
import { invalidDataObject, missingParameter, unitsPerPixel } from "./messages.ts";
import { readOcrData } from "./ocr-input.ts";

export interface LoadedBatch {
  batch: CaptureBatch;
  documents: DocumentNode[];
  /** The last unit that an entry named. */
  unit: MeasurementUnit;
}

/**
 * @param culture of the document types that name none; by default the browser's
 * @throws WidgetError for an entry without a complete document type
 */
export function loadBatch(
  entries: readonly WidgetDocumentInput[],
  earlierUnit: MeasurementUnit,
  culture?: string,
): LoadedBatch {
  const batch = new CaptureBatch();
  const folder = batch.addStartingNonDocChildren();
  const selection = {};
  let unit = earlierUnit;
  for (const entry of Array.isArray(entries) ? (entries as WidgetDocumentInput[]) : []) {
    if (!isRecord(entry)) throw invalidDataObject();
    unit = entry.measurementUnit ?? unit;
    const pages = readPageInputs(entry.pages);
    const node = new DocumentNode(folder);
    node.document = readDocument(entry, pages.length, unit, culture);
    // Another widget on the page has a selection of its own.
    node.document.joinSelectionGroup(selection);
    node.children.addRange(pages.map((page, id) => readPage(page, id, node)));
    folder.children.add(node);
  }
  return { batch, documents: [...folder.children], unit };
}

/** An entry that isn't a page record stands for a page without image and OCR, so the others keep their positions. */
export const readPageInputs = (json: unknown): PageInput[] =>
  readList(json)
    .map(readRecord)
    .map(({ imageUrl, thumbnailUrl, ocrData }) => ({
      imageUrl: readText(imageUrl),
      thumbnailUrl: readText(thumbnailUrl),
      ocrData: ocrData as PageInput["ocrData"],
    }));

export const isImageLoaded = (page: PageNode) => Boolean(page.file?.url);

/** Takes what the input holds, and keeps the rest. */
export function _updatePageData(page: PageNode, { imageUrl, thumbnailUrl, ocrData }: PageInput): void {
  if (imageUrl)
    page.file = Object.assign(new ImageFile(), { url: imageUrl, type: _getFileType(imageUrl, true) });
  if (thumbnailUrl) page.thumbnailUrl = thumbnailUrl;
  if (ocrData || !page.classifyResults) page.classifyResults = classifyResults(page, ocrData);
}

/** The media type of an image, by its data URL or its extension. */
export function _getFileType(url: string, defaultToJpg = false): string {
  if (url.startsWith("data:")) return /^data:([^;,]*)/.exec(url)?.[1] ?? "";
  const extension = /\.([a-z\d]+)$/i.exec(url)?.[1] ?? "";
  return mimeTypeOfExtension(extension) ?? (defaultToJpg ? MimeFileType.Jpg : MimeFileType.None);
}

function readDocument(
  { uimData, docType }: WidgetDocumentInput,
  pageCount: number,
  unit: MeasurementUnit,
  culture: string | undefined,
) {
  const type = readDocType(docType, culture);
  const document = new CaptureDocument(uimData);
  document.docTypeName = type.name;
  document.docType = type;
  const pixelsPerUnit = 1 / unitsPerPixel(unit);
  const values = document.nodeList.flatMap(({ data }) => [...data]);
  for (const value of [...values, ...values.flatMap(({ associatedFields }) => associatedFields)]) {
    value.locationRect = value.locationRect.scaled(pixelsPerUnit);
    if (!(value.pageId >= 0 && value.pageId < pageCount)) value.pageId = -1;
  }
  for (const field of document.nodeList) readInvariantNumbers(field);
  for (const item of document.batchExtractDataInfo.flatMap((entry) => entry.extractFieldDataInfo))
    item.location = item.location.scaled(pixelsPerUnit);
  for (const section of type.sections.values()) document.getSection(section)?.padColumns();
  document.validateValues();
  document.countErrors();
  return document;
}

/** Numbers come back as events give them: "1.234" has three decimals, also where a point groups thousands. */
function readInvariantNumbers({ docTypeField, data }: DocumentField): void {
  if (docTypeField?.indexFieldType !== "Number") return;
  for (const row of data) {
    const number = Number(row.value);
    if (/^-?\d{1,3}\.\d{3}$/.test(String(row.value)) && docTypeField.parseValue(row.value, true) !== number)
      row.value = number;
  }
}

/** Every field gets a control with a rectangle, since only such fields count as visible. */
function readDocType(input: DocTypeInput | undefined, culture: string | undefined): DocType {
  if (!isRecord(input)) throw missingParameter("docType");
  if (!Array.isArray(input.fields)) throw missingParameter("docType.fields");
  const fields = readList(input.fields).map((entry, index) => {
    const field = readRecord(entry);
    if (!field.name) throw missingParameter(`docType.fields[${index}].name`);
    if (field.indexFieldType === "") throw missingParameter(`docType.fields[${index}].indexFieldType`);
    const control = readRecord(field.uiControlInfo);
    const { left, top, width, height } = new PageRectangle(control.rectangle);
    const uiControlInfo = {
      ...control,
      controlType: control.controlType || "TextBox",
      labelText: control.labelText || field.name,
      rectangle: { left, top, width: width || 1, height: height || 1 },
    };
    return { ...field, uiControlInfo };
  });
  return new DocType({ ...input, locale: input.locale || culture, name: readText(input.name), fields });
}

function readPage(input: PageInput, id: number, parent: DocumentNode): PageNode {
  const page = Object.assign(new PageNode(parent), { id });
  _updatePageData(page, input);
  return page;
}

/** The OCR is read on first use, so that a large batch opens as fast as a small one. */
function classifyResults({ parent }: PageNode, ocrData: PageInput["ocrData"]): ClassifyResults {
  const results = new ClassifyResults();
  results.uimData = parent instanceof DocumentNode ? parent.document : undefined;
  results.documentTypeName = results.uimData?.docTypeName ?? "";
  let read: OcrPageData | undefined;
  return Object.defineProperty(results, "fullPageOcrData", {
    get() {
      read ??= readOcrData(ocrData);
      return read;
    },
  });
}
