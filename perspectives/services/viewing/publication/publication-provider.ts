import { createStore } from "zustand";
import { type ContentObject, fetchObject, objectPath } from "#content/objects";
import {
  followPublication,
  markupIdOf,
  type Publication,
  queryPublications,
  requestPublication,
} from "#content/publications";
import { listRenditions, type Rendition } from "#content/renditions";
import { appContext } from "#shell/context";
import {
  findViewerRendition,
  isPrimary,
  keepsViewerData,
  readViewerRendition,
  rememberAsRendition,
  rememberInProperty,
  type StorageGeneration,
} from "./viewer-data.ts";

export const activityTexts = {
  entireDoc: "Reading document object from CMS",
  blobDiv: "Getting the rendition data",
  refreshLabel: "Getting the data from the Publication service",
  publicationList: "Querying the publication service",
  publicationListRetry: "Querying the publication service (retry)",
  docRenditions: "Listing the document renditions",
  sendToTransform: "Sending the document to the Publication service",
};

export interface ProviderOptions {
  /** A viewer rendition to read, in place of looking for one. */
  rendition?: Rendition;
  /** Wins over the markup id that the configuration gives. */
  inMarkupId?: string;
  /** With several publications, takes the first. */
  loadFirstPub?: boolean;
}

export interface ProviderState {
  docObject: ContentObject;
  /** Complete or failed. */
  publication?: Publication;
  /** The publications to choose from, when there are several. */
  publicationArray: Publication[];
  primary?: Rendition;
  /** The rendition that keeps the publication's record. */
  viewerRendition?: Rendition;
  cssVersion: StorageGeneration;
  /** The source of the document's markups; "" leaves it to the viewer. */
  markupId: string;
  /** None exists that could be shown. False after a failed lookup, when a new one might be a duplicate. */
  needsPublication: boolean;
  /** What it is doing now. */
  activity?: keyof typeof activityTexts;
  message: string;
}

/** No failure: every document starts without one. */
export const noRendition = "Viewer rendition not found!";

/** Finds the publication of an object, or creates one, and follows it until the service has finished it. */
export class PublicationProvider {
  readonly store;
  readonly #options: ProviderOptions;
  readonly #signal: AbortSignal;

  /** @param signal ends its requests and its polling */
  constructor(docObject: ContentObject, options: ProviderOptions, signal: AbortSignal) {
    const { cssVersion } = appContext();
    this.store = createStore<ProviderState>(() => ({
      docObject,
      publicationArray: [],
      cssVersion: generationOf(docObject.download_url) ?? cssVersion,
      markupId: options.inMarkupId || markupIdOf(docObject),
      needsPublication: false,
      activity: "entireDoc",
      message: "",
    }));
    this.#options = options;
    this.#signal = signal;
  }

  /** Looks for the publication: in a viewer rendition, else in the publication service. */
  find(): Promise<void> {
    return this.#run(async () => {
      if (!(await this.#readObject())) return;
      const { rendition } = this.#options;
      if (rendition) return this.#readRendition(rendition);
      this.#set({ activity: "docRenditions" });
      const renditions = await listRenditions(this.store.getState().docObject, this.#signal);
      if (!renditions.ok) return this.#set({ message: renditions.reason });
      const primary = renditions.data.findLast(isPrimary);
      if (primary) this.#set({ primary, cssVersion: primary.source ? "v3" : "v2" });
      const viewerRendition = findViewerRendition(renditions.data);
      if (viewerRendition) return this.#readRendition(viewerRendition);
      this.#set({ message: noRendition });
      await this.#query();
    });
  }

  /** Takes one of several publications. */
  choose({ id }: Publication): Promise<void> {
    return this.#run(() => this.#follow(id));
  }

  /** Sends the document to the publication service. The object keeps no record of a "temp" publication. */
  send(mode: "default" | "temp"): Promise<void> {
    return this.#run(async () => {
      const { docObject: object, primary, cssVersion, viewerRendition } = this.store.getState();
      if (!primary) return this.#set({ message: "The document has no content." });
      // Somebody else may have sent it since. Of two publications everybody would have to choose one, each with its own markups.
      this.#set({ activity: "publicationList" });
      const found = await queryPublications(object.id, { signal: this.#signal, isAction: true });
      for (const { id } of found.ok ? found.data : []) {
        await this.#follow(id);
        if (this.store.getState().publication?.status === "Complete") return;
      }
      this.#set({ activity: "sendToTransform" });
      const isTemporary = mode === "temp" || !keepsViewerData();
      const created = await requestPublication(
        { object, name: primary.name, content: primary, isTemporary },
        "on-demand",
      );
      if (!created.ok) {
        const message =
          "status" in created && created.status >= 200 && created.status < 300
            ? "Publication did not return an ID."
            : "Publication creation failed, check drawer or console";
        return this.#set({ message, needsPublication: true });
      }
      await this.#follow(created.data.id);
      const { publication } = this.store.getState();
      if (isTemporary || publication?.status !== "Complete") return;
      await rememberInProperty(object, publication.id);
      if (!viewerRendition && !(await rememberAsRendition(object, publication, cssVersion)))
        this.#set({ message: "Could not create rendition, check log" });
    });
  }

  async #run(work: () => Promise<unknown>): Promise<void> {
    this.#set({ publication: undefined, publicationArray: [], needsPublication: false, message: "" });
    await work();
    this.#set({ activity: undefined });
  }

  /** Rows of lists lack the properties of types other than the base type. */
  async #readObject(): Promise<boolean> {
    const { type, id } = this.store.getState().docObject;
    if (type === "cms_file") return true;
    this.#set({ activity: "entireDoc" });
    const read = await fetchObject(objectPath({ category: "file", type, id }), { signal: this.#signal });
    this.#set(
      read.ok ? { docObject: read.data } : { message: `Could not read file type ${type} with id ${id}` },
    );
    return read.ok;
  }

  async #readRendition(viewerRendition: Rendition): Promise<void> {
    this.#set({ activity: "blobDiv", viewerRendition });
    const id = await readViewerRendition(viewerRendition, this.#signal);
    if (!id.ok) return this.#set({ message: id.reason, needsPublication: true });
    if (await this.#follow(id.data)) return;
    this.#set({ viewerRendition: undefined });
    await this.#query();
  }

  async #query(): Promise<void> {
    const ask = (activity: ProviderState["activity"]) => {
      this.#set({ activity });
      return queryPublications(this.store.getState().docObject.id, { signal: this.#signal, isAction: true });
    };
    let found = await ask("publicationList");
    if (found.status === 500) found = await ask("publicationListRetry");
    if (!found.ok) return this.#set({ message: found.reason, needsPublication: found.status === 500 });
    const [first, second] = found.data;
    if (second) {
      const message = `Publication service returned ${found.data.length} results, expected exactly 1.`;
      console.log(message);
      if (!this.#options.loadFirstPub) return this.#set({ message, publicationArray: found.data });
    }
    if (first) await this.#follow(first.id);
    else this.#set({ needsPublication: true });
  }

  /** Answers false if the service no longer has the publication. */
  async #follow(id: string): Promise<boolean> {
    this.#set({ activity: "refreshLabel", message: "" });
    const read = await followPublication(id, this.#signal);
    if (read.ok) this.#finish(read.data);
    else this.#set({ message: read.reason });
    return read.ok || !("status" in read) || read.status !== 404;
  }

  #finish(publication: Publication): void {
    const { id, status, errors } = publication;
    if (!status) {
      this.#set({ message: `The Publication did not return a proper response for the id: ${id}.` });
      return;
    }
    const problems = [
      `There is an error in the Publication. Check the publication with id: ${id}.`,
      ...errors,
    ];
    const hasFailed = status === "Failed";
    this.#set({ publication, needsPublication: hasFailed, message: hasFailed ? problems.join(" ") : "" });
  }

  #set(changes: Partial<ProviderState>): void {
    this.store.setState(changes);
  }
}

function generationOf(link: string): StorageGeneration | undefined {
  if (link.includes("/v2/content/")) return "v2";
  return link.includes("/v3/files/") ? "v3" : undefined;
}
