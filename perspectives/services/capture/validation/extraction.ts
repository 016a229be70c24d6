/** From uploaded files to a document that can be validated, and back to the service. */
import { toLanguageTag } from "#base/intl";
import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import { allOf, failure, type Result, success } from "#base/result";
import {
  captureErrorText,
  classifyExtractDocument,
  convertImages,
  type FileReference,
  listDocTypes,
  readResultItem,
  runUimDataCommand,
} from "#perspectives/services/clients/capture";
import { appContext, notify } from "#shell/context";
import type { JobContext } from "../upload/job.tsx";
import { type DefinedValues, defaultField, definitionsFor } from "./definitions.ts";
import { type FieldList, rowCount, valueAt, withColumns } from "./field-list.ts";
import {
  buildDocumentTypeDefinition,
  buildExtractionRequest,
  buildUimData,
  jpegUrl,
  type PageImage,
  readNodes,
} from "./payloads.ts";
import { readShownValues, type ShownValue, type ShownValues } from "./shown-values.ts";

export interface ValidationRecord extends DefinedValues {
  /** The values of the tables that aren't shown. Changes of the shown table's rows don't touch them. */
  otherNodes: FieldList;
  jpegArr: readonly PageImage[];
  classificationId: readonly string[];
  extractionId: string;
  extractResponse: JsonRecord;
  documentTypeName: string;
  /** The culture in which the widget reads the dates and numbers on the pages. */
  locale: string;
  fileArr: readonly FileReference[];
  /** The service has the type as it is defined here. */
  isTypeStored: boolean;
  /** The service has the type, but its definition couldn't be read, so all fields show as text. */
  isTypeUnread: boolean;
  /** The service was asked for the type and has found none. */
  isUnclassified: boolean;
}

export interface ReadSettings {
  /** The developer defines a new type, so only the text is wanted. */
  isNewDocument?: boolean;
  /** Without it the service classifies the document. */
  documentType?: string;
  /** The result of an earlier extraction, whose values count. */
  uimData?: JsonRecord;
  /** Reaches the files of a workflow session. */
  query?: string;
}

/** Gets the page images, the text and the values of the document that the files make up. */
export async function readDocument(
  fileArr: readonly FileReference[],
  { isNewDocument, documentType, uimData: earlier, query }: ReadSettings,
  { options, report }: JobContext,
): Promise<Result<ValidationRecord>> {
  report("Converting the pages");
  const pages = await convertImages(fileArr, { profile: "SplitJPEGProfile", inline: true, query }, options);
  if (!pages.ok) return pages;
  const images = await measurePages(pages.data);
  if (!images.ok) return images;

  report("Reading the document");
  const [extraction, types] = await Promise.all([
    classifyExtractDocument(fileArr, { documentType, ocrOutput: true, query }, options),
    isNewDocument ? success([]) : listDocTypes(options),
  ]);
  if (!extraction.ok) return extraction;
  if (!types.ok) {
    notify("warning", `All fields show as text, since the document types couldn't be read.|${types.reason}`);
  }
  const { response } = extraction.data;
  const uimData = earlier ?? extraction.data.uimData;
  const typeName = isNewDocument ? "" : readText(uimData.docType) || extraction.data.docType;
  const nodes = isNewDocument ? [] : readNodes(uimData);
  const type = (types.ok ? types.data : []).find(({ name }) => name === typeName);
  const { scalarFields, arrayFields, otherTables } = definitionsFor(nodes, type);
  const shownNames = new Set([...scalarFields, ...arrayFields].map(({ name }) => name));
  const isShown = ({ name }: (typeof nodes)[number]) => shownNames.has(name);
  const pageIds = readRecord(readResultItem(response).values).ClassificationPageIds;
  /** Stored values can lack what the service has just found. */
  const readAny = (key: string) => readText(uimData[key]) || readText(extraction.data.uimData[key]);
  return success({
    jpegArr: images.data,
    classificationId: isNewDocument ? [] : readList(pageIds).map(readText),
    // Without one, the service couldn't learn from their corrections.
    extractionId: readAny("extractionId"),
    extractResponse: response,
    scalarFields: scalarFields.length + arrayFields.length > 0 ? scalarFields : [defaultField()],
    arrayFields,
    otherTables,
    otherNodes: nodes.filter((node) => !isShown(node)),
    nodes: withColumns(
      nodes.filter(isShown),
      arrayFields.map(({ name }) => name),
    ),
    documentTypeName: typeName || "new_document_1",
    // On a poor photo, nothing may tell it.
    locale: preferOwnLocale(toLanguageTag(readAny("locale") || navigator.language)),
    fileArr,
    isTypeStored: typeName !== "",
    isTypeUnread: typeName !== "" && !(types.ok && (!type || Array.isArray(type.fields))),
    isUnclassified: typeName === "" && !isNewDocument,
  });
}

/** A date and a number, as a culture writes them. */
export const formatExample = (locale: string): string =>
  `${new Date(2026, 11, 31).toLocaleDateString(locale)} · ${(1234.5).toLocaleString(locale)}`;

/** The user's own locale, if it writes the same: it also knows the names that months have on the user's documents. */
const preferOwnLocale = (locale: string): string =>
  formatExample(navigator.language) === formatExample(locale) ? navigator.language : locale;

async function measurePages(pages: readonly FileReference[]): Promise<Result<PageImage[]>> {
  if (pages.length === 0) {
    console.log("No JPEGS in the array");
    return failure("The document has no pages.");
  }
  const measured: Result<PageImage>[] = [];
  for (const { value, name } of pages) {
    const image = new Image();
    measured.push(
      await new Promise((resolve) => {
        image.onload = () => resolve(success({ value, width: image.width, height: image.height }));
        image.onerror = () => resolve(failure(`The page ${name} isn't an image.`));
        image.src = jpegUrl(value);
      }),
    );
  }
  return allOf(measured);
}

/** The request with which the service learns from the corrections; none without an extraction id. */
export const learningRequest = (record: ValidationRecord) =>
  buildExtractionRequest(
    appContext(),
    record.classificationId,
    record.documentTypeName,
    record.extractionId,
    allNodes(record),
    record.fileArr,
  );

/** The document type as the service stores it. */
export function documentTypeOf(record: ValidationRecord, name: string) {
  const type = buildDocumentTypeDefinition(record.scalarFields, record.arrayFields, name);
  return { ...type, fields: [...type.fields, ...record.otherTables] };
}

const allNodes = ({ nodes, otherNodes }: ValidationRecord): FieldList => [...nodes, ...otherNodes];

/** What is wrong with the values: what shows beside them, and what the service has found. */
export function problemsOf(
  { scalarFields, arrayFields, nodes }: ValidationRecord,
  { fields, rows }: ShownValues = { fields: {}, rows: [] },
): string[] {
  const errorOf = (name: string, row: number, found: ShownValue | undefined) =>
    found?.error || valueAt(nodes, { name, row })?.error;
  const errors = [
    ...scalarFields.map(({ name, labelText }) => [labelText, errorOf(name, -1, fields[name])]),
    ...Array.from({ length: Math.max(rows.length, rowCount(nodes)) }, (_, row) =>
      arrayFields.map(({ name, labelText }) => [
        `${labelText}, row ${row + 1}`,
        errorOf(name, row, rows[row]?.[name]),
      ]),
    ).flat(),
  ];
  return errors.flatMap(([place, error]) => (error ? `${place}: ${error}` : []));
}

/** The required fields that are empty. */
export const missingValues = ({ scalarFields, nodes }: ValidationRecord): string[] =>
  scalarFields
    .filter(({ name, isRequired }) => isRequired && !valueAt(nodes, { name, row: -1 })?.value)
    .map(({ labelText }) => `${labelText}: A value is required.`);

/** What the service finds wrong with the values. It fails when they couldn't be checked. */
export async function findProblems(record: ValidationRecord): Promise<Result<string[]>> {
  const { documentTypeName, extractionId } = record;
  const uimData = buildUimData(documentTypeName, extractionId, allNodes(record));
  const checked = await runUimDataCommand("Validate", uimData, { isAction: true });
  if (!checked.ok) return failure(captureErrorText(checked));
  return success(problemsOf(record, readShownValues(checked.data, 0)));
}
