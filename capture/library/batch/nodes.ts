/** The tree of a batch: the batch at level 7, folders at 6 to 2, documents at 1, pages at 0. */
import { type JsonRecord, readList, readRecord } from "#base/json";
import { assignFromJson, JsonTarget } from "../base/json.ts";
import { NotifyingObject } from "../base/notifications.ts";
import { ObservableList } from "../base/observable-list.ts";
import { type JsonStore, loadFrom, saveTo } from "../base/storage.ts";
import { ZRError } from "../base/zr-error.ts";
import { CaptureDocument } from "../model/capture-document.ts";
import { ClassifyResults } from "../model/classify-results.ts";
import { CaptureFile } from "../wire/capture-file.ts";
import type { BatchValue } from "./batch-records.ts";
import { ImageFile } from "./image-file.ts";

export const NodeLevel = { Page: 0, Document: 1, Folder: 2, Batch: 7 } as const;

/** Page coordinates are pixels at this many dots per inch. */
const pageResolution = 96;

let lastUid = 10000;

/** A folder, and the base of all nodes. */
export class BatchNode<Child extends BatchNode = AnyNode> extends NotifyingObject {
  /** The nodes of `level` at or below `node`, depth first. */
  static getDescendants(node: BatchNode, level: 0): PageNode[];
  static getDescendants(node: BatchNode, level: 1): DocumentNode[];
  static getDescendants(node: BatchNode, level: 2): BatchNode<DocumentNode>[];
  static getDescendants(node: BatchNode, level: number): BatchNode[];
  static getDescendants(node: BatchNode, level: number): BatchNode[] {
    if (node.level <= level) return node.level === level ? [node] : [];
    return [...node.children].flatMap((child) => BatchNode.getDescendants(child, level));
  }

  static _getNextUniqueId(): number {
    return ++lastUid;
  }

  /** Makes all later uids larger than those of this tree. */
  static _updateNextUniqueId(root: BatchNode): void {
    if (root.uid >= lastUid) lastUid = root.uid + 1;
    for (const child of root.children) BatchNode._updateNextUniqueId(child);
  }

  uid = BatchNode._getNextUniqueId();
  level = 0;
  readonly values = new ObservableList<BatchValue>();
  readonly #children = new ObservableList<Child>();
  #parent: BatchNode | undefined;

  /** Given a parent, the node lies one level below it; the caller adds it to the parent's children. */
  constructor(parentOrJson?: unknown, target?: JsonTarget) {
    super();
    this.#children.changed.subscribe(({ modification, items }) => {
      if (modification === "Added") for (const child of items) child.#parent = this;
    });
    this.initialize(parentOrJson, target);
  }

  get children(): ObservableList<Child> {
    return this.#children;
  }

  get parent(): BatchNode | undefined {
    return this.#parent;
  }

  /** The batch. */
  get root(): BatchNode | undefined {
    return this.level === NodeLevel.Batch ? this : this.#parent?.root;
  }

  get key(): string {
    return "batchnode";
  }

  save(store: JsonStore): Promise<unknown> {
    return saveTo(store, this);
  }

  load(store: JsonStore): Promise<boolean> {
    return loadFrom(store, this);
  }

  /** Appends a new node of the kind that this level holds. */
  _addChild(uid?: number): BatchNode {
    const child = this.#createChild();
    child.uid = uid ?? child.uid;
    if (child instanceof PageNode) child.nodeId = uid;
    this.#children.add(child as Child);
    return child;
  }

  override toJson(target?: JsonTarget): JsonRecord {
    return { ...super.toJson(target), children: this.#children.toJson(target) };
  }

  override fromJson(json: unknown, target?: JsonTarget): this {
    if (!json) return this;
    assignFromJson(json, this, target, undefined, this.nestedKeys());
    const children = readList(readRecord(json).children).map((entry) =>
      this.#createChild().fromJson(entry, target),
    );
    this.#children.clear();
    this.#children.addRange(children as Child[]);
    BatchNode._updateNextUniqueId(this);
    return this;
  }

  /** The keys that a subclass reads itself. */
  protected nestedKeys(): string[] {
    return [];
  }

  protected initialize(parentOrJson: unknown, target?: JsonTarget): void {
    if (parentOrJson instanceof BatchNode) {
      this.#parent = parentOrJson;
      this.level = parentOrJson.level - 1;
    } else if (parentOrJson) {
      this.fromJson(parentOrJson, target);
    }
  }

  #createChild(): BatchNode {
    if (this.level === NodeLevel.Document) return new PageNode(this);
    if (this.level === NodeLevel.Folder) return new DocumentNode(this);
    if (this.level > NodeLevel.Folder && this.level <= NodeLevel.Batch) return new BatchNode(this);
    throw new ZRError(`Cannot add child to level ${this.level} node`);
  }
}

interface AnyNode extends BatchNode<AnyNode> {}

/** What a user can flag: a document or a page. */
abstract class FlaggableNode<Child extends BatchNode> extends BatchNode<Child> {
  flags: string[] = [];

  /** The flags as the service writes them, separated by commas. */
  get flaggedReason(): string {
    return this.flags.join(",");
  }

  set flaggedReason(reason: string) {
    this.flags = reason ? reason.split(",") : [];
  }
}

export class DocumentNode extends FlaggableNode<PageNode> {
  /** Closed at both ends, so that it is no part of another document's key. */
  static generateFieldFlagKey(documentUid: number): string {
    return `[${documentUid}]`;
  }

  override level: number = NodeLevel.Document;
  document: CaptureDocument | undefined;

  constructor(parentOrJson?: unknown, target?: JsonTarget) {
    super();
    this.initialize(parentOrJson, target);
  }

  /** The pages are all the pages of one PDF file, in its order. */
  isCompletePdfDocument(): boolean {
    const pages = [...this.children];
    const fileId = pages[0]?.pdfFileId;
    const isInPlace = (page: PageNode, index: number) =>
      page.pdfFileId === fileId &&
      (page.pdfPageIndex ?? index) === index &&
      (page.pdfPageCount ?? pages.length) === pages.length;
    return Boolean(fileId) && pages.every(isInPlace);
  }

  override fromJson(json: unknown, target?: JsonTarget): this {
    const { document } = readRecord(json);
    this.document = document ? new CaptureDocument(document, formOf(document, target)) : undefined;
    return super.fromJson(json, target);
  }

  protected override nestedKeys(): string[] {
    return ["document"];
  }
}

export class PageNode extends FlaggableNode<never> {
  /** What the document's values hold as their `pageId`. */
  id: number | undefined;
  /** Set for a page of a task. */
  nodeId: number | undefined;
  file: CaptureFile | undefined;
  classifyResults: ClassifyResults | undefined;
  /** The PDF file that the page comes from, and where known its place in it. */
  pdfFileId = "";
  pdfPageIndex: number | undefined;
  pdfPageCount: number | undefined;
  thumbnailUrl = "";

  constructor(parentOrJson?: unknown, target?: JsonTarget) {
    super();
    this.initialize(parentOrJson, target);
  }

  /** Image pixels for each unit of the page coordinates. The OCR's resolution counts first, then the file's. */
  get imageScale(): { x: number; y: number } {
    const ocr = this.classifyResults?.fullPageOcrData?.resolution;
    const image = this.file instanceof ImageFile ? this.file : undefined;
    // Readers put 0 or 1 for a resolution that they don't know.
    const scale = (...resolutions: (number | undefined)[]) =>
      (resolutions.find((dpi = 0) => dpi > 1) ?? pageResolution) / pageResolution;
    return { x: scale(ocr?.horizontal, image?.xResolution), y: scale(ocr?.vertical, image?.yResolution) };
  }

  override fromJson(json: unknown, target?: JsonTarget): this {
    const { file, classifyResults } = readRecord(json);
    const FileClass = "imageId" in readRecord(file) ? ImageFile : CaptureFile;
    this.file = file ? new FileClass(file, target) : undefined;
    this.classifyResults = classifyResults
      ? new ClassifyResults(classifyResults, formOf(readRecord(classifyResults).UimData, target))
      : undefined;
    return super.fromJson(json, target);
  }

  protected override nestedKeys(): string[] {
    return ["file", "classifyResults"];
  }
}

/** A document that was written without a target has the page form, which a reader without a target would miss. */
const formOf = (document: unknown, target: JsonTarget | undefined) =>
  "docTypeName" in readRecord(document) ? JsonTarget.CreateCopy : target;

/** One line for a node and for each node below it, indented by depth. */
export function describeNode(node: BatchNode, indent = "    "): string[] {
  const below = [...node.children].flatMap((child) => describeNode(child, `${indent}    `));
  const identity = `L=${node.level}, uid=${node.uid}`;
  if (node instanceof DocumentNode)
    return [`${indent}Doc: ${identity}, doctype=${node.document?.docTypeName}`, ...below];
  if (!(node instanceof PageNode)) return [`${indent}L${node.level}: ${identity}`, ...below];
  const { type, fileId, imageId, imageNumber, fileType, blankPage } = { ...new ImageFile(), ...node.file };
  return [
    `${indent}Page: ${identity}, type=${type}, fileId=${fileId}, imgId=${imageId}, imgNum=${imageNumber}, ` +
      `imgFileType=${fileType}, parent=${node.parent?.uid}, blank=${blankPage}, ` +
      `classif=${node.classifyResults?.documentTypeName}.`,
  ];
}
