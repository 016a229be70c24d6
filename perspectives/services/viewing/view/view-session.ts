import { createStore } from "zustand";
import { readRecord, readText } from "#base/json";
import type { ContentObject } from "#content/objects";
import { type Publication, readPublication } from "#content/publications";
import { notify } from "#shell/context";
import { confirmLeave } from "#shell/widgets";
import type { ViewerLayout } from "#viewer";
import { exportActions } from "../exports/export-names.ts";
import { handleExportResult } from "../exports/export-results.ts";
import { layoutEvents } from "../layouts/layout-events.ts";
import { layoutPresets, type PresetName } from "../layouts/presets.ts";
import { paced, type SourceDocument, type Viewer } from "../script/viewer.ts";
import { reportLibraryMarkups } from "./library-markups.ts";

type CurrentDocument = Publication | (SourceDocument & { id: string; status: "csr" });

export type LayoutName = PresetName | "Custom";

interface ViewState {
  markupsAvailable: boolean;
  currentDocument?: CurrentDocument;
  layoutName?: LayoutName;
}

/** What the View perspective does with its viewer. */
export class ViewSession {
  readonly store = createStore<ViewState>(() => ({ markupsAvailable: false }));
  readonly #viewer: Viewer;
  /** The last choice, so that a layout that waits for markups doesn't replace a later one. */
  #chosen?: ViewerLayout;
  /** Ends the look for markups in the library with the document that it is for. */
  #looking = new AbortController();

  constructor(viewer: Viewer) {
    this.#viewer = viewer;
    viewer.listen("close", () => confirmLeave(() => this.#close()));
    for (const action of exportActions) {
      viewer.listen(`exportSuccess-${action}`, async (record) => {
        const result = await handleExportResult(readPublication(record), action);
        if (!result.ok) notify("error", result.reason);
      });
    }
  }

  /** Applies a preset, or the editor's layout. One with markup tools waits until they have loaded. */
  async chooseLayout(layoutName: LayoutName, customLayout: ViewerLayout = {}): Promise<void> {
    const layout = structuredClone(layoutName === "Custom" ? customLayout : layoutPresets[layoutName]);
    if (Object.keys(layout).length === 0) return;
    this.#chosen = layout;
    for (const name of layoutEvents(layout)) this.#viewer.listen(name);
    if (!this.store.getState().markupsAvailable && JSON.stringify(layout).includes("MarkupPane")) {
      console.log(
        "Selected config with markups but markups are not available yet, running the function to enable them",
      );
      await this.#enableMarkups();
      if (this.#chosen !== layout) return;
    }
    this.store.setState({ layoutName });
    await this.#viewer.invokeViewerApi("setLayout", layout);
  }

  async openPublication(publication: Publication): Promise<void> {
    const { id, status, errors } = publication;
    if (status !== "Complete")
      return notify(
        "error",
        `The publication ${id} can't be shown: its status is ${status}.|${errors.join(" ")}`,
      );
    this.#looking.abort();
    this.store.setState({ currentDocument: publication });
    await this.showCurrentDocument(null, true);
  }

  /** Has the viewer render a file of the library by itself. */
  async openSourceDocument(object: ContentObject): Promise<void> {
    const { download_url, mime_type, name } = object;
    this.#looking.abort();
    this.#looking = new AbortController();
    const { signal } = this.#looking;
    const source = { sourceFile: download_url, formatHint: mime_type, filenameHint: name };
    const setDocument = (id: string) =>
      this.store.setState({ currentDocument: { ...source, id, status: "csr" } });
    if (this.store.getState().currentDocument) await this.#viewer.clear();
    setDocument("");
    const result = await this.#viewer.addSource(source, null);
    console.log(result);
    window.pubid = readText(readRecord(result).pid);
    const { currentDocument: current } = this.store.getState();
    if (!(current && "sourceFile" in current && current.sourceFile === download_url)) return;
    setDocument(window.pubid);
    await reportLibraryMarkups(object, AbortSignal.any([signal, this.#viewer.signal]));
  }

  /** Hands the current document to the viewer, with the markups of `markupId`. */
  async showCurrentDocument(markupId: string | null, clearFirst: boolean): Promise<void> {
    const { currentDocument: document, markupsAvailable } = this.store.getState();
    if (!document?.id) return;
    if (!markupsAvailable) await this.#enableMarkups();
    const viewer = this.#viewer;
    const show = () =>
      "record" in document
        ? viewer.invokeViewerApi("addPublication", document.record, true, markupId)
        : viewer.addSource(document, markupId);
    if (!clearFirst) return void show();
    await viewer.clear();
    // Another one may have been opened while the markups loaded.
    if (this.store.getState().currentDocument === document) await paced([show]);
  }

  async #close(): Promise<void> {
    this.#looking.abort();
    this.store.setState({ currentDocument: undefined });
    await this.#viewer.clear();
  }

  /** The viewer reports a failure itself, and goes on without markups. */
  async #enableMarkups(): Promise<void> {
    const result = await this.#viewer.invokeViewerApi("enableMarkups");
    this.store.setState({ markupsAvailable: result?.success === true });
  }
}
