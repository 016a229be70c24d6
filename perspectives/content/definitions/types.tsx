/*
 * Shows the type definitions of all categories, with actions for their information, history,
 * instances and deletion. The list turns the category and namespace filters into query parameters
 * and leaves the rest of the query to `loadPages`. Deleting is the involved part: the dialog
 * counts the objects of the type, asks for a forced deletion if there are any, and then removes
 * the type together with their files through `useRemoval`.
 */
import { ClockCounterClockwiseIcon, InfoIcon, MagnifyingGlassIcon, ShapesIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { success } from "#base/result";
import { definitionLists, loadNamespaces } from "#content/definitions";
import { loadPages, readCmsPage, removeContent } from "#content/objects";
import { filesOfType, useRemoval } from "#content/removal";
import { emptySearch, openSearch, type SearchColumn, systemColumn } from "#perspectives/content/search";
import { useAppContext } from "#shell/context";
import {
  CheckInput,
  createList,
  DeletionDialog,
  deleteAction,
  type HeadCell,
  LoadStatus,
  openDialog,
  type RowAction,
  type RunningDialog,
  useLoad,
} from "#shell/widgets";
import { EventsDialog } from "../history/history-dialog.tsx";
import { type Definition, pathOf, readDefinition } from "./definition.ts";
import {
  createdColumn,
  DefinitionScreen,
  definitionRefusal,
  listOptions,
  nameColumns,
  viewDefinitionAction,
} from "./definition-screen.tsx";
import { Information } from "./definition-views.tsx";

/** The filters of these columns are query parameters of their own. */
const parameterColumns = ["category", "namespace"];

const list = createList<Definition>({
  ...listOptions,
  load(query) {
    // Filters without an operator are skipped. Category "file" and namespace "a b" give
    // "?category=file&namespace=a%20b"; with neither set, the path stays bare.
    const parameters = query.filters
      .filter(({ column, operator }) => parameterColumns.includes(column) && operator !== "")
      .map(({ column, filter }) => `${column}=${encodeURIComponent(filter)}`);
    const path = definitionLists.type + (parameters.length > 0 ? `?${parameters.join("&")}` : "");
    // The loader is made anew for each query because its path depends on the filters. The category
    // and namespace columns aren't added here, as the path already carries their filters.
    const load = loadPages(path, [...nameColumns, createdColumn], (row) => readDefinition("type", row));
    return load({ ...query, isAction: true });
  },
});

/**
 * The columns of the search that lists a type's objects. Each starts from `systemColumn`, and its
 * own members must follow the spread to take effect.
 */
const instanceColumns: SearchColumn[] = [
  { ...systemColumn, id: "category", label: "Category", search_name: "cms_any__category_s" },
  {
    ...systemColumn,
    id: "name",
    label: "Name",
    search_name:
      "cms_any__name_s,cms_any__name_txt_en_split,cms_any__name_txt_en_sort,cms_any__name_txt_en_ngram",
    showActions: true,
  },
  {
    ...systemColumn,
    id: "type",
    label: "Type",
    sorting: false,
    search_name: "cms_any__type_rel_sys,cms_any__type_rel",
  },
  {
    ...systemColumn,
    id: "create_time",
    label: "CreatedTime",
    type: "date",
    search_name: "cms_any__create_time_dt",
  },
  {
    ...systemColumn,
    id: "update_time",
    label: "UpdatedTime",
    type: "date",
    search_name: "cms_any__update_time_dt",
  },
];

const actions: RowAction<Definition>[] = [
  viewDefinitionAction({ id: "viewInfo", label: "Information", icon: InfoIcon }, Information),
  {
    id: "viewHistory",
    label: "History",
    icon: ClockCounterClockwiseIcon,
    place: "menu",
    run: (type) =>
      openDialog((onClose) => (
        <EventsDialog name={type.name} path={`${pathOf(type)}/history`} onClose={onClose} />
      )),
  },
  {
    id: "displayInstances",
    label: "Instances",
    icon: MagnifyingGlassIcon,
    place: "row",
    // Starting from `emptySearch` keeps earlier search conditions out. The type is given by its
    // `system_name`, the same name the deletion dialog counts and finds objects by.
    run: ({ category, system_name }) =>
      openSearch({ ...emptySearch, category, type: system_name, latest: false, headCells: instanceColumns }),
  },
  {
    ...deleteAction((type, onClose) => <DeleteTypeDialog type={type} onClose={onClose} />),
    off: definitionRefusal,
  },
];

function DeleteTypeDialog({ type, onClose }: { type: Definition; onClose(): void }) {
  const { name, category, system_name } = type;
  // Off at first, so objects are deleted with their type only after the user has ticked the box.
  const [force, setForce] = useState(false);
  const objects = useLoad(system_name, (signal) => {
    // Only the total is of interest, so one row is requested and its content is read as null.
    const firstRow = { page: 0, rowsPerPage: 1, sort: "", order: "asc", signal } as const;
    return readCmsPage(`/cms/instances/${category}/${system_name}`, firstRow, () => null);
  });
  // Undefined until the objects are counted. With a count of 3 the button is disabled until force
  // is ticked; with 0 or undefined it is enabled, and the request says whether force was chosen.
  const count = objects.data?.total;
  const deleteForGood = useRemoval();
  const remove = ({ signal, closeIf }: RunningDialog) => {
    const all = {
      name,
      // Files are looked for only in a forced deletion, because the objects they belong to go only
      // then. Otherwise the empty list stands for nothing to clean up.
      findFiles: async () => (force ? filesOfType(category, system_name, signal) : success([])),
      // The parameter is sent in both cases, as "true" or "false".
      remove: () => removeContent(`${pathOf(type)}?force-delete-all-instances=${force}`, 204),
    };
    return closeIf(deleteForGood(all, signal));
  };
  return (
    <DeletionDialog title={`Delete ${name}`} disabled={!!count && !force} onDelete={remove} onClose={onClose}>
      <p>
        Are you sure you want to delete the {category} type: {name}?
      </p>
      <LoadStatus load={objects} name="objects" skeleton />
      {count === 0 && <p>It has no objects.</p>}
      {count !== undefined && count > 0 && (
        <p>
          It has {count === 1 ? "1 object" : `${count.toLocaleString()} objects`}. Only a forced deletion is
          possible, which deletes {count === 1 ? "it" : "them"} for good, with all versions and contents.
        </p>
      )}
      <CheckInput label="Force delete all object instances" value={force} onChange={setForce} />
    </DeletionDialog>
  );
}

/** The type definitions of all categories. */
export default function TypesList() {
  const categories = useAppContext((appCtx) => appCtx.cmsCategories);
  const namespaces = useLoad("namespaces", loadNamespaces);
  // Only equality is offered, because the list sends these filters as name=value and has no place
  // for another operator.
  const choice = { sorting: true, filter: true, filterOperators: ["eq"] };
  // These columns are built in the component because their filter values come from the app context
  // and from a load.
  const headCells: HeadCell<Definition>[] = [
    ...nameColumns,
    {
      ...choice,
      id: "category",
      label: "Category",
      filterValues: categories.map(({ name }) => ({ val: name, label: name })),
    },
    // Until the namespaces are known, the filter takes a typed name.
    { ...choice, id: "namespace", label: "Namespace", filterValues: namespaces.data },
    createdColumn,
  ];
  return (
    <DefinitionScreen kind="type" icon={ShapesIcon} list={list} headCells={headCells} actions={actions} />
  );
}
