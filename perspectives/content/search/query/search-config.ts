import { readList, readNumber, readRecord, readText } from "#base/json";

/** An attribute that a search can ask for, and show as a column of its results. */
export interface SearchColumn {
  /** The attribute's name in an object. */
  id: string;
  label: string;
  /** The attribute's data type. */
  type: string;
  /** How many decimals an amount shows at least: none in won or yen. Older searches don't say it. */
  decimals?: number;
  repeating: boolean;
  /** Every object has it. */
  system: boolean;
  /** Trait definition and instance of a trait's attribute; without an instance any may hold the value. */
  trait: string;
  traitInstance: string;
  /** Names in the search index, separated by commas. "<instance>" stands for the trait's instance. */
  search_name: string;
  sorting: boolean;
  filter: boolean;
  disablePadding: boolean;
  /** The column shows the buttons of a row. */
  showActions: boolean;
}

export type Join = "and" | "or";

/** One condition of a search. */
export interface SearchFilter {
  attributeName: string;
  isSystem: boolean;
  isTrait: boolean;
  selTrait: string;
  traitName: string;
  operator: string;
  /** As the user typed it. */
  value: string;
  /** "lower", "all" or "". */
  fieldFunction: string;
  /** The condition for the content service, percent-encoded; "" as long as it has no value. */
  filterStr: string;
  /** The condition for the search index. */
  filterFtStr: string;
  /** How it joins the condition before it. */
  joinOp: Join;
  /** Brackets that open before the condition, or that close behind it. */
  brackets: string;
}

/** A search, in the form in which it is saved. */
export interface SearchConfig {
  /** "" as long as nothing is searched. */
  category: string;
  type: string;
  /** Of files, the latest versions alone. */
  latest: boolean;
  filterArray: readonly SearchFilter[];
  headCells: readonly SearchColumn[];
  /** Names in the search index whose values are counted. */
  facetFields: readonly string[];
  /** Queries of the search index whose results are counted. */
  queryArray: readonly string[];
  /** The search index answers, not the content service's own filter. */
  ftSearch: boolean;
  /** The folder that is searched; "" for all. */
  folderId: string;
  /** With all that lies below the folder. */
  folderRecursive: boolean;
}

export const emptySearch: SearchConfig = {
  category: "",
  type: "",
  latest: true,
  filterArray: [],
  headCells: [],
  facetFields: [],
  queryArray: [],
  ftSearch: false,
  folderId: "",
  folderRecursive: true,
};

export const systemColumn: Omit<SearchColumn, "id" | "label" | "search_name"> = {
  type: "string",
  repeating: false,
  system: true,
  trait: "",
  traitInstance: "",
  sorting: true,
  filter: true,
  disablePadding: false,
  showActions: false,
};

const id: SearchColumn = {
  ...systemColumn,
  id: "id",
  label: "ID",
  sorting: false,
  search_name: "cms_any.id_s",
};

export const nameColumn: SearchColumn = {
  ...systemColumn,
  id: "name",
  label: "Name",
  search_name: "cms_any.name_s,cms_any.name_txt_en_split",
  showActions: true,
};

/** Where an object lies. It shows the folder's name. */
export const folderColumn: SearchColumn = {
  ...systemColumn,
  id: "parent_folder_id",
  label: "Folder",
  type: "id",
  sorting: false,
  filter: false,
  search_name: "cms_any.parent_folder_id_s",
};

const updatedColumn: SearchColumn = {
  ...systemColumn,
  id: "update_time",
  label: "Updated",
  type: "date",
  search_name: "cms_any.update_time_dt",
};

/** The columns that suit objects of every type. */
export const standardColumns: readonly SearchColumn[] = [
  id,
  nameColumn,
  { ...systemColumn, id: "category", label: "Category", search_name: "cms_any.category_s" },
  { ...systemColumn, id: "type", label: "Type", sorting: false, search_name: "cms_any.type_rel_sys" },
  {
    ...systemColumn,
    id: "content_size",
    label: "ContentSize",
    type: "bigint",
    search_name: "cms_any.content_size_l",
  },
];

/** The columns that a search begins with. */
export const usualColumns: readonly SearchColumn[] = [
  nameColumn,
  folderColumn,
  ...standardColumns.filter(({ id }) => id === "type" || id === "content_size"),
  updatedColumn,
];

/** A search from its file; null when the document is something else. */
export function readSearchConfig(document: unknown): SearchConfig | null {
  const config = readRecord(document);
  if (!Array.isArray(config.headCells)) return null;
  return {
    category: readText(config.category),
    type: readText(config.type),
    latest: config.latest !== false,
    filterArray: readList(config.filterArray).map(readFilter),
    headCells: config.headCells.map(readColumn),
    facetFields: readList(config.facetFields).map(readText),
    queryArray: readList(config.queryArray).map(readText),
    ftSearch: config.ftSearch === true,
    folderId: readText(config.folderId),
    folderRecursive: config.folderRecursive === true,
  };
}

function readColumn(value: unknown): SearchColumn {
  const column = readRecord(value);
  return {
    id: readText(column.id),
    label: readText(column.label) || readText(column.id),
    type: readText(column.type) || "string",
    decimals: readNumber(column.decimals) ?? undefined,
    repeating: column.repeating === true,
    system: column.system === true,
    trait: readText(column.trait),
    traitInstance: readText(column.traitInstance),
    search_name: readText(column.search_name),
    sorting: column.sorting === true,
    filter: column.filter === true,
    disablePadding: column.disablePadding === true,
    showActions: column.showActions === true,
  };
}

/** Escapes the characters that would end a query parameter. */
const withinParameter = (text: string): string => text.replace(/[&#+]/g, encodeURIComponent);

function readFilter(value: unknown): SearchFilter {
  const filter = readRecord(value);
  const { value: typed } = filter;
  return {
    attributeName: readText(filter.attributeName),
    isSystem: filter.isSystem === true,
    isTrait: filter.isTrait === true,
    selTrait: readText(filter.selTrait),
    traitName: readText(filter.traitName),
    operator: readText(filter.operator),
    value: typeof typed === "boolean" ? String(typed) : readText(typed),
    fieldFunction: readText(filter.fieldFunction),
    filterStr: withinParameter(readText(filter.filterStr)),
    filterFtStr: readText(filter.filterFtStr),
    joinOp: readText(filter.joinOp).toLowerCase() === "or" ? "or" : "and",
    brackets: readText(filter.brackets),
  };
}
