import { isRecord, type JsonRecord, readRecord } from "#base/json";
import { ZRConfig } from "../base/config.ts";
import { copyToJson, JsonTarget } from "../base/json.ts";
import type { ListChange } from "../base/observable-list.ts";
import { ReplayStream } from "../base/stream.ts";
import { ZRError } from "../base/zr-error.ts";
import type { CaptureDocument } from "../model/capture-document.ts";
import type { Env } from "../wire/names.ts";
import { fromNameValues } from "../wire/service-request.ts";
import { DispatchType, type FlagItem, type FlagKind, ProcessStep, type TaskInfo } from "./batch-records.ts";
import type { CaptureProfile } from "./capture-profile.ts";
import { _addNodeValues } from "./node-lists.ts";
import { BatchNode, DocumentNode, describeNode, NodeLevel, type PageNode } from "./nodes.ts";
import { deriveProcessSteps, readFlagItems, readTask } from "./task-reader.ts";

/** The batch's value counts where it is set, else the profile's. */
const exportKeys = [
  "exportType",
  "exportProfile",
  "pdfGeneration",
  "compressPdf",
  "ftpConnection",
  "autoFormatExcludeImages",
  "vornelServerConnection",
] as const;

/** The unit of work of the capture service, and the root of its tree. */
export class CaptureBatch extends BatchNode {
  override level: number = NodeLevel.Batch;
  env: Env | null = null;
  dispatch: DispatchType | null = null;
  id = "";
  batchName = "";
  status: unknown = null;
  serverBatchId = "";
  captureFlow = "";
  batchRootLevel: number = NodeLevel.Batch;
  batchPriority = 50;
  lastUpdate = new Date();
  lastError = "";
  localExportFileId = "";
  exportType: unknown = null;
  exportProfile = "";
  pdfGeneration: unknown = null;
  compressPdf = false;
  ftpConnection = "";
  autoFormatExcludeImages = false;
  vornelServerConnection = "";
  machineId = "";
  insertionDoc: DocumentNode | undefined;
  insertionPageIndex = -1;
  taskInfo: TaskInfo | undefined;
  lastUpdatedDocument:
    | { documentNode: DocumentNode; uid: number; isClassified: boolean; errorCount: number }
    | undefined;
  selectedPagesLength = 0;
  selectedDocumentsLength = 0;
  processSteps: ProcessStep[];
  workflowSessionId = "";
  workflowExecutionId = "";
  /** The flags that the task offers. */
  docFlags: FlagItem[] = [];
  pageFlags: FlagItem[] = [];
  fieldFlags: FlagItem[] = [];
  /** The flags that are set, by the key of their node. */
  rootLevelFlags: { [Kind in FlagKind]?: Record<string, string[]> } = {};
  flagMap = new Map<string, unknown>();
  canExtract = true;
  importedFileDate = "";
  readonly #documentChanges = new ReplayStream<Partial<ListChange<DocumentNode>>>({});
  readonly #pageChanges = new ReplayStream<PageNode>();
  #unfollowDocuments: (() => void) | undefined;
  #profile: CaptureProfile | undefined;
  #accountInfo: unknown;

  constructor(json?: unknown, target?: JsonTarget) {
    super();
    this.initialize(json, target);
    this.processSteps = Object.values(ProcessStep);
  }

  /** Documents as they are added to the first folder or deleted from it. */
  get documentNodeChanged(): ReplayStream<Partial<ListChange<DocumentNode>>> {
    return this.#documentChanges;
  }

  /** Whoever changes a page announces it here. */
  get pageChanged(): ReplayStream<PageNode> {
    return this.#pageChanges;
  }

  /** The account for which the batch was last written. */
  get accountInfo(): unknown {
    return this.#accountInfo;
  }

  get firstFolder(): BatchNode<DocumentNode> | undefined {
    return BatchNode.getDescendants(this, NodeLevel.Folder)[0];
  }

  get documents(): CaptureDocument[] {
    return this.#documentNodes().flatMap(({ document }) => document ?? []);
  }

  get batchCount(): { documents: number; pages: number } {
    return {
      documents: this.#documentNodes().length,
      pages: BatchNode.getDescendants(this, NodeLevel.Page).length,
    };
  }

  get canFlagDocuments(): boolean {
    return this.docFlags.length > 0;
  }

  get canFlagPages(): boolean {
    return this.pageFlags.length > 0;
  }

  /** Adds the folders that are missing down to the first folder, and returns that. */
  addStartingNonDocChildren(): BatchNode<DocumentNode> {
    let node: BatchNode = this;
    while (node.level > NodeLevel.Folder) node = node.children.get(0) ?? node._addChild();
    this.#followDocuments();
    return node as BatchNode<DocumentNode>;
  }

  /** Keeps the workflow's ids, the flags and the process steps. */
  clear(): void {
    this.#unfollowDocuments?.();
    this.values.clear();
    this.children.clear();
    this.env = this.dispatch = this.status = this.exportType = this.pdfGeneration = null;
    this.id = this.batchName = this.serverBatchId = this.captureFlow = this.lastError = this.machineId = "";
    this.localExportFileId = this.exportProfile = this.ftpConnection = this.vornelServerConnection = "";
    this.batchRootLevel = NodeLevel.Batch;
    this.batchPriority = 50;
    this.lastUpdate = new Date();
    this.compressPdf = this.autoFormatExcludeImages = false;
    this.insertionDoc = this.taskInfo = this.lastUpdatedDocument = undefined;
    this.insertionPageIndex = -1;
  }

  /** A task that can't be read leaves the batch empty, so that no part of it can be submitted. */
  loadFromTask(taskInfo: TaskInfo, profile?: CaptureProfile): void {
    this.clear();
    try {
      readTask(this, taskInfo, profile);
    } catch (error) {
      this.clear();
      throw error;
    } finally {
      BatchNode._updateNextUniqueId(this);
    }
    this.taskInfo = taskInfo;
    this.batchName = taskInfo.batchName;
    this.workflowSessionId = taskInfo.workflowSessionId;
    this.workflowExecutionId = taskInfo.workflowExecutionId;
    this.serverBatchId = String(taskInfo.batchId);
    this._setProcessSteps();
    this._setFlags();
    this.#profile = profile;
    this.#followDocuments();
  }

  clearFieldFlags(documentUid: number): void {
    const fragment = DocumentNode.generateFieldFlagKey(documentUid);
    this.#updateRootFlags("FieldFlags", (key) => !key.includes(fragment));
  }

  /** `RestService` gives the form in which the service creates a batch; all else the whole tree. */
  override toJson(target?: JsonTarget, profile = this.#profile, accountInfo = this.#accountInfo): JsonRecord {
    this.#profile = profile;
    this.#accountInfo = accountInfo;
    if (target !== JsonTarget.RestService) return super.toJson(target);
    const settings = {
      env: this.env ?? profile?.env,
      dispatch: this.dispatch ?? DispatchType.Synchronous,
      batchName: this.batchName || profile?.batchNamePattern || "Batch_{NextId}",
      batchRootLevel: this.batchRootLevel,
      batchPriority: this.batchPriority,
      captureFlow: this.captureFlow || profile?.batchCaptureFlow,
      ...Object.fromEntries(exportKeys.map((key) => [key, this[key] || profile?.[key]])),
      machineId: this.machineId,
      project: profile?.recognitionProject,
      autoLearningMode: profile?.autoLearningMode,
      country: profile?.country,
    };
    return { ...copyToJson(settings, {}, target), ...this.#writeLists([this], false) };
  }

  /** The task as it goes back to the service. A document's task includes the documents split off from it. */
  toTaskJson(): TaskInfo {
    if (!this.taskInfo) throw new ZRError("Only task batches can be converted to JSON");
    const { stepValues, ...task } = this.taskInfo;
    const nodes = BatchNode.getDescendants(this, task.taskLevel);
    const taskNodes = nodes.filter(({ uid }) => uid === task.taskNodeId);
    const siblings =
      task.taskLevel === NodeLevel.Document ? nodes.filter((node) => !taskNodes.includes(node)) : [];
    return { ...task, ...this.#writeLists([...taskNodes, ...siblings], true) };
  }

  /** Reads the whole tree. */
  override fromJson(json: unknown, target?: JsonTarget): this {
    this.clear();
    super.fromJson(json, target);
    const { flagMap, insertionDoc, lastUpdatedDocument: last } = readRecord(json);
    const findDocument = (stored: unknown) =>
      this.#documentNodes().find(({ uid }) => uid === readRecord(stored).uid);
    if (isRecord(flagMap)) this.flagMap = new Map(Object.entries(flagMap));
    if (Array.isArray(this.taskInfo?.stepValues))
      this.taskInfo = { ...this.taskInfo, stepValues: fromNameValues(this.taskInfo.stepValues) };
    this.insertionDoc = findDocument(insertionDoc);
    const documentNode = findDocument(last);
    const { isClassified, errorCount } = readRecord(last);
    this.lastUpdatedDocument = documentNode && {
      documentNode,
      uid: documentNode.uid,
      isClassified: Boolean(isClassified),
      errorCount: Number(errorCount ?? 0),
    };
    this.#followDocuments();
    return this;
  }

  /** Writes the tree to the developer console. */
  _traceBatch(): void {
    console.log(`Batch: L=${this.level}, insP=${this.insertionPageIndex}, insD=${this.insertionDoc?.uid}`);
    for (const line of [...this.children].flatMap((child) => describeNode(child))) console.log(line);
  }

  protected override nestedKeys(): string[] {
    return ["flagMap", "insertionDoc", "lastUpdatedDocument"];
  }

  private _setProcessSteps(): void {
    this.processSteps = deriveProcessSteps(readRecord(this.taskInfo?.stepValues));
  }

  private _setFlags(): void {
    const stepValues = readRecord(this.taskInfo?.stepValues);
    this.docFlags = readFlagItems(stepValues, "FlagDocuments");
    this.pageFlags = readFlagItems(stepValues, "FlagPages");
    this.fieldFlags = readFlagItems(stepValues, "FlagFields");
  }

  #documentNodes(): DocumentNode[] {
    return BatchNode.getDescendants(this, NodeLevel.Document);
  }

  #writeLists(roots: readonly BatchNode[], taskMode: boolean) {
    const renumberPages = !ZRConfig.isSaaS || !this.serverBatchId;
    return _addNodeValues(roots, { taskMode, renumberPages, profile: this.#profile });
  }

  /** Keeps `rootLevelFlags` true to the first folder's documents. */
  #followDocuments(): void {
    const documents = this.firstFolder?.children;
    const update = ({ modification, items }: ListChange<DocumentNode>) => {
      for (const { uid, flags } of items) {
        const added = modification === "Added" && flags.length > 0 ? { [uid]: [...flags] } : {};
        this.#updateRootFlags("DocumentFlags", (key) => key !== `${uid}`, added);
        if (modification === "Deleted") this.clearFieldFlags(uid);
      }
    };
    update({ modification: "Added", items: [...(documents ?? [])] });
    this.#unfollowDocuments?.();
    this.#unfollowDocuments = documents?.changed.subscribe((change) => {
      update(change);
      this.#documentChanges.next(change);
    });
  }

  /** A kind that is left without entries is removed. */
  #updateRootFlags(
    kind: FlagKind,
    keeps: (key: string) => boolean,
    added: Record<string, string[]> = {},
  ): void {
    const { [kind]: old = {}, ...others } = this.rootLevelFlags;
    const entries = [...Object.entries(old).filter(([key]) => keeps(key)), ...Object.entries(added)];
    this.rootLevelFlags = entries.length ? { ...others, [kind]: Object.fromEntries(entries) } : others;
  }
}
