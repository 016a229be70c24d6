import {
  type ContentObject,
  joinFilters,
  objectPath,
  readContentObject,
  readPage,
} from "#perspectives/content/objects";
import { buildCmsFilterExpression } from "#shell/cms";
import { createList } from "#shell/widgets";
import { objectColumns } from "./object-columns.tsx";

export interface LibraryScope {
  /** The open folder or case. */
  root: ContentObject | null;
}

/** The objects of the open folder. */
export const libraryList = createList<ContentObject, LibraryScope>({
  scope: { root: null },
  rowsPerPage: 25,
  async load({ scope: { root }, filters, ...query }) {
    const folder = root ?? { category: "folder", type: "cms_folder", id: "subscription-root" };
    const items = folder.category === "folder" ? "items" : "case-node-instance-children";
    const filter = joinFilters(buildCmsFilterExpression(filters, objectColumns));
    return readPage(`${objectPath(folder)}/${items}`, { ...query, filter }, readContentObject);
  },
});
