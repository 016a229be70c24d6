/** The values of the extraction services' result items. */
import { type JsonRecord, readList, readRecord } from "#base/json";
import { asText, copyToJson, type JsonTarget } from "../base/json.ts";
import { entity, readEntities } from "../wire/entity.ts";
import { CaptureDocument } from "./capture-document.ts";
import { OcrPageData } from "./ocr-data.ts";

const readDocument = (json: unknown, target?: JsonTarget) =>
  json ? new CaptureDocument(json, target) : null;

export class ClassifyExtractResults extends entity(() => ({
  uimData: null as CaptureDocument | null,
  uimDataArray: [] as CaptureDocument[],
  documentFileIdArray: [] as string[],
  classificationPageIds: [] as unknown[],
  fullPageOcrData: [] as OcrPageData[],
})) {
  override toJson(target?: JsonTarget): JsonRecord {
    const entries = {
      UimData: this.uimData ?? undefined,
      UimDataArray: this.uimDataArray.length ? this.uimDataArray : undefined,
      DocumentFileIdArray: this.documentFileIdArray,
      ClassificationPageIds: this.classificationPageIds,
      FullPageOcrData: this.fullPageOcrData,
    };
    return copyToJson(entries, {}, target);
  }

  override fromJson(json: unknown, target?: JsonTarget): this {
    const source = readRecord(json);
    this.uimData = readDocument(source.UimData, target);
    this.uimDataArray = readEntities(source.UimDataArray, CaptureDocument, target);
    this.documentFileIdArray = readList(source.DocumentFileIdArray).map(asText);
    this.classificationPageIds = [...readList(source.ClassificationPageIds)];
    this.fullPageOcrData = readEntities(source.FullPageOcrData, OcrPageData, target);
    return this;
  }
}

export class ExtractResults extends entity(() => ({
  uimData: null as CaptureDocument | null,
  fullPageOcrData: [] as OcrPageData[],
})) {
  override toJson(target?: JsonTarget): JsonRecord {
    return copyToJson(
      { UimData: this.uimData ?? undefined, FullPageOcrData: this.fullPageOcrData },
      {},
      target,
    );
  }

  override fromJson(json: unknown, target?: JsonTarget): this {
    const source = readRecord(json);
    this.uimData = readDocument(source.UimData, target);
    this.fullPageOcrData = readEntities(source.FullPageOcrData, OcrPageData, target);
    return this;
  }
}

export class PageExtractResults extends entity(() => ({
  uimData: null as CaptureDocument | null,
  classificationId: "",
  fullPageOcrData: undefined as OcrPageData | undefined,
})) {
  override toJson(target?: JsonTarget): JsonRecord {
    const entries = {
      UimData: this.uimData ?? undefined,
      ClassificationId: this.classificationId,
      FullPageOcrData: this.fullPageOcrData,
    };
    return copyToJson(entries, {}, target);
  }

  override fromJson(json: unknown, target?: JsonTarget): this {
    const source = readRecord(json);
    this.uimData = readDocument(source.UimData, target);
    this.classificationId = asText(source.ClassificationId);
    this.fullPageOcrData = source.FullPageOcrData
      ? new OcrPageData(source.FullPageOcrData, target)
      : undefined;
    return this;
  }
}
