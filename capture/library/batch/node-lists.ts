/** Writes a tree as the service's two flat lists. */
import { type JsonRecord, readList, readRecord } from "#base/json";
import { ZRConfig } from "../base/config.ts";
import { queryParameter } from "../base/culture-resolver.ts";
import { JsonTarget } from "../base/json.ts";
import type { CaptureDocument } from "../model/capture-document.ts";
import { type BatchNodeRef, type BatchValue, BatchValueType } from "./batch-records.ts";
import type { CaptureProfile } from "./capture-profile.ts";
import { ImageFile } from "./image-file.ts";
import { type BatchNode, DocumentNode, NodeLevel, PageNode } from "./nodes.ts";

export interface NodeLists {
  nodes: BatchNodeRef[];
  values: BatchValue[];
}

export interface ListOptions {
  /** Nodes keep their uids; otherwise they are numbered from 1, depth first. */
  taskMode: boolean;
  /** The documents' references to their pages become node numbers. */
  renumberPages: boolean;
  profile: CaptureProfile | undefined;
}

type NodeValue = Omit<BatchValue, "nodeId">;

/** `roots` are written without a parent. */
export function _addNodeValues(roots: readonly BatchNode[], options: ListOptions): NodeLists {
  const depthFirst = (node: BatchNode): BatchNode[] => [node, ...[...node.children].flatMap(depthFirst)];
  const nodes = roots.flatMap(depthFirst);
  const numbers = new Map(nodes.map((node, index) => [node, options.taskMode ? node.uid : index + 1]));
  const numberOf = (node: BatchNode | undefined) => (node && numbers.get(node)) ?? 0;

  const valuesOf = (node: BatchNode): NodeValue[] => {
    if (node instanceof PageNode) return pageValues(node);
    if (!(node instanceof DocumentNode)) return node.level === NodeLevel.Batch ? applicationValues() : [];
    const pages = options.renumberPages ? [...node.children] : [];
    return documentValues(node, new Map(pages.map((page) => [page.id, numberOf(page)])), options.profile);
  };
  return {
    nodes: nodes.map((node) => ({ nodeId: numberOf(node), parentId: numberOf(node.parent) })),
    values: nodes.flatMap((node) => {
      const derived = valuesOf(node);
      // A value that the model derives replaces the one that came with the task.
      const own = [...node.values].filter(
        ({ valueName }) => !derived.some((value) => value.valueName === valueName),
      );
      return [...own.map((value) => withoutStaleType(value, node)), ...derived].map((value) => ({
        offset: 0,
        fileExtension: "",
        ...value,
        nodeId: numberOf(node),
      }));
    }),
  };
}

const text = (valueName: string, value: unknown): NodeValue => ({
  valueName,
  value,
  valueType: BatchValueType.String,
});
const integer = (valueName: string, value: number): NodeValue => ({
  valueName,
  value,
  valueType: BatchValueType.Int,
});
const file = (valueName: string, value: string, fileExtension: string): NodeValue => ({
  valueName,
  value,
  valueType: BatchValueType.File,
  fileExtension,
});

/** From the query parameter "appvalues": name:value pairs, separated by commas. */
function applicationValues(): NodeValue[] {
  return (queryParameter("appvalues") ?? "").split(",").flatMap((pair) => {
    const [name = "", value, ...rest] = pair.split(":").map((part) => part.trim());
    return value && !rest.length && /^[a-z]\w{0,24}$/i.test(name) ? [text(name, value)] : [];
  });
}

function withoutStaleType(value: NodeValue, node: BatchNode): NodeValue {
  const isStale = value.valueName === "UimDocumentType" && node instanceof DocumentNode && !node.document;
  return isStale ? { ...value, value: "" } : value;
}

function documentValues(
  node: DocumentNode,
  pageNumbers: Map<unknown, number>,
  profile?: CaptureProfile,
): NodeValue[] {
  const { document } = node;
  const pdfFileId = node.isCompletePdfDocument() && !profile?.onNewPageIP && node.children.get(0)?.pdfFileId;
  return [
    document && {
      valueName: "UimData",
      value: uimDataOf(document, pageNumbers),
      valueType: BatchValueType.UimData,
    },
    document?.docTypeName && text("UimDocumentType", document.docTypeName),
    text("DocFlag", node.flaggedReason),
    pdfFileId && file("OutputFile", pdfFileId, "pdf"),
  ].flatMap((value) => value || []);
}

function uimDataOf(document: CaptureDocument, pageNumbers: Map<unknown, number>): JsonRecord {
  const json = document.toJson(JsonTarget.RestService, true);
  const listed = (parents: unknown, key: string) =>
    readList(parents).flatMap((parent) => readList(readRecord(parent)[key]).map(readRecord));
  const rows = listed(json.nodeList, "data");
  for (const row of rows) {
    const { message, errorCode } = readRecord(row.fieldError);
    if (!message && !errorCode) row.fieldError = null;
  }
  for (const place of [
    ...rows,
    ...listed(rows, "associatedFields"),
    ...listed(json.batchExtractDataInfo, "extractFieldDataInfo"),
  ])
    place.pageId = pageNumbers.get(place.pageId) ?? place.pageId;
  return json;
}

function pageValues(page: PageNode): NodeValue[] {
  const { fileId, name, date, path, ext = "" } = page.file ?? {};
  const image = page.file instanceof ImageFile ? page.file : undefined;
  const reference = fileId && (date && path ? JSON.stringify({ name, date, path, value: fileId }) : fileId);
  return [
    reference && file(ZRConfig.isSaaS ? "OutputImage" : "Image", reference, ext),
    image && integer("Backside", image.pageSide),
    text("PageFlag", page.flaggedReason),
    text("ClassificationId", page.classifyResults?.classificationId ?? null),
    text("ClassificationTemplateId", page.classifyResults?.templateId ?? null),
    !ZRConfig.isSaaS && name && text("FileName", name),
    image && integer("ImageResolution", image.xResolution),
  ].flatMap((value) => value || []);
}
