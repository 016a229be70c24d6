import { buildCmsFilterExpression, cmsCondition } from "#content/cms";
import {
  type ContentObject,
  isSameFile,
  joinFilters,
  readCmsPage,
  readContentObject,
} from "#content/objects";
import { createList } from "#shell/widgets";
import { objectColumns } from "../browser/object-columns.tsx";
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
  /** The paths that were known when the node was selected. */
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

/** Characters of clauses that a server can be expected to take in an address. */
const maxClauseLength = 4000;

function selectionClauses({ kind, attribute, mode, selected, paths }: Taxonomy): string[] {
  if (selected === "") return [];
  if (kind === "folders") return [cmsCondition("parent_folder_id", "eq", selected)];
  const holds = (path: string) => cmsCondition(attribute, "contains", path, { repeating: true });
  if (mode === "Absolute") return [holds(selected)];
  // "contains" is the operator for repeating attributes, so a pattern is only the way out for very many paths.
  const clauses = pathsFrom(selected, paths).map(holds);
  if (clauses.join().length <= maxClauseLength) return clauses;
  return [holds(selected), cmsCondition(attribute, "like", `${selected}/%`)];
}

/** The files of the selected node; all files of the type while none is selected. */
export const files = createList<ContentObject, Taxonomy>({
  scope: initial,
  isSuccessor: isSameFile,
  load({ scope, filters, ...query }) {
    const clauses = selectionClauses(scope).join(" or ");
    const filter = joinFilters(
      scope.allVersions ? "(latest eq 'true' or latest eq 'false')" : "latest eq 'true'",
      clauses && `(${clauses})`,
      buildCmsFilterExpression(filters, objectColumns),
    );
    return readCmsPage(filesPath(scope.type), { ...query, filter, isAction: true }, readContentObject);
  },
});

export const useTaxonomy = (): Taxonomy => files.useState(({ scope }) => scope);

export const changeTaxonomy = (changes: Partial<Taxonomy>): void =>
  files.replace({ scope: { ...files.state().scope, ...changes } });

/** A change that leads to another tree, in which nothing is selected. */
export const changeSource = (changes: Partial<Taxonomy>): void =>
  changeTaxonomy({ ...changes, selected: "" });
