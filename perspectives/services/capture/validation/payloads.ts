/** Conversions between the field list, the capture service and the image widget. */
import { readList, readNumber, readRecord, readText, textOrJson } from "#base/json";
import type {
  DataApi,
  DataDocument,
  DataField,
  DocumentTypeDefinition,
  FieldDefinition,
  PageInput,
  Rectangle,
} from "#capture/widget";
import {
  captureEnvironment,
  type FileReference,
  nameValues,
  readResultItem,
  requestItem,
  type ServiceRequest,
} from "#perspectives/services/clients/capture";
import type { AppContext } from "#shell/context";

/** The definition of a plain field, or of a table column. */
export interface CaptureFieldDef {
  name: string;
  indexFieldType: string;
  /** The capture field type, such as "String_v01" or "StringColumn_v01". */
  indexFieldId: string;
  labelText: string;
  highlightSuggestions: boolean;
  viewFormat: string;
  validationExpression: string;
  formattingExpression: string;
  /** In the type as the service has it. A type that is saved here makes all its fields optional. */
  isRequired?: boolean;
  tableName?: string;
}

/** A plain field with its one value, or a table column with a value for each row. */
export interface ExtractionNode {
  name: string;
  isArray: boolean;
  data: NodeValue[];
}

export interface NodeValue {
  arrayIndex: number;
  /** Null where the service has found none. */
  value: string | null;
  /** From 1, whereas the service and the widget count from 0; 0 for none. */
  pageId: number;
  /** In pixels at 96 dpi. */
  locationRect: Rectangle | null;
  /** Why the field doesn't take the value that was typed. */
  error?: string;
}

export interface PageImage {
  /** The JPEG in Base64. */
  value: string;
  width: number;
  height: number;
}

/** The widget measures in tenths of a millimeter. */
export const widgetUnitsPerPixel = 254 / 96;

const defaultResolution = 300;

export function readRectangle(json: unknown): Rectangle {
  const { left, top, width, height } = readRecord(json);
  const read = (value: unknown) => readNumber(value) ?? 0;
  return { left: read(left), top: read(top), width: read(width), height: read(height) };
}

export const scaleRectangle = ({ left, top, width, height }: Rectangle, factor: number): Rectangle => ({
  left: left * factor,
  top: top * factor,
  width: width * factor,
  height: height * factor,
});

/** The field list in a UimData of the service. A value without a name can't be shown anywhere. */
export const readNodes = (uimData: unknown): ExtractionNode[] =>
  readList(readRecord(uimData).nodeList)
    .map(readRecord)
    .filter(({ name }) => readText(name) !== "")
    .map(({ name, isArray, data }) => ({
      name: readText(name),
      isArray: isArray === true,
      data: readList(data)
        .map(readRecord)
        .map(({ value, pageId, locationRect }, arrayIndex) => ({
          arrayIndex,
          value: value === null || value === undefined ? null : textOrJson(value),
          pageId: (readNumber(pageId) ?? -1) + 1,
          locationRect: locationRect ? readRectangle(locationRect) : null,
        })),
    }));

/** The field list as the service takes it. */
export const buildUimData = (docType: string, extractionId: string, nodes: readonly ExtractionNode[]) => ({
  docType,
  extractionId,
  nodeList: nodes.map(({ name, isArray, data }) => ({
    name,
    isArray,
    data: data.map(({ error: _, ...entry }, arrayIndex) => ({
      ...entry,
      arrayIndex,
      pageId: entry.pageId - 1,
    })),
  })),
});

export function buildExtractionRequest(
  appCtx: AppContext,
  classificationPageIds: readonly string[],
  documentType: string,
  extractionId: string,
  nodes: readonly ExtractionNode[],
  files: readonly FileReference[],
): ServiceRequest | undefined {
  if (!extractionId) return undefined;
  const isClassified = classificationPageIds.length > 0;
  return {
    serviceProps: nameValues({ Env: captureEnvironment(appCtx), Project: "InformationExtraction" }),
    requestItems: [
      requestItem(files, {
        Mode: isClassified ? "ClassifyExtract" : "Extract",
        DocumentType: documentType,
        UimData: buildUimData(documentType, extractionId, nodes),
        ClassificationPageIds: isClassified ? classificationPageIds : undefined,
      }),
    ],
  };
}

export function buildDocumentTypeDefinition(
  scalarFields: readonly CaptureFieldDef[],
  arrayFields: readonly CaptureFieldDef[],
  name: string,
): DocumentTypeDefinition {
  const table = arrayFields.slice(0, 1).map(({ tableName = "" }) => ({
    name: tableName,
    fieldType: "Table_v01",
    properties: [],
    fields: arrayFields.map(defineField),
  }));
  return { name, fields: [...scalarFields.map(defineField), ...table] };
}

const defineField = ({ name, indexFieldId, labelText }: CaptureFieldDef): FieldDefinition => ({
  name,
  fieldType: indexFieldId,
  properties: [
    { name: "Label", value: labelText || name },
    { name: "Input Mode", value: "Editable / Not Required" },
    { name: "Manual Confirmation", value: "Do Not Confirm" },
    { name: "Tool Tip", value: labelText || name },
    { name: "Skip Learning", value: "false" },
  ],
});

export function buildCaptureDocument(
  dataApi: DataApi,
  documentType: DocumentTypeDefinition,
  nodes: readonly ExtractionNode[],
  arrayFields: readonly CaptureFieldDef[],
): DataDocument {
  const document = dataApi.createDocument(documentType);
  for (const { name, isArray, data } of nodes) if (!isArray) fill(document.getField(name), data[0]);

  const columns = nodes.filter(
    ({ name, isArray }) => isArray && arrayFields.some((def) => def.name === name),
  );
  const table = document.getTable(arrayFields[0]?.tableName ?? "");
  for (let index = 0; table && columns.some(({ data }) => index < data.length); index++) {
    const row = table.addRow();
    for (const { name, data } of columns) fill(row.getCell(name), data[index]);
  }
  return document;
}

function fill(field: DataField | undefined, entry: NodeValue | undefined): void {
  if (!field || !entry) return;
  if (entry.value) field.value = entry.value;
  if (!entry.locationRect?.height) return;
  const { left, top, width, height } = scaleRectangle(entry.locationRect, widgetUnitsPerPixel);
  field.setLocation(Math.max(entry.pageId - 1, 0), left, top, width, height);
}

/** A long document has many megabytes of images and text, and goes to the widget after each typed value. */
const pagesOfImages = new WeakMap<readonly PageImage[], PageInput[]>();

export function addCapturePages(
  document: DataDocument,
  images: readonly PageImage[],
  response: unknown,
): void {
  const pages = pagesOfImages.get(images) ?? readPages(images, response);
  pagesOfImages.set(images, pages);
  for (const page of pages) Object.assign(document.addPage(), page);
}

function readPages(images: readonly PageImage[], response: unknown): PageInput[] {
  const ocrPages = readList(readResultItem(response).values?.FullPageOcrData);
  return images.map(({ value, width, height }, index) => {
    const { resolution, characters } = readRecord(ocrPages[index]);
    const { horizontal, vertical } = readRecord(resolution);
    const imageUrl = jpegUrl(value);
    const ocrData = {
      rectangle: { left: 0, top: 0, width, height },
      resolution: {
        horizontal: readNumber(horizontal) || defaultResolution,
        vertical: readNumber(vertical) || defaultResolution,
      },
      characters: readList(characters)
        .map(readRecord)
        .map(({ value, rectangle }) => ({ value: readText(value), rectangle: readRectangle(rectangle) })),
    };
    return { imageUrl, thumbnailUrl: imageUrl, ocrData };
  });
}

export const jpegUrl = (base64: string): string => `data:image/jpeg;base64,${base64}`;
