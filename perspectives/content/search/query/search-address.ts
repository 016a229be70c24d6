import { type Group, isGroup, readGroups, replacePart, writeGroups } from "./groups.ts";
import type { SearchConfig, SearchFilter } from "./search-config.ts";

type Language = "filterStr" | "filterFtStr";

function groupText({ join, parts }: Group, language: Language): string {
  return parts
    .map((part) => {
      if (!isGroup(part)) return part[language];
      const inner = groupText(part, language);
      return inner && `(${inner})`;
    })
    .filter((text) => text !== "")
    .join(` ${join} `);
}

const conditions = (filters: readonly SearchFilter[], language: Language): string =>
  groupText(readGroups(filters), language);

const scopeCondition = ({ folderId, folderRecursive }: SearchConfig): string =>
  folderId && `${folderRecursive ? "IN_TREE" : "IN_FOLDER"}('${encodeURIComponent(folderId)}')`;

/** Only files have versions. */
const versionsCondition = ({ category, latest }: SearchConfig): string => {
  if (category !== "file") return "";
  return latest ? "latest eq 'true'" : "(latest eq 'true' or latest eq 'false')";
};

const isSet = (filter: SearchFilter): boolean => filter.filterStr !== "" || filter.filterFtStr !== "";

/** The search without conditions that have no value yet: the form in which it runs and is saved. */
export function finishedSearch(config: SearchConfig): SearchConfig {
  const unset = config.filterArray.filter((filter) => !isSet(filter));
  if (unset.length === 0) return config;
  const root = unset.reduce(
    (group, filter) => replacePart(group, filter, []),
    readGroups(config.filterArray),
  );
  return { ...config, filterArray: writeGroups(root) };
}

/** What the content service is asked to filter by, percent-encoded; "" for all objects of the type. */
function filterExpression(config: SearchConfig): string {
  const around = [versionsCondition(config), scopeCondition(config)].filter((text) => text !== "");
  const attributes = config.ftSearch ? "" : conditions(config.filterArray, "filterStr");
  if (attributes === "") return around.join(" and ");
  const isMixed = around.length > 0 && readGroups(config.filterArray).join === "or";
  const inBrackets = config.folderId !== "" || isMixed;
  return [...around, inBrackets ? `(${attributes})` : attributes].join(" and ");
}

/** What the search index is asked for; "" when it doesn't answer the search. */
export const indexQuery = (config: SearchConfig): string =>
  config.ftSearch ? conditions(config.filterArray, "filterFtStr") : "";

/** The type that is searched and what is asked of it, as a person reads them. */
export const readableRequest = (config: SearchConfig): string =>
  [
    `${config.category}/${config.type}`,
    indexQuery(config),
    new URLSearchParams(`text=${filterExpression(config)}`).get("text"),
  ]
    .filter(Boolean)
    .join(" ");

interface ResultPage {
  /** From 0. */
  page: number;
  rowsPerPage: number;
  /** The `sortName` of a column, or "". */
  sort: string;
  order: "asc" | "desc";
}

/** The request for a page of results. */
export function searchAddress(config: SearchConfig, { page, rowsPerPage, sort, order }: ResultPage): string {
  const { category, type, ftSearch, facetFields, queryArray } = config;
  const filter = filterExpression(config);
  const query = indexQuery(config);
  const parameters = [
    "include-total=true",
    `page=${page + 1}`,
    `items-per-page=${rowsPerPage}`,
    sort && `sortby=${encodeURIComponent(sort)} ${order}`,
    filter && `filter=${filter}`,
    query && `query=${encodeURIComponent(query)}`,
    ...(ftSearch ? facetFields : []).map((field) => `facet-field=${encodeURIComponent(field)}`),
    ...(ftSearch ? queryArray : []).map((text) => `facet-query=${encodeURIComponent(text)}`),
  ];
  const place = [ftSearch ? "search" : "instances", category, type].map(encodeURIComponent).join("/");
  return `/cms/${place}?${parameters.filter(Boolean).join("&")}`;
}
