import { ArrowSquareOutIcon } from "@phosphor-icons/react";
import { create, type StoreApi, type UseBoundStore } from "zustand";
import { createTurns } from "#base/load";
import { success } from "#base/result";
import { buildCmsFilterExpression, cmsCondition } from "#content/cms";
import {
  type ContentObject,
  everyVersion,
  fetchObject,
  isContainer,
  isSameFile,
  joinFilters,
  objectPath,
  readCmsPage,
  readContentObject,
  readObject,
  rootFolderId,
} from "#content/objects";
import { notify } from "#shell/context";
import type { ApiResult } from "#shell/net";
import { confirmLeave, createList, type FilterRow, type List, type RowAction } from "#shell/widgets";
import { findFolder, loadPathNames } from "./folder-names.ts";
import { objectColumns } from "./object-columns.tsx";
import { searchPages, type Wanted } from "./page-search.ts";
import { readOnce } from "./read-once.ts";

interface BrowserScope {
  /** True for the latest versions, false for all of them; without it the service decides. */
  latest?: boolean;
}

/** Where a browser starts. */
export interface StartPlace {
  folderId: string;
  /** The folder may be gone, or closed to the user; the root opens then. */
  isRemembered?: boolean;
  /** An object in the folder that should be on screen. */
  wanted?: ContentObject;
}

interface BrowserOptions {
  /** Lists folders alone. */
  foldersOnly?: boolean;
  findStart?(): Promise<StartPlace>;
  /** Called with each folder that is opened. */
  onEnter?(folder: ContentObject): void;
}

type FolderKind = "folder" | "case" | "any";

interface OpenFolder {
  /** The open folder or case; none until the first one is read. */
  root: ContentObject | null;
}

export interface Browser {
  useFolder: UseBoundStore<StoreApi<OpenFolder>>;
  /** What lies in the open folder. */
  list: List<ContentObject, BrowserScope>;
  /** Enters the folder or case of a row. */
  openAction: RowAction<ContentObject>;
  /**
   * Enters a folder or a case, at the page with an object in it when one is given. It stays where it is when the folder
   * can't be read.
   */
  open(id: string, kind: FolderKind, object?: ContentObject): Promise<void>;
  /** Goes to the folder above, to the page with the folder just left. */
  up(): Promise<void>;
  /** Opens the start folder ahead of the screen that will show it. */
  prepare(): void;
  /** Reloads folder and list after a change. If the folder was deleted, its parent opens. */
  refresh(): Promise<void>;
}

/** The page and filters of a folder when it was left. */
interface View {
  page: number;
  filters: readonly FilterRow[];
}

const versionsFilter = (latest: boolean | undefined): string => {
  if (latest === undefined) return "";
  return latest ? "latest eq 'true'" : everyVersion;
};

const startAtRoot = async (): Promise<StartPlace> => ({ folderId: rootFolderId });

/** The state of a folder browser: one open folder or case, and its list. */
export function createBrowser({
  foldersOnly = false,
  findStart = startAtRoot,
  onEnter,
}: BrowserOptions = {}): Browser {
  const useFolder = create<OpenFolder>(() => ({ root: null }));
  const views = new Map<string, View>();
  /** The object whose page the next load must find. */
  let wanted: Wanted | null = null;
  const startOpening = createTurns();

  const list = createList<ContentObject, BrowserScope>({
    scope: {},
    rowsPerPage: 25,
    sort: "name",
    isSuccessor: isSameFile,
    async load({ scope: { latest }, filters, signal, ...query }) {
      const { root } = useFolder.getState();
      if (!root) return start();
      const filter = joinFilters(
        foldersOnly ? "category eq 'folder'" : "",
        versionsFilter(latest),
        buildCmsFilterExpression(filters, objectColumns),
      );
      const path = `${objectPath(root)}/${root.category === "folder" ? "items" : "case-node-instance-children"}`;
      const read = (page: number) => readCmsPage(path, { ...query, page, filter, signal }, readContentObject);
      const search = wanted;
      wanted = null;
      if (!search) return read(query.page);
      /** Starts a new load. */
      const searchUnfiltered = (order: { sort?: "name"; order?: "asc" } = {}) => {
        wanted = search;
        list.replace({ filters: [], ...order });
      };
      const expectPage = async () => {
        // Only the names of all objects lead to a page.
        if (query.sort !== "name" || filters.length > 0) {
          searchUnfiltered({ sort: "name", order: "asc" });
          return 0;
        }
        const isBefore = query.order === "desc" ? "gt" : "lt";
        const before = cmsCondition("lower(name)", isBefore, search.name.toLowerCase());
        const count = { page: 0, rowsPerPage: 1, sort: "", order: query.order, signal };
        const answer = await readCmsPage(
          path,
          { ...count, filter: joinFilters(filter, before) },
          readContentObject,
        );
        return answer.ok ? Math.floor((answer.data.total ?? 0) / query.rowsPerPage) : 0;
      };
      const answer = await searchPages(search, query.page, query.rowsPerPage, read, expectPage, signal);
      const isHidden = answer.ok && !answer.data.rows.some(({ id }) => id === search.id);
      if (isHidden && filters.length > 0 && !signal.aborted) searchUnfiltered();
      return answer;
    },
  });

  /** Opens the start folder, which starts a new load of the list. */
  async function start() {
    const { folderId, isRemembered, wanted: object } = await findStart();
    // The list shows a failure.
    const read = (id: string) => readRoot(id, "any", true);
    const first = await read(folderId);
    const isGone = isRemembered && !first.ok && (first.status === 403 || first.status === 404);
    const root = isGone ? await read(rootFolderId) : first;
    if (!root.ok) {
      // Somebody may read a linked object, but not the folder that it lies in.
      if (object) list.select(object);
      return root;
    }
    // Another folder may have been opened meanwhile.
    if (!useFolder.getState().root) enter(root.data, object, "url");
    return success({ rows: [], total: 0 });
  }

  function show(root: ContentObject): void {
    useFolder.setState({ root });
    onEnter?.(root);
  }

  function enter(root: ContentObject, object?: ContentObject, kind: Wanted["kind"] = "goTo"): void {
    confirmLeave(() => {
      const { scope, page, filters } = list.state();
      const left = useFolder.getState().root;
      if (left) views.set(left.id, { page, filters });
      const view = object && views.get(root.id);
      show(root);
      wanted = object ? { id: object.id, name: object.name, kind } : null;
      // The selection follows its object into the rows that are being loaded.
      list.select(object ?? null);
      list.replace({
        scope: object?.latest === false ? { latest: false } : scope,
        page: view?.page ?? 0,
        filters: view?.filters ?? [],
      });
    }, list.details);
  }

  /** With a folder that is `known`, its contents are asked for at once. It is read all the same, since a row may be old. */
  async function open(
    id: string,
    kind: FolderKind,
    object?: ContentObject,
    known: ContentObject | undefined = findFolder(id),
  ): Promise<void> {
    await confirmLeave(async () => {
      const isLast = startOpening();
      const left = useFolder.getState().root;
      const reading = readRoot(id, kind);
      if (known) enter(known, object);
      const root = await reading;
      if (!isLast()) return;
      if (root.ok && known) show(root.data);
      else if (root.ok) enter(root.data, object);
      else if (known && left) enter(left, known);
    }, list.details);
  }

  return {
    useFolder,
    list,
    open,
    openAction: {
      id: "openFolder",
      label: "Open",
      icon: ArrowSquareOutIcon,
      place: "row",
      opens: true,
      show: isContainer,
      run: (row) => open(row.id, row.category === "case" ? "case" : "folder", undefined, row),
    },
    prepare: () => void list.prepare(),
    async up() {
      const left = useFolder.getState().root;
      if (left?.parent_folder_id) await open(left.parent_folder_id, "any", left);
    },
    async refresh() {
      const { root } = useFolder.getState();
      const reloaded = list.reload();
      if (!root) return reloaded;
      const present = await readObject(root.id, "any", { quiet: true });
      // The user may have entered another folder meanwhile.
      if (useFolder.getState().root?.id !== root.id) return;
      if (present.ok) {
        loadPathNames(present.data);
        useFolder.setState({ root: present.data });
      } else if (present.status !== 404)
        notify("error", `${root.name} could not be reloaded.|${present.reason}`);
      else {
        notify("warning", `${root.name} no longer exists.`);
        return open(root.parent_folder_id || rootFolderId, "any");
      }
      await reloaded;
    },
  };
}

async function readRoot(id: string, kind: FolderKind, quiet = false): Promise<ApiResult<ContentObject>> {
  console.log(`Getting root folder for ${id} as ${kind === "any" ? "unknown" : kind}`);
  const path = objectPath({ category: kind, type: `cms_${kind}`, id });
  const root = await readOnce("browser", path, () => fetchObject(path, { quiet }));
  if (root.ok) loadPathNames(root.data);
  return root;
}
