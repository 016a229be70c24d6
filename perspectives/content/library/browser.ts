import {
  type ContentObject,
  joinFilters,
  objectPath,
  readContentObject,
  readObject,
  readPage,
  rootFolderId,
} from "#perspectives/content/objects";
import { buildCmsFilterExpression } from "#shell/cms";
import { createList, type FilterRow, type List } from "#shell/widgets";
import { learnNames } from "./folder-names.ts";
import { objectColumns } from "./object-columns.tsx";
import { searchPages, type Wanted } from "./page-search.ts";

export interface BrowserScope {
  /** The open folder or case; none until the first one is read. */
  root: ContentObject | null;
  /** True for the latest versions, false for all of them; without it the service decides. */
  latest?: boolean;
}

/** Where a browser starts. */
export interface StartPlace {
  folderId: string;
  /** An object in the folder that should be on screen. */
  wanted?: ContentObject;
}

interface BrowserOptions {
  /** Lists folders alone. */
  foldersOnly?: boolean;
  findStart?(): Promise<StartPlace>;
}

export interface Browser {
  list: List<ContentObject, BrowserScope>;
  /** Enters a folder or a case. It stays where it is when that can't be read. */
  open(id: string, kind: "folder" | "case" | "any"): Promise<void>;
  /** Goes to the folder above, to the page with the folder just left. */
  up(): Promise<void>;
}

/** How a folder was looked at when it was left. */
interface View {
  page: number;
  filters: readonly FilterRow[];
}

const versionsFilter = (latest: boolean | undefined): string => {
  if (latest === undefined) return "";
  return latest ? "latest eq 'true'" : "(latest eq 'false' or latest eq 'true')";
};

const startAtRoot = async (): Promise<StartPlace> => ({ folderId: rootFolderId });

/** Walks the folders and cases of the subscription, one open at a time. */
export function createBrowser({
  foldersOnly = false,
  findStart = startAtRoot,
}: BrowserOptions = {}): Browser {
  const views = new Map<string, View>();
  /** What the next load has to bring on screen. */
  let wanted: Wanted | null = null;

  const list = createList<ContentObject, BrowserScope>({
    scope: { root: null },
    rowsPerPage: 25,
    async load({ scope: { root, latest }, filters, signal, ...query }) {
      if (!root) return start();
      const filter = joinFilters(
        foldersOnly ? "category eq 'folder'" : "",
        versionsFilter(latest),
        buildCmsFilterExpression(filters, objectColumns),
      );
      const path = `${objectPath(root)}/${root.category === "folder" ? "items" : "case-node-instance-children"}`;
      const read = (page: number) => readPage(path, { ...query, page, filter, signal }, readContentObject);
      const search = wanted;
      wanted = null;
      return search ? searchPages(search, query.page, query.rowsPerPage, read, signal) : read(query.page);
    },
  });

  /** Takes over from the load that found no open folder. */
  async function start() {
    const { folderId, wanted: object } = await findStart();
    const root = await readRoot(folderId, "any");
    if (!root) return { message: "The start folder can't be read." };
    enter(root, object && { id: object.id, kind: "url" }, object?.latest === false ? { latest: false } : {});
    if (object) list.select(object);
    return { rows: [], total: 0 };
  }

  function enter(root: ContentObject, next: Wanted | undefined, scope: Partial<BrowserScope> = {}): void {
    const { scope: present, page, filters } = list.state();
    if (present.root) views.set(present.root.id, { page, filters });
    const view = next?.kind === "goTo" ? views.get(root.id) : undefined;
    wanted = next ?? null;
    list.change({
      scope: { ...present, ...scope, root },
      page: view?.page ?? 0,
      filters: view?.filters ?? [],
    });
  }

  return {
    list,
    async open(id, kind) {
      const root = await readRoot(id, kind);
      if (root) enter(root, undefined);
    },
    async up() {
      const left = list.state().scope.root;
      if (!left?.parent_folder_id) return;
      const root = await readRoot(left.parent_folder_id, "any");
      if (!root) return;
      list.select(left);
      enter(root, { id: left.id, kind: "goTo" });
    },
  };
}

async function readRoot(id: string, kind: "folder" | "case" | "any"): Promise<ContentObject | null> {
  console.log(`Getting root folder for ${id} as ${kind === "any" ? "unknown" : kind}`);
  const root = await readObject(id, kind);
  if (root) learnNames(root);
  return root;
}
