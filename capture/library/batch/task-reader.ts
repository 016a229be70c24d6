/** Builds the part of a batch that a task covers, and derives what the task allows. */
import { isRecord, type JsonRecord } from "#base/json";
import { asText, JsonTarget } from "../base/json.ts";
import { CaptureDocument } from "../model/capture-document.ts";
import { ClassifyResults } from "../model/classify-results.ts";
import { DocType } from "../model/doc-type.ts";
import { OcrPageData } from "../model/ocr-data.ts";
import { CaptureFile, MimeFileType, mimeTypeOfExtension } from "../wire/capture-file.ts";
import {
  type BatchValue,
  BatchValueType,
  type FlagItem,
  ProcessStep,
  type StepValueName,
  type TaskInfo,
} from "./batch-records.ts";
import type { CaptureProfile } from "./capture-profile.ts";
import { ImageFile } from "./image-file.ts";
import { type BatchNode, DocumentNode, PageNode } from "./nodes.ts";

/** The folders above the task's node stand in for nodes that the task doesn't show. */
const firstPlaceholderUid = -10;

/** A value that the model doesn't take stays with its node and goes back as it came. */
export function readTask(batch: BatchNode, task: TaskInfo, profile: CaptureProfile | undefined): void {
  // Maps each built node's id to the node. The folders above the task's node are not in it, and a
  // value whose nodeId is not found is dropped.
  const nodes = _loadTaskNodes(batch, task);
  for (const value of task.values) {
    const node = nodes.get(value.nodeId);
    const taken =
      node instanceof DocumentNode
        ? _loadTaskDocValue(node, value, profile)
        : node instanceof PageNode && _loadTaskPageValue(node, value);
    // This is a shallow copy, so the list entry is not the task's own record. Values of folders
    // and of the batch land here too, since only documents and pages have a reader.
    if (!taken) node?.values.add({ ...value });
  }
  // This has to wait for the whole loop, because the file and the two values that describe it are
  // separate entries that can come in any order.
  for (const node of nodes.values()) if (node instanceof PageNode) completeImage(node);
}

/** The writer derives these two values from the image, which would otherwise send them back as 0. */
function completeImage({ file, values }: PageNode): void {
  if (!(file instanceof ImageFile)) return;
  // A value that is missing, empty or not numeric counts as 0.
  const numberOf = (name: string) => Number(values.getByProp("valueName", name)?.value) || 0;
  file.pageSide = numberOf("Backside");
  // Both axes get the one value. A resolution of 300 gives an `imageScale` of 300 / 96 = 3.125
  // where the OCR has none; 0 makes it fall back to 1.
  file.xResolution = file.yResolution = numberOf("ImageResolution");
}

function _loadTaskNodes(
  batch: BatchNode,
  { taskLevel, taskNodeId, nodes }: TaskInfo,
): Map<number, BatchNode> {
  // Goes down one level at a time. From a batch at level 7 to a task at level 1, this adds folders
  // -10 to -14 at levels 6 to 2, then the document under taskNodeId. The last node gets its id
  // through `_addChild`, which is also what sets a page's nodeId.
  let taskNode = batch;
  for (let uid = firstPlaceholderUid; taskNode.level > taskLevel; uid--)
    taskNode = taskNode._addChild(taskNode.level - 1 === taskLevel ? taskNodeId : uid);
  // Matters when the task covers the batch itself: the loop then adds nothing and the batch still
  // has its own uid.
  taskNode.uid = taskNodeId;

  // Groups the ids by parent in list order, so siblings keep the task's order. `push` returns the
  // new length, which is never 0, so a new list is made only for a parent without one.
  const childIds = new Map<number, number[]>();
  for (const { nodeId, parentId } of nodes)
    if (!childIds.get(parentId)?.push(nodeId)) childIds.set(parentId, [nodeId]);
  // The loop also visits the entries that it adds.
  const built = new Map([[taskNodeId, taskNode]]);
  // Parents are built before their children, whatever the order of the task's list. An id that is
  // already built is skipped; otherwise a second node would join the tree and replace the first in
  // the map. A child listed below a page makes `_addChild` throw.
  for (const [id, node] of built) {
    if (node instanceof PageNode) node.id = id;
    for (const childId of childIds.get(id) ?? [])
      if (!built.has(childId)) built.set(childId, node._addChild(childId));
  }
  return built;
}

/**
 * Returns true when the value is dealt with, even if nothing was stored, and false when it should
 * stay among the node's values. Names match in any case.
 */
function _loadTaskDocValue(
  node: DocumentNode,
  entry: BatchValue,
  profile: CaptureProfile | undefined,
): boolean {
  const { value } = entry;
  switch (entry.valueName.toLowerCase()) {
    case "uimdata": {
      const json = parseIfText(value);
      // Without a profile every type is allowed. Data of a type that the profile refuses is left
      // out, and the value still counts as taken. Text that is not valid JSON throws out of
      // `readTask`.
      if (isRecord(json) && (profile?.isDocTypeAllowed(asText(json.docType)) ?? true))
        node.document = new CaptureDocument(json);
      return true;
    }
    case "docflag":
      node.flaggedReason = asText(value);
      return true;
    case "externalvalues": {
      const json = parseIfText(value);
      // Adds the parsed form itself and reports the value as taken, or `readTask` would add the
      // raw entry as well.
      if (json) node.values.add({ ...entry, value: json, valueType: BatchValueType.ExternalValues });
      return true;
    }
    case "documenttypename":
      // The name alone gives an empty document. It never replaces one that exists, while "uimdata"
      // does, so the full data wins in either order.
      if (value) node.document ??= new CaptureDocument(new DocType({ name: value }));
      return true;
    default:
      return false;
  }
}

function _loadTaskPageValue(page: PageNode, entry: BatchValue): boolean {
  const { value } = entry;
  // Runs before the name is looked at, so a page with at least one value has classify results even
  // if that value is not taken.
  page.classifyResults ??= new ClassifyResults();
  switch (entry.valueName.toLowerCase()) {
    // Reported as taken without being read, so it is not kept among the page's values either.
    case "ocrdatacache":
      return true;
    case "templateid":
    case "classificationtemplateid":
      if (value) page.classifyResults.templateId = asText(value);
      return true;
    case "classificationid":
      if (value) page.classifyResults.classificationId = asText(value);
      return true;
    case "fullpageocrdata":
      if (value)
        page.classifyResults.fullPageOcrData = new OcrPageData(parseIfText(value), JsonTarget.RestService);
      return true;
    case "pageflag":
      page.flaggedReason = asText(value);
      return true;
    default:
      // A file is known by its value type, under whatever name. Other unknown names return false
      // and stay in the values, where `completeImage` looks for its two.
      if (entry.valueType === BatchValueType.File) page.file = readFile(entry);
      return entry.valueType === BatchValueType.File;
  }
}

function readFile({ value, fileExtension }: BatchValue): CaptureFile {
  const ext = fileExtension ?? "";
  const type = mimeTypeOfExtension(ext);
  // The value is either a JSON record or a bare file id. The text "123" parses to a number, not a
  // record, so the original text becomes the fileId.
  const { value: fileId, name, date, path } = readFileRecord(value) ?? { value };
  const json = { fileId: asText(fileId), name, date, path, ext };
  if (type?.startsWith("image/")) return new ImageFile({ ...json, type });
  // PDF keeps its type; any other type that is not an image, or an unknown extension, becomes an
  // octet stream.
  return new CaptureFile({ ...json, type: type === MimeFileType.Pdf ? type : MimeFileType.OctetStream });
}

function readFileRecord(value: unknown): JsonRecord | undefined {
  try {
    const json = parseIfText(value);
    return isRecord(json) ? json : undefined;
  } catch {
    // A bare id is usually not valid JSON, so a parse error is an expected answer here, unlike for
    // the other values.
    return undefined;
  }
}

/**
 * Empty text is returned as it is, since `JSON.parse` would throw on it.
 */
const parseIfText = (value: unknown): unknown =>
  typeof value === "string" && value ? JSON.parse(value) : value;

const stepsByPermission: [StepValueName, ProcessStep[]][] = [
  ["AllowScanAndImport", ["ScanImport", "Organize"]],
  ["AllowCopyingPages", ["Organize"]],
  ["AllowDeletingPages", ["Organize"]],
  ["AllowImageEdit", ["Organize"]],
  ["AllowMovingPages", ["Organize"]],
  ["AllowReviewDocuments", ["Review"]],
];

/** The steps that a task's permissions open; all when it names none. Also settles its "AllowClassification". */
export function deriveProcessSteps(stepValues: JsonRecord): ProcessStep[] {
  const allSteps = Object.values(ProcessStep);
  const isGranted = (name: StepValueName) => stepValues[name] === "1" || stepValues[name] === true;
  stepValues.AllowClassification ??= false;
  // Null counts as not named. A permission that is named but refused, such as "0", goes on to the
  // rules below.
  if (stepsByPermission.every(([name]) => (stepValues[name] ?? null) === null)) return allSteps;

  const granted = stepsByPermission.flatMap(([name, steps]) => (isGranted(name) ? steps : []));
  // Must come before the next line, which fills an empty list. With only AllowDeletingPages "0",
  // nothing is granted: classification is allowed and the steps are Organize and Submit. With only
  // AllowReviewDocuments "1", they are Review and Submit, and classification stays as it was.
  if (!granted.length || isGranted("AllowMovingPages")) stepValues.AllowClassification = true;
  if (!granted.length) granted.push("Organize");
  return allSteps.filter((step) => step === "Submit" || granted.includes(step));
}

/** The flags that a task offers, from a comma-separated step value. */
export function readFlagItems(stepValues: JsonRecord, name: StepValueName): FlagItem[] {
  const value = stepValues[name];
  // "Late, ,Torn" gives the two flags Late and Torn; a value that is not text gives none.
  const names = typeof value === "string" ? value.split(",").map((flag) => flag.trim()) : [];
  return names.filter(Boolean).map((name) => ({ name }));
}
