/*
 * Checks the two languages in which a condition is kept, and the addresses made of them.
 * buildFilter writes filterStr for the service and filterFtStr for the search index; searchAddress
 * puts the former into the filter parameter, or with full text the latter into the query, next to
 * the limits of folder and version. At the end a search goes through JSON and back.
 */
import { expect, test } from "vitest";
import { headCell } from "./header-filters.ts";
import { indexQuery, readableRequest, searchAddress } from "./search-address.ts";
import {
  emptySearch,
  nameColumn,
  readSearchConfig,
  type SearchColumn,
  type SearchConfig,
  type SearchFilter,
  standardColumns,
} from "./search-config.ts";
import { buildFilter } from "./search-filter.ts";

/**
 * Columns that don't set a search_name inherit that of the name, which is why size, due and tags
 * are all expected under cms_any.name_s in the index.
 */
const column = (changes: Partial<SearchColumn>): SearchColumn => ({
  ...nameColumn,
  system: false,
  ...changes,
});

const amount = column({ id: "amount", type: "currency", search_name: "nw_estimate.amount_d" });
/**
 * Of the two index names, the "not like" case below expects the second one, with "first look" put
 * in as first_look.
 */
const remark = column({
  id: "remark",
  trait: "nw_review",
  traitInstance: "first look",
  search_name: "nw_review.<instance>.remark_s,nw_review.<instance>.remark_txt_en_split",
});

/**
 * The function has to reach buildFilter as well, because it becomes part of the text, as in
 * "lower(...)"; setting the field afterwards would leave the text without it.
 */
const filter = (
  about: SearchColumn,
  operator: string,
  value: string,
  more: Partial<SearchFilter> = {},
): SearchFilter => ({
  ...buildFilter(about, { operator, value, fieldFunction: more.fieldFunction ?? "" }),
  ...more,
});

// The text for the service is encoded already: a "%" becomes "%25" and a quote inside a value is
// doubled. In the index a space becomes "?", which stands for one character. A curly bracket
// leaves the bound out and a square one takes it in, so "gt 5" is "{5 TO *]" and "le 5" is "[* TO
// 5]". A "like" without a value gives no condition in either language.
test.each<[SearchFilter, string, string]>([
  [filter(nameColumn, "like", "abc"), "name like '%25abc%25'", "cms_any.name_s:*abc*"],
  [filter(nameColumn, "like", "100% #1"), "name like '%25100%25%20%231%25'", "cms_any.name_s:*100%?#1*"],
  [filter(nameColumn, "eq", "O'Brien & Co"), "name eq 'O''Brien%20%26%20Co'", "cms_any.name_s:O'Brien?&?Co"],
  [filter(amount, "gt", "5"), "amount gt '5'", "nw_estimate.amount_d:{5 TO *]"],
  [filter(column({ id: "size", type: "bigint" }), "le", "5"), "size le 5", "cms_any.name_s:[* TO 5]"],
  [
    filter(column({ id: "due", type: "date" }), "eq", "2025-06-30"),
    "due eq date('2025-06-30')",
    "cms_any.name_s:2025-06-30",
  ],
  [
    filter(column({ id: "tags", repeating: true }), "contains", "x"),
    "tags contains('x')",
    "cms_any.name_s:x",
  ],
  [
    filter(remark, "not like", "hail", { fieldFunction: "lower" }),
    "lower(traits.nw_review.remark) not like '%25hail%25'",
    "!nw_review.first_look.remark_txt_en_split:*hail*",
  ],
  [filter(nameColumn, "like", ""), "", ""],
])("a condition in both languages", ({ filterStr, filterFtStr }, expected, expectedInIndex) => {
  expect(filterStr).toBe(expected);
  expect(filterFtStr).toBe(expectedInIndex);
});

const a = filter(nameColumn, "eq", "a");
const b = filter(nameColumn, "eq", "b", { joinOp: "or" });
const page = { page: 0, rowsPerPage: 10, sort: "", order: "asc" } as const;

/**
 * Only what follows the page size is compared, so the cases needn't repeat the start of the
 * address.
 */
const parameters = (changes: Partial<SearchConfig>, more = {}) => {
  const config = { ...emptySearch, category: "folder", type: "cms_folder", ...changes };
  return searchAddress(config, { ...page, ...more }).split("items-per-page=10")[1];
};

const files = { category: "file", type: "cms_file" };

// Alternatives get brackets only when a limit stands before them, since "and" would otherwise take
// just the first. Without the limit to the latest version both values are asked for. An empty
// condition disappears together with the "or" after it.
test.each<[Partial<SearchConfig>, string]>([
  [{}, ""],
  [files, "&filter=latest eq 'true'"],
  [{ ...files, latest: false }, "&filter=(latest eq 'true' or latest eq 'false')"],
  [
    { folderId: "f1", folderRecursive: true, filterArray: [a, b] },
    "&filter=IN_TREE('f1') and (name eq 'a' or name eq 'b')",
  ],
  [{ folderId: "f1", folderRecursive: false }, "&filter=IN_FOLDER('f1')"],
  [{ filterArray: [a, b] }, "&filter=name eq 'a' or name eq 'b'"],
  [{ ...files, filterArray: [a] }, "&filter=latest eq 'true' and name eq 'a'"],
  [{ ...files, filterArray: [a, b] }, "&filter=latest eq 'true' and (name eq 'a' or name eq 'b')"],
  [{ filterArray: [filter(nameColumn, "eq", ""), b] }, "&filter=name eq 'b'"],
])("%j", (config, expected) => {
  expect(parameters(config)).toBe(expected);
});

test("columns of traits are sorted by their full name", () => {
  // The sort key comes from headCell, as in the result list, so this also covers that both sides
  // agree on the name. The instance isn't part of it.
  const sortedBy = (column: SearchColumn) => parameters({}, { sort: headCell(column, false).sortBy });
  expect(sortedBy(remark)).toBe("&sortby=traits.nw_review.remark asc");
  expect(sortedBy(nameColumn)).toBe("&sortby=name asc");
});

test("the search index gets the conditions in its own language, and is asked to count", () => {
  // With full text the names move from the filter to the query, while the limit to the latest
  // version stays in the filter.
  const config = { ...files, ftSearch: true, filterArray: [a, b], facetFields: ["cms_any.type_rel_sys"] };
  expect(indexQuery({ ...emptySearch, ...config })).toBe("cms_any.name_s:a or cms_any.name_s:b");
  expect(parameters(config)).toBe(
    "&filter=latest eq 'true'&query=cms_any.name_s%3Aa%20or%20cms_any.name_s%3Ab&facet-field=cms_any.type_rel_sys",
  );
});

test("a saved search comes back as it was, and can't bring parameters of its own", () => {
  const config: SearchConfig = { ...emptySearch, ...files, headCells: standardColumns, filterArray: [a, b] };
  expect(readSearchConfig(JSON.parse(JSON.stringify(config)))).toEqual(config);
  // An object without columns and conditions isn't taken for a search.
  expect(readSearchConfig({ category: "file" })).toBeNull();
  // This text was never encoded, so its "&" would start a new parameter if it went into the
  // address unchanged. The readable form shows it as it is.
  const foreign = readSearchConfig({ headCells: [], filterArray: [{ filterStr: "a eq '100%'&page=9" }] });
  expect(foreign && readableRequest(foreign)).toBe("/ a eq '100%'&page=9");
  expect(foreign && searchAddress(foreign, page)).not.toContain("&page=9");
});
