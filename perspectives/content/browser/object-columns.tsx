import { type ContentObject, ObjectName, principalName } from "#content/objects";
import type { HeadCell } from "#shell/widgets";

/** The columns of a folder's list. */
export const objectColumns: HeadCell<ContentObject>[] = [
  {
    id: "name",
    label: "Name",
    sorting: true,
    filter: true,
    filterMulti: true,
    filterFunc: "lower",
    renderItem: (object) => <ObjectName object={object} />,
  },
  { id: "type", label: "Type", code: true, secondary: true, sorting: true, filter: true },
  { id: "version_no", label: "Version no", numeric: true, sorting: true },
  { id: "content_size", label: "Content size", numeric: true, sorting: true, filter: true },
  {
    id: "update_time",
    label: "Updated",
    date: true,
    sorting: true,
    filter: true,
    utcDays: true,
    filterMulti: true,
  },
  {
    id: "updated_by",
    label: "Updated by",
    secondary: true,
    renderItem: ({ updated_by }) => principalName(updated_by),
  },
];
