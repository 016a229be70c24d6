import { Link } from "@mui/material";
import { ArrowSquareOutIcon, ChartBarIcon } from "@phosphor-icons/react";
import { textMatcher } from "#base/names";
import { mapResult } from "#base/result";
import {
  type FilterRow,
  type HeadCell,
  type ListPage,
  type ListQuery,
  ListTable,
  useList,
} from "#shell/widgets";
import { type Catalog, loadCatalog, type ReportingItem } from "./requests.ts";

const names: Record<Catalog, { one: string; many: string }> = {
  reports: { one: "report", many: "reports" },
  dashboards: { one: "dashboard", many: "dashboards" },
  datamodels: { one: "data model", many: "data models" },
};

const matches = (name: string, { operator, filter }: FilterRow): boolean =>
  operator === "eq" ? name === filter : textMatcher(filter)(name);

/** The service lists a catalog whole. */
function pageOf(
  items: readonly ReportingItem[],
  { filters, order, page, rowsPerPage }: ListQuery<undefined>,
): ListPage<ReportingItem> {
  const rows = items
    .filter(({ name }) => filters.every((filter) => matches(name, filter)))
    .sort((a, b) => a.name.localeCompare(b.name) * (order === "asc" ? 1 : -1));
  return { rows: rows.slice(page * rowsPerPage, (page + 1) * rowsPerPage), total: rows.length };
}

/** The second press of a double click falls on what has taken the list's place: it would select text, or open a choice. */
function ignoreSecondPress(): void {
  const ignore = (event: MouseEvent) => {
    if (event.detail < 2) return;
    event.preventDefault();
    event.stopPropagation();
  };
  window.addEventListener("mousedown", ignore, { capture: true, once: true });
}

interface PickerProps {
  selectType: Catalog;
  outSelected(item: ReportingItem): void;
}

/** One of the reporting service's catalogs. A click on a name picks its item. */
export function ReportingItemPicker({ selectType, outSelected }: PickerProps) {
  const list = useList<ReportingItem>({
    sort: "name",
    load: async (query) =>
      mapResult(await loadCatalog(selectType, query.signal), (items) => pageOf(items, query)),
  });
  const headCells: HeadCell<ReportingItem>[] = [
    {
      id: "name",
      label: "Name",
      sorting: true,
      filter: true,
      filterOperators: ["eq", "like"],
      renderItem: (item) => (
        <Link
          component="button"
          tabIndex={-1}
          underline="hover"
          onClick={() => {
            ignoreSecondPress();
            outSelected(item);
          }}
        >
          {item.name}
        </Link>
      ),
    },
    { id: "type", label: "Type" },
  ];
  return (
    <ListTable
      list={list}
      headCells={headCells}
      names={names[selectType]}
      icon={ChartBarIcon}
      actions={[
        { id: "open", label: "Open", icon: ArrowSquareOutIcon, place: "row", opens: true, run: outSelected },
      ]}
    />
  );
}
