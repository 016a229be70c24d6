import { buildCmsFilterExpression, cmsCondition } from "#content/cms";
import { type ContentObject, joinFilters, readContentObject, readPage } from "#content/objects";
import { createList } from "#shell/widgets";
import { objectColumns } from "../library/object-columns.tsx";
import { filesPath } from "./sources.ts";
import { pathsFrom } from "./tree.ts";

export interface Taxonomy {
  /** "folders", "dynamic" or "static". */
  kind: string;
  /** The type of the listed files, and its attribute that holds paths. */
  type: string;
  attribute: string;
  /** "Relative" includes the paths below the selected node, "Absolute" doesn't. */
  mode: string;
  allVersions: boolean;
  /** The chosen file of a static taxonomy. */
  file: { name: string; paths: readonly string[] } | null;
  /** Id of the selected node; "" for none. */
  selected: string;
  /** The paths that were known when the node was selected. The filter language can't ask for a value's beginning. */
  paths: readonly string[];
}

const initial: Taxonomy = {
  kind: "folders",
  type: "cms_file",
  attribute: "",
  mode: "Relative",
  allVersions: false,
  file: null,
  selected: "",
  paths: [],
};

function selectionClauses({ kind, attribute, mode, selected, paths }: Taxonomy): string[] {
  if (selected === "") return [];
  if (kind === "folders") return [cmsCondition("parent_folder_id", "eq", selected)];
  const wanted = mode === "Relative" ? pathsFrom(selected, paths) : [selected];
  return wanted.map((path) => cmsCondition(attribute, "contains", path, { repeating: true }));
}

/** The files of the selected node; all files of the type while none is selected. */
export const files = createList<ContentObject, Taxonomy>({
  scope: initial,
  load({ scope, filters, ...query }) {
    const clauses = selectionClauses(scope).join(" or ");
    const filter = joinFilters(
      scope.allVersions ? "(latest eq 'true' or latest eq 'false')" : "latest eq 'true'",
      clauses && `(${clauses})`,
      buildCmsFilterExpression(filters, objectColumns),
    );
    return readPage(filesPath(scope.type), { ...query, filter, isAction: true }, readContentObject);
  },
});

export const useTaxonomy = (): Taxonomy => files.useState(({ scope }) => scope);

export const changeTaxonomy = (changes: Partial<Taxonomy>): void =>
  files.change({ scope: { ...files.state().scope, ...changes } });

/** A change that leads to another tree, in which nothing is selected. */
export const changeSource = (changes: Partial<Taxonomy>): void =>
  changeTaxonomy({ ...changes, selected: "" });
