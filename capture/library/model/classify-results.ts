/*
 * Turns the classifier's answer for a page from the service's JSON into an object and back,
 * mapping capitalized keys such as `DocumentTypeName` to the class's own property names. Reading
 * builds model objects for the document and OCR parts and hands the JSON target on to them.
 * Writing gathers the properties under the service's keys and leaves the copying to `copyToJson`.
 */
import { type JsonRecord, readRecord } from "#base/json";
import { asText, copyToJson, JsonObject, type JsonTarget } from "../base/json.ts";
import { CaptureDocument } from "./capture-document.ts";
import { OcrPageData } from "./ocr-data.ts";

/** What the classifier says about one page. */
export class ClassifyResults extends JsonObject {
  documentTypeName = "";
  templateId = "";
  docBoundary: unknown;
  paperOrientation: unknown;
  classificationId: string | undefined = "";
  uimData: CaptureDocument | undefined;
  fullPageOcrData: OcrPageData | undefined;

  constructor(json?: unknown, target?: JsonTarget) {
    super();
    if (json) this.fromJson(json, target);
  }

  override toJson(target?: JsonTarget): JsonRecord {
    const entries = {
      DocumentTypeName: this.documentTypeName,
      TemplateId: this.templateId,
      DocBoundary: this.docBoundary,
      PaperOrientation: this.paperOrientation,
      ClassificationID: this.classificationId,
      UimData: this.uimData,
      FullPageOcrData: this.fullPageOcrData,
    };
    return copyToJson(entries, {}, target);
  }

  override fromJson(json: unknown, target?: JsonTarget): this {
    const source = readRecord(json);
    this.documentTypeName = asText(source.DocumentTypeName);
    this.templateId = asText(source.TemplateId);
    this.docBoundary = source.DocBoundary;
    this.paperOrientation = source.PaperOrientation;
    // The id may come under either spelling: { ClassificationId: "7" } gives "7", and a truthy
    // `ClassificationID` wins over it. With neither key the id becomes undefined, not the initial
    // "".
    const id = source.ClassificationID || (source.ClassificationId ?? source.ClassificationID);
    this.classificationId = id === undefined ? undefined : asText(id);
    if (source.UimData) this.uimData = new CaptureDocument(source.UimData, target);
    this.fullPageOcrData = source.FullPageOcrData
      ? new OcrPageData(source.FullPageOcrData, target)
      : undefined;
    return this;
  }
}
