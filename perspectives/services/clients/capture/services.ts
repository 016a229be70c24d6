/** The session services. A call succeeds when its answer reports no error and holds what the caller needs. */
import { isRecord, type JsonRecord, readText } from "#base/json";
import type { ServiceResult } from "#perspectives/services/clients/tokens";
import { expectJson } from "#shell/net";
import {
  type CaptureOptions,
  callCapture,
  captureEnvironment,
  environmentQuery,
  type FileReference,
  failureIn,
  nameValues,
  type RequestItem,
  type ResultItem,
  readResultItem,
  requestItem,
  type ServiceRequest,
  sessionPath,
} from "./envelope.ts";

type Files = readonly FileReference[];

export interface OcrSettings {
  autoRotate?: boolean;
  country?: string;
  processingMode?: string;
  /** Takes effect only for English. */
  newEngine?: boolean;
  /** "Text", or a kind of PDF. */
  outputVersion?: string;
  compression?: string;
  imageSelection?: string;
}

/** Gives the id of the text or PDF file. */
export function runFullPageOcr(files: Files, settings: OcrSettings = {}, options?: CaptureOptions) {
  const Country = settings.country || "USA";
  const Version = settings.outputVersion || "Pdf";
  const request = serviceRequest(
    {
      OcrEngineName: "Advanced",
      AutoRotate: settings.autoRotate ? "True" : "False",
      Country,
      ProcessingMode: settings.processingMode || "VoteOcrAndEText",
      OcrEngineMode: settings.newEngine && ["USA", "English"].includes(Country) ? "NG" : undefined,
    },
    requestItem(files, {
      OutputType: Version === "Text" ? "Text" : "Pdf",
      Version,
      Compression: settings.compression || "Medium",
      ImageSelection: settings.imageSelection || "OriginalImage",
    }),
  );
  return callService("fullpageocr", request, (item) => item.files?.[0]?.value || null, options);
}

/** Gives the values `Barcodes_Count`, `Barcode0_Text` and so on. */
export const readBarcodes = (files: Files, options?: CaptureOptions) =>
  callService(
    "readbarcodes",
    serviceRequest({ Mode: "Enhanced", BarcodeTypes: "" }, requestItem(files)),
    ({ values }) => values ?? {},
    options,
  );

/** `query` starts with "?". */
export const convertImages = (
  files: Files,
  { profile, inline = false, query = "" }: { profile?: string; inline?: boolean; query?: string } = {},
  options?: CaptureOptions,
) =>
  callService(
    `convertimages${query}`,
    serviceRequest(
      { Env: "S", Profile: profile || "SplitPDFProfile", ReturnFileDataInline: inline },
      requestItem(files),
    ),
    (item) => item.files,
    options,
  );

export const processImage = (
  files: Files,
  { profile, query = "" }: { profile: string; query?: string },
  options?: CaptureOptions,
) =>
  callService(
    `processimage${query}`,
    serviceRequest({ Profile: profile, ReturnFileDataInline: false }, requestItem(files)),
    (item) => item.files,
    options,
  );

/** Gives the name of the document's type; "" if none fits. No screen calls it: an extraction classifies, too. */
export const classifyDocument = (files: Files, project = "", options?: CaptureOptions) =>
  callService(
    "classify",
    serviceRequest({ Project: project || "default" }, requestItem(files)),
    ({ values }) => values && readText(values.DocumentTypeName),
    options,
  );

export interface ExtractionSettings {
  /** Without it the document is classified first. */
  documentType?: string;
  serviceName?: string;
  ocrOutput?: boolean;
  project?: string;
  /** Starts with "?". */
  query?: string;
}

export interface Extraction {
  uimData: JsonRecord;
  docType: string;
  /** The whole answer. */
  response: JsonRecord;
}

export const classifyExtractDocument = (
  files: Files,
  { documentType, serviceName, ocrOutput, project, query = "" }: ExtractionSettings = {},
  options?: CaptureOptions,
) =>
  callService(
    (serviceName || "classifyextractdocument") + query,
    serviceRequest(
      { Project: project || "default", ReturnOcrOutput: ocrOutput || undefined },
      requestItem(
        files,
        documentType ? { DocumentTypeName: documentType, RepeatLastTemplate: true } : undefined,
      ),
    ),
    readExtraction,
    options,
  );

/** Sends corrected values, from which the service learns. */
export const resendExtraction = (request: ServiceRequest, options?: CaptureOptions) =>
  callService("extractdocument", request, ({ values }) => values, options);

/** Gives the changed UimData. */
export const runUimDataCommand = (command: string, uimData: JsonRecord, options?: CaptureOptions) =>
  callService(
    `uimdata?${environmentQuery("Env")}`,
    serviceRequest({}, requestItem(undefined, { Command: command, UimData: uimData })),
    ({ values }) => (isRecord(values?.UimData) ? values.UimData : null),
    options,
  );

function readExtraction({ values }: ResultItem, response: JsonRecord): Extraction | null {
  const uimData = values?.UimData;
  return isRecord(uimData) ? { uimData, docType: readText(uimData.docType), response } : null;
}

const serviceRequest = (properties: JsonRecord, item: RequestItem): ServiceRequest => ({
  serviceProps: nameValues({ Env: captureEnvironment(), ...properties }),
  requestItems: [item],
});

const callService = <Data>(
  name: string,
  data: ServiceRequest,
  read: (item: ResultItem, response: JsonRecord) => Data | null,
  options?: CaptureOptions,
): Promise<ServiceResult<Data>> =>
  callCapture(
    { method: "post", url: `${sessionPath}/services/${name}`, data },
    expectJson((response) => (failureIn(response) ? null : read(readResultItem(response), response))),
    options,
  );
