/** Page images on demand: the requests that a host has yet to answer, and the cache of what it delivered. */
import type { DocumentNode, PageNode } from "#capture/library";
import type { PageInput } from "../api/input.ts";
import { BoundedQueue } from "./bounded-queue.ts";
import { _updatePageData, isImageLoaded } from "./load-batch.ts";

/** Consecutive pages of one document. */
export interface PageRequest {
  document: DocumentNode;
  pageIndex: number;
  pageCount: number;
  /** What the widget goes on with after the answer. */
  resume(): void;
}

/** How many pages one request asks for at most, so that paging forward seldom waits. */
const maxPagesPerRequest = 5;

export class PageImages {
  readonly #cachedPageList: BoundedQueue<PageNode>;
  /**
   * A host that gave every image isn't expected to answer `getPages`, so none of its images is dropped. Nor are
   * they once a table was completed: that needs every page, and would ask for the dropped ones each time.
   */
  #isCachingEnabled: boolean;
  readonly #unanswered: PageRequest[] = [];
  /** One page and one table completion wait at a time. A new request of the same kind replaces the old. */
  readonly #awaited = new Map<"page" | "table", PageRequest>();

  constructor(pages: readonly PageNode[]) {
    const capacity = Math.max(pages.length > 10 ? 5 : 1, Math.floor(pages.length / 10));
    this.#cachedPageList = new BoundedQueue(capacity);
    this.#cachedPageList.addItems(pages.filter(isImageLoaded).slice(0, capacity));
    this.#isCachingEnabled = !pages.every(isImageLoaded);
  }

  get isWaiting(): boolean {
    return this.#awaited.size > 0;
  }

  /** Waits for a page, and asks also for the missing ones right after it that no earlier request covers. */
  awaitPage(document: DocumentNode, pageIndex: number, resume: () => void): PageRequest {
    const limit = Math.min(maxPagesPerRequest, this.#cachedPageList.capacity);
    const pages = [...document.children].slice(pageIndex, pageIndex + limit);
    const isRequested = (position: number) =>
      this.#unanswered.some(
        (request) =>
          request.document === document &&
          position >= request.pageIndex &&
          position < request.pageIndex + request.pageCount,
      );
    const end = pages.findIndex(
      (page, offset) => offset > 0 && (isImageLoaded(page) || isRequested(pageIndex + offset)),
    );
    const pageCount = end < 0 ? pages.length : end;
    return this.#await("page", { document, pageIndex, pageCount, resume });
  }

  /** Waits for all pages that a document lacks, since they may bring their OCR. Nothing when it lacks none. */
  awaitDocument(document: DocumentNode, resume: () => void): PageRequest | undefined {
    const isMissing = [...document.children].map((page) => !isImageLoaded(page));
    const pageIndex = isMissing.indexOf(true);
    const pageCount = isMissing.lastIndexOf(true) + 1 - pageIndex;
    if (pageIndex < 0) return undefined;
    this.#isCachingEnabled = false;
    return this.#await("table", { document, pageIndex, pageCount, resume });
  }

  /** The answers may still come, and then only fill the cache. */
  stopWaiting(kind?: "page"): void {
    if (kind) this.#awaited.delete(kind);
    else this.#awaited.clear();
  }

  /**
   * Takes a host's answer. It names only its first page, so it counts for the oldest request that began
   * there; any other answer is for the active document and ends all waiting.
   */
  receive(pageIndex: number, inputs: readonly PageInput[], active: DocumentNode | undefined) {
    const position = this.#unanswered.findIndex((request) => request.pageIndex === pageIndex);
    const [request] = position < 0 ? [] : this.#unanswered.splice(position, 1);
    const pages = inputs.flatMap((input, offset) => {
      const page = (request?.document ?? active)?.children.get(pageIndex + offset);
      if (page) _updatePageData(page, input);
      return page ?? [];
    });
    const ended = [...this.#awaited].filter(([, awaited]) => !request || awaited === request);
    for (const [kind] of ended) this.#awaited.delete(kind);
    if (!request) this.#unanswered.length = 0;
    return { pages, ended: ended.map(([, awaited]) => awaited), wasRequested: request !== undefined };
  }

  /** Drops the images of the pages that these push out of the cache, but never that of `shown`. */
  _addToCache(pages: readonly PageNode[], shown: PageNode | undefined): void {
    if (!this.#isCachingEnabled) return;
    const cached = new Set(this.#cachedPageList);
    for (const page of pages.filter((page) => isImageLoaded(page) && !cached.has(page))) {
      let dropped = this.#cachedPageList.add(page);
      if (dropped && dropped === shown) dropped = this.#cachedPageList.add(dropped);
      if (dropped?.file) dropped.file.url = "";
    }
  }

  #await(kind: "page" | "table", request: PageRequest): PageRequest {
    this.#unanswered.push(request);
    this.#awaited.set(kind, request);
    return request;
  }
}
